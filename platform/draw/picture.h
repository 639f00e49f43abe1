// Pictures that are drawn into device contexts: rows of pixels in the layout of bitmap files,
// icons, and lists of small pictures of one size.
#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "platform/draw/colour.h"
#include "platform/draw/geometry.h"
#include "platform/draw/surface.h"

namespace platform {

// How the pixels of a bitmap lie in memory. Rows are padded to whole 32-bit words. 24 and 32 bits
// are blue, green, red and an unused byte; fewer bits are indices into the colours.
struct BitmapInfo {
    int width = 0;
    int height = 0; // Negative when the rows go from the top down.
    int bits_per_pixel = 32;
    std::span<const uint32_t> colours = {}; // 0x00RRGGBB, of bitmaps with 1, 4 and 8 bits.

    int rows() const { return height < 0 ? -height : height; }
    size_t stride() const {
        return (static_cast<size_t>(width) * static_cast<size_t>(bits_per_pixel) + 31) / 32 * 4;
    }
};

// A small picture with transparent parts. It is shared and never changes.
class Icon {
public:
    // Straight alpha, 0xAARRGGBB, rows from the top down. One for a dense screen has `density`
    // times as many pixels, across and down, as it covers.
    Icon(int width, int height, std::span<const uint32_t> pixels, int density = 1);

    Size size() const { return {width_ / density_, height_ / density_}; } // In plain pixels.
    Size pixel_size() const { return {width_, height_}; }
    std::span<const uint32_t> pixels() const { return pixels_; } // Alpha multiplied in.

private:
    int width_ = 0;
    int height_ = 0;
    int density_ = 1;
    std::vector<uint32_t> pixels_;
};
using IconHandle = std::shared_ptr<const Icon>;

// The pictures of an icon file, the largest first. Empty when it is damaged.
std::vector<IconHandle> ReadIconFile(std::span<const uint8_t> file);

// Pictures of one size by number, as lists and trees show them beside their items. An overlay is
// drawn on top of another picture, for example the arrow of a link.
class ImageList {
public:
    explicit ImageList(Size size) : size_(size) {}

    Size size() const { return size_; }
    int count() const { return static_cast<int>(pictures_.size()); }
    IconHandle Get(int index) const; // None when there is no such picture.

    // Answers the picture's number. One of another size is scaled.
    int Add(const IconHandle& icon);

    // Overlays have the numbers 1 to 15.
    bool SetOverlayImage(int index, int overlay);
    IconHandle GetOverlay(int overlay) const;

private:
    Size size_;
    std::vector<IconHandle> pictures_;
    int overlays_[16] = {};
};

} // namespace platform
