// Drag and drop between windows and with other programs.
//
// The display asks at every movement what a drop would do and cannot wait for the answer. So it
// gets the newest one that the window has given, while the question goes to the window's thread.
// Where that answer cannot be for this place, the drop is let through: the window can still refuse
// it.

#include <atomic>
#include <utility>

#include "platform/windows/host.h"
#include "platform/windows/input_state.h"
#include "platform/windows/message_queue.h"
#include "platform/windows/thread_queue.h"
#include "platform/windows/window_record.h"

namespace platform {
namespace {

struct DragPlace {
    WindowHandle top = 0;
    Point point;
    uint32_t keys = 0;
    uint32_t allowed = 0;
    std::shared_ptr<const DataObject> data;
};

// One drag at a time is over the program's windows.
struct DragState {
    std::mutex mutex; // For the next four.
    DragPlace newest;
    std::optional<Point> answered_at;           // None before the first answer of a drag.
    bool asked = false;                         // A question is on its way with the newest place.
    std::shared_ptr<const DataObject> own_data; // While the program itself is the source.

    std::atomic<uint32_t> answer = DROPEFFECT_NONE;
    std::atomic<int> drops_to_come = 0;
    std::atomic<bool> dropped_here = false;

    // Only on the thread of the windows below the pointer.
    WindowHandle over = 0;
    std::shared_ptr<DropTarget> target;
};
DragState& TheDrag() {
    static DragState& state = *new DragState;
    return state;
}

// Not when the window has gone meanwhile: its target may speak of what went with it.
void TellOfLeaving(WindowHandle over, const std::shared_ptr<DropTarget>& target) {
    if (target && IsWindow(over))
        target->DragLeave();
}

void LeaveTarget(DragState& drag) {
    const WindowHandle over = std::exchange(drag.over, 0);
    {
        const std::lock_guard lock(drag.mutex);
        drag.answered_at.reset();
    }
    TellOfLeaving(over, std::exchange(drag.target, nullptr));
}

// The window that takes drops at a point: the one there, or the nearest parent that does. A window
// that waits for a dialog takes none, as it takes no click.
std::pair<WindowHandle, std::shared_ptr<DropTarget>> FindDropTarget(WindowHandle top, Point point) {
    const WindowHandle handle = WindowAtPointer(top, point);
    const TreeLock tree;
    const WindowRecord* taker = nullptr;
    for (const WindowRecord* window = tree.Find(handle); window && window->parent;
         window = window->parent) {
        if (window->style & WS_DISABLED)
            return {};
        if (!taker && window->drop_target)
            taker = window;
    }
    if (!taker)
        return {};
    return {taker->handle, taker->drop_target};
}

void AskTarget(const DragPlace& place) {
    DragState& drag = TheDrag();
    auto [window, target] = FindDropTarget(place.top, place.point);
    if (target != drag.target || window != drag.over) {
        LeaveTarget(drag);
        drag.over = window;
        drag.target = target;
        drag.answer = target ? target->DragEnter(*place.data, place.keys,
                                                 ScreenToClient(window, place.point), place.allowed)
                             : DROPEFFECT_NONE;
    } else {
        drag.answer = target ? target->DragOver(place.keys, ScreenToClient(window, place.point),
                                                place.allowed)
                             : DROPEFFECT_NONE;
    }
    const std::lock_guard lock(drag.mutex);
    drag.answered_at = place.point;
}

// A guess is never a move: the source would delete what the window may not have taken.
uint32_t LikelyAnswer(DragState& drag, WindowHandle top, Point point, uint32_t allowed) {
    constexpr int nearby = 32;
    {
        const std::lock_guard lock(drag.mutex);
        const std::optional<Point>& at = drag.answered_at;
        if (at && std::abs(at->x - point.x) < nearby && std::abs(at->y - point.y) < nearby)
            return drag.answer;
        if (drag.own_data && !(allowed & DROPEFFECT_COPY))
            return allowed & DROPEFFECT_MOVE; // DoDragDrop waits for the real answer.
    }
    return FindDropTarget(top, point).second ? allowed & DROPEFFECT_COPY : DROPEFFECT_NONE;
}

} // namespace

namespace host_event {

uint32_t DragMoved(WindowHandle window, Point point, uint32_t keys, uint32_t allowed,
                   const std::shared_ptr<const DataObject>& data) {
    DragState& drag = TheDrag();
    const std::shared_ptr<ThreadQueue> queue = ThreadQueue::Of(window);
    SetPointerPlace(point);
    if (!queue)
        return DROPEFFECT_NONE;
    bool ask = false;
    {
        const std::lock_guard lock(drag.mutex);
        drag.newest = {window, point, keys, allowed, drag.own_data ? drag.own_data : data};
        ask = !std::exchange(drag.asked, true);
    }
    if (ask)
        queue->Run([] {
            DragState& state = TheDrag();
            DragPlace place;
            {
                const std::lock_guard lock(state.mutex);
                state.asked = false;
                place = state.newest;
            }
            AskTarget(place);
        });
    return LikelyAnswer(drag, window, point, allowed);
}

void DragLeft(WindowHandle window) {
    if (const auto queue = ThreadQueue::Of(window))
        queue->Run([] { LeaveTarget(TheDrag()); });
}

uint32_t Dropped(WindowHandle window, Point point, uint32_t keys, uint32_t allowed,
                 const std::shared_ptr<const DataObject>& data) {
    DragState& drag = TheDrag();
    const std::shared_ptr<ThreadQueue> queue = ThreadQueue::Of(window);
    if (!queue)
        return DROPEFFECT_NONE;
    DragPlace place = {window, point, keys, allowed, data};
    {
        const std::lock_guard lock(drag.mutex);
        if (drag.own_data)
            place.data = drag.own_data;
    }
    drag.dropped_here = true;
    drag.drops_to_come++;
    const uint32_t expected = LikelyAnswer(drag, window, point, allowed);
    const bool queued = queue->Run([place] {
        DragState& state = TheDrag();
        AskTarget(place);
        const WindowHandle over = state.over;
        const auto target = std::exchange(state.target, nullptr);
        LeaveTarget(state);
        if (target && state.answer != DROPEFFECT_NONE)
            state.answer = target->Drop(*place.data, place.keys, ScreenToClient(over, place.point),
                                        place.allowed);
        else
            TellOfLeaving(over, target);
        state.drops_to_come--;
    });
    if (!queued)
        drag.drops_to_come--;
    return expected;
}

} // namespace host_event

uint32_t NewestDropAnswer() {
    return TheDrag().answer;
}

bool RegisterDragDrop(WindowHandle handle, std::shared_ptr<DropTarget> target) {
    const TreeLock tree;
    WindowRecord* window = tree.Find(handle);
    if (window)
        std::swap(window->drop_target, target);
    return window;
}

uint32_t DoDragDrop(WindowHandle source, const DataObject& data, uint32_t allowed) {
    // After a quick flick the button is up before its press was dealt with. The display would then
    // drag until the next click, and use that up.
    if (!(GetMouseKeys() & (MK_LBUTTON | MK_RBUTTON | MK_MBUTTON)))
        return DROPEFFECT_NONE;
    DragState& drag = TheDrag();
    const auto shared = std::make_shared<const DataObject>(data);
    {
        const std::lock_guard lock(drag.mutex);
        drag.own_data = shared;
    }
    drag.dropped_here = false;
    drag.answer = DROPEFFECT_NONE;
    struct Outcome {
        std::atomic<bool> there = false;
        std::atomic<uint32_t> effect = DROPEFFECT_NONE;
    };
    const auto outcome = std::make_shared<Outcome>();
    const std::thread::id thread = std::this_thread::get_id();
    ThreadQueue::Current();
    ReleaseCapture();
    const WindowHandle top = GetAncestor(source, Ancestor::root);
    GetHost().Drag(top, shared, allowed, [outcome, thread](uint32_t effect) {
        outcome->effect = effect;
        outcome->there = true;
        PostThreadMessage(thread, WM_NULL);
    });
    for (Message message;
         (!outcome->there || drag.drops_to_come > 0) && GetInnerMessage(message);) {
        TranslateMessage(message);
        DispatchMessage(message);
    }
    {
        const std::lock_guard lock(drag.mutex);
        drag.own_data = nullptr;
    }
    return drag.dropped_here ? drag.answer.load() : outcome->effect.load();
}

} // namespace platform
