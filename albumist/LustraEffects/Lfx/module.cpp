#include "albumist/LustraEffects/Lfx/module.h"

#include "albumist/LustraEffects/Lfx/generation.h"
#include "platform/base/text.h"

std::optional<LFX_Vector> LFX_PictureSize(const std::string& path, LFX_ImageInfoInterface* images) {
    LFX_Vector size;
    if (images) {
        images->QueryImage(path);
        if (!images->GetPhysicalSize(size.x, size.y))
            return {};
    } else if (RX_ImageInfo info; RX_image_file_info(path.c_str(), &info)) {
        size = {info.width_mm, info.height_mm};
    } else {
        RX_clear_error();
    }
    if (size.x > 0 && size.y > 0 && std::isfinite(size.x + size.y))
        return size;
    return {};
}

LFX_State LFX_LayerWork::TakeText(LFX_RendrixGeneration& generation) {
    text = generation.EndMemory();
    if (!text)
        LFX_Errors().Set(generation.error());
    return text ? LFX_State::done : LFX_State::failed;
}

bool LFX_LayerWork::HasHeight() const {
    const double height = shape.GetBounds().height();
    if (height <= 0)
        LFX_Errors().Set(LFX_error_reference_height, height);
    return height > 0;
}

void LFX_ModuleRegistry::Load(std::span<const LFX_EffectModule* const> modules) {
    modules_.assign(modules.begin(), modules.end());
    for (const LFX_EffectModule* module : modules_)
        LFX_Errors().AddErrorRange(module->errors);
    if (modules_.empty())
        LFX_Errors().Set(LFX_error_loading, ": No effect modules loaded");
}

const LFX_EffectModule* LFX_ModuleRegistry::GetModule(int index) const {
    return index >= 0 && index < GetModuleCount() ? modules_[index] : nullptr;
}

std::string_view LFX_ModuleRegistry::GetModuleName(int index) const {
    const LFX_EffectModule* module = GetModule(index);
    return module ? module->name : "";
}

int LFX_ModuleRegistry::FindModule(std::string_view name) const {
    for (int index = 0; index < GetModuleCount(); index++)
        if (platform::EqualNoCase(modules_[index]->name, name))
            return index;
    return -1;
}

std::unique_ptr<LFX_EffectParams> LFX_ModuleRegistry::CreateEffectParameters(int index) const {
    const LFX_EffectModule* module = GetModule(index);
    if (!module)
        return nullptr;
    auto params = module->create_params();
    params->module_index = index;
    return params;
}

bool LFX_ModuleRegistry::NotifyOutlineChanged(int what) const {
    if (hook_)
        hook_(what);
    return hook_ != nullptr;
}

LFX_ModuleRegistry& LFX_Modules() {
    static LFX_ModuleRegistry registry;
    return registry;
}
