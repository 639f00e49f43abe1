#include "platform/windows/system.h"

#include <mutex>
#include <set>

#include "platform/windows/host.h"
#include "platform/windows/message_queue.h"

namespace platform {

FontHandle GetCaptionFont() {
    static const FontHandle font =
        CreateFontIndirect({.face = GetDefaultGuiFont()->face, .height = -12, .weight = 700});
    return font;
}

FontHandle GetMenuFont() {
    static const FontHandle font =
        CreateFontIndirect({.face = GetDefaultGuiFont()->face, .height = -12});
    return font;
}

Colour GetSysColor(SystemColour colour) {
    static constexpr Colour colours[] = {
        RGB(238, 240, 242), // COLOR_SCROLLBAR
        RGB(225, 230, 236), // COLOR_ACTIVECAPTION
        RGB(240, 242, 244), // COLOR_INACTIVECAPTION
        RGB(250, 251, 252), // COLOR_MENU
        RGB(255, 255, 255), // COLOR_WINDOW
        RGB(168, 176, 184), // COLOR_WINDOWFRAME
        RGB(32, 38, 44),    // COLOR_MENUTEXT
        RGB(32, 38, 44),    // COLOR_WINDOWTEXT
        RGB(44, 56, 68),    // COLOR_CAPTIONTEXT
        RGB(130, 138, 146), // COLOR_INACTIVECAPTIONTEXT
        RGB(44, 108, 188),  // COLOR_HIGHLIGHT
        RGB(255, 255, 255), // COLOR_HIGHLIGHTTEXT
        RGB(220, 232, 246), // COLOR_HOTLIGHT
        RGB(243, 245, 247), // COLOR_BTNFACE
        RGB(188, 196, 204), // COLOR_BTNSHADOW
        RGB(255, 255, 255), // COLOR_BTNHIGHLIGHT
        RGB(32, 38, 44),    // COLOR_BTNTEXT
        RGB(144, 152, 160), // COLOR_GRAYTEXT
        RGB(32, 38, 44),    // COLOR_INFOTEXT
        RGB(255, 252, 232), // COLOR_INFOBK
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
    for (const Rect& screen : GetHost().Screens(true))
        if (screen.Contains(point))
            return screen;
    return GetWorkArea();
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
