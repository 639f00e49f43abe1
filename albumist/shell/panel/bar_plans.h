// What stands in the five bars around the album's views, and at the foot of the two tab bars.
#pragma once

#include "albumist/shell/panel/panel_bar.h"

// Of each pair one is shown at a time.
extern const PanelBarPlan tab_bar_plan;
extern const PanelBarPlan narrow_tab_bar_plan;
extern const PanelBarPlan panel_bar_plan;
extern const PanelBarPlan collapsed_panel_bar_plan;

extern const PanelBarPlan action_bar_plan;

extern const PanelItems tab_bar_commands;
extern const PanelItems narrow_tab_bar_commands;
