#include "platform/print/page_picture.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <utility>
#include <vector>

namespace platform {
namespace {

constexpr size_t source_pixel_bytes = 4;

int ClampedPixel(double pixel, int pixels) {
    return static_cast<int>(std::clamp<double>(pixel, 0, pixels));
}

// Which of `count` source pixels shows at a pixel, when they are spread from `start` to `end`.
size_t SourcePixel(int pixel, double start, double end, int count) {
    return static_cast<size_t>(
        ClampedPixel((pixel + 0.5 - start) * count / (end - start), count - 1));
}

} // namespace

PagePicture::Axis PagePicture::Axis::Through(int start, int dots, int pixels, int printable) {
    Axis axis;
    // Nothing is kept finer than the printer prints.
    axis.step = std::max(1.0, static_cast<double>(dots) / pixels);
    axis.origin = start - std::floor(start / axis.step + 1e-6) * axis.step;
    axis.pixels = std::max(1, static_cast<int>(std::ceil((printable - axis.origin) / axis.step)));
    return axis;
}

double PagePicture::Axis::PixelAt(int dot) const {
    return std::round((dot - origin) / step);
}

uint8_t* PagePicture::Pixel(int x, int y) const {
    const size_t index =
        static_cast<size_t>(y) * static_cast<size_t>(across_.pixels) + static_cast<size_t>(x);
    return pixels_.get() + index * bytes_per_pixel;
}

void PagePicture::WhitenRowsUpTo(int end) {
    if (end > white_rows_)
        std::fill(Pixel(0, std::exchange(white_rows_, end)), Pixel(0, end), uint8_t{0xFF});
}

void PagePicture::Draw(const Rect& to, const PixelRows& from) {
    if (to.empty() || from.size.width <= 0 || from.size.height <= 0)
        return;
    if (!pixels_) {
        across_ = Axis::Through(to.left, to.width(), from.size.width, printable_.width);
        down_ = Axis::Through(to.top, to.height(), from.size.height, printable_.height);
        pixels_ = std::make_unique_for_overwrite<uint8_t[]>(static_cast<size_t>(across_.pixels) *
                                                            static_cast<size_t>(down_.pixels) *
                                                            bytes_per_pixel);
    }
    const PageBox whole = {across_.PixelAt(to.left), down_.PixelAt(to.top),
                           across_.PixelAt(to.right), down_.PixelAt(to.bottom)};
    const Rect part = {
        ClampedPixel(whole.left, across_.pixels), ClampedPixel(whole.top, down_.pixels),
        ClampedPixel(whole.right, across_.pixels), ClampedPixel(whole.bottom, down_.pixels)};
    if (part.empty())
        return;
    WhitenRowsUpTo(part.bottom);
    drawn_ = Unite(drawn_, part);

    std::vector<size_t> columns;
    columns.reserve(static_cast<size_t>(part.width()));
    for (int x = part.left; x < part.right; x++)
        columns.push_back(SourcePixel(x, whole.left, whole.right, from.size.width) *
                          source_pixel_bytes);
    for (int y = part.top; y < part.bottom; y++) {
        const uint8_t* row =
            from.pixels + SourcePixel(y, whole.top, whole.bottom, from.size.height) * from.stride;
        uint8_t* pixel = Pixel(part.left, y);
        for (const size_t column : columns) {
            std::memcpy(pixel, row + column, bytes_per_pixel);
            pixel += bytes_per_pixel;
        }
    }
}

std::span<const uint8_t> PagePicture::Row(int y) const {
    return {Pixel(drawn_.left, drawn_.top + y), Pixel(drawn_.right, drawn_.top + y)};
}

PageBox PagePicture::place() const {
    return {across_.origin + drawn_.left * across_.step, down_.origin + drawn_.top * down_.step,
            across_.origin + drawn_.right * across_.step,
            down_.origin + drawn_.bottom * down_.step};
}

} // namespace platform
