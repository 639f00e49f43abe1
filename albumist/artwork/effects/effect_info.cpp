#include "albumist/artwork/effects/effect_info.h"

#include "albumist/LustraEffects/Lfx/lfx.h"
#include "albumist/artwork/effects/effect_file.h"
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

// Particles are a fill effect, and a layer's fill effect is its first entry.
LFX_ParticleParams* ParticlesOf(const LFX_Layer* layer) {
    return layer ? dynamic_cast<LFX_ParticleParams*>(layer->GetEffectParams(0)) : nullptr;
}

void ReadLayer(LFX_ParticleParams& params, L4A_EffectInfo& info) {
    L4A_LayerInfo& layer = info.layer;
    layer.size1 = layer.size1_ref = params.packing.min_size;
    layer.size2 = layer.size2_ref = params.packing.max_size;
    layer.bias_option = params.placement.bias;
    layer.bias_strength = params.placement.strength;
    layer.bias_strength_low = params.placement.low;
    layer.bias_strength_high = params.placement.high;
    layer.bias_direction = params.placement.direction_angle;
    for (LFX_ParticleGraphic& graphic : params.graphics) {
        PAR_ParticleInfo particle;
        particle.particle_index = static_cast<int>(info.particles.size());
        particle.size = graphic.scale == 0 ? PAR_ParticleInfo::least_size : graphic.scale;
        particle.tilt = graphic.tilt.angle;
        particle.is_tilted = particle.tilt != 0;
        if (const auto* picture = graphic.image.GetPicture())
            particle.particle_file_path = L4A_PathFromEffectsRoot(picture->file_name());
        info.particles.push_back(std::move(particle));
    }
}

void WriteLayer(const L4A_EffectInfo& info, LFX_ParticleParams& params) {
    params.placement.bias = info.layer.bias_option;
    params.placement.strength = info.layer.bias_strength;
    params.placement.direction_angle = info.layer.bias_direction;
    for (const PAR_ParticleInfo& particle : info.particles) {
        if (particle.particle_index < 0 || particle.particle_index >= std::ssize(params.graphics))
            continue;
        LFX_ParticleGraphic& graphic = params.graphics[size_t(particle.particle_index)];
        graphic.image.Load(particle.GetFullPath());
        graphic.tilt.angle = particle.is_tilted ? particle.tilt : 0;
        graphic.scale = 2 * particle.size * particle.size_factor;
    }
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

L4A_EffectInfoArray L4A_ReadUserLayers(const LFX_EffectDocument& document,
                                       const std::string& file) {
    L4A_EffectInfoArray infos;
    for (int index = 0; index < document.GetLayerCount(); index++) {
        const LFX_Layer* layer = document.GetLayerSet()->GetLayer(index);
        if (layer->name.find("user layer") == std::string::npos)
            continue;
        L4A_EffectInfo info{file};
        info.layer.user_layer_id = layer->id;
        info.layer.selected = infos.empty();
        if (LFX_ParticleParams* params = ParticlesOf(layer))
            ReadLayer(*params, info);
        infos.push_back(std::move(info));
    }
    return infos;
}

void L4A_ApplyEffectInfos(const L4A_EffectInfoArray& infos, LFX_EffectDocument& document) {
    for (const L4A_EffectInfo& info : infos) {
        const int id = info.layer.user_layer_id;
        if (id < 1 || id > document.GetLayerCount())
            continue;
        if (LFX_ParticleParams* params = ParticlesOf(document.GetLayerSet()->GetLayer(id - 1)))
            WriteLayer(info, *params);
    }
}
