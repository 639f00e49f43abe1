// Icon files: a directory of pictures, each a bitmap with a second, one-bit bitmap that says where
// it is transparent.

#include <algorithm>

#include "platform/draw/bitmap_rows.h"

namespace platform {
namespace {

class Reader {
public:
    explicit Reader(std::span<const uint8_t> data) : data_(data) {}
    uint32_t Number(size_t at, size_t bytes) const {
        uint32_t value = 0;
        for (size_t i = 0; i < bytes; i++)
            if (at + i < data_.size())
                value |= static_cast<uint32_t>(data_[at + i]) << (8 * i);
        return value;
    }
    std::span<const uint8_t> Part(uint64_t at, uint64_t size) const {
        return at <= data_.size() && size <= data_.size() - at
                   ? data_.subspan(static_cast<size_t>(at), static_cast<size_t>(size))
                   : std::span<const uint8_t>();
    }

private:
    std::span<const uint8_t> data_;
};

// None when the picture is damaged or in a layout that only newer systems write.
IconHandle ReadPicture(std::span<const uint8_t> data) {
    const Reader reader(data);
    constexpr uint32_t largest = 1024;
    const uint32_t header = reader.Number(0, 4);
    const uint32_t width = reader.Number(4, 4);
    const uint32_t height = reader.Number(8, 4) / 2; // It counts both bitmaps.
    const uint32_t depth = reader.Number(14, 2);
    if (header != 40 || width == 0 || height == 0 || width > largest || height > largest)
        return nullptr;

    std::vector<uint32_t> colours(depth <= 8 ? size_t{1} << depth : 0);
    for (size_t i = 0; i < colours.size(); i++)
        colours[i] = reader.Number(header + i * 4, 4) & 0xFFFFFF;
    const BitmapInfo info = {static_cast<int>(width), static_cast<int>(height),
                             static_cast<int>(depth), colours};
    static constexpr uint32_t black_and_white[] = {0, 0xFFFFFF};
    const BitmapInfo mask_info = {info.width, info.height, 1, black_and_white};
    const size_t start = header + colours.size() * 4;
    const std::span<const uint8_t> picture = reader.Part(start, info.stride() * height);
    const std::span<const uint8_t> mask =
        reader.Part(start + picture.size(), mask_info.stride() * height);
    if (picture.empty() || !IsReadable(info, picture.data()))
        return nullptr;

    std::vector<uint32_t> pixels(size_t{width} * height);
    for (int row = 0; row < info.height; row++)
        ReadPixels(info, picture.data(), 0, row, info.width,
                   pixels.data() + static_cast<size_t>(row) * width);
    const bool has_alpha = depth == 32 && std::any_of(pixels.begin(), pixels.end(),
                                                      [](uint32_t pixel) { return pixel >> 24; });
    if (!has_alpha) {
        std::vector<uint32_t> row_mask(width);
        for (int row = 0; row < info.height; row++) {
            if (!mask.empty())
                ReadPixels(mask_info, mask.data(), 0, row, info.width, row_mask.data());
            for (size_t x = 0; x < width; x++) {
                uint32_t& pixel = pixels[static_cast<size_t>(row) * width + x];
                pixel = row_mask[x] & 0xFFFFFF ? 0 : pixel | 0xFF000000u;
            }
        }
    }
    return std::make_shared<const Icon>(info.width, info.height, pixels);
}

} // namespace

std::vector<IconHandle> ReadIconFile(std::span<const uint8_t> file) {
    const Reader reader(file);
    std::vector<IconHandle> icons;
    if (reader.Number(0, 4) != 0x00010000)
        return icons;
    for (size_t i = 0; i < reader.Number(4, 2) && i < 64; i++) {
        const size_t entry = 6 + i * 16;
        if (IconHandle icon =
                ReadPicture(reader.Part(reader.Number(entry + 12, 4), reader.Number(entry + 8, 4))))
            icons.push_back(std::move(icon));
    }
    std::stable_sort(icons.begin(), icons.end(), [](const IconHandle& a, const IconHandle& b) {
        return a->size().width > b->size().width;
    });
    return icons;
}

} // namespace platform
