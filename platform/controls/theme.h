// The one look of all controls: plain, flat and quiet. Colours that a parent can change through
// WM_CTLCOLOR are not here.
#pragma once

#include "platform/draw/device_context.h"
#include "platform/windows/system.h"

namespace platform {

struct Theme {
    Colour face = GetSysColor(COLOR_BTNFACE);
    Colour field = GetSysColor(COLOR_WINDOW);
    Colour text = GetSysColor(COLOR_BTNTEXT);
    Colour grey_text = GetSysColor(COLOR_GRAYTEXT);
    Colour line = GetSysColor(COLOR_BTNSHADOW); // Around fields and buttons.
    Colour faint_line = RGB(225, 231, 238);     // Around what is disabled.
    Colour accent = GetSysColor(COLOR_HIGHLIGHT);
    Colour accent_text = GetSysColor(COLOR_HIGHLIGHTTEXT);
    Colour hot = GetSysColor(COLOR_HOTLIGHT);    // What the mouse is on,
    Colour pressed = RGB(202, 219, 240);         // or presses.
    Colour faded_selection = RGB(220, 232, 246); // Of a control without the focus.
    int corner = 12;                             // Twice the radius of a round corner.
    int padding = 4;                             // Between an edge and a text.
};
const Theme& GetTheme();

enum class Look { normal, hot, pressed, disabled };

// The box of a push button, on which text is `accent_text` while it is hot. An accented one is
// that which the keys would press.
void DrawButtonBox(DeviceContext& context, const Rect& rect, Look look, bool accented);
// The box of a closed combo box.
void DrawChoiceBox(DeviceContext& context, const Rect& rect, Look look);
// The square of a check box or the circle of a radio button.
void DrawCheckMark(DeviceContext& context, const Rect& rect, bool round, int check, Look look);

enum class Direction { up, down, left, right };
void DrawArrow(DeviceContext& context, const Rect& rect, Direction direction, Colour colour);

constexpr int check_mark_size = 16;

} // namespace platform
