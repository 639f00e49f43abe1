#include "albumist/toolkit/statics/static.h"

using namespace platform;

namespace {

void MakeRoom(int& start, int& end, int length, std::optional<VQK_Align> alignment) {
    if (alignment == VQK_Align::start)
        start = std::min(start + length, end - 1);
    else if (alignment == VQK_Align::end)
        end = std::max(end - length, start + 1);
}

VQK_TextFormat LabelFormat(uint32_t style) {
    constexpr uint32_t simple = 11; // Like SS_LEFTNOWORDWRAP, a kind with a single line.
    const auto has = [&](uint32_t bits) { return (style & bits) == bits; };
    return {.horizontal = has(SS_CENTER)  ? VQK_Align::centre
                          : has(SS_RIGHT) ? VQK_Align::end
                                          : VQK_Align::start,
            .vertical = has(SS_CENTERIMAGE) ? VQK_Align::centre : VQK_Align::start,
            .lines = has(SS_LEFTNOWORDWRAP) || has(simple) ? VQK_Lines::one : VQK_Lines::wrapped};
}

} // namespace

Rect VQK_RectBesideImage(Rect rect, const VQK_ImageLayout& image) {
    MakeRoom(rect.left, rect.right, image.size.width, image.horizontal);
    MakeRoom(rect.top, rect.bottom, image.size.height, image.vertical);
    return rect;
}

const MessageMap& VQK_Static::GetMessageMap() const {
    static constexpr MessageEntry entries[] = {
        OnMessage<WM_ENABLE, &VQK_Static::OnChange>(),
        OnMessage<WM_SETTEXT, &VQK_Static::OnChange>(),
        OnMessage<WM_SETFONT, &VQK_Static::OnChange>(),
    };
    static const MessageMap map = {entries, &VQK_ChildWindow::GetMessageMap()};
    return map;
}

void VQK_Static::Init(VQK_Root& root, const VQK_FontDesc& font, const VQK_StaticLook& look) {
    Attach(root, true);
    text_ = VQK_TextLeaf(GetDisplay());
    GetContent().AppendChild(text_.GetNode());
    if (look.pictures)
        GetContent().AppendChild(pictures_.emplace(GetDisplay(), *look.pictures, false).GetNode());
    if (look.frame)
        GetContent().AppendChild(frame_skin_.emplace(GetDisplay(), *look.frame).GetNode());
    look_ = look;
    font_ = VQK_CreateFont(font);
    SetSizeHint(look.hint);
}

void VQK_Static::PreSubclassWindow() {
    SetControlFont(window(), font_);
    ModifyStyle(window(), 0, SS_NOPREFIX); // Every "&" is shown.
    Join(window());
}

std::optional<VQK_ImageLayout> VQK_Static::GetImageLayout() const {
    if (!pictures_)
        return {};
    return VQK_ImageLayout{pictures_->GetSize(), look_.horizontal, look_.vertical};
}

LResult VQK_Static::OnChange() {
    const LResult result = Default();
    if (IsJoined()) {
        Relayout();
        Redraw();
    }
    return result;
}

void VQK_Static::Relayout() {
    const Rect rect = RectInParent();
    const VQK_State state = IsWindowEnabled(window()) ? VQK_NORMAL : VQK_DISABLED;
    SetRect(rect);
    UpdateText();
    if (pictures_) {
        if (look_.horizontal && look_.vertical)
            pictures_->PlaceAligned(rect, *look_.horizontal, *look_.vertical);
        else
            pictures_->Place(rect);
        pictures_->SetState(state);
    }
    if (frame_skin_) {
        frame_skin_->Place(rect);
        frame_skin_->SetState(state);
    }
}

void VQK_Static::UpdateText() {
    text_.Set(GetWindowText(window()), GetWindowFont(window()),
              IsWindowEnabled(window()) ? look_.text : look_.disabled_text,
              LabelFormat(GetWindowStyle(window())),
              VQK_RectBesideImage(RectInParent(), GetImageLayout().value_or(VQK_ImageLayout())));
}
