// One drawing operation of a device context. It holds the surface's lock, finds the visible parts
// of what is drawn, and reports them when it ends. Here plain pixels become the surface's own.
#pragma once

#include <mutex>
#include <optional>

#include "platform/draw/device_context.h"

namespace platform {

// Moves a rectangle of any size; what would leave the range of numbers stops at its end.
inline Rect MoveSafely(const Rect& r, Point by) {
    const auto move = [](int value, int distance) {
        constexpr int64_t limit = 1 << 28;
        return static_cast<int>(std::clamp<int64_t>(int64_t{value} + distance, -limit, limit));
    };
    return {move(r.left, by.x), move(r.top, by.y), move(r.right, by.x), move(r.bottom, by.y)};
}

class Painter {
public:
    explicit Painter(DeviceContext& context)
        : context_(context), lock_(context.surface_->mutex()) {}
    ~Painter() {
        lock_.unlock();
        if (changed_.empty())
            return;
        const int d = density();
        context_.Changed({changed_.left / d, changed_.top / d, (changed_.right + d - 1) / d,
                          (changed_.bottom + d - 1) / d});
    }
    Painter(const Painter&) = delete;
    Painter& operator=(const Painter&) = delete;

    Surface& surface() { return *context_.surface_; }
    int density() const { return context_.density(); }
    // These three count plain pixels from the surface's corner.
    Point origin() const { return OriginOf(context_); }
    static Point OriginOf(const DeviceContext& context) {
        return context.area_.corner() + context.state_.origin;
    }
    Rect ToSurface(const Rect& rect) const { return MoveSafely(rect, origin()); }

    // Calls `draw` with each visible part of a plain rectangle, in the surface's own pixels.
    template <typename Draw>
    void ForEachPart(const Rect& rect, Draw draw) {
        ForEachDensePart(Scale(rect, density()), draw);
    }

    // The same for a rectangle that is given in the surface's own pixels.
    template <typename Draw>
    void ForEachDensePart(const Rect& rect, Draw draw) {
        const Rect wanted = Intersect(rect, surface().bounds());
        if (wanted.empty())
            return;
        int count = 0;
        const pixman_box32_t* boxes =
            pixman_region32_rectangles(context_.state_.clip.region(), &count);
        for (int i = 0; i < count; i++) {
            const Rect part = Intersect(
                wanted, Scale(Rect{boxes[i].x1, boxes[i].y1, boxes[i].x2, boxes[i].y2}, density()));
            if (part.empty())
                continue;
            changed_ = platform::Unite(changed_, part);
            draw(part);
        }
    }

    // Fills a smooth shape: `coverage` has a byte for each of the surface's own pixels in `rect`.
    void Blend(const Rect& rect, const uint8_t* coverage, int pitch, Colour colour);

private:
    DeviceContext& context_;
    std::unique_lock<std::mutex> lock_;
    Rect changed_;
};

} // namespace platform
