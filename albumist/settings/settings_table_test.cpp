#include "albumist/settings/settings_table.h"

#include <gmock/gmock.h>

#include <functional>
#include <map>

#include "albumist/settings/control_set.h"

namespace {

using Setting = ASG_SettingsEnum;

constexpr int all_count = static_cast<int>(ASG_settings_count);

std::vector<Setting> AllSettings() {
    std::vector<Setting> all;
    for (size_t i = 0; i < ASG_settings_count; i++)
        all.push_back(static_cast<Setting>(i));
    return all;
}

ASG_DepGraph ValidGraph() {
    ASG_DepGraph graph;
    for (Setting setting : AllSettings())
        graph.SetValidIf(setting, false);
    return graph;
}

int CountIn(const ASG_DepGraph& graph, STG_State state) {
    return std::ranges::count(AllSettings(), state, [&](Setting s) { return graph.State(s); });
}

TEST(SettingsTable, HasItsRulesAndNoCycle) {
    const ASG_DepGraph graph;
    constexpr const char* owners[] = {
#define ASG_SETTING(name, owner, ...) #owner,
#include "albumist/settings/settings_table.inc"
#undef ASG_SETTING
    };
    std::map<std::string, int> rules;
    int pairs = 0;
    for (Setting dependent : AllSettings()) {
        EXPECT_FALSE(graph.Follows(dependent, dependent));
        for (Setting prerequisite : AllSettings()) {
            if (graph.FollowsDirectly(dependent, prerequisite))
                rules[owners[static_cast<int>(dependent)]]++;
            pairs += graph.Follows(dependent, prerequisite);
        }
    }
    SCOPED_TRACE("Where settings_table.inc was changed on purpose, its new counts belong here.");
    EXPECT_EQ(all_count, 141);
    EXPECT_EQ(rules, (std::map<std::string, int>{
                         {"album_mode", 73}, {"margins", 22}, {"photo", 49}, {"print", 167}}));
    EXPECT_EQ(pairs, 4260);
}

TEST(SettingsTable, ANewValueChangesItsDependentsAndMakesTheirsStale) {
    ASG_DepGraph graph = ValidGraph();
    graph.SetValid(Setting::PrinterOpened);
    EXPECT_EQ(CountIn(graph, STG_State::changed), 29);
    EXPECT_EQ(CountIn(graph, STG_State::stale), 67);
    EXPECT_EQ(CountIn(graph, STG_State::valid), all_count - 29 - 67);

    graph = ValidGraph();
    graph.SetValid(Setting::PageOrientationPref);
    EXPECT_EQ(graph.State(Setting::Orientation), STG_State::changed);
    EXPECT_EQ(CountIn(graph, STG_State::changed), 1);
    graph.SetValidIf(Setting::Orientation, false);
    EXPECT_EQ(std::ranges::count_if(AllSettings(), [&](Setting s) { return graph.ClearStale(s); }),
              42);
    EXPECT_EQ(CountIn(graph, STG_State::valid), all_count);
}

TEST(SettingsTable, WhatWasNeverComputedStaysSo) {
    ASG_DepGraph graph;
    graph.SetValid(Setting::PrinterOpened);
    graph.MarkChangedIfPending(Setting::PrinterList);
    graph.InvalidateAll();
    EXPECT_EQ(graph.State(Setting::PrinterOpened), STG_State::changed);
    EXPECT_EQ(CountIn(graph, STG_State::uncomputed), all_count - 1);
}

struct Listener : STG_ControlSet {
    explicit Listener(std::function<void()> on_change) : changed(std::move(on_change)) {}
    void OnSettingsChanged(STG_Orchestrator*) override { changed(); }
    std::function<void()> changed;
};

TEST(ControlSets, AreToldOnceEachInOrderUnlessSetAside) {
    STG_Orchestrator orchestrator;
    std::string told;
    Listener a([&] { told += "a"; });
    Listener b([&] { told += "b"; });
    Listener dialog([&] { told += "d"; });
    for (Listener* listener : {&a, &b, &a})
        orchestrator.RegisterControlSet(listener);
    EXPECT_FALSE(orchestrator.UnregisterControlSet(&dialog));
    orchestrator.NotifyControlSets();

    orchestrator.SuspendControlSets();
    orchestrator.RegisterControlSet(&dialog);
    orchestrator.NotifyControlSets();
    orchestrator.ResumeControlSets();
    orchestrator.NotifyControlSets();
    EXPECT_EQ(told, "abdab");

    a.changed = [&] { orchestrator.UnregisterControlSet(&b); };
    orchestrator.NotifyControlSets();
    EXPECT_EQ(told, "abdab");
}

} // namespace
