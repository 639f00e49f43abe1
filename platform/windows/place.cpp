// Where windows are: SetWindowPos, through which every change of place, size, order and visibility
// goes, and what is asked about it.

#include "platform/windows/place.h"

#include <algorithm>
#include <utility>

#include "platform/windows/host.h"
#include "platform/windows/input_state.h"
#include "platform/windows/message_queue.h"
#include "platform/windows/system.h"
#include "platform/windows/thread_queue.h"
#include "platform/windows/window_record.h"

namespace platform {
namespace {

struct Outcome {
    bool moved = false;
    bool sized = false;
    bool shown = false;
    bool hidden = false;
    bool reordered = false;
    bool client_moved = false;
    bool client_sized = false;
    bool any() const { return moved || sized || shown || hidden || reordered; }
};

Rect WantedPlace(const Rect& old, const WindowPos& pos) {
    constexpr int farthest = 1 << 20;
    Rect place = old;
    if (!(pos.flags & SWP_NOMOVE))
        place = MakeRect(
            {std::clamp(pos.x, -farthest, farthest), std::clamp(pos.y, -farthest, farthest)},
            old.size());
    if (!(pos.flags & SWP_NOSIZE))
        place = MakeRect(place.corner(), {std::clamp(pos.width, 0, largest_window_side),
                                          std::clamp(pos.height, 0, largest_window_side)});
    return place;
}

// The client area, from the window's corner, that the window wants in a new place.
Rect AskClientArea(WindowHandle handle, const Rect& place) {
    NcCalcSizeParams params = {place};
    SendMessage(handle, WM_NCCALCSIZE, 1, AsLParam(&params));
    Rect client = Move(params.client, -place.corner());
    client.right = std::max(client.right, client.left);
    client.bottom = std::max(client.bottom, client.top);
    return client;
}

bool Reorder(WindowRecord& window, WindowHandle after, const TreeLock& tree) {
    auto& siblings = window.parent->children;
    const std::vector<WindowRecord*> before = siblings;
    if (after == HWND_TOPMOST)
        window.extended_style |= WS_EX_TOPMOST;
    else if (after == HWND_NOTOPMOST)
        window.extended_style &= ~(WS_EX_TOPMOST);
    const WindowRecord* other = tree.Find(after);
    if (IsTopLevel(window) && after != HWND_BOTTOM && !other) {
        BringToFront(window);
    } else {
        std::erase(siblings, &window);
        auto at = std::find(siblings.begin(), siblings.end(), other);
        if (after == HWND_BOTTOM)
            at = siblings.end();
        else if (!other)
            at = siblings.begin();
        else if (at != siblings.end())
            ++at;
        siblings.insert(at, &window);
    }
    return siblings != before;
}

// What a larger window shows until it has painted itself.
void ResizeSurface(Surface& surface, Size size) {
    const Size before = surface.bounds().size();
    surface.Resize(size.width, size.height);
    if (before.width == 0)
        return; // A new window is seen when it is painted.
    const uint32_t face = PixelOf(GetSysColor(COLOR_BTNFACE));
    const std::lock_guard lock(surface.mutex());
    for (int y = 0; y < surface.height(); y++) {
        uint32_t* const row = surface.row(y);
        std::fill(row + (y < before.height ? std::min(before.width, surface.width()) : 0),
                  row + surface.width(), face);
    }
}

// Changes the record; the messages come later.
Outcome Apply(WindowRecord& window, const WindowPos& pos, const Rect& place, const Rect& client,
              const TreeLock& tree) {
    Outcome outcome;
    outcome.moved = place.corner() != window.place.corner();
    outcome.sized = place.size() != window.place.size();
    outcome.shown = pos.flags & SWP_SHOWWINDOW && !(window.style & WS_VISIBLE);
    outcome.hidden = pos.flags & SWP_HIDEWINDOW && window.style & WS_VISIBLE;
    outcome.client_sized = client.size() != window.client.size();
    outcome.client_moved =
        place.corner() + client.corner() != window.place.corner() + window.client.corner();

    const bool redraw = !(pos.flags & SWP_NOREDRAW);
    const bool is_child = !IsTopLevel(window);
    const bool uncovers = is_child && redraw && (outcome.moved || outcome.sized || outcome.hidden);
    if (uncovers)
        UncoverParent(window);
    window.place = place;
    window.client = client;
    if (outcome.shown)
        window.style |= WS_VISIBLE;
    if (outcome.hidden)
        window.style &= ~(WS_VISIBLE);
    if (!(pos.flags & SWP_NOZORDER))
        outcome.reordered = Reorder(window, pos.insert_after, tree);
    if (!is_child && outcome.sized)
        ResizeSurface(*window.surface, Scale(place.size(), window.surface->density()));
    // A top-level window takes its pixels along when it is only moved.
    if (redraw && (outcome.sized || outcome.shown || (outcome.moved && is_child) ||
                   (outcome.reordered && is_child) || pos.flags & SWP_FRAMECHANGED))
        AddUpdate(window, Region(OwnRect(window)), true, WithChildren::always);
    return outcome;
}

// A place that came from the desktop is not told back: while a person drags an edge, each would
// arrive late and take the window back to where it was.
void TellHostOfPlace(WindowHandle handle) {
    Rect place;
    bool maximized = false;
    {
        const TreeLock tree;
        WindowRecord* window = tree.Find(handle);
        if (!window || window->style & WS_MINIMIZE)
            return;
        place = window->place;
        maximized = window->style & WS_MAXIMIZE;
        if (place == window->host_place && maximized == window->host_maximized)
            return;
        window->host_place = place;
        window->host_maximized = maximized;
    }
    GetHost().Place(handle, place, maximized);
}

void TellHost(const WindowPos& pos, const Outcome& outcome, bool activate) {
    const WindowHandle handle = pos.window;
    Host& host = GetHost();
    if (outcome.shown && GetWindowStyle(handle) & WS_THICKFRAME)
        AskLimits(handle);
    TellHostOfPlace(handle);
    if (!(pos.flags & SWP_NOZORDER) &&
        (pos.insert_after == HWND_TOPMOST || pos.insert_after == HWND_NOTOPMOST))
        host.SetTopmost(handle, pos.insert_after == HWND_TOPMOST);
    if (outcome.shown || outcome.hidden)
        host.Show(handle, outcome.shown, activate);
    if (outcome.shown && IsIconic(handle))
        host.Minimize(handle);
    if (outcome.reordered)
        host.Raise(handle);
}

void TellWindow(WindowPos pos, const Rect& place, const Outcome& outcome) {
    pos.x = place.left;
    pos.y = place.top;
    pos.width = place.width();
    pos.height = place.height();
    const auto set = [&](uint32_t flag, bool on) {
        pos.flags = on ? pos.flags | flag : pos.flags & ~flag;
    };
    set(SWP_NOMOVE, !outcome.moved);
    set(SWP_NOSIZE, !outcome.sized);
    set(SWP_NOZORDER, !outcome.reordered);
    set(SWP_SHOWWINDOW, outcome.shown);
    set(SWP_HIDEWINDOW, outcome.hidden);
    set(SWP_NOCLIENTMOVE, !outcome.client_moved);
    set(SWP_NOCLIENTSIZE, !outcome.client_sized);
    SendMessage(pos.window, WM_WINDOWPOSCHANGED, 0, AsLParam(&pos));
}

bool Place(WindowPos pos) {
    const WindowHandle handle = pos.window;
    if (!(pos.flags & SWP_NOSENDCHANGING))
        SendMessage(handle, WM_WINDOWPOSCHANGING, 0, AsLParam(&pos));
    Rect place;
    Rect client;
    bool new_frame = pos.flags & SWP_FRAMECHANGED;
    {
        const TreeLock tree;
        const WindowRecord* window = tree.Find(handle);
        if (!window)
            return false;
        place = WantedPlace(window->place, pos);
        client = window->client;
        new_frame = new_frame || place.size() != window->place.size();
    }
    if (new_frame)
        client = AskClientArea(handle, place);

    Outcome outcome;
    bool top_level = false;
    bool can_activate = false;
    {
        const TreeLock tree;
        WindowRecord* window = tree.Find(handle);
        if (!window)
            return false;
        outcome = Apply(*window, pos, place, client, tree);
        top_level = IsTopLevel(*window);
        can_activate = top_level && !(pos.flags & SWP_NOACTIVATE) && window->style & WS_VISIBLE &&
                       !(window->extended_style & WS_EX_NOACTIVATE) && !window->destroying;
    }
    // The next window is active before this one goes, or a desktop would think of other programs.
    if (outcome.hidden)
        LeaveWindow(handle, true);
    if (top_level)
        TellHost(pos, outcome, can_activate);
    if (can_activate)
        Activate(handle, WA_ACTIVE, false);
    if (outcome.any() || new_frame)
        TellWindow(pos, place, outcome);
    if (outcome.shown && !top_level)
        GiveWantedFocus(handle);
    return true;
}

} // namespace

bool SetWindowPos(WindowHandle window, WindowHandle insert_after, int x, int y, int width,
                  int height, uint32_t flags) {
    const WindowPos pos = {window, insert_after, x, y, width, height, flags};
    bool placed = false;
    if (const auto queue = ThreadQueue::Of(window))
        queue->RunAndWait([&] { placed = Place(pos); });
    return placed;
}

bool MoveWindow(WindowHandle window, const Rect& place, bool repaint) {
    return SetWindowPos(window, 0, place.left, place.top, place.width(), place.height(),
                        SWP_NOZORDER | SWP_NOACTIVATE | (repaint ? 0u : SWP_NOREDRAW));
}

bool BringWindowToTop(WindowHandle window) {
    return SetWindowPos(window, HWND_TOP, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE);
}

void RecalculateClient(WindowHandle handle) {
    Rect place;
    {
        const TreeLock tree;
        const WindowRecord* window = tree.Find(handle);
        if (!window)
            return;
        place = window->place;
    }
    const Rect client = AskClientArea(handle, place);
    const TreeLock tree;
    if (WindowRecord* window = tree.Find(handle))
        window->client = client;
}

void SendSize(WindowHandle handle) {
    uint32_t kind = SIZE_RESTORED;
    Size size;
    {
        const TreeLock tree;
        const WindowRecord* window = tree.Find(handle);
        if (!window)
            return;
        if (window->style & WS_MINIMIZE)
            kind = SIZE_MINIMIZED;
        else if (window->style & WS_MAXIMIZE)
            kind = SIZE_MAXIMIZED;
        size = window->client.size();
    }
    SendMessage(handle, WM_SIZE, kind, MakeLong(size.width, size.height));
}

void SendMove(WindowHandle handle) {
    Point corner;
    {
        const TreeLock tree;
        const WindowRecord* window = tree.Find(handle);
        if (!window)
            return;
        corner = window->place.corner() + window->client.corner();
    }
    SendMessage(handle, WM_MOVE, 0, MakeLong(corner));
}

void SendSizeAndMove(WindowHandle window) {
    SendSize(window);
    SendMove(window);
}

// ---- What callers ask

Rect GetWindowRect(WindowHandle handle) {
    if (handle == desktop_window)
        return GetScreenRect();
    const TreeLock tree;
    const WindowRecord* window = tree.Find(handle);
    return window ? MakeRect(CornerOnScreen(*window), window->place.size()) : Rect();
}

Rect GetClientRect(WindowHandle handle) {
    if (handle == desktop_window)
        return GetScreenRect();
    const TreeLock tree;
    const WindowRecord* window = tree.Find(handle);
    return window ? MakeRect({}, window->client.size()) : Rect();
}

Rect GetPlaceInParent(WindowHandle handle) {
    const TreeLock tree;
    const WindowRecord* window = tree.Find(handle);
    return window ? window->place : Rect();
}

Point ClientToScreen(WindowHandle handle, Point point) {
    const TreeLock tree;
    const WindowRecord* window = tree.Find(handle);
    return window ? point + ClientOnScreen(*window) : point;
}

Point ScreenToClient(WindowHandle handle, Point point) {
    const TreeLock tree;
    const WindowRecord* window = tree.Find(handle);
    return window ? point - ClientOnScreen(*window) : point;
}

Rect ClientToScreen(WindowHandle window, const Rect& rect) {
    return Move(rect, ClientToScreen(window, Point()));
}

Rect ScreenToClient(WindowHandle window, const Rect& rect) {
    return Move(rect, ScreenToClient(window, Point()));
}

Point MapWindowPoints(WindowHandle from, WindowHandle to, Point point) {
    return ScreenToClient(to, ClientToScreen(from, point));
}

} // namespace platform
