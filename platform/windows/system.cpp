#include "platform/windows/system.h"

#include <mutex>
#include <set>

#include "platform/windows/host.h"
#include "platform/windows/message_queue.h"

namespace platform {

FontHandle GetCaptionFont() {
    static const FontHandle font =
        CreateFontIndirect({.face = GetDefaultGuiFont()->face, .height = -13, .weight = 700});
    return font;
}

FontHandle GetMenuFont() {
    return GetDefaultGuiFont();
}

Colour GetSysColor(SystemColour colour) {
    static constexpr Colour colours[] = {
        RGB(255, 255, 255), // COLOR_SCROLLBAR
        RGB(248, 250, 252), // COLOR_ACTIVECAPTION
        RGB(248, 250, 252), // COLOR_INACTIVECAPTION
        RGB(255, 255, 255), // COLOR_MENU
        RGB(255, 255, 255), // COLOR_WINDOW
        RGB(197, 208, 220), // COLOR_WINDOWFRAME
        RGB(73, 87, 96),    // COLOR_MENUTEXT
        RGB(32, 38, 44),    // COLOR_WINDOWTEXT
        RGB(68, 92, 116),   // COLOR_CAPTIONTEXT
        RGB(158, 172, 186), // COLOR_INACTIVECAPTIONTEXT
        RGB(44, 108, 188),  // COLOR_HIGHLIGHT
        RGB(255, 255, 255), // COLOR_HIGHLIGHTTEXT
        RGB(220, 232, 246), // COLOR_HOTLIGHT
        RGB(248, 250, 252), // COLOR_BTNFACE
        RGB(197, 208, 220), // COLOR_BTNSHADOW
        RGB(255, 255, 255), // COLOR_BTNHIGHLIGHT
        RGB(75, 100, 120),  // COLOR_BTNTEXT
        RGB(158, 172, 186), // COLOR_GRAYTEXT
        RGB(75, 100, 120),  // COLOR_INFOTEXT
        RGB(248, 250, 252), // COLOR_INFOBK
    };
    static_assert(std::size(colours) == COLOR_COUNT);
    return colour >= 0 && colour < COLOR_COUNT ? colours[colour] : black;
}

Rect GetScreenRect() {
    Rect all;
    for (const Rect& screen : GetHost().Screens(false))
        all = Unite(all, screen);
    return all;
}

Rect GetWorkArea() {
    const std::vector<Rect> screens = GetHost().Screens(true);
    return screens.empty() ? Rect{0, 0, 1024, 768} : screens.front();
}

Rect GetWorkArea(Point point) {
    return GetWorkArea(MakeRect(point, {1, 1}));
}

Rect GetWorkArea(const Rect& rect) {
    // Whole screens are compared: a point on a panel belongs to that panel's screen.
    const std::vector<Rect> screens = GetHost().Screens(false);
    const std::vector<Rect> work_areas = GetHost().Screens(true);
    const Rect wanted = rect.empty() ? MakeRect(rect.corner(), {1, 1}) : rect;
    Rect best = GetWorkArea();
    int64_t most = 0;
    for (size_t i = 0; i < std::min(screens.size(), work_areas.size()); i++) {
        const Rect shown = Intersect(wanted, screens[i]);
        if (const int64_t area = int64_t{shown.width()} * shown.height(); area > most) {
            most = area;
            best = work_areas[i];
        }
    }
    return best;
}

void MessageBeep() {
    GetHost().Beep();
}

void NotifySettingChange(std::string_view section) {
    // Posted, so the name has to stay: there are only a few.
    static std::mutex mutex;
    static std::set<std::string, std::less<>> names;
    const char* name = nullptr;
    {
        const std::lock_guard lock(mutex);
        name = names.emplace(section).first->c_str();
    }
    for (const WindowHandle window : EnumWindows())
        PostMessage(window, WM_SETTINGCHANGE, 0, AsLParam(name));
}

} // namespace platform
