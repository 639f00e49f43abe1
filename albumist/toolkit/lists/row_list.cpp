#include "albumist/toolkit/lists/row_list.h"

#include "albumist/toolkit/look/text_run.h"
#include "albumist/toolkit/scene/client_inset.h"
#include "platform/controls/calls.h"
#include "platform/windows/windows.h"

using namespace platform;

// ---- Arithmetic

int VQK_RowScale::ThumbLength() const {
    constexpr int shortest = 8;
    return std::min(std::max(visible * track / std::max(count, 1), shortest), track);
}

int VQK_RowScale::ThumbOffset(int top) const {
    const int range = std::max(count - visible, 1);
    return static_cast<int>(int64_t{track - ThumbLength()} * std::min(top, range) / range);
}

std::optional<int> VQK_RowScale::TopFor(int thumb_offset, bool round_up) const {
    const int room = track - ThumbLength();
    if (room <= 0 || count <= visible)
        return {};
    const int64_t scaled = int64_t{std::clamp(thumb_offset, 0, room)} * (count - visible);
    return static_cast<int>((scaled + (round_up ? room - 1 : 0)) / room);
}

double VQK_LineHeight(const VWDX_Display& display, FontHandle font) {
    const VQK_TextRun run = VQK_LayoutText(display, "X", *font, black, {}, {0, 0, 10, 10});
    return run.ascent + run.descent;
}

int VQK_TextRowHeight(const VWDX_Display& display, FontHandle font) {
    return static_cast<int>(1.25 * VQK_LineHeight(display, font));
}

// ---- Following the plain list

void VQK_RowList::InitRows(VQK_Control& control, const VQK_FrameIds& frame_ids,
                           const VQK_ScrollBarIds& bar_ids, int margin) {
    control_ = &control;
    margin_ = margin;
    pane_.emplace(control, *this, frame_ids, bar_ids, margin);
}

void VQK_RowList::FollowList(WindowHandle list) {
    ModifyStyle(list, WS_HSCROLL, 0); // Rows never scroll sideways.
    VQK_InsetClientArea(list, margin_);
    list_ = list;
    for (int index = 0; index < GetListCount(list_); index++)
        OnRowInserted(index);
}

bool VQK_RowList::IsDropDown() const {
    return !(GetWindowStyle(list_) & WS_CHILD);
}

LResult VQK_RowList::HandleRows(uint32_t message, WParam wparam, LParam lparam,
                                const std::function<LResult()>& handle) {
    if (!list_)
        return handle();
    switch (message) {
    case WM_DESTROY:
        list_ = 0;
        return handle();
    case WM_NCHITTEST:
        return HitPart(PointOf(lparam));
    case WM_PAINT: // The plain list asks for it after every change in sight.
        LayOutRows();
        control_->Redraw();
        return handle();
    case WM_TIMER:
        if (wparam != VQK_ScrollBar::repeat_timer)
            return handle();
        pane_->bar().Repeat(FromScreen(GetCursorPos()));
        return 0;
    case WM_NCLBUTTONDOWN:
    case WM_NCLBUTTONDBLCLK:
    case WM_NCLBUTTONUP:
    case WM_NCMOUSEMOVE:
    case WM_NCMOUSELEAVE:
        FollowMouse(message, lparam);
        return 0;
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK:
    case WM_LBUTTONUP:
    case WM_MOUSEMOVE:
    case WM_CAPTURECHANGED:
        FollowMouse(message, lparam);
        return handle();
    case LB_ADDSTRING:
    case LB_INSERTSTRING:
    case LB_DELETESTRING:
    case LB_RESETCONTENT:
    case LB_SETCURSEL:
    case LB_SETTOPINDEX:
    case LB_SETITEMHEIGHT:
    case WM_ENABLE:
    case WM_SETFONT:
    case WM_SIZE: {
        const int count = message == LB_RESETCONTENT ? GetListCount(list_) : 0;
        const LResult result = handle();
        NoteChange(message, wparam, result, count);
        return result;
    }
    default:
        return handle();
    }
}

void VQK_RowList::NoteChange(uint32_t message, WParam wparam, LResult result, int count_before) {
    if ((message == LB_ADDSTRING || message == LB_INSERTSTRING) && result != LB_ERR)
        OnRowInserted(static_cast<int>(result));
    else if (message == LB_DELETESTRING && result != LB_ERR)
        OnRowsRemoved(static_cast<int>(wparam), 1);
    else if (message == LB_RESETCONTENT)
        OnRowsRemoved(0, count_before);
    LayOutRowsLater();
}

