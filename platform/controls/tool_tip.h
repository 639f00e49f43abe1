// Tool tips: the class "tooltips_class32". A tool is a window, or a part of one, that gets a small
// text beside the mouse after it has rested there.
//
// Whoever owns the tools shows their mouse messages to the control with TTM_RELAYEVENT.
#pragma once

#include <optional>
#include <string>

#include "platform/controls/control.h"

namespace platform {

using ToolTipStyle = uint32_t;
constexpr ToolTipStyle TTS_ALWAYSTIP = 1; // Also while the tool's window is not active.
constexpr ToolTipStyle TTS_NOPREFIX = 2;  // & is a letter.

using ToolFlags = uint32_t;
constexpr ToolFlags TTF_IDISHWND = 1; // The tool is a whole window, and its id that window.

struct ToolInfo {
    uint32_t flags = 0;
    WindowHandle window = 0; // Is asked for texts; the rectangle lies in its client area.
    uintptr_t id = 0;
    Rect rect = {};
    std::optional<std::string> text = {}; // Nothing: TTN_NEEDTEXT asks whenever the tip is to show.
};

using ToolTipMessage = uint32_t;
constexpr ToolTipMessage TTM_ACTIVATE = WM_USER + 1;   // w: on. Off and on starts the delay anew.
constexpr ToolTipMessage TTM_ADDTOOL = WM_USER + 4;    // l: const ToolInfo*.
constexpr ToolTipMessage TTM_RELAYEVENT = WM_USER + 7; // l: const Message*.

// Sent to the tool's window; the header's id is that of the tool. No text, no tip. A screen reader
// that wants to name the tool asks too, for itself: then no window is named in the header.
constexpr uint32_t TTN_NEEDTEXT = static_cast<uint32_t>(-520);
struct ToolTipText : NotifyHeader {
    std::string text;
    uint32_t flags = 0; // Of the tool.
};

void RegisterToolTip();

} // namespace platform
