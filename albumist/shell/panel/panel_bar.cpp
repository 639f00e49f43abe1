#include "albumist/shell/panel/panel_bar.h"

#include "albumist/shell/panel/panel_page.h"
#include "platform/classes/exception.h"

using namespace platform;

AB_PanelBar::AB_PanelBar(const PanelBarPlan& plan, std::vector<AB_PanelPage*> parts)
    : plan_(plan), parts_(std::move(parts)) {}

const MessageMap& AB_PanelBar::GetMessageMap() const {
    static constexpr MessageEntry entries[] = {
        OnNotify<&AB_PanelBar::OnTipOfPicture>(TTN_NEEDTEXT, 0, UINT32_MAX),
    };
    static const MessageMap map = {entries, &VQK_DialogBar::GetMessageMap()};
    return map;
}

void AB_PanelBar::CreateIn(VQK_Root& root, WindowHandle frame) {
    AttachToRoot(root, plan_.background);
    if (!Create(frame, plan_.template_id, plan_.bar_style, plan_.template_id))
        throw CResourceException();
    SkinPanelItems(root, window(), plan_.items);
    for (AB_PanelPage* part : parts_)
        part->CreateIn(root, window(), plan_.parts_background);
}

void AB_PanelBar::LayOut(int length) {
    const bool lies = plan_.bar_style & CBRS_ALIGN_TOP;
    CL_Container all(lies ? CL_Kind::row : CL_Kind::column, window());
    AddPanelItems(all, window(), plan_.items, parts_);
    Size size = all.Measure();
    const int excess = size.width - length;
    (lies ? size.width : size.height) = length;
    all.Arrange(size);
    all.Place(MakeRect({}, size));
    if (lies && excess > 0)
        Squeeze(excess);
}

// In a narrow window each button gives some of the room around its words, so that none is cut off.
void AB_PanelBar::Squeeze(int excess) {
    std::vector<WindowHandle> buttons;
    for (const PanelItem& item : plan_.items)
        if (const WindowHandle button = Item(item.id); item.id && IsWindowVisible(button))
            buttons.push_back(button);
    const int count = static_cast<int>(buttons.size());
    for (int i = 0; i < count; i++) {
        Rect place = GetPlaceInParent(buttons[static_cast<size_t>(i)]);
        place.left -= excess * i / count;
        place.right -= excess * (i + 1) / count;
        MoveWindow(buttons[static_cast<size_t>(i)], place);
    }
}

// The bar shows the tips of all its pages. Only a button without words needs one.
bool AB_PanelBar::OnTipOfPicture(NotifyHeader& notice) {
    const WindowHandle control = notice.id;
    const bool has_words = GetWindowText(control).find_first_not_of(' ') != std::string::npos;
    if (GetClassName(control) == "Button" && !has_words)
        OnToolTipText(notice);
    return true;
}
