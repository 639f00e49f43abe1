#include "platform/dialogs/menu_bar.h"

#include <memory>
#include <utility>

#include "platform/base/text.h"
#include "platform/dialogs/menu_popup.h"
#include "platform/dialogs/resource_module.h"
#include "platform/dialogs/track_menu.h"
#include "platform/windows/frame.h"
#include "platform/windows/windows.h"

namespace platform {
namespace {

constexpr int item_margin = 9;

// Destroyed with its window.
struct OwnedMenu {
    explicit OwnedMenu(MenuHandle handle) : menu(handle) {}
    ~OwnedMenu() { DestroyMenu(menu); }
    OwnedMenu(const OwnedMenu&) = delete;
    OwnedMenu& operator=(const OwnedMenu&) = delete;
    MenuHandle menu = 0;
};
using MenuProperty = std::shared_ptr<OwnedMenu>;

bool HasBar(WindowHandle window) {
    return GetMenu(window) != 0 && !(GetWindowStyle(window) & WS_CHILD);
}

// In the window, from its corner.
Rect BarPlace(WindowHandle window) {
    const Rect outside = GetWindowRect(window);
    Rect bar = InsideFrame(outside, GetWindowStyle(window), GetWindowExStyle(window));
    bar = Move(bar, -outside.corner());
    bar.bottom = std::min(bar.bottom, bar.top + system_metrics.menu_height + 4);
    return bar;
}

std::vector<Rect> ItemPlaces(WindowHandle window) {
    const WindowContext context = GetDC(0);
    context->SelectFont(GetMenuFont());
    const Rect bar = BarPlace(window);
    std::vector<Rect> places;
    int x = bar.left;
    for (const MenuEntry& item : GetMenuItems(GetMenu(window))) {
        std::string text = item.text;
        Rect measured;
        context->DrawText(text, measured, DT_SINGLELINE | DT_CALCRECT);
        places.push_back({x, bar.top, x + measured.width() + 2 * item_margin, bar.bottom});
        x = places.back().right;
    }
    return places;
}

int ItemAt(WindowHandle window, Point on_screen) {
    const Point point = on_screen - GetWindowRect(window).corner();
    const std::vector<Rect> places = ItemPlaces(window);
    for (size_t i = 0; i < places.size(); i++)
        if (places[i].Contains(point))
            return static_cast<int>(i);
    return -1;
}

void PaintBar(WindowHandle window) {
    const WindowContext context = GetWindowDC(window);
    const std::vector<Rect> places = ItemPlaces(window);
    const std::vector<MenuEntry> items = GetMenuItems(GetMenu(window));
    const int hot = GetPropAs<int>(window, "hot menu", -1);
    context->FillRect(BarPlace(window), GetSysColor(COLOR_MENU));
    context->IntersectClipRect(BarPlace(window));
    context->SelectFont(GetMenuFont());
    context->SetTransparent(true);
    for (size_t i = 0; i < places.size() && i < items.size(); i++) {
        const bool lit = static_cast<int>(i) == hot;
        if (lit)
            context->FillRect(places[i], GetSysColor(COLOR_HIGHLIGHT));
        context->SetTextColor(GetSysColor(!items[i].CanBeChosen() ? COLOR_GRAYTEXT
                                          : lit                   ? COLOR_HIGHLIGHTTEXT
                                                                  : COLOR_MENUTEXT));
        context->DrawText(items[i].text, places[i], DT_SINGLELINE | DT_VCENTER | DT_CENTER);
    }
}

void LightItem(WindowHandle window, int item) {
    if (GetPropAs<int>(window, "hot menu", -1) == item || !IsWindow(window))
        return;
    SetProp(window, "hot menu", item);
    PaintBar(window);
}

// Opens the menu of an item, and then whichever the person goes on to.
void OpenFrom(WindowHandle window, int item, bool by_key) {
    SendMessage(window, WM_INITMENU, GetMenu(window));
    OpenBar bar;
    bar.item_at = [window](Point point) { return ItemAt(window, point); };
    bar.next = item;
    while (bar.next >= 0 && HasBar(window)) {
        const std::vector<Rect> places = ItemPlaces(window);
        bar.count = static_cast<int>(places.size());
        if (bar.next >= bar.count)
            break;
        bar.current = std::exchange(bar.next, -1);
        LightItem(window, bar.current);
        const MenuHandle menu = GetSubMenu(GetMenu(window), bar.current);
        if (!menu) {
            PostMessage(window, WM_COMMAND, GetMenuItemID(GetMenu(window), bar.current));
            break;
        }
        const Rect place =
            Move(places[static_cast<size_t>(bar.current)], GetWindowRect(window).corner());
        TrackBarMenu(menu, place, window, bar, by_key);
    }
    LightItem(window, -1);
}

// Alt with the letter that an item underlines.
bool OpenByKey(WindowHandle window, char32_t character) {
    std::string typed;
    AppendCharacter(typed, character);
    const std::vector<MenuEntry> items = GetMenuItems(GetMenu(window));
    for (size_t i = 0; i < items.size(); i++) {
        const size_t mark = items[i].text.find('&');
        if (mark != std::string::npos && mark + 1 < items[i].text.size() &&
            EqualNoCase(items[i].text.substr(mark + 1, typed.size()), typed)) {
            OpenFrom(window, static_cast<int>(i), true);
            return true;
        }
    }
    return false;
}

LResult FrameProcedure(WindowHandle window, uint32_t message, WParam wparam, LParam lparam) {
    // What a window inside left unanswered is no click on this one.
    if (message == WM_CONTEXTMENU && wparam == window && ShowSystemMenu(window, PointOf(lparam)))
        return 1;
    if (!HasBar(window))
        return DefWindowProc(window, message, wparam, lparam);
    switch (message) {
    case WM_NCCALCSIZE: {
        const LResult result = DefWindowProc(window, message, wparam, lparam);
        Rect& client = FromLParam<NcCalcSizeParams>(lparam)->client;
        client.top = std::min(client.bottom, client.top + system_metrics.menu_height + 4);
        return result;
    }
    case WM_NCHITTEST:
        if (BarPlace(window).Contains(PointOf(lparam) - GetWindowRect(window).corner()))
            return HTMENU;
        break;
    case WM_NCPAINT:
    case WM_NCACTIVATE: {
        const LResult result = DefWindowProc(window, message, wparam, lparam);
        PaintBar(window);
        return result;
    }
    case WM_NCMOUSEMOVE:
        LightItem(window, wparam == HTMENU ? ItemAt(window, PointOf(lparam)) : -1);
        TrackMouseEvent(window, TME_LEAVE | TME_NONCLIENT);
        break;
    case WM_NCMOUSELEAVE:
        LightItem(window, -1);
        break;
    case WM_NCLBUTTONDOWN:
        if (wparam == HTMENU) {
            if (const int item = ItemAt(window, PointOf(lparam)); item >= 0)
                OpenFrom(window, item, false);
            return 0;
        }
        break;
    case WM_GETOBJECT: {
        const LResult result = DefWindowProc(window, message, wparam, lparam);
        std::vector<Rect> places = ItemPlaces(window);
        for (Rect& place : places)
            place = Move(place, GetWindowRect(window).corner());
        DescribeMenuBar(*FromLParam<Accessible>(lparam), places);
        return result;
    }
    case WM_SYSCOMMAND:
        if ((wparam & 0xFFF0) == SC_KEYMENU && OpenByKey(window, static_cast<char32_t>(lparam)))
            return 0;
        break;
    default:
        break;
    }
    return DefWindowProc(window, message, wparam, lparam);
}

MenuHandle MakeSystemMenu() {
    const MenuHandle menu = CreatePopupMenu();
    AppendMenu(menu, 0, SC_RESTORE, LoadStandardText(text_restore));
    AppendMenu(menu, 0, SC_MOVE, LoadStandardText(text_move));
    AppendMenu(menu, 0, SC_SIZE, LoadStandardText(text_size));
    AppendMenu(menu, 0, SC_MINIMIZE, LoadStandardText(text_minimize));
    AppendMenu(menu, 0, SC_MAXIMIZE, LoadStandardText(text_maximize));
    AppendMenu(menu, MF_SEPARATOR, 0);
    AppendMenu(menu, MF_DEFAULT, SC_CLOSE, LoadStandardText(text_close));
    return menu;
}

} // namespace

void RegisterFrameClass() {
    RegisterClass({.name = std::string(frame_class),
                   .procedure = FrameProcedure,
                   .background = CreateSolidBrush(GetSysColor(COLOR_BTNFACE))});
}

void DescribeMenuBar(Accessible& window, const std::vector<Rect>& places) {
    const std::vector<MenuEntry> items = GetMenuItems(GetMenu(window.window));
    if (items.empty() || places.size() != items.size())
        return;
    Accessible bar;
    bar.role = AccessibleRole::menu_bar;
    // A frame that draws its bar itself knows better than the one that it is made of.
    std::erase_if(window.parts, [&](const Accessible& part) { return part.role == bar.role; });
    bar.window = window.window;
    bar.place = places.front();
    for (size_t i = 0; i < items.size(); i++) {
        bar.place = Unite(bar.place, places[i]);
        bar.parts.push_back(DescribeItem(items[i], window.window, places[i]));
    }
    window.parts.push_back(std::move(bar));
}

bool SetMenu(WindowHandle window, MenuHandle menu) {
    if (!IsWindow(window))
        return false;
    if (const auto before = GetPropAs<MenuProperty>(window, "menu"))
        before->menu = 0;
    SetProp(window, "menu", std::make_shared<OwnedMenu>(menu));
    return SetWindowPos(window, 0, 0, 0, 0, 0,
                        SWP_NOMOVE | SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE | SWP_FRAMECHANGED);
}

MenuHandle GetMenu(WindowHandle window) {
    const auto held = GetPropAs<MenuProperty>(window, "menu");
    return held ? held->menu : 0;
}

bool DrawMenuBar(WindowHandle window) {
    return RedrawWindow(window, nullptr, nullptr, RDW_FRAME | RDW_INVALIDATE | RDW_NOCHILDREN);
}

bool ShowSystemMenu(WindowHandle window, Point on_screen) {
    const LResult place = SendMessage(window, WM_NCHITTEST, 0, MakeLong(on_screen));
    const uint32_t style = GetWindowStyle(window);
    if ((place != HTCAPTION && place != HTSYSMENU) || !(style & WS_SYSMENU) || style & WS_CHILD ||
        ClientToScreen(window, GetClientRect(window)).Contains(on_screen))
        return false;
    const bool zoomed = IsZoomed(window);
    const std::pair<uint32_t, bool> possible[] = {
        {SC_RESTORE, zoomed},
        {SC_MOVE, !zoomed},
        {SC_SIZE, !zoomed && style & WS_THICKFRAME},
        {SC_MINIMIZE, style & WS_MINIMIZEBOX},
        {SC_MAXIMIZE, !zoomed && style & WS_MAXIMIZEBOX},
    };
    const MenuHandle menu = GetSystemMenu(window);
    for (const auto& [command, can_be_done] : possible)
        EnableMenuItem(menu, command, can_be_done ? 0 : MF_GRAYED);
    if (const uint32_t command = TrackPopupMenu(menu, on_screen, window))
        PostMessage(window, WM_SYSCOMMAND, command, MakeLong(GetCursorPos()));
    return true;
}

MenuHandle GetSystemMenu(WindowHandle window) {
    auto held = GetPropAs<MenuProperty>(window, "system menu");
    if (held || !IsWindow(window))
        return held ? held->menu : 0;
    held = std::make_shared<OwnedMenu>(MakeSystemMenu());
    SetProp(window, "system menu", held);
    return held->menu;
}

} // namespace platform
