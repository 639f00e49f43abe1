#include "albumist/toolkit/lists/list_box.h"

using namespace platform;

namespace {

enum ListRowSlot { list_row_text, list_row_picture, list_row_frame };

VQK_Align Opposite(VQK_Align alignment) {
    if (alignment == VQK_Align::centre)
        return alignment;
    return alignment == VQK_Align::start ? VQK_Align::end : VQK_Align::start;
}

} // namespace

VQK_ListBox::RowView::RowView(const VWDX_Display& display, const VQK_FrameIds* frame_ids)
    : text(display), group(VWDX_Node::Group(display)) {
    group.SetChild(list_row_text, text.GetNode());
    if (frame_ids)
        group.SetChild(list_row_frame, frame.emplace(display, *frame_ids).GetNode());
}

void VQK_ListBox::Init(VQK_Root& root, const VQK_FontDesc& font, const VQK_ListBoxLook& look) {
    Attach(root, true);
    InitRows(*this, *look.frame, *look.bar, look.margin);
    views_.AddTo(pane().items());
    look_ = look;
    font_ = VQK_CreateFont(font);
}

void VQK_ListBox::PreSubclassWindow() {
    SetControlFont(window(), font_);
    FollowList(window());
    Join(window());
}

void VQK_ListBox::OnRowInserted(int index) {
    pictures_.emplace(pictures_.begin() + index);
}

void VQK_ListBox::OnRowsRemoved(int first, int count) {
    pictures_.erase(pictures_.begin() + first, pictures_.begin() + first + count);
}

void VQK_ListBox::SetItemImage(std::string_view text, RC_Ptr<VWDC_Image> picture,
                               VQK_Align horizontal, VQK_Align vertical) {
    // Pictures mostly go to the item that was just added.
    int index = static_cast<int>(pictures_.size()) - 1;
    while (index >= 0 && GetText(index) != text)
        index--;
    if (index < 0)
        return;
    const double line_height = VQK_LineHeight(GetDisplay(), GetWindowFont(window()));
    const int height =
        static_cast<int>(1.5 * line_height + look_.margin) + (picture ? picture->height() : 0);
    pictures_[static_cast<size_t>(index)] = {std::move(picture), horizontal, vertical};
    if (GetItemHeight() < height)
        SetItemHeight(height);
    LayOutRowsLater();
}

void VQK_ListBox::ShowRows(std::span<const VQK_Row> rows) {
    for (const VQK_Row& row : rows) {
        // The bar appears in the middle of an insertion, before this list has heard of it.
        const size_t index = static_cast<size_t>(row.index);
        ShowRow(row, index < pictures_.size() ? pictures_[index] : ItemPicture());
    }
    views_.Finish();
}

void VQK_ListBox::ShowRow(const VQK_Row& row, const ItemPicture& item) {
    RowView& view = views_.Next(look_.item_frame);
    if (view.frame) {
        view.frame->Place(row.rect);
        view.frame->SetState(VQK_Checked(VQK_NORMAL, row.index == GetCurSel()));
    }
    VQK_TextFormat format;
    if (VQK_StateImageSet* picture =
            view.picture.Show(view.group, list_row_picture, item.picture)) {
        const auto [left, top, right, bottom] = row.rect;
        picture->PlaceAligned({left, top, right - 2 * look_.margin, bottom - 2 * look_.margin},
                              item.horizontal, item.vertical);
        format.horizontal = Opposite(item.horizontal);
        format.vertical = Opposite(item.vertical);
    }
    Rect text_rect = row.rect;
    text_rect.bottom -= look_.margin;
    view.text.Set(row.text, GetWindowFont(window()),
                  IsWindowEnabled(window()) ? look_.text : look_.disabled_text, format, text_rect);
}
