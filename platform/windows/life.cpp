// How windows begin and end.

#include <algorithm>
#include <utility>

#include "platform/windows/caption.h"
#include "platform/windows/host.h"
#include "platform/windows/input_state.h"
#include "platform/windows/message_queue.h"
#include "platform/windows/place.h"
#include "platform/windows/system.h"
#include "platform/windows/thread_queue.h"
#include "platform/windows/window_record.h"

namespace platform {
namespace {

Rect ChoosePlace(const WindowCreation& creation) {
    const auto clamp_size = [](int size) { return std::clamp(size, 0, largest_window_side); };
    if (creation.x != default_place)
        return MakeRect({creation.x, creation.y},
                        {clamp_size(creation.width), clamp_size(creation.height)});
    const Rect area = GetWorkArea();
    const int width = creation.width > 0 ? clamp_size(creation.width) : area.width() * 3 / 4;
    const int height = creation.height > 0 ? clamp_size(creation.height) : area.height() * 3 / 4;
    return MakeRect({area.left + std::max(0, (area.width() - width) / 2),
                     area.top + std::max(0, (area.height() - height) / 3)},
                    {width, height});
}

// Puts a new record into the tree; none when its class or parent does not exist.
std::shared_ptr<WindowRecord> MakeRecord(const WindowCreation& creation, const Rect& place) {
    auto record = std::make_shared<WindowRecord>();
    record->queue = ThreadQueue::Current().shared_from_this();
    record->style = creation.style & ~WS_VISIBLE;
    record->extended_style = creation.extended_style;
    record->id = creation.id;
    record->text = creation.text;
    record->place = place;
    record->client = {0, 0, place.width(), place.height()};
    record->procedures = std::make_shared<ProcedureChain>();
    const bool is_child = creation.style & WS_CHILD;
    if (!is_child) {
        const Size pixels = Scale(place.size(), GetDensity());
        record->surface = std::make_shared<Surface>(pixels.width, pixels.height, GetDensity());
        record->host_place = place;
        record->update = Region(OwnRect(*record));
        record->erase = true;
    }

    const TreeLock tree;
    const auto found = tree.tree().classes.find(creation.class_name);
    WindowRecord* parent = tree.Find(creation.parent);
    if (found == tree.tree().classes.end() || (is_child && !parent))
        return nullptr;
    record->window_class = found->second;
    record->parent = is_child ? parent : &tree.desktop();
    if (!is_child && parent)
        record->owner = &RootOf(*parent);
    if (AddRecord(tree.tree(), record) == 0)
        return nullptr;
    // Children are asked in the order in which they were made; new top-level windows are in front.
    auto& siblings = record->parent->children;
    siblings.insert(is_child ? siblings.end() : siblings.begin(), record.get());
    return record;
}

void SetProcedures(WindowRecord& record, const WindowProcedure& first) {
    const WindowClass& window_class = *record.window_class;
    const WindowHandle handle = record.handle;
    if (window_class.make_procedure)
        AddProcedure(handle, window_class.make_procedure(handle));
    else if (window_class.procedure)
        AddProcedure(handle, window_class.procedure);
    if (first)
        AddProcedure(handle, first);
}

HostWindow DescribeForHost(const WindowRecord& record) {
    HostWindow window;
    window.kind = record.extended_style & WS_EX_NOACTIVATE   ? HostWindow::popup
                  : record.extended_style & WS_EX_TOOLWINDOW ? HostWindow::tool
                                                             : HostWindow::normal;
    window.owner = record.owner ? record.owner->handle : 0;
    window.place = record.place;
    window.sizable = record.style & WS_THICKFRAME;
    window.title = record.text;
    window.surface = record.surface;
    return window;
}

// Takes a window that is at its end out of the tree, with whatever may still be in it.
void Forget(WindowHandle handle) {
    for (const WindowHandle child : GetChildren(handle))
        Forget(child);
    std::shared_ptr<WindowRecord> record; // Ends after the lock: it holds other people's objects.
    bool top_level = false;
    {
        const TreeLock tree;
        record = tree.Share(handle);
        if (!record)
            return;
        top_level = IsTopLevel(*record);
        RemoveRecord(tree.tree(), *record);
    }
    record->queue->Forget(handle);
    if (top_level)
        GetHost().Destroy(handle);
}

void SendDestroy(WindowHandle window) {
    {
        const TreeLock tree;
        if (WindowRecord* record = tree.Find(window))
            record->destroying = true;
    }
    SendMessage(window, WM_DESTROY);
    for (const WindowHandle child : GetChildren(window))
        SendDestroy(child);
}

void SendLastMessages(WindowHandle window) {
    for (const WindowHandle child : GetChildren(window))
        SendLastMessages(child);
    SendMessage(window, WM_NCDESTROY);
    Forget(window);
}

void NotifyParent(WindowHandle window, uint32_t message) {
    WindowHandle parent = 0;
    uintptr_t id = 0;
    {
        const TreeLock tree;
        const WindowRecord* record = tree.Find(window);
        if (!record || IsTopLevel(*record) || record->extended_style & WS_EX_NOPARENTNOTIFY)
            return;
        parent = record->parent->handle;
        id = record->id;
    }
    Notify(parent, WM_PARENTNOTIFY,
           static_cast<WParam>(MakeLong(static_cast<int>(message), static_cast<int>(id))),
           static_cast<LParam>(window));
}

std::vector<WindowHandle> OwnedBy(WindowHandle window) {
    const TreeLock tree;
    std::vector<WindowHandle> owned;
    for (const WindowRecord* record : tree.desktop().children)
        if (record->owner && record->owner->handle == window)
            owned.push_back(record->handle);
    return owned;
}

} // namespace

WindowHandle CreateWindow(const WindowCreation& creation) {
    const Rect place = ChoosePlace(creation);
    const std::shared_ptr<WindowRecord> record = MakeRecord(creation, place);
    if (!record)
        return 0;
    const WindowHandle window = record->handle;
    if (IsTopLevel(*record)) {
        HostWindow description;
        {
            const TreeLock tree;
            description = DescribeForHost(*record);
        }
        GetHost().Create(window, description);
        if (description.kind == HostWindow::normal)
            SetWindowIcon(window, GetProgramIcon());
        if (creation.extended_style & WS_EX_TOPMOST)
            GetHost().SetTopmost(window, true);
    }
    SetProcedures(*record, creation.procedure);

    CreateStruct create = {creation.parameter, creation.parent,         place,
                           creation.style,     creation.extended_style, creation.id,
                           creation.text,      creation.class_name};
    if (!SendMessage(window, WM_NCCREATE, 0, AsLParam(&create))) {
        SendMessage(window, WM_NCDESTROY);
        Forget(window);
        return 0;
    }
    RecalculateClient(window);
    if (SendMessage(window, WM_CREATE, 0, AsLParam(&create)) == -1) {
        DestroyWindow(window);
        return 0;
    }
    if (!IsWindow(window))
        return 0;
    SendSizeAndMove(window);
    NotifyParent(window, WM_CREATE);
    if (creation.style & WS_VISIBLE)
        ShowWindow(window, creation.style & WS_MAXIMIZE ? SW_SHOWMAXIMIZED : SW_SHOW);
    return IsWindow(window) ? window : 0;
}

bool DestroyWindow(WindowHandle window) {
    {
        const TreeLock tree;
        WindowRecord* record = tree.Find(window);
        if (!record || !record->queue->IsCurrent() || record->destroying)
            return false;
        record->destroying = true;
    }
    NotifyParent(window, WM_DESTROY);
    for (const WindowHandle owned : OwnedBy(window))
        if (!DestroyWindow(owned)) // It is another thread's.
            RunOnThread(GetWindowThread(owned), [owned] { DestroyWindow(owned); });
    SetWindowPos(window, 0, 0, 0, 0, 0,
                 SWP_HIDEWINDOW | SWP_NOMOVE | SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
    LeaveWindow(window, true);
    SendDestroy(window);
    SendLastMessages(window);
    return true;
}

void ForgetThreadWindows(const ThreadQueue& queue) {
    std::vector<WindowHandle> left;
    std::vector<std::shared_ptr<const ProcedureChain>> procedures;
    {
        const TreeLock tree;
        for (const auto& record : tree.tree().slots)
            if (record && record->queue.get() == &queue) {
                left.push_back(record->handle);
                // Whatever these refer to may have ended with the thread.
                procedures.push_back(
                    std::exchange(record->procedures, std::make_shared<ProcedureChain>()));
            }
    }
    for (const WindowHandle window : left) {
        LeaveWindow(window, true);
        Forget(window);
    }
}

} // namespace platform
