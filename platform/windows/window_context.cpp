#include "platform/windows/window_context.h"

#include <algorithm>
#include <iterator>

#include "platform/windows/host.h"
#include "platform/windows/system.h"

namespace platform {
namespace {

class ContextOfWindow : public DeviceContext {
public:
    // `client`: the window whose client area this is. 0: a frame, which nobody reads in.
    ContextOfWindow(WindowHandle top, WindowHandle client, std::shared_ptr<Surface> surface,
                    const Rect& area, Region visible)
        : DeviceContext(std::move(surface), area, std::move(visible)), top_(top), client_(client),
          corner_(area.corner()) {}
    ~ContextOfWindow() override {
        if (!changed_.empty())
            GetHost().Present(top_, changed_);
        if (!written_.empty())
            KeepTexts();
    }

protected:
    void Changed(const Rect& rect) override { changed_ = Unite(changed_, rect); }
    void Wrote(std::string text, const Rect& place) override {
        if (client_)
            written_.push_back({std::move(text), Move(place, -corner_)});
    }

private:
    // They take the place of those that they were drawn over.
    void KeepTexts() {
        const TreeLock tree;
        WindowRecord* window = tree.Find(client_);
        if (!window)
            return;
        std::erase_if(window->written, [&](const WrittenText& old) {
            return std::ranges::any_of(written_, [&](const WrittenText& text) {
                return !Intersect(old.place, text.place).empty();
            });
        });
        std::ranges::move(written_, std::back_inserter(window->written));
    }

    WindowHandle top_;
    WindowHandle client_;
    Point corner_;
    Rect changed_;
    std::vector<WrittenText> written_;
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
    return std::make_unique<ContextOfWindow>(root.handle,
                                             part == ContextPart::client ? window.handle : 0,
                                             root.surface, area, std::move(visible));
}

WindowContext GetDC(WindowHandle handle) {
    if (handle == 0 || handle == desktop_window)
        return std::make_unique<DeviceContext>(nullptr, GetScreenRect(), Region());
    const TreeLock tree;
    WindowRecord* window = tree.Find(handle);
    return window ? MakeWindowContext(*window, ContextPart::client) : nullptr;
}

std::vector<WrittenText> GetWrittenTexts(WindowHandle handle) {
    std::vector<WrittenText> texts;
    {
        const TreeLock tree;
        if (const WindowRecord* window = tree.Find(handle)) {
            texts = window->written;
            // A window that became smaller does not paint again what it lost.
            const Rect client = Move(window->client, -window->client.corner());
            std::erase_if(texts, [&](const WrittenText& text) {
                return Intersect(text.place, client).empty();
            });
        }
    }
    std::ranges::stable_sort(texts, {}, [](const WrittenText& text) {
        return std::pair(text.place.top, text.place.left);
    });
    return texts;
}

WindowContext GetWindowDC(WindowHandle handle) {
    if (handle == 0 || handle == desktop_window)
        return GetDC(handle);
    const TreeLock tree;
    WindowRecord* window = tree.Find(handle);
    return window ? MakeWindowContext(*window, ContextPart::window) : nullptr;
}

} // namespace platform
