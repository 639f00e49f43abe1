// The standard controls. Their classes have to be registered once before a window uses them.
#pragma once

#include "platform/controls/button.h"
#include "platform/controls/combo_box.h"
#include "platform/controls/control.h"
#include "platform/controls/edit.h"
#include "platform/controls/list_box.h"
#include "platform/controls/list_view.h"
#include "platform/controls/progress_bar.h"
#include "platform/controls/rich_edit.h"
#include "platform/controls/static.h"
#include "platform/controls/status_bar.h"
#include "platform/controls/tool_tip.h"
#include "platform/controls/track_bar.h"
#include "platform/controls/tree_view.h"
#include "platform/controls/up_down.h"

namespace platform {

// May be called again.
void RegisterControls();

} // namespace platform
