#include "albumist/settings/settings_table.h"

#include <initializer_list>
#include <mutex>

ASG_DepGraph::ASG_DepGraph() {
    static std::once_flag once;
    std::call_once(once, RegisterRules);
}

void ASG_DepGraph::RegisterRules() {
    using enum ASG_SettingsEnum;
    const auto add = [](ASG_SettingsEnum setting, std::initializer_list<ASG_SettingsEnum> follow) {
        for (ASG_SettingsEnum dependent : follow)
            AddDependency(setting, dependent);
    };
#define ASG_SETTING(name, owner, routine, ...) add(name, {__VA_ARGS__});
#include "albumist/settings/settings_table.inc"
#undef ASG_SETTING
    CloseDependencies();
}
