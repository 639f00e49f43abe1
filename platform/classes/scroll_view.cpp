#include "platform/classes/scroll_view.h"

namespace platform {
namespace {

constexpr uint32_t stays = 0xFF;

bool HasBar(WindowHandle window, int bar) {
    return GetWindowStyle(window) & (bar == SB_HORZ ? WS_HSCROLL : WS_VSCROLL);
}

int StepOr(int step, int whole) {
    return step > 0 ? step : whole / 10;
}

} // namespace

const MessageMap& CScrollView::GetMessageMap() const {
    static constexpr MessageEntry entries[] = {
        OnMessage<WM_SIZE, &CScrollView::OnSize>(),
        OnMessage<WM_HSCROLL, &CScrollView::OnHScroll>(),
        OnMessage<WM_VSCROLL, &CScrollView::OnVScroll>(),
        OnMessage<WM_MOUSEWHEEL, &CScrollView::OnMouseWheel>(),
    };
    static const MessageMap map = {entries, &CView::GetMessageMap()};
    return map;
}

void CScrollView::SetScrollSizes(Size total, Size page, Size line) {
    total_ = total;
    page_ = {StepOr(page.width, total.width), StepOr(page.height, total.height)};
    line_ = {StepOr(line.width, page_.width), StepOr(line.height, page_.height)};
    if (window())
        UpdateBars();
}

Point CScrollView::GetScrollPosition() const {
    return {HasBar(window(), SB_HORZ) ? GetScrollPos(window(), SB_HORZ) : 0,
            HasBar(window(), SB_VERT) ? GetScrollPos(window(), SB_VERT) : 0};
}

void CScrollView::UpdateBars() {
    if (updating_)
        return; // The bars that come and go change the size once more.
    updating_ = true;
    const Point before = GetScrollPosition();
    // Without any bar, then with those that this leaves no room for.
    Size room = GetClientRect(window()).size();
    room.width += HasBar(window(), SB_VERT) ? system_metrics.scroll_width : 0;
    room.height += HasBar(window(), SB_HORZ) ? system_metrics.scroll_height : 0;
    const bool wide = total_.width > room.width;
    const bool high = total_.height > room.height - (wide ? system_metrics.scroll_height : 0);
    room.width -= high ? system_metrics.scroll_width : 0;
    const bool wide_now = total_.width > room.width;
    room.height -= wide_now ? system_metrics.scroll_height : 0;
    const bool empty = room.width <= 0 || room.height <= 0;
    ShowScrollBar(window(), SB_HORZ, wide_now && !empty);
    ShowScrollBar(window(), SB_VERT, high && !empty);
    // What fits starts at its beginning, also when it has grown again.
    if (!wide_now)
        SetScrollPos(window(), SB_HORZ, 0, false);
    if (!high)
        SetScrollPos(window(), SB_VERT, 0, false);
    const Size client = GetClientRect(window()).size();
    constexpr uint32_t range_and_page = SIF_RANGE | SIF_PAGE;
    if (wide_now && !empty)
        SetScrollInfo(window(), SB_HORZ,
                      {.mask = range_and_page, .maximum = total_.width - 1, .page = client.width});
    if (high && !empty)
        SetScrollInfo(
            window(), SB_VERT,
            {.mask = range_and_page, .maximum = total_.height - 1, .page = client.height});
    const Point now = GetScrollPosition();
    if (now != before)
        ScrollContents({now.x - before.x, now.y - before.y});
    updating_ = false;
}

void CScrollView::SetPosition(int bar, int position) {
    SetScrollPos(window(), bar, position);
}

bool CScrollView::OnScroll(uint32_t code, int position, bool do_scroll) {
    const Point before = GetScrollPosition();
    const uint32_t across = code & 0xFF;
    const uint32_t down = code >> 8 & 0xFF;
    if (across != stays && HasBar(window(), SB_HORZ))
        SetPosition(SB_HORZ, PositionAfter(across, before.x, line_.width, page_.width, position));
    if (down != stays && HasBar(window(), SB_VERT))
        SetPosition(SB_VERT, PositionAfter(down, before.y, line_.height, page_.height, position));
    const Point now = GetScrollPosition();
    if (now == before)
        return false;
    if (do_scroll)
        ScrollContents({now.x - before.x, now.y - before.y});
    else
        InvalidateRect(window());
    UpdateWindow(window());
    return true;
}

bool CScrollView::OnScrollBy(Size by, bool do_scroll) {
    const Point now = GetScrollPosition();
    bool moved = false;
    if (by.width != 0)
        moved = OnScroll(stays << 8 | SB_THUMBTRACK, now.x + by.width, do_scroll);
    if (by.height != 0)
        moved |= OnScroll(SB_THUMBTRACK << 8 | stays, now.y + by.height, do_scroll);
    return moved;
}

void CScrollView::ScrollContents(Size) {
    InvalidateRect(window());
}

void CScrollView::OnPrepareDC(DeviceContext& context) {
    context.SetViewportOrg(-GetScrollPosition());
}

void CScrollView::OnSize(uint32_t, int, int) {
    Default();
    UpdateBars();
}

void CScrollView::OnHScroll(uint32_t code, int position, WindowHandle) {
    OnScroll(stays << 8 | code, PlaceOfThumb(window(), SB_HORZ, position));
}

void CScrollView::OnVScroll(uint32_t code, int position, WindowHandle) {
    OnScroll(code << 8 | stays, PlaceOfThumb(window(), SB_VERT, position));
}

bool CScrollView::OnMouseWheel(uint32_t, int turn, Point) {
    const int lines = -turn * system_metrics.wheel_lines / 120;
    if (HasBar(window(), SB_VERT))
        OnScrollBy({0, lines * line_.height});
    else
        OnScrollBy({lines * line_.width, 0});
    return true;
}

} // namespace platform
