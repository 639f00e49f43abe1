#include "platform/controls/list_view_window.h"
#include "platform/controls/theme.h"

namespace platform {

void ListView::Describe(Accessible& object) {
    object.role = AccessibleRole::list;
    const auto [first, last] = ItemsIn(View());
    for (int i = std::max(first, 0); i < std::min(last, count()); i++)
        AddItem(object, TextOf(i, 0), CellOf(i), IsSelected(i), i == focused_);
}

void ListView::Paint(DeviceContext& context) {
    context.IntersectClipRect(View());
    context.FillRect(View(), GetTheme().field);
    context.SelectFont(font());
    context.SetTransparent(true);
    CustomDraw draw;
    draw.context = &context;
    draw.rect = client();
    const LResult answer = Notify(NM_CUSTOMDRAW, draw);
    if (answer & CDRF_SKIPDEFAULT)
        return;
    const auto [first, last] = ItemsIn(context.GetClipBox());
    const auto paint_one = [&](int index) {
        if (!HasItem(index))
            return;
        draw.stage = CDDS_ITEMPREPAINT;
        draw.item = static_cast<uintptr_t>(index);
        draw.rect = CellOf(index);
        draw.data = At(index).data;
        draw.state = (IsSelected(index) ? CDIS_SELECTED : 0) | (index == hot_ ? CDIS_HOT : 0) |
                     (index == focused_ && HasFocus() ? CDIS_FOCUS : 0);
        const int state = context.SaveDC();
        if (!(answer & CDRF_NOTIFYITEMDRAW) || !(Notify(NM_CUSTOMDRAW, draw) & CDRF_SKIPDEFAULT))
            PaintItem(context, index);
        context.RestoreDC(state);
    };
    for (int i = first; i < last; i++)
        if (i != focused_)
            paint_one(i);
    // Last, since its label may cover others.
    if (HasItem(focused_) && !Intersect(PartOf(focused_, LVIR_BOUNDS), client()).empty())
        paint_one(focused_);
}

void ListView::PaintItem(DeviceContext& context, int index) {
    context.SetTextColor(IsEnabled() ? GetTheme().text : GetTheme().grey_text);
    if (IsReport())
        PaintRow(context, index);
    else
        PaintIcon(context, index);
}

void ListView::PaintImage(DeviceContext& context, int index, Point corner, const ImageList& list) {
    const int image = ImageOf(index);
    if (image >= 0 && HasItem(index))
        context.DrawImage(list, image, corner, OverlayOf(At(index).state));
}

void ListView::PaintRow(DeviceContext& context, int index) {
    const Theme& theme = GetTheme();
    const Rect row = CellOf(index);
    const Rect label = PartOf(index, LVIR_LABEL);
    const bool selected = IsSelected(index) && (HasFocus() || Has(LVS_SHOWSELALWAYS));
    const Rect marked = extended_ & LVS_EX_FULLROWSELECT ? row : label;
    if (selected)
        context.FillRect(marked, HasFocus() ? theme.accent : theme.faded_selection);
    else if (index == hot_)
        context.FillRect(marked, theme.hot);
    if (images_[LVSIL_SMALL]) {
        const Rect place = PartOf(index, LVIR_ICON);
        const Size size = images_[LVSIL_SMALL]->size();
        PaintImage(context, index, {place.left, place.top + (place.height() - size.height) / 2},
                   *images_[LVSIL_SMALL]);
    }
    const int columns = static_cast<int>(SendMessage(header_, HDM_GETITEMCOUNT));
    for (int column = 0; column < columns && HasItem(index); column++) {
        HeaderItem header;
        SendMessage(header_, HDM_GETITEM, static_cast<WParam>(column), AsLParam(&header));
        const uint32_t side = header.format == HDF_RIGHT ? DT_RIGHT : DT_LEFT;
        const bool on_mark = selected && HasFocus() && (column == 0 || marked == row);
        const Colour old = context.text_colour();
        if (on_mark)
            context.SetTextColor(theme.accent_text);
        context.DrawText(TextOf(index, column),
                         Inflate(column == 0 ? label : ColumnOf(index, column), -4, 0),
                         side | DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS);
        context.SetTextColor(old);
    }
    if (index == focused_ && HasFocus())
        context.DrawFocusRect(marked);
}

void ListView::PaintIcon(DeviceContext& context, int index) {
    const Theme& theme = GetTheme();
    const Rect icon = PartOf(index, LVIR_ICON);
    const Rect label = PartOf(index, LVIR_LABEL);
    const bool selected = IsSelected(index) && (HasFocus() || Has(LVS_SHOWSELALWAYS));
    if (index == hot_)
        context.FillRect(icon, theme.hot);
    if (images_[LVSIL_NORMAL]) {
        const Size size = images_[LVSIL_NORMAL]->size();
        PaintImage(context, index,
                   {icon.left + (icon.width() - size.width) / 2,
                    icon.top + (icon.height() - size.height) / 2},
                   *images_[LVSIL_NORMAL]);
    }
    if (selected) {
        context.FillRect(label, HasFocus() ? theme.accent : theme.faded_selection);
        context.SetTextColor(HasFocus() ? theme.accent_text : theme.text);
    }
    const bool whole = index == focused_ && HasFocus();
    if (whole && !selected)
        context.FillRect(label, theme.field);
    context.DrawText(TextOf(index, 0), Inflate(label, -1, -1),
                     DT_CENTER | DT_NOPREFIX |
                         (whole ? DT_WORDBREAK : DT_SINGLELINE | DT_END_ELLIPSIS));
    if (whole)
        context.DrawFocusRect(label);
}

} // namespace platform
