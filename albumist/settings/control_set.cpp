#include "albumist/settings/control_set.h"

#include <algorithm>
#include <utility>

void STG_Orchestrator::RegisterControlSet(STG_ControlSet* control_set) {
    if (std::ranges::count(control_sets_, control_set) == 0)
        control_sets_.push_back(control_set);
}

bool STG_Orchestrator::UnregisterControlSet(STG_ControlSet* control_set) {
    // One that ends while it is set aside must not come back.
    size_t found = std::erase(control_sets_, control_set);
    for (ControlSets& control_sets : suspended_)
        found += std::erase(control_sets, control_set);
    return found > 0;
}

void STG_Orchestrator::NotifyControlSets() {
    Notify(&STG_ControlSet::OnSettingsChanged);
}

void STG_Orchestrator::NotifyControlSetsFailed() {
    Notify(&STG_ControlSet::OnSettingsFailed);
}

void STG_Orchestrator::Notify(void (STG_ControlSet::*event)(STG_Orchestrator*)) {
    // Control sets may come and go while they are told.
    for (STG_ControlSet* control_set : ControlSets(control_sets_)) {
        if (std::ranges::count(control_sets_, control_set) > 0)
            (control_set->*event)(this);
    }
}

void STG_Orchestrator::SuspendControlSets() {
    suspended_.push_back(std::exchange(control_sets_, {}));
}

void STG_Orchestrator::ResumeControlSets() {
    if (suspended_.empty())
        return;
    control_sets_ = std::move(suspended_.back());
    suspended_.pop_back();
}
