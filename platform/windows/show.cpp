// Showing, hiding, maximising and minimising windows, and their order on the desktop.

#include <algorithm>

#include "platform/windows/host.h"
#include "platform/windows/input_state.h"
#include "platform/windows/message_queue.h"
#include "platform/windows/place.h"
#include "platform/windows/system.h"
#include "platform/windows/thread_queue.h"
#include "platform/windows/window_record.h"

namespace platform {
namespace {

bool HasStyle(WindowHandle handle, uint32_t style) {
    const TreeLock tree;
    const WindowRecord* window = tree.Find(handle);
    return window && window->style & style;
}

WindowRecord& GroupOf(WindowRecord& window) {
    WindowRecord* first = &window;
    while (first->owner)
        first = first->owner;
    return *first;
}

bool IsOwnedBy(const WindowRecord& window, const WindowRecord& owner) {
    for (const WindowRecord* w = window.owner; w; w = w->owner)
        if (w == &owner)
            return true;
    return false;
}

constexpr uint32_t state_styles = WS_MAXIMIZE | WS_MINIMIZE;

// Changes the style bits alone. False when the window is none that has such states.
bool SetState(WindowHandle handle, uint32_t state) {
    const TreeLock tree;
    WindowRecord* window = tree.Find(handle);
    if (!window || !IsTopLevel(*window))
        return false;
    if (!(window->style & state_styles))
        window->normal_place = window->place;
    if (!(window->style & WS_MINIMIZE))
        window->was_maximized = window->style & WS_MAXIMIZE;
    window->style = (window->style & ~state_styles) | state;
    return true;
}

uint32_t StateBeforeMinimizing(WindowHandle handle) {
    const TreeLock tree;
    const WindowRecord* window = tree.Find(handle);
    return window && window->style & WS_MINIMIZE && window->was_maximized ? WS_MAXIMIZE : 0;
}

void PlaceInNewState(WindowHandle handle, const Rect& place) {
    const Size before = GetClientRect(handle).size();
    SetWindowPos(handle, 0, place.left, place.top, place.width(), place.height(),
                 SWP_NOZORDER | SWP_NOACTIVATE | SWP_FRAMECHANGED | SWP_NOSENDCHANGING);
    if (before == GetClientRect(handle).size())
        SendSize(handle); // The state alone is news as well.
}

void EnterMinimized(WindowHandle handle) {
    if (!SetState(handle, WS_MINIMIZE))
        return;
    LeaveWindow(handle, true);
    SendSize(handle);
}

// Makes a window maximised, or gives it its normal place again.
void ChangeState(WindowHandle handle, uint32_t state) {
    const bool was_minimized = IsIconic(handle);
    const Rect normal = GetWindowPlacement(handle).normal_position;
    if (!SetState(handle, state))
        return;
    if (state == WS_MAXIMIZE) {
        const MinMaxInfo limits = AskLimits(handle);
        PlaceInNewState(handle, MakeRect(limits.maximized_position, limits.maximized_size));
    } else {
        PlaceInNewState(handle, normal);
    }
    if (was_minimized && HasStyle(handle, WS_VISIBLE))
        GetHost().Show(handle, true, true);
}

bool Show(WindowHandle handle, int command) {
    const bool was_visible = HasStyle(handle, WS_VISIBLE);
    if (command == SW_HIDE) {
        if (!was_visible)
            return false;
        SendMessage(handle, WM_SHOWWINDOW, 0);
        SetWindowPos(handle, 0, 0, 0, 0, 0,
                     SWP_HIDEWINDOW | SWP_NOMOVE | SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
        return true;
    }
    if (!was_visible)
        SendMessage(handle, WM_SHOWWINDOW, 1);
    if (command == SW_MAXIMIZE) {
        ChangeState(handle, WS_MAXIMIZE);
    } else if (command == SW_MINIMIZE || command == SW_SHOWMINIMIZED) {
        GetHost().Minimize(handle);
        EnterMinimized(handle);
    } else if ((command == SW_RESTORE || command == SW_SHOWNORMAL) &&
               HasStyle(handle, state_styles)) {
        ChangeState(handle, command == SW_RESTORE ? StateBeforeMinimizing(handle) : 0);
    }

    const bool is_child = HasStyle(handle, WS_CHILD);
    const bool activate = !is_child && command != SW_SHOWNA && command != SW_SHOWNOACTIVATE &&
                          command != SW_MINIMIZE && command != SW_SHOWMINIMIZED;
    SetWindowPos(handle, 0, 0, 0, 0, 0,
                 SWP_SHOWWINDOW | SWP_NOMOVE | SWP_NOSIZE | (activate ? 0u : SWP_NOACTIVATE) |
                     (is_child ? SWP_NOZORDER : 0u));
    return was_visible;
}

} // namespace

bool ShowWindow(WindowHandle window, int command) {
    bool was_visible = false;
    if (const auto queue = ThreadQueue::Of(window))
        queue->RunAndWait([&] { was_visible = Show(window, command); });
    return was_visible;
}

bool IsWindowVisible(WindowHandle handle) {
    const TreeLock tree;
    for (const WindowRecord* w = tree.Find(handle); w; w = w->parent) {
        if (!(w->style & WS_VISIBLE))
            return false;
        if (IsTopLevel(*w))
            return true;
    }
    return false;
}

bool IsZoomed(WindowHandle window) {
    return HasStyle(window, WS_MAXIMIZE) && !HasStyle(window, WS_CHILD);
}

bool IsIconic(WindowHandle window) {
    return HasStyle(window, WS_MINIMIZE);
}

WindowPlacement GetWindowPlacement(WindowHandle handle) {
    const TreeLock tree;
    const WindowRecord* window = tree.Find(handle);
    if (!window)
        return {};
    if (window->style & WS_MINIMIZE)
        return {SW_SHOWMINIMIZED, window->normal_place};
    if (window->style & WS_MAXIMIZE)
        return {SW_SHOWMAXIMIZED, window->normal_place};
    return {SW_SHOWNORMAL, window->place};
}

MinMaxInfo AskLimits(WindowHandle window) {
    const Rect area = GetWorkArea(GetWindowRect(window));
    MinMaxInfo limits;
    limits.maximized_position = area.corner();
    limits.maximized_size = area.size();
    limits.maximum_track_size = {largest_window_side, largest_window_side};
    if (HasStyle(window, WS_THICKFRAME))
        limits.minimum_track_size = {system_metrics.minimum_width, system_metrics.minimum_height};
    SendMessage(window, WM_GETMINMAXINFO, 0, AsLParam(&limits));
    GetHost().SetLimits(window, limits.minimum_track_size, limits.maximum_track_size);
    return limits;
}

void TakeHostPlace(WindowHandle handle, const Rect& place, bool maximized) {
    {
        const TreeLock tree;
        WindowRecord* window = tree.Find(handle);
        if (!window || window->style & WS_MINIMIZE)
            return;
        window->host_place = place;
        window->host_maximized = maximized;
    }
    GetHost().PlaceTaken(handle, place);
    if (maximized != IsZoomed(handle)) {
        SetState(handle, maximized ? WS_MAXIMIZE : 0);
        PlaceInNewState(handle, place);
    } else if (place != GetWindowRect(handle)) {
        SetWindowPos(handle, 0, place.left, place.top, place.width(), place.height(),
                     SWP_NOZORDER | SWP_NOACTIVATE | SWP_NOSENDCHANGING);
    }
}

void TakeHostMinimized(WindowHandle handle, bool minimized) {
    if (minimized == IsIconic(handle))
        return;
    if (minimized)
        EnterMinimized(handle);
    else if (SetState(handle, StateBeforeMinimizing(handle)))
        PlaceInNewState(handle, GetWindowRect(handle));
}

// A window and those that it owns stay together, each above its owner; topmost groups stay above
// the others. The owners come along to the front.
void BringToFront(WindowRecord& window) {
    const WindowRecord& group = GroupOf(window);
    auto& order = window.parent->children;
    std::vector<WindowRecord*> members;
    std::vector<WindowRecord*> raised; // The window itself and what it owns.
    std::vector<WindowRecord*> others;
    for (WindowRecord* w : order) {
        if (w == &window || IsOwnedBy(*w, window))
            raised.push_back(w);
        else if (&GroupOf(*w) == &group)
            members.push_back(w);
        else
            others.push_back(w);
    }
    raised.insert(raised.end(), members.begin(), members.end());
    const auto is_topmost = [](const WindowRecord* w) {
        return GroupOf(const_cast<WindowRecord&>(*w)).extended_style & WS_EX_TOPMOST;
    };
    auto at = others.begin();
    if (!is_topmost(&window))
        at = std::find_if_not(others.begin(), others.end(), is_topmost);
    others.insert(at, raised.begin(), raised.end());
    order = std::move(others);
}

bool SetWindowRgn(WindowHandle handle, const Region* region, bool redraw) {
    bool top_level = false;
    {
        const TreeLock tree;
        WindowRecord* window = tree.Find(handle);
        if (!window)
            return false;
        top_level = IsTopLevel(*window);
        if (!top_level && redraw)
            UncoverParent(*window);
        window->shape = region ? std::optional<Region>(*region) : std::nullopt;
        if (redraw)
            AddUpdate(*window, Region(OwnRect(*window)), true);
    }
    if (top_level)
        GetHost().SetShape(handle, region);
    return true;
}

std::unique_ptr<Region> GetWindowRgn(WindowHandle handle) {
    const TreeLock tree;
    const WindowRecord* window = tree.Find(handle);
    return window && window->shape ? std::make_unique<Region>(*window->shape) : nullptr;
}

} // namespace platform
