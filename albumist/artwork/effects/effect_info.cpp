#include "albumist/artwork/effects/effect_info.h"

#include "albumist/foundation/script_call.h"

namespace {

constexpr std::pair<const char*, double L4A_LayerInfo::*> reals_of_layer[] = {
    {"bias_strength", &L4A_LayerInfo::bias_strength},
    {"bias_strength_low", &L4A_LayerInfo::bias_strength_low},
    {"bias_strength_high", &L4A_LayerInfo::bias_strength_high},
    {"bias_direction", &L4A_LayerInfo::bias_direction},
    {"size1", &L4A_LayerInfo::size1},
    {"size2", &L4A_LayerInfo::size2},
    {"size1_ref", &L4A_LayerInfo::size1_ref},
    {"size2_ref", &L4A_LayerInfo::size2_ref},
};

size_t CountElements(const ici::Value& array) {
    return array.is(ici::Kind::Array) ? array.size() : 0;
}

template <class T>
ici::Value ScriptArrayOf(const std::vector<T>& elements) {
    const ici::Value array = Scripting().make_array(elements.size());
    for (const T& element : elements)
        Scripting().push(array, element.ToScript());
    return array;
}

} // namespace

L4A_LayerInfo L4A_LayerInfo::FromScript(const ici::Value& structure) {
    L4A_LayerInfo layer;
    layer.user_layer_id = ICI_FetchInt(structure, "user_layer_id"_key);
    layer.bias_option = ICI_FetchInt(structure, "bias_option"_key);
    for (const auto& [key, member] : reals_of_layer)
        layer.*member = ICI_FetchFloat(structure, script::ToValue(key));
    layer.selected = ICI_FetchFlag(structure, "selected"_key);
    return layer;
}

ici::Value L4A_LayerInfo::ToScript() const {
    const ici::Value structure = Scripting().make_struct();
    ICI_Assign(structure, "user_layer_id"_key, script::ToValue(user_layer_id));
    ICI_Assign(structure, "bias_option"_key, script::ToValue(bias_option));
    for (const auto& [key, member] : reals_of_layer)
        ICI_Assign(structure, script::ToValue(key), script::ToValue(this->*member));
    ICI_Assign(structure, "selected"_key, script::ToValue(selected));
    return structure;
}

ici::Value L4A_EffectInfo::ToScript() const {
    const ici::Value structure = Scripting().make_struct();
    ICI_Assign(structure, "lustra_file"_key, script::ToValue(file));
    ICI_Assign(structure, "layer_info"_key, layer.ToScript());
    ICI_Assign(structure, "par_info_array"_key, ScriptArrayOf(particles));
    return structure;
}

L4A_EffectInfoArray L4A_ReadEffectInfoArray(const ici::Value& array) {
    L4A_EffectInfoArray infos;
    for (size_t i = 0; i < CountElements(array); i++) {
        const ici::Value element = array.at(i);
        L4A_EffectInfo info{std::string(ICI_2string(ICI_Fetch(element, "lustra_file"_key)))};
        if (const ici::Value layer = ICI_Fetch(element, "layer_info"_key); !layer.is_null())
            info.layer = L4A_LayerInfo::FromScript(layer);
        const ici::Value particles = ICI_Fetch(element, "par_info_array"_key);
        for (size_t k = 0; k < CountElements(particles); k++)
            if (auto particle = PAR_ParticleInfo::FromScript(particles.at(k)))
                info.particles.push_back(std::move(*particle));
        infos.push_back(std::move(info));
    }
    return infos;
}

ici::Value L4A_MakeEffectInfoScriptArray(const L4A_EffectInfoArray& infos) {
    return infos.empty() ? ici::Value() : ScriptArrayOf(infos);
}

bool L4A_DescribesEffect(const L4A_EffectInfoArray& infos, std::string_view file) {
    return !infos.empty() && infos.front().file.ends_with(file);
}
