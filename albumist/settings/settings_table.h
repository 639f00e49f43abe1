// The names of an album's settings and the graph over them, both made from `settings_table.inc`.
#pragma once

#include "albumist/settings/dependence_graph.h"

enum class ASG_SettingsEnum {
#define ASG_SETTING(name, ...) name,
#include "albumist/settings/settings_table.inc"
#undef ASG_SETTING
    Count
};

constexpr size_t ASG_settings_count = static_cast<size_t>(ASG_SettingsEnum::Count);

class ASG_DepGraph : public STG_DependenceGraph<ASG_SettingsEnum, ASG_settings_count> {
public:
    ASG_DepGraph(); // The first one enters the rules.

private:
    static void RegisterRules();
};
