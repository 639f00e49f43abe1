#include "albumist/toolkit/splitter_bar.h"

using namespace platform;

const MessageMap& UT_SplitterBar::GetMessageMap() const {
    static constexpr MessageEntry entries[] = {
        OnMessage<WM_LBUTTONDOWN, &UT_SplitterBar::Track>(),
        OnMessage<WM_SETCURSOR, &UT_SplitterBar::OnSetCursor>(),
    };
    static const MessageMap map = {entries, &CWnd::GetMessageMap()};
    return map;
}

bool UT_SplitterBar::Create(WindowHandle parent, bool vertical, const Rect& place, uintptr_t id) {
    constexpr std::string_view name = "AB_SplitterBar";
    RegisterClass({.name = std::string(name), .procedure = platform::DefWindowProc});
    vertical_ = vertical;
    return CWnd::Create({.class_name = name,
                         .style = WS_CHILD | WS_VISIBLE,
                         .extended_style = WS_EX_TRANSPARENT,
                         .x = place.left,
                         .y = place.top,
                         .width = place.width(),
                         .height = place.height(),
                         .parent = parent,
                         .id = id});
}

bool UT_SplitterBar::OnSetCursor() {
    SetCursor(vertical_ ? CursorShape::split_ns : CursorShape::split_we);
    return true;
}

int UT_SplitterBar::Position() const {
    return Along(GetWindowRect(window()).corner());
}

std::optional<UT_SplitterRange> UT_SplitterBar::AskRange() const {
    UT_SplitterRange range = {{window(), GetDlgCtrlID(window()), UT_SPLITTER_GET_RANGE}};
    const bool answered =
        platform::SendMessage(GetParent(window()), WM_NOTIFY, range.id, AsLParam(&range));
    return answered && range.minimum < range.maximum ? std::optional(range) : std::nullopt;
}

void UT_SplitterBar::Tell(uint32_t code, int from, int to) const {
    UT_SplitterMove move = {{window(), GetDlgCtrlID(window()), code}, from, to};
    platform::SendMessage(GetParent(window()), WM_NOTIFY, move.id, AsLParam(&move));
}

bool UT_SplitterBar::ClampToRange() {
    const std::optional<UT_SplitterRange> range = AskRange();
    const int position = Position();
    if (!range || (position >= range->minimum && position <= range->maximum))
        return false;
    Tell(UT_SPLITTER_MOVED, position, std::clamp(position, range->minimum, range->maximum));
    return true;
}

// A second time takes it back.
void UT_SplitterBar::InvertTracker(const Rect& start, int position) const {
    const WindowHandle parent = GetParent(window());
    const int moved = position - Along(start.corner());
    const Rect on_screen = Move(start, vertical_ ? Point{0, moved} : Point{moved, 0});
    if (const WindowContext context = GetWindowDC(parent)) {
        context->SelectBrush(GetHalftoneBrush());
        context->PatBlt(Move(on_screen, -GetWindowRect(parent).corner()), FillMode::invert);
    }
}

bool UT_SplitterBar::Track() {
    const std::optional<UT_SplitterRange> range = GetCapture() ? std::nullopt : AskRange();
    const Rect start_rect = GetWindowRect(window());
    const int start = Position();
    if (!range || start < range->minimum || start > range->maximum)
        return false;
    const int grabbed_at = Along(GetMessagePos()) - start;
    int position = start;
    bool released = false;
    SetCapture(window());
    InvertTracker(start_rect, position);
    for (Message message;
         !released && window() && GetCapture() == window() && GetInnerMessage(message);) {
        const bool is_key = message.message >= WM_KEYFIRST && message.message <= WM_KEYLAST;
        if (message.message == WM_CANCELMODE || message.message == WM_RBUTTONDOWN ||
            (message.message == WM_KEYDOWN && message.wparam == VK_ESCAPE))
            break;
        released = message.message == WM_LBUTTONUP;
        const int next =
            std::clamp(Along(message.point) - grabbed_at, range->minimum, range->maximum);
        if (message.message != WM_MOUSEMOVE) {
            if (!released && !is_key)
                DispatchMessage(message);
        } else if (next != position) {
            InvertTracker(start_rect, position);
            Tell(UT_SPLITTER_MOVING, position, next);
            InvertTracker(start_rect, position = next);
        }
    }
    InvertTracker(start_rect, position);
    if (GetCapture() == window())
        ReleaseCapture();
    Tell(UT_SPLITTER_MOVED, start, released ? position : start);
    return released && position != start;
}
