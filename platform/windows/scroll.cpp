#include "platform/windows/scroll.h"

#include <algorithm>

#include "platform/windows/frame.h"
#include "platform/windows/scroll_bar.h"
#include "platform/windows/window_record.h"

namespace platform {
namespace {

ScrollBarState* FindBar(const TreeLock& tree, WindowHandle handle, int bar) {
    WindowRecord* window = tree.Find(handle);
    return window && (bar == SB_HORZ || bar == SB_VERT) ? &window->bars[bar] : nullptr;
}

bool HasSomethingToScroll(const ScrollInfo& info) {
    return int64_t{info.maximum} - info.minimum + 1 > std::max(info.page, 1);
}

void ClampInfo(ScrollInfo& info) {
    info.maximum = std::max(info.maximum, info.minimum);
    const int64_t length = int64_t{info.maximum} - info.minimum + 1;
    info.page = static_cast<int>(std::clamp<int64_t>(info.page, 0, length));
    const int64_t last = int64_t{info.maximum} - std::max(info.page - 1, 0);
    info.position = static_cast<int>(std::clamp<int64_t>(info.position, info.minimum, last));
}

} // namespace

int SetScrollInfo(WindowHandle window, int bar, const ScrollInfo& wanted, bool redraw) {
    int position = 0;
    bool show = true;
    const bool may_hide = wanted.mask & (SIF_RANGE | SIF_PAGE);
    {
        const TreeLock tree;
        ScrollBarState* state = FindBar(tree, window, bar);
        if (!state)
            return 0;
        ScrollInfo& info = state->info;
        if (wanted.mask & SIF_RANGE) {
            info.minimum = wanted.minimum;
            info.maximum = wanted.maximum;
        }
        if (wanted.mask & SIF_PAGE)
            info.page = wanted.page;
        if (wanted.mask & SIF_POS)
            info.position = wanted.position;
        ClampInfo(info);
        info.track_position = info.position;
        position = info.position;
        show = HasSomethingToScroll(info);
        if (may_hide && (show || wanted.mask & SIF_DISABLENOSCROLL)) {
            state->enabled = show;
            show = true;
        }
    }
    if (may_hide)
        ShowScrollBar(window, bar, show);
    if (redraw)
        InvalidateFrame(window);
    return position;
}

void SetTrackPosition(WindowHandle window, int bar, int position) {
    const TreeLock tree;
    if (ScrollBarState* state = FindBar(tree, window, bar))
        state->info.track_position = position;
}

ScrollInfo GetScrollInfo(WindowHandle window, int bar) {
    const TreeLock tree;
    const ScrollBarState* state = FindBar(tree, window, bar);
    return state ? state->info : ScrollInfo();
}

void SetScrollPos(WindowHandle window, int bar, int position, bool redraw) {
    SetScrollInfo(window, bar, {.mask = SIF_POS, .position = position}, redraw);
}

int GetScrollPos(WindowHandle window, int bar) {
    return GetScrollInfo(window, bar).position;
}

void ShowScrollBar(WindowHandle window, int bar, bool show) {
    const uint32_t bits = bar == SB_HORZ ? WS_HSCROLL : WS_VSCROLL;
    if (ModifyStyle(window, show ? 0 : bits, show ? bits : 0))
        SetWindowPos(window, 0, 0, 0, 0, 0,
                     SWP_NOMOVE | SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE | SWP_FRAMECHANGED);
}

bool IsScrollBarEnabled(WindowHandle window, int bar) {
    const TreeLock tree;
    const ScrollBarState* state = FindBar(tree, window, bar);
    return state && state->enabled;
}

int PositionAfter(ScrollCode code, int position, int line, int page, int thumb) {
    constexpr int beyond_any_range = 1 << 28;
    switch (code) {
    case SB_LINEUP:
        return position - line;
    case SB_LINEDOWN:
        return position + line;
    case SB_PAGEUP:
        return position - page;
    case SB_PAGEDOWN:
        return position + page;
    case SB_THUMBTRACK:
    case SB_THUMBPOSITION:
        return thumb;
    case SB_TOP:
        return 0;
    case SB_BOTTOM:
        return beyond_any_range;
    default:
        return position;
    }
}

int PlaceOfThumb(WindowHandle window, int bar, int told) {
    const int tracked = GetScrollInfo(window, bar).track_position;
    return (tracked & 0xFFFF) == (told & 0xFFFF) ? tracked : told;
}

} // namespace platform
