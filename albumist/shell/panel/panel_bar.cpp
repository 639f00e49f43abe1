#include "albumist/shell/panel/panel_bar.h"

#include <algorithm>
#include <cmath>

#include "albumist/shell/panel/panel_page.h"
#include "platform/classes/exception.h"

using namespace platform;

namespace {

// With the picture beside them.
int WidthOfWords(WindowHandle button) {
    const auto* skin = dynamic_cast<const VQK_Control*>(CWnd::FromHandle(button));
    const VQK_ImageLayout picture =
        (skin ? skin->GetImageLayout() : std::nullopt).value_or(VQK_ImageLayout());
    return CL_TextExtent(button, GetWindowText(button)).width + picture.size.width;
}

} // namespace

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

// In a narrow window the buttons give the room beside them and around their words, so that none is
// cut off.
void AB_PanelBar::Squeeze(int excess) {
    constexpr int widest_gap = 3;
    struct Squeezed {
        WindowHandle button;
        int gap; // Before it.
        int words;
        int around_words;
    };
    std::vector<Squeezed> all;
    int words = 0;
    int spare = 0;
    int end = 0;
    for (const PanelItem& item : plan_.items) {
        const WindowHandle button = Item(item.id);
        if (!item.id || !IsWindowVisible(button))
            continue;
        const Rect place = GetPlaceInParent(button);
        const int own_words = WidthOfWords(button);
        all.push_back(
            {button, std::min(place.left - end, widest_gap), own_words, place.width() - own_words});
        words += own_words;
        spare += all.back().gap + all.back().around_words;
        end = place.right;
    }
    // Of what is there beyond the words, each gets the same part.
    const double kept = std::max(end - excess - words, 0) / std::max<double>(spare, 1);
    double right = 0;
    for (const Squeezed& one : all) {
        const double left = right + one.gap * kept;
        right = left + one.words + one.around_words * kept;
        Rect place = GetPlaceInParent(one.button);
        place.left = static_cast<int>(std::lround(left));
        place.right = static_cast<int>(std::lround(right));
        MoveWindow(one.button, place);
    }
}

// The bar shows the tips of all its pages. Only a button without words needs one, but a screen
// reader has no other name for a field.
bool AB_PanelBar::OnTipOfPicture(NotifyHeader& notice) {
    const WindowHandle control = notice.id;
    const bool has_words = GetWindowText(control).find_first_not_of(' ') != std::string::npos;
    const bool is_for_reader = notice.window == 0;
    if (is_for_reader || (GetClassName(control) == "Button" && !has_words))
        OnToolTipText(notice);
    return true;
}
