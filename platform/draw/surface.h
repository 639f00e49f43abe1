// Pixels in memory that device contexts draw on: 32 bits each with red, green and blue from the
// third byte down, rows from the top down. The highest byte has no meaning.
//
// A surface counts its own pixels. Its density says how many of them, across and down, make one
// plain pixel of those who draw on it (see density.h).
//
// Several threads may draw on one surface. Each operation holds its lock for as long as it takes.
#pragma once

#include <cstdint>
#include <cstdlib>
#include <memory>
#include <mutex>

#include "platform/draw/density.h"

namespace platform {

// No surface is larger than this; a larger window has pixels only up to here.
constexpr int largest_surface_side = 16384;
constexpr int64_t largest_surface_area = 36 << 20;

class Surface {
public:
    Surface() = default;
    Surface(int width, int height, int density = 1) : density_(density) { Resize(width, height); }
    Surface(const Surface&) = delete;
    Surface& operator=(const Surface&) = delete;

    int density() const { return density_; }

    // These need the lock when several threads know the surface.
    int width() const { return width_; }
    int height() const { return height_; }
    int stride() const { return width_; } // In pixels.
    Rect bounds() const { return {0, 0, width_, height_}; }
    uint32_t* row(int y) { return pixels_.get() + static_cast<size_t>(y) * width_; }
    const uint32_t* row(int y) const { return pixels_.get() + static_cast<size_t>(y) * width_; }

    // Takes the lock itself. What both sizes share keeps its pixels, the rest becomes black.
    void Resize(int width, int height);
    uint32_t PixelAt(Point point) const; // Black outside.

    std::mutex& mutex() const { return mutex_; }

private:
    mutable std::mutex mutex_;
    const int density_ = 1;
    int width_ = 0;
    int height_ = 0;
    std::unique_ptr<uint32_t, decltype(&std::free)> pixels_ = {nullptr, &std::free};
};

} // namespace platform
