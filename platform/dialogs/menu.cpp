#include "platform/dialogs/menu.h"

#include <algorithm>
#include <map>
#include <mutex>

#include "platform/dialogs/resource_module.h"

namespace platform {
namespace {

constexpr uint32_t nothing = static_cast<uint32_t>(-1);
constexpr uint32_t finding_flags = MF_BYPOSITION;

struct MenuStore {
    std::recursive_mutex mutex;
    std::map<MenuHandle, std::vector<MenuEntry>> menus;
    MenuHandle newest = 0x10000; // Above all command ids, so that neither is taken for the other.
};

MenuStore& Store() {
    static MenuStore store;
    return store;
}

// The store, locked for as long as this lives.
class Menus {
public:
    Menus() : lock_(Store().mutex) {}

    std::vector<MenuEntry>* Find(MenuHandle menu) {
        const auto found = Store().menus.find(menu);
        return found == Store().menus.end() ? nullptr : &found->second;
    }

    struct Place {
        std::vector<MenuEntry>* items = nullptr;
        size_t position = 0;
        MenuEntry& entry() const { return (*items)[position]; }
    };
    std::optional<Place> Find(MenuHandle menu, uint32_t item, uint32_t flags) {
        std::vector<MenuEntry>* items = Find(menu);
        if (!items)
            return {};
        if (flags & MF_BYPOSITION)
            return item < items->size() ? std::optional(Place{items, item}) : std::nullopt;
        for (size_t i = 0; i < items->size(); i++) {
            const MenuEntry& entry = (*items)[i];
            if (entry.submenu ? entry.submenu == item : entry.id == item)
                return Place{items, i};
            if (const auto below = entry.submenu ? Find(entry.submenu, item, 0) : std::nullopt)
                return below;
        }
        return {};
    }

private:
    std::lock_guard<std::recursive_mutex> lock_;
};

MenuEntry MakeEntry(uint32_t flags, uintptr_t id, std::string_view text, uintptr_t data) {
    MenuEntry entry;
    entry.text = text;
    entry.state = flags & ~finding_flags;
    entry.data = data;
    if (flags & MF_POPUP)
        entry.submenu = id;
    else
        entry.id = static_cast<uint32_t>(id);
    return entry;
}

void ChangeState(MenuHandle menu, uint32_t item, uint32_t flags, uint32_t bits) {
    Menus menus;
    if (const auto place = menus.Find(menu, item, flags))
        place->entry().state = (place->entry().state & ~bits) | (flags & bits);
}

} // namespace

std::string WithPlainLetters(std::string_view text) {
    std::string doubled;
    for (const char letter : text)
        doubled.append(letter == '&' ? 2 : 1, letter);
    return doubled;
}

MenuHandle CreatePopupMenu() {
    const Menus menus;
    const MenuHandle menu = ++Store().newest;
    Store().menus[menu];
    return menu;
}

MenuHandle CreateMenu(const std::vector<MenuItem>& items) {
    const MenuHandle menu = CreatePopupMenu();
    for (const MenuItem& item : items)
        AppendMenu(menu, item.state, item.state & MF_POPUP ? CreateMenu(item.items) : item.id,
                   item.text);
    return menu;
}

MenuHandle LoadMenu(const ResourceName& id) {
    const auto resources = GetResourceModule();
    const auto items = resources ? LoadMenu(*resources, id) : std::nullopt;
    return items ? CreateMenu(*items) : 0;
}

bool DestroyMenu(MenuHandle menu) {
    Menus menus;
    const std::vector<MenuEntry>* items = menus.Find(menu);
    if (!items)
        return false;
    const std::vector<MenuEntry> ended = *items;
    Store().menus.erase(menu);
    for (const MenuEntry& entry : ended)
        DestroyMenu(entry.submenu);
    return true;
}

bool IsMenu(MenuHandle menu) {
    return Menus().Find(menu) != nullptr;
}

int GetMenuItemCount(MenuHandle menu) {
    Menus menus;
    const std::vector<MenuEntry>* items = menus.Find(menu);
    return items ? static_cast<int>(items->size()) : -1;
}

std::vector<MenuEntry> GetMenuItems(MenuHandle menu) {
    Menus menus;
    const std::vector<MenuEntry>* items = menus.Find(menu);
    return items ? *items : std::vector<MenuEntry>();
}

std::optional<MenuEntry> GetMenuItemInfo(MenuHandle menu, uint32_t item, uint32_t flags) {
    Menus menus;
    const auto place = menus.Find(menu, item, flags);
    return place ? std::optional(place->entry()) : std::nullopt;
}

uint32_t GetMenuState(MenuHandle menu, uint32_t item, uint32_t flags) {
    Menus menus;
    const auto place = menus.Find(menu, item, flags);
    if (!place)
        return nothing;
    const MenuEntry& entry = place->entry();
    if (!entry.submenu)
        return entry.state;
    const auto length = static_cast<uint32_t>(std::max(GetMenuItemCount(entry.submenu), 0));
    return (entry.state & 0xFF) | (length & 0xFF) << 8;
}

uint32_t GetMenuItemID(MenuHandle menu, int position) {
    Menus menus;
    const auto place = menus.Find(menu, static_cast<uint32_t>(position), MF_BYPOSITION);
    return !place || place->entry().submenu ? nothing : place->entry().id;
}

MenuHandle GetSubMenu(MenuHandle menu, int position) {
    Menus menus;
    const auto place = menus.Find(menu, static_cast<uint32_t>(position), MF_BYPOSITION);
    return place ? place->entry().submenu : 0;
}

std::string GetMenuString(MenuHandle menu, uint32_t item, uint32_t flags) {
    Menus menus;
    const auto place = menus.Find(menu, item, flags);
    return place ? place->entry().text : std::string();
}

bool AppendMenu(MenuHandle menu, uint32_t flags, uintptr_t id, std::string_view text) {
    Menus menus;
    std::vector<MenuEntry>* items = menus.Find(menu);
    if (items)
        items->push_back(MakeEntry(flags, id, text, 0));
    return items != nullptr;
}

void InsertMenu(MenuHandle menu, uint32_t item, uint32_t flags, uintptr_t id,
                std::string_view text) {
    Menus menus;
    if (const auto place = menus.Find(menu, item, flags))
        place->items->insert(place->items->begin() + static_cast<std::ptrdiff_t>(place->position),
                             MakeEntry(flags, id, text, 0));
    else
        AppendMenu(menu, flags, id, text);
}

bool ModifyMenu(MenuHandle menu, uint32_t item, uint32_t flags, uintptr_t id, std::string_view text,
                uintptr_t data) {
    Menus menus;
    const auto place = menus.Find(menu, item, flags);
    if (!place)
        return false;
    const MenuHandle before = place->entry().submenu;
    place->entry() = MakeEntry(flags, id, text, data);
    if (before != place->entry().submenu)
        DestroyMenu(before);
    return true;
}

void RemoveMenu(MenuHandle menu, uint32_t item, uint32_t flags) {
    Menus menus;
    if (const auto place = menus.Find(menu, item, flags))
        place->items->erase(place->items->begin() + static_cast<std::ptrdiff_t>(place->position));
}

void DeleteMenu(MenuHandle menu, uint32_t item, uint32_t flags) {
    const Menus menus; // Locked all the while.
    const std::optional<MenuEntry> entry = GetMenuItemInfo(menu, item, flags);
    RemoveMenu(menu, item, flags);
    if (entry)
        DestroyMenu(entry->submenu);
}

void CheckMenuItem(MenuHandle menu, uint32_t item, uint32_t flags) {
    ChangeState(menu, item, flags, MF_CHECKED);
}

void EnableMenuItem(MenuHandle menu, uint32_t item, uint32_t flags) {
    ChangeState(menu, item, flags, MF_GRAYED | MF_DISABLED);
}

std::optional<MenuPlace> FindMenuCommand(MenuHandle menu, uint32_t id) {
    Menus menus;
    const std::vector<MenuEntry>* items = menus.Find(menu);
    for (int i = 0; items && i < std::ssize(*items); i++) {
        const MenuEntry& entry = (*items)[static_cast<size_t>(i)];
        if (!entry.submenu && !(entry.state & MF_SEPARATOR) && entry.id == id)
            return MenuPlace{menu, i, -1};
        auto below = entry.submenu ? FindMenuCommand(entry.submenu, id) : std::nullopt;
        if (below && below->menu == entry.submenu)
            below->position_in_bar = i;
        if (below)
            return below;
    }
    return {};
}

} // namespace platform
