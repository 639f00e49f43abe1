#include "platform/classes/splitter_window.h"

#include <algorithm>
#include <utility>

#include "platform/classes/command_ids.h"
#include "platform/classes/view.h"

namespace platform {
namespace {

constexpr std::string_view splitter_class = "PlatformSplitter";

using Track = CSplitterWnd::Track;

void Distribute(std::vector<Track>& tracks, int room) {
    for (size_t i = 0; i < tracks.size(); i++) {
        Track& track = tracks[i];
        const bool is_last = i + 1 == tracks.size();
        track.current = std::max(0, is_last ? room : std::min(track.ideal, room));
        if (track.current < track.minimum)
            track.current = 0;
        room -= track.current;
    }
}

uintptr_t PaneId(int row, int column) {
    return AFX_IDW_PANE_FIRST + static_cast<uintptr_t>(row * 16 + column);
}

} // namespace

const MessageMap& CSplitterWnd::GetMessageMap() const {
    static constexpr MessageEntry entries[] = {
        OnMessage<WM_PAINT, &CSplitterWnd::OnPaint>(),
        OnMessage<WM_SIZE, &CSplitterWnd::OnSize>(),
        OnMessage<WM_LBUTTONDOWN, &CSplitterWnd::OnLButtonDown>(),
        OnMessage<WM_MOUSEMOVE, &CSplitterWnd::OnMouseMove>(),
        OnMessage<WM_LBUTTONUP, &CSplitterWnd::OnLButtonUp>(),
        OnMessage<WM_SETCURSOR, &CSplitterWnd::OnSetCursor>(),
        OnMessage<WM_MOUSEWHEEL, &CSplitterWnd::OnMouseWheel>(),
    };
    static const MessageMap map = {entries, &CWnd::GetMessageMap()};
    return map;
}

bool CSplitterWnd::CreateStatic(WindowHandle parent, int rows, int columns, uint32_t style,
                                uintptr_t id) {
    static const bool registered =
        RegisterClass({.name = std::string(splitter_class), .procedure = platform::DefWindowProc});
    (void)registered;
    rows_.assign(static_cast<size_t>(rows), {});
    columns_.assign(static_cast<size_t>(columns), {});
    return Create({.class_name = splitter_class, .style = style, .parent = parent, .id = id});
}

bool CSplitterWnd::CreateView(int row, int column, const RuntimeClass& view, Size size,
                              const CCreateContext* context) {
    CCreateContext own = context ? *context : CCreateContext();
    own.new_view_class = &view;
    rows_[static_cast<size_t>(row)].ideal = size.height;
    columns_[static_cast<size_t>(column)].ideal = size.width;
    platform::CreateView(own, window(), PaneId(row, column));
    return true;
}

WindowHandle CSplitterWnd::GetPane(int row, int column) const {
    return GetDlgItem(window(), PaneId(row, column));
}

void CSplitterWnd::SetRowInfo(int row, int ideal, int minimum) {
    rows_[static_cast<size_t>(row)].ideal = ideal;
    rows_[static_cast<size_t>(row)].minimum = minimum;
}

void CSplitterWnd::RecalcLayout() {
    const Rect inside = Inflate(GetClientRect(window()), -border_, -border_);
    const auto bars = [&](const std::vector<Track>& tracks) {
        return bar_width_ * (static_cast<int>(tracks.size()) - 1);
    };
    Distribute(rows_, inside.height() - bars(rows_));
    Distribute(columns_, inside.width() - bars(columns_));
    int y = inside.top;
    for (int row = 0; row < static_cast<int>(rows_.size()); row++) {
        const int height = GetRowInfo(row).current;
        int x = inside.left;
        for (int column = 0; column < static_cast<int>(columns_.size()); column++) {
            const int width = columns_[static_cast<size_t>(column)].current;
            if (const WindowHandle pane = GetPane(row, column))
                MoveWindow(pane, {x, y, x + width, y + height});
            x += width + bar_width_;
        }
        y += height + bar_width_;
    }
    DrawParts(nullptr);
}

std::vector<CSplitterWnd::Bar> CSplitterWnd::Bars() const {
    const Rect inside = Inflate(GetClientRect(window()), -border_, -border_);
    std::vector<Bar> bars;
    int y = inside.top;
    for (size_t i = 0; i + 1 < rows_.size(); i++) {
        y += rows_[i].current;
        bars.push_back({true, i, {inside.left, y, inside.right, y + bar_width_}});
        y += bar_width_;
    }
    int x = inside.left;
    for (size_t i = 0; i + 1 < columns_.size(); i++) {
        x += columns_[i].current;
        bars.push_back({false, i, {x, inside.top, x + bar_width_, inside.bottom}});
        x += bar_width_;
    }
    return bars;
}

const CSplitterWnd::Bar* CSplitterWnd::BarAt(const std::vector<Bar>& bars, Point point) const {
    const auto found = std::find_if(bars.begin(), bars.end(),
                                    [&](const Bar& bar) { return bar.place.Contains(point); });
    return found == bars.end() ? nullptr : &*found;
}

void CSplitterWnd::OnPaint() {
    const PaintStruct paint = BeginPaint(window());
    DrawParts(paint.context.get());
}

void CSplitterWnd::DrawParts(DeviceContext* context) {
    OnDrawSplitter(context, SplitPart::border, GetClientRect(window()));
    for (const Bar& bar : Bars())
        OnDrawSplitter(context, SplitPart::bar, bar.place);
}

void CSplitterWnd::OnDrawSplitter(DeviceContext* context, SplitPart part, const Rect& rect) {
    if (!context)
        InvalidateRect(window(), &rect);
    else if (part == SplitPart::border)
        context->FrameRect(rect, CreateSolidBrush(GetSysColor(COLOR_BTNSHADOW)));
    else
        context->FillRect(rect, GetSysColor(COLOR_BTNFACE));
}

void CSplitterWnd::OnSize(uint32_t kind, int width, int height) {
    Default();
    if (kind != SIZE_MINIMIZED && width > 0 && height > 0)
        RecalcLayout();
}

// ---- Dragging: the panes follow the mouse at once.

void CSplitterWnd::OnLButtonDown(uint32_t, Point point) {
    const std::vector<Bar> bars = Bars();
    const Bar* bar = BarAt(bars, point);
    if (!bar)
        return;
    dragged_ = *bar;
    grabbed_ = bar->between_rows ? point.y - rows_[bar->index].current
                                 : point.x - columns_[bar->index].current;
    SetCapture(window());
}

void CSplitterWnd::OnMouseMove(uint32_t, Point point) {
    if (!dragged_)
        return;
    if (GetCapture() != window()) {
        dragged_.reset();
        return;
    }
    Track& track = (dragged_->between_rows ? rows_ : columns_)[dragged_->index];
    const int wanted = std::max(0, (dragged_->between_rows ? point.y : point.x) - grabbed_);
    if (track.ideal == wanted)
        return;
    track.ideal = wanted;
    RecalcLayout();
    track.ideal = track.current; // Beyond the edge there is nothing to drag back.
}

void CSplitterWnd::OnLButtonUp(uint32_t, Point) {
    if (std::exchange(dragged_, {}))
        ReleaseCapture();
}

bool CSplitterWnd::OnSetCursor(WindowHandle under, int, uint32_t) {
    const std::vector<Bar> bars = Bars();
    const Bar* bar =
        under == window() ? BarAt(bars, ScreenToClient(window(), GetCursorPos())) : nullptr;
    if (!bar)
        return Default() != 0;
    SetCursor(bar->between_rows ? CursorShape::split_ns : CursorShape::split_we);
    return true;
}

// The pane under the mouse scrolls, whichever has the focus.
bool CSplitterWnd::OnMouseWheel(uint32_t, int, Point point) {
    const WindowHandle pane = WindowFromPoint(point);
    if (!pane || !IsChild(window(), pane) || GetPropAs<bool>(window(), "in wheel"))
        return false;
    SetProp(window(), "in wheel", true); // The pane may hand it back.
    const LResult result = platform::SendMessage(pane, WM_MOUSEWHEEL, current_message().wparam,
                                                 current_message().lparam);
    SetProp(window(), "in wheel", false);
    return result != 0;
}

} // namespace platform
