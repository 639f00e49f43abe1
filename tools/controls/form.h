// A form with every control.
#pragma once

#include "platform/windows/types.h"

namespace controls_demo {

// The ids of those that a picture uses.
constexpr int id_combo = 10;
constexpr int id_tree = 11;
constexpr int id_rich_edit = 12;
constexpr int id_list_view = 13;
constexpr int id_edit = 14;

platform::WindowHandle MakeForm();

} // namespace controls_demo
