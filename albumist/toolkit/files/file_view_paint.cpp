// The look of the list of files: thumbnails like the cells of the artwork lists, and a flat header
// that shows the order.

#include "albumist/foundation/geometry.h"
#include "albumist/skins/colours.h"
#include "albumist/toolkit/files/file_view.h"
#include "platform/base/text.h"
#include "platform/controls/calls.h"
#include "platform/controls/theme.h"
#include "platform/shell/system_icons.h"

using namespace platform;

namespace {

constexpr int thumbnail_frame = 3;
constexpr uint32_t one_line = DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS;

void PaintRoundBox(DeviceContext& context, const Rect& rect, Colour fill, Colour line) {
    constexpr int corner_width = 10;
    context.SelectPen({Pen::inside_frame, 1, line});
    context.SelectBrush(CreateSolidBrush(fill));
    context.RoundRect(rect, corner_width, corner_width);
}

Rect CentredIn(const Rect& room, Size size) {
    Rect rect = MakeRect({}, size);
    UT_FitRectInRect(rect, room, false);
    return rect;
}

// What is transparent in the picture shows white, whatever lies around it.
void PaintThumbnail(DeviceContext& context, const Rect& box, const VWDC_Image& picture,
                    bool selected) {
    const VWDX_Pixels& pixels = picture.pixels();
    Size size = picture.size();
    if (std::abs(std::max(size.width, size.height) - box.width()) > 1)
        UT_FitSize(size, box.size());
    const Rect place = CentredIn(box, size);
    if (selected)
        PaintRoundBox(context, Inflate(place, thumbnail_frame, thumbnail_frame), skins::accent,
                      skins::accent);
    else
        context.FillRect(Inflate(place, 1, 1), skins::hair);
    std::vector<uint32_t> opaque(pixels.data(), pixels.data() + pixels.byte_count() / 4);
    for (uint32_t& pixel : opaque)
        pixel += (255 - (pixel >> 24)) * 0x01010101;
    context.StretchDIBits(place, {0, 0, pixels.width(), pixels.height()},
                          {.width = pixels.width(), .height = -pixels.height()}, opaque.data());
}

// Lines end after a blank where there is one; the names that cameras give have none.
std::vector<std::string_view> FoldName(const DeviceContext& context, std::string_view name,
                                       int width) {
    std::vector<std::string_view> lines;
    while (!name.empty()) {
        size_t length = std::max(context.GetTextExtentFit(name, width), CharacterLength(name));
        const size_t blank = name.rfind(' ', length);
        if (length < name.size() && blank != std::string_view::npos)
            length = blank + 1;
        lines.push_back(name.substr(0, length - (name[length - 1] == ' ')));
        name.remove_prefix(length);
    }
    return lines;
}

} // namespace

uint32_t FD_FileView::OnCustomDraw(NotifyHeader& header) {
    const auto& draw = static_cast<CustomDraw&>(header);
    if (draw.stage == CDDS_ITEMPREPAINT) {
        PaintItem(draw);
        return CDRF_SKIPDEFAULT;
    }
    PaintProblem(*draw.context);
    if (view_style_ == ID_FILES_DETAILS)
        return CDRF_DODEFAULT;
    RequestThumbnails();
    return CDRF_NOTIFYITEMDRAW;
}

void FD_FileView::PaintProblem(DeviceContext& context) const {
    constexpr int margin = 20;
    Rect place = Inflate(GetClientRect(window()), -margin, 0);
    place.top = place.bottom / 3;
    context.SetTextColor(skins::ink);
    context.DrawText(problem_, place, DT_CENTER | DT_WORDBREAK | DT_NOPREFIX);
}

void FD_FileView::PaintItem(const CustomDraw& draw) {
    DeviceContext& context = *draw.context;
    const FD_FileItem& item = items_[static_cast<size_t>(draw.data)];
    const auto index = static_cast<int>(draw.item);
    const bool selected = draw.state & CDIS_SELECTED;
    const bool focused = draw.state & CDIS_FOCUS;
    const bool hot = draw.state & CDIS_HOT;

    // Only the item with the focus shows all of a long name, over what lies below it.
    Rect label = GetItemRect(index, LVIR_LABEL);
    const int line_height = context.GetTextExtentPoint32("X").height;
    label.bottom = label.top + line_height;
    const std::vector<std::string_view> lines = focused
                                                    ? FoldName(context, item.label, label.width())
                                                    : std::vector<std::string_view>{item.label};
    const Rect tile = {draw.rect.left + 1, draw.rect.top + 1, draw.rect.right - 1,
                       label.top + static_cast<int>(lines.size()) * line_height + thumbnail_frame};
    const Colour ground = selected && hot ? skins::press
                          : selected      ? skins::tint
                          : hot           ? skins::mist
                                          : skins::white;
    if (selected || hot || focused)
        PaintRoundBox(context, tile, ground, focused ? skins::line : ground);

    const int size = GetThumbnailSize();
    const Rect box = CentredIn(GetItemRect(index, LVIR_ICON), {size, size});
    const FD_Thumbnails::Look look = thumbnails_.Find(item.path);
    if (look.picture) {
        PaintThumbnail(context, box, *look.picture, selected);
    } else if (look.loading) {
        PaintRoundBox(context, box, skins::mist, selected ? skins::accent : skins::mist);
        context.SetTextColor(skins::off);
        context.DrawText(loading_text_, box, DT_CENTER | one_line);
    } else {
        PaintIcon(context, box, item);
    }
    context.SetTextColor(skins::ink);
    for (const std::string_view line : lines) {
        context.DrawText(line, label, DT_CENTER | one_line);
        label = Move(label, {0, line_height});
    }
}

void FD_FileView::PaintIcon(DeviceContext& context, const Rect& box, const FD_FileItem& item) {
    const int size = system_metrics.icon_size + box.width() / 4;
    const auto paint = [&](int number) {
        IconHandle& icon = icons_[number];
        if (!icon)
            icon = DrawSystemIcon(static_cast<SystemIcon>(number), size);
        context.DrawIcon(CentredIn(box, {size, size}), *icon);
    };
    paint(folder_->GetIconIndex(item.id));
    if (item.is_shortcut)
        paint(icon_link_mark);
}

uint32_t FD_FileView::OnHeaderDraw(NotifyHeader& header) {
    constexpr int text_margin = 5;
    constexpr int arrow_width = 14;
    const auto& draw = static_cast<CustomDraw&>(header);
    if (draw.stage != CDDS_ITEMPREPAINT)
        return CDRF_NOTIFYITEMDRAW;
    DeviceContext& context = *draw.context;
    const Rect& place = draw.rect;
    if (draw.state & (CDIS_SELECTED | CDIS_HOT))
        context.FillRect(place, draw.state & CDIS_SELECTED ? skins::press : skins::tint);
    context.FillRect(Inflate({place.right - 1, place.top, place.right, place.bottom}, 0, -4),
                     skins::hair);
    Rect text = Inflate(place, -text_margin, 0);
    if (draw.item == static_cast<uintptr_t>(sort_column_)) {
        DrawArrow(context, {text.right - arrow_width, text.top, text.right, text.bottom},
                  ascending_ ? Direction::up : Direction::down, skins::accent);
        text.right -= arrow_width;
    }
    const HeaderItem column = GetHeaderItem(header.window, static_cast<int>(draw.item));
    context.SetTextColor(skins::ink);
    context.DrawText(column.text, text, (column.format == HDF_RIGHT ? DT_RIGHT : 0) | one_line);
    return CDRF_SKIPDEFAULT;
}
