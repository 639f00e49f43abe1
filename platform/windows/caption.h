// The caption of a window without skins: the program's icon, the title, and buttons at the right.
// It looks like that of the program's skinned windows.
#pragma once

#include <vector>

#include "platform/windows/window.h"

namespace platform {

// In all its sizes, the largest first. Windows that are made from now on show it in their caption
// and on the desktop.
void SetProgramIcon(std::vector<IconHandle> sizes);
std::vector<IconHandle> GetProgramIcon();

// Which button the mouse is on, by its hit code.
struct CaptionMouse {
    int hit_code = 0;
    bool pressed = false;
    bool operator==(const CaptionMouse&) const = default;
};

// Of a button in the caption `band`; empty when the window has no such button.
Rect CaptionButtonRect(WindowHandle window, const Rect& band, int hit_code);
// The hit code of a point in the band.
int CaptionHitTest(WindowHandle window, const Rect& band, Point point);
void DrawCaption(DeviceContext& context, WindowHandle window, const Rect& band, CaptionMouse mouse);

} // namespace platform