// ---- Layout

void VQK_RowList::LayOutRowsLater() {
    if (list_)
        pane_->LayOutLater();
}

void VQK_RowList::LayOutRowsIfDue() {
    if (pane_->outdated())
        LayOutRows();
}

std::vector<VQK_Row> VQK_RowList::RowsInSight() const {
    std::vector<VQK_Row> rows;
    const Size room = pane_->area().size();
    const int count = GetListCount(list_);
    for (int index = GetListTop(list_), y = 0; index < count && y < room.height; index++) {
        const int height = GetListItemHeight(list_, index);
        rows.push_back({index, {0, y, room.width, y + height}, GetListText(list_, index)});
        y += height;
    }
    return rows;
}

void VQK_RowList::LayOutRows() {
    if (!list_)
        return;
    pane_->LaidOut();
    const bool has_bar = GetWindowStyle(list_) & WS_VSCROLL;
    pane_->Place(GetListRect(), has_bar);
    const std::vector<VQK_Row> rows = RowsInSight();
    ShowRows(rows);

    int row_height = 1; // Rows without a text may be lower than the others.
    for (const VQK_Row& row : rows)
        row_height = std::max(row_height, row.rect.height());
    const int visible = std::max(pane_->area().height() / row_height, 1);
    scale_ = {GetListCount(list_), visible, pane_->track_length()};
    pane_->bar().SetRestingState(has_bar ? GetBarState() : VQK_HIDDEN);
    if (has_bar)
        pane_->bar().Place(pane_->bar_rect(), scale_.ThumbOffset(GetListTop(list_)),
                           scale_.ThumbLength());
}

// ---- The scroll bar

Point VQK_RowList::FromScreen(Point point) const {
    return point - GetWindowRect(list_).corner() + GetListRect().corner();
}

int VQK_RowList::HitPart(Point on_screen) {
    if (!GetWindowRect(list_).Contains(on_screen))
        return HTNOWHERE;
    LayOutRowsIfDue();
    const Point point = FromScreen(on_screen);
    if (const VQK_ScrollPart part = pane_->bar().HitPart(point); part != VQK_NO_PART)
        return part;
    return pane_->area().Contains(point) ? HTCLIENT : HTBORDER;
}

// The bar lies in the window's frame, but while the window has the mouse all messages are those of
// the client area.
void VQK_RowList::FollowMouse(uint32_t message, LParam lparam) {
    const bool in_frame = message >= WM_NCMOUSEMOVE && message <= WM_NCLBUTTONDBLCLK;
    const Point point =
        FromScreen(in_frame ? PointOf(lparam) : ClientToScreen(list_, PointOf(lparam)));
    VQK_ScrollBar& bar = pane_->bar();
    switch (message) {
    case WM_NCMOUSEMOVE:
        TrackMouseEvent(list_, TME_NONCLIENT | TME_LEAVE);
        return bar.Move(point);
    case WM_MOUSEMOVE:
        return bar.Move(point);
    case WM_NCMOUSELEAVE:
        return bar.Leave();
    case WM_CAPTURECHANGED:
        return bar.Release();
    case WM_LBUTTONUP:
    case WM_NCLBUTTONUP:
        bar.Release();
        return bar.Move(point);
    default:
        if (bar.HitPart(point) != VQK_NO_PART && !IsDropDown())
            SetFocus(list_);
        bar.Press(list_, point);
    }
}

int VQK_RowList::GetBarPosition(VQK_Axis) const {
    return GetListTop(list_);
}

void VQK_RowList::StepBar(VQK_Axis, VQK_ScrollPart part) {
    // One row of the page before stays in sight, unless it is the only one.
    const int page = std::max(scale_.visible - 1, 1);
    const int steps[] = {-1, 1, -page, page};
    ScrollTo(GetListTop(list_) + steps[part - VQK_LINE_BACK]);
}

void VQK_RowList::DragBar(VQK_Axis, int start, int distance) {
    if (const auto top = scale_.TopFor(scale_.ThumbOffset(start) + distance, IsDropDown()))
        ScrollTo(*top);
}

void VQK_RowList::ScrollTo(int top) {
    SetListTop(list_, std::max(top, 0));
    LayOutRows();
    control_->Redraw();
}
