#include "platform/draw/surface.h"

#include <cstring>
#include <new>

namespace platform {

void Surface::Resize(int width, int height) {
    width = std::clamp(width, 0, largest_surface_side);
    height = std::clamp(height, 0, largest_surface_side);
    if (width > 0)
        height = std::min(height, static_cast<int>(largest_surface_area / width));

    const std::lock_guard lock(mutex_);
    if (width == width_ && height == height_)
        return;
    // Zeroed memory costs nothing until it is drawn on.
    auto* fresh = static_cast<uint32_t*>(
        std::calloc(static_cast<size_t>(width) * static_cast<size_t>(height) + 1, 4));
    if (!fresh)
        throw std::bad_alloc();
    const int shared_width = std::min(width, width_);
    for (int y = 0; y < std::min(height, height_); y++)
        std::memcpy(fresh + static_cast<size_t>(y) * static_cast<size_t>(width), row(y),
                    static_cast<size_t>(shared_width) * 4);
    pixels_.reset(fresh);
    width_ = width;
    height_ = height;
}

uint32_t Surface::PixelAt(Point point) const {
    const std::lock_guard lock(mutex_);
    return bounds().Contains(point) ? row(point.y)[point.x] | 0xFF000000u : 0xFF000000u;
}

} // namespace platform
