#include "platform/windows/move_size.h"

#include <algorithm>
#include <optional>
#include <utility>

#include "platform/windows/host.h"
#include "platform/windows/input.h"
#include "platform/windows/message_queue.h"
#include "platform/windows/place.h"

namespace platform {
namespace {

struct MoveSize {
    WindowHandle window = 0;
    uint32_t edge = 0;
    Rect start;
    Point grabbed;
    MinMaxInfo limits;
    bool offered = false;    // To the desktop, which
    bool by_desktop = false; // took over.
    bool corrected = false;  // The window wanted another place than the desktop gave it last.
    bool ended = false;
    MoveSize* outer = nullptr;
};
thread_local MoveSize* running = nullptr;

bool IsLeft(uint32_t edge) {
    return edge == WMSZ_LEFT || edge == WMSZ_TOPLEFT || edge == WMSZ_BOTTOMLEFT;
}
bool IsRight(uint32_t edge) {
    return edge == WMSZ_RIGHT || edge == WMSZ_TOPRIGHT || edge == WMSZ_BOTTOMRIGHT;
}
bool IsTop(uint32_t edge) {
    return edge == WMSZ_TOP || edge == WMSZ_TOPLEFT || edge == WMSZ_TOPRIGHT;
}
bool IsBottom(uint32_t edge) {
    return edge == WMSZ_BOTTOM || edge == WMSZ_BOTTOMLEFT || edge == WMSZ_BOTTOMRIGHT;
}

// The start rectangle with the dragged edges moved, within the window's limits.
Rect DragEdges(const MoveSize& drag, Point by) {
    Rect rect = drag.start;
    const Size smallest = drag.limits.minimum_track_size;
    const Size largest = drag.limits.maximum_track_size;
    const auto limit = [](int size, int low, int high) {
        return std::max(low, std::min(size, high));
    };
    const int dx = IsLeft(drag.edge) ? -by.x : IsRight(drag.edge) ? by.x : 0;
    const int dy = IsTop(drag.edge) ? -by.y : IsBottom(drag.edge) ? by.y : 0;
    const int width = limit(rect.width() + dx, smallest.width, largest.width);
    const int height = limit(rect.height() + dy, smallest.height, largest.height);
    if (IsLeft(drag.edge))
        rect.left = rect.right - width;
    else
        rect.right = rect.left + width;
    if (IsTop(drag.edge))
        rect.top = rect.bottom - height;
    else
        rect.bottom = rect.top + height;
    return rect;
}

void PlaceWithNotice(WindowHandle window, uint32_t edge, Rect rect) {
    SendMessage(window, edge ? WM_SIZING : WM_MOVING, edge, AsLParam(&rect));
    if (rect != GetWindowRect(window))
        SetWindowPos(window, 0, rect.left, rect.top, rect.width(), rect.height(),
                     SWP_NOZORDER | SWP_NOACTIVATE);
}

// A maximised window that is dragged by its caption gets its own size back, under the pointer.
void PullLoose(MoveSize& drag, Point point) {
    if (!IsZoomed(drag.window))
        return;
    const Size size = GetWindowPlacement(drag.window).normal_position.size();
    const int before = std::max(drag.start.width(), 1);
    const int grabbed = size.width * (drag.grabbed.x - drag.start.left) / before;
    drag.start = MakeRect({drag.grabbed.x - grabbed, drag.start.top}, size);
    ShowWindow(drag.window, SW_RESTORE);
    PlaceWithNotice(drag.window, 0, Move(drag.start, point - drag.grabbed));
}

void FollowPointer(const MoveSize& drag, Point point) {
    const Point by = point - drag.grabbed;
    PlaceWithNotice(drag.window, drag.edge, drag.edge ? DragEdges(drag, by) : Move(drag.start, by));
}

void PressKey(MoveSize& drag, WParam key) {
    constexpr int step = 10;
    const Point by = key == VK_LEFT    ? Point{-step, 0}
                     : key == VK_RIGHT ? Point{step, 0}
                     : key == VK_UP    ? Point{0, -step}
                     : key == VK_DOWN  ? Point{0, step}
                                       : Point{};
    drag.ended = key == VK_ESCAPE || key == VK_RETURN;
    if (key == VK_ESCAPE)
        PlaceWithNotice(drag.window, drag.edge, drag.start);
    else if (by != Point{} && !IsZoomed(drag.window))
        drag.grabbed = drag.grabbed - by; // The pointer stays, and leads on from here.
    if (by != Point{} && !IsZoomed(drag.window))
        FollowPointer(drag, GetCursorPos());
}

void Handle(MoveSize& drag, const Message& message) {
    switch (message.message) {
    case WM_MOUSEMOVE:
        // A desktop that took over at the press would keep clicks and double-clicks to itself.
        if (IsDragDistance(drag.grabbed, message.point) && !std::exchange(drag.offered, true)) {
            if (!GetHost().PullsMaximizedLoose())
                PullLoose(drag, message.point);
            drag.by_desktop = GetHost().StartMoveSize(drag.window, drag.edge);
        }
        if (drag.offered && !drag.by_desktop)
            FollowPointer(drag, message.point);
        break;
    case WM_LBUTTONUP:
        if (!drag.by_desktop && !IsZoomed(drag.window))
            FollowPointer(drag, message.point);
        drag.ended = true;
        break;
    case WM_KEYDOWN:
        PressKey(drag, message.wparam);
        break;
    default:
        DispatchMessage(message);
    }
}

} // namespace

void RunMoveSize(WindowHandle window, uint32_t edge) {
    MoveSize drag = {window, edge, GetWindowRect(window), GetMessagePos(),
                     edge ? AskLimits(window) : MinMaxInfo()};
    drag.outer = running;
    struct Leave {
        ~Leave() {
            if (GetCapture() == running->window)
                ReleaseCapture();
            running = running->outer;
        }
    };
    std::optional<Leave> leave(std::in_place);
    running = &drag;

    SendMessage(window, WM_ENTERSIZEMOVE);
    SetCapture(window);
    for (Message message; !drag.ended && GetCapture() == window && GetInnerMessage(message);)
        Handle(drag, message);
    leave.reset();
    if (drag.corrected)
        GetHost().Place(window, GetWindowRect(window), false);
    SendMessage(window, WM_EXITSIZEMOVE);
}

void PlaceByHost(WindowHandle window, const Rect& place, bool maximized) {
    Rect wanted = place;
    if (running && running->window == window) {
        if (!maximized)
            SendMessage(window, running->edge ? WM_SIZING : WM_MOVING, running->edge,
                        AsLParam(&wanted));
        running->corrected = wanted != place;
    }
    TakeHostPlace(window, wanted, maximized);
}

void EndMoveSize(WindowHandle window) {
    if (running && running->window == window) {
        running->ended = true;
        PostMessage(window, WM_NULL); // The loop may be waiting.
    }
}

} // namespace platform
