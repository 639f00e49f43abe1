#include "platform/windows/move_size.h"

#include <algorithm>
#include <optional>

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
    bool by_desktop = false;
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

void FollowPointer(const MoveSize& drag, Point point) {
    const Point by = point - drag.grabbed;
    PlaceWithNotice(drag.window, drag.edge, drag.edge ? DragEdges(drag, by) : Move(drag.start, by));
}

void Handle(MoveSize& drag, const Message& message) {
    switch (message.message) {
    case WM_MOUSEMOVE:
        // The first movement that arrives after the desktop took over says that it is done.
        if (drag.by_desktop)
            drag.ended = true;
        else
            FollowPointer(drag, message.point);
        break;
    case WM_LBUTTONUP:
        if (!drag.by_desktop)
            FollowPointer(drag, message.point);
        drag.ended = true;
        break;
    case WM_KEYDOWN:
        if (message.wparam == VK_ESCAPE) {
            PlaceWithNotice(drag.window, drag.edge, drag.start);
            drag.ended = true;
        }
        break;
    default:
        DispatchMessage(message);
    }
}

} // namespace

void RunMoveSize(WindowHandle window, uint32_t edge) {
    MoveSize drag = {window, edge, GetWindowRect(window), GetCursorPos(), AskLimits(window)};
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
    drag.by_desktop = GetHost().StartMoveSize(window, edge);
    Message message;
    while (!drag.ended && GetCapture() == window) {
        if (!GetMessage(message)) {
            PostQuitMessage(static_cast<int>(message.wparam));
            break;
        }
        Handle(drag, message);
    }
    leave.reset();
    SendMessage(window, WM_EXITSIZEMOVE);
}

void PlaceByHost(WindowHandle window, const Rect& place) {
    if (IsIconic(window) || GetWindowRect(window) == place)
        return;
    if (running && running->window == window)
        PlaceWithNotice(window, running->edge, place);
    else
        SetWindowPos(window, 0, place.left, place.top, place.width(), place.height(),
                     SWP_NOZORDER | SWP_NOACTIVATE);
}

void EndMoveSize(WindowHandle window) {
    if (running && running->window == window) {
        running->ended = true;
        PostMessage(window, WM_NULL); // The loop may be waiting.
    }
}

} // namespace platform
