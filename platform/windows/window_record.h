// What the layer knows about its windows: a record for each, in one tree under one lock.
//
// 1. The lock is held for a few lines at a time, never while a window procedure, the host or
//    anything else from outside runs. So no thread ever waits for itself.
// 2. Records know each other by plain pointers. One leaves the tree after its children, and
//    whatever it owned forgets it.
// 3. A queue's own lock may be taken under that of the tree, not the other way round.
//
// Functions that take a record are to be called under the lock; functions that take a handle take
// the lock themselves.
#pragma once

#include <any>
#include <atomic>
#include <deque>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "platform/base/text.h"
#include "platform/draw/surface.h"
#include "platform/windows/data_object.h"
#include "platform/windows/painting.h"
#include "platform/windows/scroll.h"
#include "platform/windows/window.h"

namespace platform {

class ThreadQueue;

struct ProcedureEntry {
    ProcedureId id = 0;
    WindowProcedure call;
    std::atomic<bool> removed = false;
};
// The class's procedure is the first one; messages start at the last. A chain never changes: a new
// one takes its place, so that a message on its way keeps the one it started with.
using ProcedureChain = std::vector<std::shared_ptr<ProcedureEntry>>;

struct ScrollBarState {
    ScrollInfo info{.maximum = 100};
    bool enabled = true;
};

struct WindowRecord {
    WindowHandle handle = 0;
    std::shared_ptr<const WindowClass> window_class;
    std::shared_ptr<ThreadQueue> queue;
    std::shared_ptr<const ProcedureChain> procedures;
    bool destroying = false;

    WindowRecord* parent = nullptr;      // Of a top-level window the desktop.
    WindowRecord* owner = nullptr;       // Only of top-level windows.
    std::vector<WindowRecord*> children; // The frontmost first.

    uint32_t style = 0;
    uint32_t extended_style = 0;
    uintptr_t id = 0;
    std::string text;
    FontHandle font = nullptr;
    std::map<std::string, std::any, LessNoCase> properties;
    std::shared_ptr<DropTarget> drop_target;
    ScrollBarState bars[2]; // By SB_HORZ and SB_VERT.

    Rect place;         // From the parent's client area, or on the screen.
    Rect client;        // From the window's own corner, like the next ones.
    Region update;      // What is out of date.
    bool erase = false; // The background of that part, too.
    bool redraw = true; // WM_SETREDRAW
    std::vector<WrittenText> written;
    std::optional<Region> shape;
    Rect normal_place;          // While the window is maximised or minimised.
    bool was_maximized = false; // Before it was minimised.

    // What the host knows of a top-level window; only a difference is told to it.
    Rect host_place;
    bool host_maximized = false;

    std::shared_ptr<Surface> surface; // The pixels of a top-level window.
};

struct WindowTree {
    std::mutex mutex;
    std::vector<std::shared_ptr<WindowRecord>> slots; // The first is the desktop.
    std::vector<uint32_t> generations;
    std::deque<uint32_t> free_slots; // The longest unused first.
    std::map<std::string, std::shared_ptr<const WindowClass>, LessNoCase> classes;
};

class TreeLock {
public:
    TreeLock();
    TreeLock(const TreeLock&) = delete;
    ~TreeLock();
    static void CheckIsFree(); // Of this thread, which is about to wait or to call somebody.

    WindowRecord* Find(WindowHandle window) const; // Not the desktop.
    std::shared_ptr<WindowRecord> Share(WindowHandle window) const;
    WindowRecord& desktop() const { return *tree_.slots[0]; }
    WindowTree& tree() const { return tree_; }

private:
    WindowTree& tree_;
    std::lock_guard<std::mutex> lock_;
};

constexpr WindowHandle desktop_window = 0x1000000; // Slot 0, generation 1.

// ---- Of records, under the lock

inline bool IsTopLevel(const WindowRecord& window) {
    return window.surface != nullptr;
}
WindowRecord& RootOf(WindowRecord& window); // The top-level window around it.
// With all its parents, and not minimised.
bool IsShown(const WindowRecord& window);
bool IsWithin(const WindowRecord& parent, const WindowRecord& window); // Or the same.
Point CornerOnScreen(const WindowRecord& window);
Point ClientOnScreen(const WindowRecord& window);
inline Rect OwnRect(const WindowRecord& window) {
    return {0, 0, window.place.width(), window.place.height()};
}

// Adds a part (from the window's corner) to what is out of date, also of the children unless the
// window's drawing leaves them out.
enum class WithChildren { by_style, always, never };
void AddUpdate(WindowRecord& window, const Region& part, bool erase,
               WithChildren children = WithChildren::by_style);
// What a child covers gets out of date in its parent and everything that lies there.
void UncoverParent(WindowRecord& child);

// Moves a top-level window with everything that it owns to the front.
void BringToFront(WindowRecord& window);

// ---- Between the files of this room

// Runs a window's procedures on this thread, which must be the window's.
LResult CallWindow(WindowHandle window, std::shared_ptr<const ProcedureChain> procedures,
                   uint32_t message, WParam wparam, LParam lparam);
// Gives a record its handle; 0 when there are too many windows. And takes it out of the tree again.
WindowHandle AddRecord(WindowTree& tree, std::shared_ptr<WindowRecord> record);
void RemoveRecord(WindowTree& tree, WindowRecord& record);
// Takes the windows of an ended thread out of the tree, without any message.
void ForgetThreadWindows(const ThreadQueue& queue);
// To the window when it is this thread's, else as a posted message.
void Notify(WindowHandle window, uint32_t message, WParam wparam = 0, LParam lparam = 0);

} // namespace platform
