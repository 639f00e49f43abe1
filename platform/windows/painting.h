// How windows get painted. A window collects what is out of date in its update region; WM_PAINT
// comes when nothing else waits, and painting through BeginPaint makes the region valid.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "platform/draw/device_context.h"
#include "platform/windows/types.h"

namespace platform {

// A device context on a window's pixels. Its end shows what was drawn.
using WindowContext = std::unique_ptr<DeviceContext>;

// None when there is no such window. On a hidden window it draws nothing. With the style
// WS_CLIPCHILDREN it leaves out the children, else it draws over them.
WindowContext GetDC(WindowHandle window);       // The client area; 0 for measuring on the screen.
WindowContext GetWindowDC(WindowHandle window); // With the frame, from the window's corner.

// Painting within WM_PAINT: clipped to what is out of date, which is valid from here on. Sends
// WM_NCPAINT and WM_ERASEBKGND first when they are due.
struct PaintStruct {
    WindowContext context;
    Rect rect;          // Around the part to paint, in client coordinates.
    bool erase = false; // The background still has to be filled.
};
PaintStruct BeginPaint(WindowHandle window);

// Nothing as rectangle or region stands for the whole client area.
bool InvalidateRect(WindowHandle window, const Rect* rect = nullptr, bool erase = true);
bool ValidateRect(WindowHandle window, const Rect* rect = nullptr);
bool GetUpdateRect(WindowHandle window, Rect* rect = nullptr); // False when nothing is out of date.
Region GetUpdateRgn(WindowHandle window);
// Sends WM_PAINT at once when something is out of date, to the children too.
bool UpdateWindow(WindowHandle window);

// What was drawn in letters on a window's client area, and still stands there. From the top down.
struct WrittenText {
    std::string text;
    Rect place; // In client coordinates.
    bool operator==(const WrittenText&) const = default;
};
std::vector<WrittenText> GetWrittenTexts(WindowHandle window);

using RedrawFlags = uint32_t;
constexpr RedrawFlags RDW_INVALIDATE = 0x0001;
constexpr RedrawFlags RDW_ERASE = 0x0004;
constexpr RedrawFlags RDW_VALIDATE = 0x0008;
constexpr RedrawFlags RDW_NOCHILDREN = 0x0040;
constexpr RedrawFlags RDW_ALLCHILDREN = 0x0080;
constexpr RedrawFlags RDW_UPDATENOW = 0x0100;
constexpr RedrawFlags RDW_FRAME = 0x0400;
bool RedrawWindow(WindowHandle window, const Rect* rect, const Region* region, uint32_t flags);

} // namespace platform
