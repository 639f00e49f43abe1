#include "platform/classes/menu_object.h"

#include <map>
#include <utility>

#include "platform/dialogs/menu_bar.h"
#include "platform/dialogs/track_menu.h"
#include "platform/windows/messages.h"

namespace platform {
namespace {

// Menus belong to the thread that shows them.
thread_local std::map<MenuHandle, CMenu*> menu_objects;

// The object of the open menu that is asking.
CMenu* FindMeasuring(uint32_t item) {
    const TrackedMenu tracked = GetTrackedMenu();
    const MenuHandle menu = FindMenuOwning(tracked.menu, item);
    return CMenu::FromHandle(menu ? menu : FindMenuOwning(GetSystemMenu(tracked.owner), item));
}

} // namespace

bool CMenu::Attach(MenuHandle menu) {
    if (menu_ || !menu)
        return false;
    menu_ = menu;
    menu_objects[menu] = this;
    return true;
}

MenuHandle CMenu::Detach() {
    const auto found = menu_objects.find(menu_);
    if (found != menu_objects.end() && found->second == this)
        menu_objects.erase(found);
    return std::exchange(menu_, 0);
}

CMenu* CMenu::FromHandle(MenuHandle menu) {
    const auto found = menu_objects.find(menu);
    return found == menu_objects.end() ? nullptr : found->second;
}

bool CMenu::AnswerOwnerDraw(uint32_t message, LParam lparam) {
    if (message == WM_DRAWITEM) {
        auto& item = *FromLParam<platform::DrawItem>(lparam);
        CMenu* menu = item.type == ODT_MENU ? FromHandle(item.window) : nullptr;
        if (menu)
            menu->DrawItem(item);
        return menu != nullptr;
    }
    auto& item = *FromLParam<platform::MeasureItem>(lparam);
    CMenu* menu = item.type == ODT_MENU ? FindMeasuring(item.item) : nullptr;
    if (menu)
        menu->MeasureItem(item);
    return menu != nullptr;
}

MenuHandle FindMenuOwning(MenuHandle menu, uint32_t id) {
    const std::vector<MenuEntry> items = GetMenuItems(menu);
    for (const MenuEntry& item : items)
        if (item.submenu ? item.submenu == id : item.id == id)
            return menu;
    for (const MenuEntry& item : items)
        if (const MenuHandle below = item.submenu ? FindMenuOwning(item.submenu, id) : 0)
            return below;
    return 0;
}

} // namespace platform
