#include "platform/draw/picture.h"

#include "platform/draw/bitmap_rows.h"
#include "platform/draw/device_context.h"

namespace platform {

Icon::Icon(int width, int height, std::span<const uint32_t> pixels, int density)
    : width_(std::max(width, 0)), height_(std::max(height, 0)), density_(std::max(density, 1)) {
    const size_t count = static_cast<size_t>(width_) * static_cast<size_t>(height_);
    pixels_.assign(pixels.begin(),
                   pixels.begin() + static_cast<ptrdiff_t>(std::min(count, pixels.size())));
    pixels_.resize(count);
    for (uint32_t& pixel : pixels_) {
        const uint32_t alpha = pixel >> 24;
        const auto part = [&](int shift) {
            return ((pixel >> shift & 0xFF) * alpha + 127) / 255 << shift;
        };
        pixel = alpha << 24 | part(16) | part(8) | part(0);
    }
}

IconHandle ImageList::Get(int index) const {
    return index >= 0 && index < count() ? pictures_[static_cast<size_t>(index)] : nullptr;
}

int ImageList::Add(const IconHandle& icon) {
    pictures_.push_back(icon);
    return count() - 1;
}

int ImageList::AddMasked(const BitmapInfo& info, const void* bits, Colour mask) {
    if (!IsReadable(info, bits) || size_.width <= 0 || size_.height <= 0)
        return -1;
    const int first = count();
    const int height = std::min(size_.height, info.rows());
    for (int left = 0; left + size_.width <= info.width; left += size_.width) {
        std::vector<uint32_t> pixels(static_cast<size_t>(size_.width) *
                                     static_cast<size_t>(size_.height));
        for (int row = 0; row < height; row++)
            ReadPixels(info, bits, left, row, size_.width,
                       pixels.data() + static_cast<size_t>(row) * static_cast<size_t>(size_.width));
        for (uint32_t& pixel : pixels)
            pixel = ColourOf(pixel) == mask ? 0 : pixel | 0xFF000000u;
        Add(std::make_shared<const Icon>(size_.width, size_.height, pixels));
    }
    return first < count() ? first : -1;
}

bool ImageList::Replace(int index, const IconHandle& icon) {
    if (index < 0 || index >= count())
        return false;
    pictures_[static_cast<size_t>(index)] = icon;
    return true;
}

bool ImageList::SetOverlayImage(int index, int overlay) {
    if (overlay < 1 || overlay > 15 || index < 0 || index >= count())
        return false;
    overlays_[overlay] = index + 1;
    return true;
}

IconHandle ImageList::GetOverlay(int overlay) const {
    return overlay >= 1 && overlay <= 15 ? Get(overlays_[overlay] - 1) : nullptr;
}

} // namespace platform
