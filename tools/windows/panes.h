// The parts of the demonstration window.
#pragma once

#include "platform/windows/windows.h"

namespace demo {

void RegisterPanes();

// What the panes tell each other: a line for the log, as a posted message with a text to delete.
constexpr uint32_t add_line = platform::WM_APP + 1;
void Log(platform::WindowHandle pane, const std::string& line);

} // namespace demo
