// What a device context remembers: its tools, colours, origin and clip.

#include "platform/draw/device_context.h"

#include <utility>

#include "platform/draw/painter.h"

namespace platform {

DeviceContext::DeviceContext(std::shared_ptr<Surface> surface, const Rect& area, Region visible)
    : surface_(surface ? std::move(surface) : std::make_shared<Surface>()), area_(area),
      visible_(std::move(visible)) {
    state_.brush = CreateSolidBrush(white);
    state_.font = GetDefaultGuiFont();
    state_.clip = visible_;
}

std::unique_ptr<DeviceContext> DeviceContext::CreateCompatible(int width, int height, int density) {
    const auto dense = [&](int side) {
        return std::clamp(side, 0, largest_surface_side) * density;
    };
    auto surface = std::make_shared<Surface>(dense(width), dense(height), density);
    const Rect area = {0, 0, surface->width() / density, surface->height() / density};
    return std::make_unique<DeviceContext>(std::move(surface), area, Region(area));
}

DeviceCaps DeviceContext::GetDeviceCaps() const {
    DeviceCaps caps;
    caps.width = area_.width();
    caps.height = area_.height();
    return caps;
}

void DeviceContext::IntersectClipRect(const Rect& rect) {
    state_.clip.Intersect(MoveSafely(rect, Painter::OriginOf(*this)));
}

void DeviceContext::IntersectClip(const Region& region) {
    state_.clip.Intersect(Moved(region, Painter::OriginOf(*this)));
}

void DeviceContext::ExcludeClipRect(const Rect& rect) {
    state_.clip.Subtract(MoveSafely(rect, Painter::OriginOf(*this)));
}

void DeviceContext::ResetClip() {
    state_.clip = visible_;
}

Rect DeviceContext::GetClipBox() const {
    return state_.clip.empty() ? Rect{} : Move(state_.clip.bounds(), -Painter::OriginOf(*this));
}

int DeviceContext::SaveDC() {
    saved_.push_back(state_);
    return static_cast<int>(saved_.size());
}

bool DeviceContext::RestoreDC(int number) {
    const int count = static_cast<int>(saved_.size());
    if (number < 0)
        number += count + 1;
    if (number < 1 || number > count)
        return false;
    state_ = std::move(saved_[static_cast<size_t>(number) - 1]);
    saved_.resize(static_cast<size_t>(number) - 1);
    return true;
}

} // namespace platform
