#include "albumist/toolkit/controls/image_button.h"

using namespace platform;

namespace {

constexpr int photo_margin = 3;

} // namespace

const MessageMap& VQK_ImageButton::GetMessageMap() const {
    static constexpr MessageEntry entries[] = {
        OnMessage<WM_RBUTTONDOWN, &VQK_ImageButton::OnRightButton>(),
        OnMessage<WM_RBUTTONUP, &VQK_ImageButton::OnRightButton>(),
    };
    static const MessageMap map = {entries, &VQK_Button::GetMessageMap()};
    return map;
}

void VQK_ImageButton::ShowImage(bool show) {
    shows_state_pictures_ = show;
    SetImageState(state());
    Redraw();
}

void VQK_ImageButton::SetImageState(VQK_State state) {
    VQK_Button::SetImageState(shows_state_pictures_ ? state : VQK_HIDDEN);
}

void VQK_ImageButton::SetImageAlignment(VQK_Align horizontal, VQK_Align vertical) {
    horizontal_ = horizontal;
    vertical_ = vertical;
}

void VQK_ImageButton::PlaceImage(const Rect& rect) {
    VQK_Button::PlaceImage(Inflate(rect, -photo_margin, -photo_margin));
}

// ---- Sizes

Rect VQK_ImageButton::GetContentRect() const {
    Rect rect = Inflate(RectInParent(), -photo_margin, -photo_margin);
    if (const auto beside = VQK_Button::GetImageLayout()) {
        const int width = beside->size.width + 2 * photo_margin;
        const int height = beside->size.height + 2 * photo_margin;
        rect.left += horizontal_ == VQK_Align::start ? width : 0;
        rect.right -= horizontal_ == VQK_Align::end ? width : 0;
        rect.top += vertical_ == VQK_Align::start ? height : 0;
        rect.bottom -= vertical_ == VQK_Align::end ? height : 0;
    }
    return rect.width() < 0 || rect.height() < 0 ? MakeRect(rect.corner(), {}) : rect;
}

Size VQK_ImageButton::GetPreferredSize(Size picture) const {
    constexpr int margins = 2 * photo_margin;
    const auto beside = VQK_Button::GetImageLayout();
    if (!beside)
        return {picture.width + margins, picture.height + margins};
    const auto [width, height] = beside->size;
    return {horizontal_ == VQK_Align::centre ? std::max(picture.width, width) + margins
                                             : picture.width + width + 2 * margins,
            vertical_ == VQK_Align::centre ? std::max(picture.height, height)
                                           : picture.height + height + margins};
}

void VQK_ImageButton::SetPictureSize(Size size) {
    if (photo_ || !VQK_Button::GetImageLayout())
        return;
    UT_FitSize(size, GetContentRect().size());
    SetSizeHint({.minimum = GetPreferredSize(size)});
    first_aspect_ratio_ = 0;
}

std::optional<VQK_ImageLayout> VQK_ImageButton::GetImageLayout() const {
    if (!photo_)
        return VQK_Button::GetImageLayout();
    return VQK_ImageLayout{GetPreferredSize(photo_->size()), VQK_Align::centre, VQK_Align::centre};
}

VQK_SizeHint VQK_ImageButton::GetSizeHint() const {
    VQK_SizeHint hint = VQK_Button::GetSizeHint();
    const Size client = GetClientRect(window()).size();
    if (hint.minimum == Size())
        hint.minimum = client;
    if (first_aspect_ratio_ == 0 && client.height > 0)
        first_aspect_ratio_ = static_cast<double>(client.width) / client.height;
    if (hint.aspect_ratio == 0)
        hint.aspect_ratio = first_aspect_ratio_;
    return hint;
}

// ---- The picture

void VQK_ImageButton::LoadImageFile(const std::string& path) {
    CancelLoad();
    if (path.empty())
        return ShowPicture(nullptr);
    loader_.Load({.path = path, .box = GetContentRect().size()},
                 [this](RC_Ptr<VWDC_Image> picture) {
                     SetSizeHint({.aspect_ratio = VQK_Button::GetSizeHint().aspect_ratio});
                     ShowPicture(picture);
                 });
}

void VQK_ImageButton::ShowPicture(const RC_Ptr<VWDC_Image>& picture) {
    photo_shown_ = static_cast<bool>(picture);
    if (picture) {
        photo_ = picture;
        photo_leaf_ = VWDX_Node(GetDisplay(), picture->MakeNode(GetDisplay(), nullptr, true));
        GetContent().SetChild(photo_slot, photo_leaf_);
        OnPressedChanged(false);
    }
    GetContent().ShowChild(photo_slot, photo_shown_);
    Redraw();
}

void VQK_ImageButton::OnPressedChanged(bool pressed) {
    if (!photo_leaf_)
        return;
    Rect place = MakeRect({}, photo_->size());
    UT_FitRectInRect(place, GetContentRect(), false);
    photo_leaf_.MoveTo(place.corner() + (pressed ? Point{1, 1} : Point()));
}
