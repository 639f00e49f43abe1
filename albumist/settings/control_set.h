// Windows that show settings do not remember them. They register with an orchestrator, are told
// after each change, and ask again for whatever they show. The album's settings, its views and the
// artwork each have such an orchestrator.
#pragma once

#include <vector>

class STG_Orchestrator;

class STG_ControlSet {
public:
    virtual ~STG_ControlSet() = default;
    // Without an orchestrator, the control set is to refresh from its own source.
    virtual void OnSettingsChanged(STG_Orchestrator* orchestrator) = 0;
    // A change could not be applied, and the person has been told.
    virtual void OnSettingsFailed(STG_Orchestrator*) {}
};

class STG_Orchestrator {
public:
    virtual ~STG_Orchestrator() = default;

    void RegisterControlSet(STG_ControlSet* control_set);   // Once is enough; twice does no harm.
    bool UnregisterControlSet(STG_ControlSet* control_set); // False when it was not registered.

    // In the order of registration. What a control set throws reaches the caller.
    void NotifyControlSets();
    void NotifyControlSetsFailed();

    // Sets all control sets aside, and brings them back in the place of those registered since.
    void SuspendControlSets();
    void ResumeControlSets();

private:
    void Notify(void (STG_ControlSet::*event)(STG_Orchestrator*));

    using ControlSets = std::vector<STG_ControlSet*>;
    ControlSets control_sets_;
    std::vector<ControlSets> suspended_;
};
