// The line of texts at the bottom of a window: the class "msctls_statusbar32". It places itself
// there whenever it hears WM_SIZE. Its window text is that of the first part.
#pragma once

#include "platform/windows/messages.h"

namespace platform {

constexpr uint32_t SBARS_SIZEGRIP = 0x0100; // Its right corner sizes the window.

using StatusBarMessage = uint32_t;
constexpr StatusBarMessage SB_SETTEXT = WM_USER + 1; // w: part, l: const char*.
constexpr StatusBarMessage SB_GETTEXT = WM_USER + 2; // w: part, l: std::string*. The length.
// w: how many, l: const int*, their right edges; -1 for the bar's.
constexpr StatusBarMessage SB_SETPARTS = WM_USER + 4;

void RegisterStatusBar();

} // namespace platform
