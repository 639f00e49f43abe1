// What is out of date, and how it gets painted.

#include <utility>

#include "platform/windows/painting.h"

#include "platform/windows/host.h"
#include "platform/windows/message_queue.h"
#include "platform/windows/paint_queue.h"
#include "platform/windows/window_context.h"

namespace platform {
namespace {

bool CanPaint(const WindowRecord& window) {
    return window.redraw && window.style & WS_VISIBLE && !(window.style & WS_MINIMIZE);
}

void AddToTree(WindowRecord& window, Region part, bool erase, WithChildren children) {
    if (!CanPaint(window))
        return;
    part.Intersect(OwnRect(window));
    if (window.shape)
        part.Intersect(*window.shape);
    if (part.empty())
        return;
    window.update.Unite(part);
    window.erase = window.erase || erase;
    window.queue->RequestPaint();
    if (children == WithChildren::never ||
        (children == WithChildren::by_style && window.style & WS_CLIPCHILDREN))
        return;
    part.Intersect(window.client);
    if (part.empty())
        return;
    for (WindowRecord* child : window.children)
        AddToTree(*child, Moved(part, -(window.client.corner() + child->place.corner())), erase,
                  children);
}

// The part of the frame that is out of date, which is valid from then on.
Region TakeFrame(WindowRecord& window) {
    Region frame = window.update;
    frame.Subtract(window.client);
    window.update.Intersect(window.client);
    return frame;
}

void PaintFrame(WindowHandle handle) {
    Region frame;
    {
        const TreeLock tree;
        WindowRecord* window = tree.Find(handle);
        if (!window)
            return;
        frame = TakeFrame(*window);
        frame.Move(CornerOnScreen(*window));
    }
    if (!frame.empty())
        SendMessage(handle, WM_NCPAINT, reinterpret_cast<WParam>(&frame));
}

WindowRecord* FirstToPaint(WindowRecord& window, const ThreadQueue& queue) {
    if (!CanPaint(window))
        return nullptr;
    if (!window.update.empty() && window.queue.get() == &queue)
        return &window;
    // Transparent children show what their siblings painted, so they come last.
    for (const uint32_t transparent : {0u, WS_EX_TRANSPARENT})
        for (WindowRecord* child : window.children)
            if ((child->extended_style & WS_EX_TRANSPARENT) == transparent)
                if (WindowRecord* found = FirstToPaint(*child, queue))
                    return found;
    return nullptr;
}

Region PartOf(const WindowRecord& window, const Rect* rect, const Region* region) {
    Region part = region ? *region : Region(rect ? *rect : MakeRect({}, window.client.size()));
    part.Move(window.client.corner());
    part.Intersect(window.client);
    return part;
}

void RemoveUpdate(WindowRecord& window, const Region& part) {
    window.update.Subtract(part);
    if (window.update.empty())
        window.erase = false;
}

void UpdateNow(WindowHandle top) {
    std::vector<WindowHandle> windows = GetDescendants(top);
    windows.insert(windows.begin(), top);
    for (const WindowHandle handle : windows) {
        PaintFrame(handle);
        bool paint = false;
        {
            const TreeLock tree;
            const WindowRecord* window = tree.Find(handle);
            paint = window && IsShown(*window) && !window->update.empty();
        }
        if (paint)
            SendMessage(handle, WM_PAINT);
    }
}

} // namespace

void AddUpdate(WindowRecord& window, const Region& part, bool erase, WithChildren children) {
    if (IsShown(window))
        AddToTree(window, part, erase, children);
}

void UncoverParent(WindowRecord& child) {
    if (!IsTopLevel(child) && child.style & WS_VISIBLE)
        AddUpdate(*child.parent, Region(Move(child.place, child.parent->client.corner())), true,
                  WithChildren::always);
}

WindowHandle FindWindowToPaint(const ThreadQueue& queue, const MessageRange& range) {
    for (;;) {
        WindowHandle handle = 0;
        bool frame_only = false;
        {
            const TreeLock tree;
            const std::vector<WindowRecord*> start =
                range.window == 0 ? tree.desktop().children
                                  : std::vector<WindowRecord*>{tree.Find(range.window)};
            WindowRecord* window = nullptr;
            for (WindowRecord* top : start)
                if (!window && top && IsShown(*top))
                    window = FirstToPaint(*top, queue);
            if (!window)
                return 0;
            handle = window->handle;
            Region client = window->update;
            client.Intersect(window->client);
            frame_only = client.empty();
        }
        PaintFrame(handle);
        if (!frame_only)
            return handle;
    }
}

PaintStruct BeginPaint(WindowHandle handle) {
    PaintFrame(handle);
    PaintStruct paint;
    {
        const TreeLock tree;
        if (WindowRecord* window = tree.Find(handle)) {
            const Region update = std::exchange(window->update, Region());
            paint.erase = std::exchange(window->erase, false);
            paint.rect = Move(update.bounds(), -window->client.corner());
            std::erase_if(window->written, [&](const WrittenText& text) {
                return update.Overlaps(Move(text.place, window->client.corner()));
            });
            paint.context = MakeWindowContext(*window, ContextPart::client, &update);
        }
    }
    if (!paint.context)
        paint.context = DeviceContext::CreateCompatible(0, 0);
    if (paint.erase)
        paint.erase =
            !SendMessage(handle, WM_ERASEBKGND, reinterpret_cast<WParam>(paint.context.get()));
    return paint;
}

bool InvalidateRect(WindowHandle handle, const Rect* rect, bool erase) {
    return RedrawWindow(handle, rect, nullptr, RDW_INVALIDATE | (erase ? RDW_ERASE : 0u));
}

bool ValidateRect(WindowHandle handle, const Rect* rect) {
    return RedrawWindow(handle, rect, nullptr, RDW_VALIDATE | RDW_NOCHILDREN);
}

bool GetUpdateRect(WindowHandle handle, Rect* rect) {
    const Region region = GetUpdateRgn(handle);
    if (rect)
        *rect = region.bounds();
    return !region.empty();
}

Region GetUpdateRgn(WindowHandle handle) {
    const TreeLock tree;
    const WindowRecord* window = tree.Find(handle);
    if (!window)
        return {};
    Region region = window->update;
    region.Intersect(window->client);
    region.Move(-window->client.corner());
    return region;
}

bool UpdateWindow(WindowHandle window) {
    return RedrawWindow(window, nullptr, nullptr, RDW_UPDATENOW);
}

bool RedrawWindow(WindowHandle handle, const Rect* rect, const Region* region, uint32_t flags) {
    std::shared_ptr<ThreadQueue> queue;
    {
        const TreeLock tree;
        WindowRecord* window = tree.Find(handle);
        if (!window)
            return false;
        queue = window->queue;
        const WithChildren children = flags & RDW_ALLCHILDREN  ? WithChildren::always
                                      : flags & RDW_NOCHILDREN ? WithChildren::never
                                                               : WithChildren::by_style;
        if (flags & RDW_INVALIDATE) {
            Region part = PartOf(*window, rect, region);
            if (flags & RDW_FRAME) {
                Region frame(OwnRect(*window));
                frame.Subtract(window->client);
                part.Unite(frame);
            }
            AddUpdate(*window, part, flags & RDW_ERASE, children);
        }
        if (flags & RDW_VALIDATE)
            RemoveUpdate(*window, PartOf(*window, rect, region));
    }
    if (flags & RDW_UPDATENOW)
        queue->RunAndWait([handle] { UpdateNow(handle); });
    return true;
}

} // namespace platform
