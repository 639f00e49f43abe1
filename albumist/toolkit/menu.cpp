#include "albumist/toolkit/menu.h"

#include "albumist/toolkit/menu_wnd.h"
#include "platform/base/text.h"
#include "platform/dialogs/track_menu.h"

using namespace platform;

namespace {

void RewriteItem(MenuHandle menu, size_t position, const MenuEntry& item) {
    ModifyMenu(menu, static_cast<uint32_t>(position), item.state | MF_BYPOSITION,
               item.submenu ? item.submenu : item.id, item.text, item.data);
}

} // namespace

VQK_Menu::VQK_Menu() = default;

void VQK_Menu::Prepare(MenuHandle menu, const VQK_MenuSkin& skin) {
    Attach(menu);
    skin_ = skin;
    items_ = GetMenuItems(menu);
    for (size_t position = 0; position < items_.size(); ++position) {
        MenuEntry drawn = items_[position];
        drawn.text.clear();
        drawn.state |= MF_OWNERDRAW;
        drawn.data = position;
        RewriteItem(menu, position, drawn);
    }
}

// A check or a grey that an item got meanwhile stays.
VQK_Menu::~VQK_Menu() {
    std::vector<MenuEntry> items = GetMenuItems(*this);
    for (size_t position = 0; position < items.size(); ++position) {
        MenuEntry& item = items[position];
        if (!(item.state & MF_OWNERDRAW) || item.data >= items_.size())
            continue;
        item.state &= ~MF_OWNERDRAW;
        item.text = items_[item.data].text;
        item.data = items_[item.data].data;
        RewriteItem(*this, position, item);
    }
}

// The window of the menu around this one has its object already.
WindowHandle VQK_Menu::FindPopupWindow() {
    for (const WindowHandle window : EnumThreadWindows(std::this_thread::get_id()))
        if (GetClassName(window) == "#32768" && !CWnd::FromHandle(window) &&
            !IsWindowVisible(window))
            return window;
    return 0;
}

void VQK_Menu::MeasureItem(platform::MeasureItem& item) {
    if (!popup_) {
        auto popup = std::make_unique<VQK_MenuWnd>(items_, skin_);
        if (!popup->SubclassWindow(FindPopupWindow()))
            return;
        popup_ = std::move(popup);
    }
    popup_->MeasureItem(item);
}

void VQK_Menu::DrawItem(platform::DrawItem& item) {
    if (popup_)
        popup_->DrawItem(item);
}

LResult VQK_Menu::OnMenuChar(char32_t character) const {
    for (size_t position = 0; position < items_.size(); ++position) {
        const MenuEntry& item = items_[position];
        size_t mnemonic = VQK_FindMnemonic(item.text);
        if (item.CanBeChosen() && mnemonic != std::string::npos &&
            NextCharacter(item.text, mnemonic) == character)
            return MakeLong(static_cast<int>(position), MNC_EXECUTE);
    }
    return 0;
}
