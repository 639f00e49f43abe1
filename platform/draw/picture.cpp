#include "platform/draw/picture.h"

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
