#include "albumist/toolkit/menu_bar.h"

#include "platform/windows/system.h"

using namespace platform;

VQK_MenuBar::VQK_MenuBar(const VWDX_Display& display, const VQK_WindowSkin& skin)
    : skin_(skin.menu), titles_group_(VWDX_Node::Group(display)),
      highlight_(display, *skin.menu_bar_highlight), band_(display, *skin.menu_bar),
      group_(VWDX_Node::Group(display, VWD_GROUP_OVER,
                              {titles_group_, highlight_.GetNode(), band_.GetNode()})) {
    band_.SetState(VQK_NORMAL);
}

void VQK_MenuBar::Layout(MenuHandle menu, const Rect& band) {
    constexpr int padding = 5; // On each side of a title, and before the first cell.
    band_.Place(band);
    const std::vector<MenuEntry> items = GetMenuItems(menu);
    const FontHandle font = VQK_CreateFont(GetMenuFont(), skin_.font);
    titles_.resize(items.size());
    int left = band.left + padding;
    for (size_t i = 0; i < items.size(); ++i) {
        Title& title = titles_[i];
        if (!title.text.GetNode()) {
            title.text = VQK_TextLeaf(group_.display());
            titles_group_.SetChild(static_cast<int>(i), title.text.GetNode());
        }
        title.text.Set(items[i].text, font, skin_.text_colour,
                       {.mnemonics = VQK_Mnemonics::underlined},
                       {left + padding, band.top, band.right, band.bottom});
        const int right = left + static_cast<int>(title.text.width()) + 2 * padding;
        title.cell = {left, band.top, right, band.bottom};
        left = right;
    }
}

int VQK_MenuBar::ItemAt(Point point) const {
    for (int item = 0; item < count(); ++item)
        if (GetCell(item).Contains(point))
            return item;
    return -1;
}

const Rect& VQK_MenuBar::GetCell(int item) const {
    return titles_.at(static_cast<size_t>(item)).cell;
}

void VQK_MenuBar::Highlight(int item, VQK_State state) {
    if (item >= 0)
        highlight_.Place(GetCell(item));
    highlight_.SetState(item >= 0 ? state : VQK_HIDDEN);
}
