// Menus as data: lists of items, some of which open menus of their own. menu_bar.h shows one in a
// window and track_menu.h lets a person choose from one.
//
// A menu is named by a number, which no command has as its id. It belongs to whoever made it; a
// menu that an item opens belongs to the menu around it. Items are found by their place or, also in
// the menus below, by their id. Functions answer a menu or an item that is not there with false, -1
// or nothing.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/base/resource_records.h"

namespace platform {

using MenuHandle = uintptr_t; // 0: none.

// What an item looks like, and how a function finds it.
using MenuFlags = uint32_t;
constexpr MenuFlags MF_STRING = 0;
constexpr MenuFlags MF_BYCOMMAND = 0;
constexpr MenuFlags MF_GRAYED = 0x0001; // Cannot be chosen, like a disabled one.
constexpr MenuFlags MF_DISABLED = 0x0002;
constexpr MenuFlags MF_BITMAP = 0x0004; // Accepted; items show texts only.
constexpr MenuFlags MF_CHECKED = 0x0008;
constexpr MenuFlags MF_POPUP = 0x0010; // Opens a menu, whose handle stands in place of the id.
constexpr MenuFlags MF_HILITE = 0x0080;
constexpr MenuFlags MF_OWNERDRAW = 0x0100; // Measured and drawn by the owner of the open menu.
constexpr MenuFlags MF_BYPOSITION = 0x0400;
constexpr MenuFlags MF_SEPARATOR = 0x0800;
constexpr MenuFlags MF_DEFAULT = 0x1000;

struct MenuEntry {
    std::string text;       // "&Open...\tCtrl+O"
    uint32_t id = 0;        // 0 of separators and of items that open a menu.
    uint32_t state = 0;     // MenuFlags
    MenuHandle submenu = 0; // What the item opens.
    uintptr_t data = 0;     // The owner's own, for drawing.
    bool CanBeChosen() const { return !(state & (MF_GRAYED | MF_DISABLED | MF_SEPARATOR)); }
};

// A person's own text as that of an item or a button, where a single "&" would underline a letter.
std::string WithPlainLetters(std::string_view text);

MenuHandle CreatePopupMenu();
MenuHandle CreateMenu(const std::vector<MenuItem>& items);
MenuHandle LoadMenu(const ResourceName& id); // From the resource module; 0 when it has none.
bool DestroyMenu(MenuHandle menu);           // With all menus below it.
bool IsMenu(MenuHandle menu);

int GetMenuItemCount(MenuHandle menu);
std::vector<MenuEntry> GetMenuItems(MenuHandle menu);
std::optional<MenuEntry> GetMenuItemInfo(MenuHandle menu, uint32_t item, uint32_t flags);
// The flags of an item; of one that opens a menu only the low byte, and above it that menu's
// length. -1 without such an item.
uint32_t GetMenuState(MenuHandle menu, uint32_t item, uint32_t flags);
uint32_t GetMenuItemID(MenuHandle menu, int position); // -1 of an item that opens a menu.
MenuHandle GetSubMenu(MenuHandle menu, int position);
std::string GetMenuString(MenuHandle menu, uint32_t item, uint32_t flags);

// `id` is the menu to open when the flags have MF_POPUP.
bool AppendMenu(MenuHandle menu, uint32_t flags, uintptr_t id, std::string_view text = {});
void InsertMenu(MenuHandle menu, uint32_t item, uint32_t flags, uintptr_t id,
                std::string_view text = {});
// Replaces an item. One that opened a menu destroys that, unless it opens the same one again.
bool ModifyMenu(MenuHandle menu, uint32_t item, uint32_t flags, uintptr_t id,
                std::string_view text = {}, uintptr_t data = 0);
void DeleteMenu(MenuHandle menu, uint32_t item, uint32_t flags); // With what it opens.
void RemoveMenu(MenuHandle menu, uint32_t item, uint32_t flags); // Without that.

void CheckMenuItem(MenuHandle menu, uint32_t item, uint32_t flags);  // MF_CHECKED or not.
void EnableMenuItem(MenuHandle menu, uint32_t item, uint32_t flags); // MF_GRAYED or not.

// The menu that has a command directly in it, and the command's place there.
struct MenuPlace {
    MenuHandle menu = 0;
    int position = -1;        // Of the command.
    int position_in_bar = -1; // Of `menu` in the menu around it.
};
std::optional<MenuPlace> FindMenuCommand(MenuHandle menu, uint32_t id);

} // namespace platform
