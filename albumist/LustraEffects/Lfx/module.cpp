#include "albumist/LustraEffects/Lfx/module.h"

#include "platform/base/text.h"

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
