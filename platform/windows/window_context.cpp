#include "platform/windows/window_context.h"

#include "platform/windows/host.h"
#include "platform/windows/system.h"

namespace platform {
namespace {

class ContextOfWindow : public DeviceContext {
public:
    ContextOfWindow(WindowHandle top, std::shared_ptr<Surface> surface, const Rect& area,
                    Region visible)
        : DeviceContext(std::move(surface), area, std::move(visible)), top_(top) {}
    ~ContextOfWindow() override {
        if (!changed_.empty())
            GetHost().Present(top_, changed_);
    }

protected:
    void Changed(const Rect& rect) override { changed_ = Unite(changed_, rect); }

private:
    WindowHandle top_;
    Rect changed_;
};

Point CornerOnSurface(const WindowRecord& window) {
    Point corner;
    for (const WindowRecord* w = &window; !IsTopLevel(*w); w = w->parent)
        corner = corner + w->place.corner() + w->parent->client.corner();
    return corner;
}

void SubtractWindows(Region& visible, const std::vector<WindowRecord*>& windows, Point origin,
                     const WindowRecord* until) {
    for (const WindowRecord* window : windows) {
        if (window == until)
            break;
        if (window->style & WS_VISIBLE)
            visible.Subtract(Move(window->place, origin));
    }
}

// The pixels that a window may draw on: nothing outside its parents, their shapes, or its own.
Region VisiblePart(const WindowRecord& window, const Rect& area) {
    if (!IsShown(window) || !window.redraw)
        return {};
    Region visible(area);
    for (const WindowRecord* w = &window;; w = w->parent) {
        const Point corner = CornerOnSurface(*w);
        if (w->shape)
            visible.Intersect(Moved(*w->shape, corner));
        if (w != &window)
            visible.Intersect(Move(w->client, corner));
        if (IsTopLevel(*w))
            break;
        if (w->style & WS_CLIPSIBLINGS)
            SubtractWindows(visible, w->parent->children, corner - w->place.corner(), w);
    }
    if (window.style & WS_CLIPCHILDREN)
        SubtractWindows(visible, window.children, CornerOnSurface(window) + window.client.corner(),
                        nullptr);
    return visible;
}

} // namespace

WindowContext MakeWindowContext(WindowRecord& window, ContextPart part, const Region* update) {
    const WindowRecord& root = RootOf(window);
    const Point corner = CornerOnSurface(window);
    const Rect area = Move(part == ContextPart::client ? window.client : OwnRect(window), corner);
    Region visible = VisiblePart(window, area);
    if (update)
        visible.Intersect(Moved(*update, corner));
    return std::make_unique<ContextOfWindow>(root.handle, root.surface, area, std::move(visible));
}

WindowContext GetDC(WindowHandle handle) {
    if (handle == 0 || handle == desktop_window)
        return std::make_unique<DeviceContext>(nullptr, GetScreenRect(), Region());
    const TreeLock tree;
    WindowRecord* window = tree.Find(handle);
    return window ? MakeWindowContext(*window, ContextPart::client) : nullptr;
}

WindowContext GetWindowDC(WindowHandle handle) {
    if (handle == 0 || handle == desktop_window)
        return GetDC(handle);
    const TreeLock tree;
    WindowRecord* window = tree.Find(handle);
    return window ? MakeWindowContext(*window, ContextPart::window) : nullptr;
}

} // namespace platform
