#include "tools/skins/bitmap.h"

#include <algorithm>

#include "platform/jpeg/encode.h"

namespace skins {
namespace {

constexpr int jpeg_quality = 92;

void AppendWords(std::string& file, std::initializer_list<int> words) {
    for (int word : words)
        file += {static_cast<char>(word), static_cast<char>(word >> 8)};
}

void AppendNumber(std::string& file, size_t number) {
    AppendWords(file, {static_cast<int>(number & 0xFFFF), static_cast<int>(number >> 16)});
}

uint32_t WithStraightAlpha(uint32_t pixel) {
    const uint32_t alpha = pixel >> 24;
    uint32_t straight = alpha << 24;
    for (int shift = 0; alpha && shift < 24; shift += 8)
        straight |= std::min(255u, ((pixel >> shift & 0xFF) * 255 + alpha / 2) / alpha) << shift;
    return straight;
}

// A bitmap header, the rows from the bottom up, and a mask that alpha makes needless.
std::string IconPicture(const Bitmap& bitmap) {
    constexpr size_t header_size = 40;
    std::string picture;
    AppendNumber(picture, header_size);
    AppendWords(picture, {bitmap.width, 0, 2 * bitmap.height, 0, 1, 32});
    picture.resize(header_size);
    for (int y = bitmap.height - 1; y >= 0; y--)
        for (int x = 0; x < bitmap.width; x++)
            AppendNumber(picture, WithStraightAlpha(bitmap.at(x, y)));
    picture.append(static_cast<size_t>((bitmap.width + 31) / 32 * 4 * bitmap.height), '\0');
    return picture;
}

} // namespace

Bitmap Bitmap::Part(int x, int y, int part_width, int part_height) const {
    Bitmap part = {part_width, part_height, {}};
    for (int row = 0; row < part_height; row++)
        for (int column = 0; column < part_width; column++)
            part.pixels.push_back(at(x + column, y + row));
    return part;
}

Bitmap Bitmap::Reduced(int factor) const {
    Bitmap small = {width / factor, height / factor, {}};
    const uint32_t count = static_cast<uint32_t>(factor * factor);
    for (int y = 0; y < small.height; y++) {
        for (int x = 0; x < small.width; x++) {
            uint32_t sums[4] = {};
            for (int i = 0; i < factor * factor; i++) {
                const uint32_t pixel = at(x * factor + i % factor, y * factor + i / factor);
                for (int channel = 0; channel < 4; channel++)
                    sums[channel] += pixel >> 8 * channel & 0xFF;
            }
            uint32_t mean = 0;
            for (int channel = 0; channel < 4; channel++)
                mean |= (sums[channel] + count / 2) / count << 8 * channel;
            small.pixels.push_back(mean);
        }
    }
    return small;
}

std::string SkinPictureFile(const Bitmap& bitmap) {
    constexpr int magic = 0xFBEA;
    constexpr int header_size = 16;
    std::string file;
    AppendWords(file, {magic, header_size, 1, 1, bitmap.width, bitmap.height});
    AppendNumber(file, bitmap.pixels.size() * 4);
    for (uint32_t pixel : bitmap.pixels)
        AppendNumber(file, pixel);
    return file;
}

std::string JpegFile(const Bitmap& bitmap) {
    const platform::JpegSettings settings = {.width = bitmap.width,
                                             .height = bitmap.height,
                                             .pixels = platform::JpegSettings::Pixels::bgrx,
                                             .quality = jpeg_quality,
                                             .full_colour = true};
    return platform::EncodeJpeg(settings,
                                [&](int y) { return bitmap.pixels.data() + y * bitmap.width; });
}

std::string IconFile(std::span<const Bitmap> sizes) {
    constexpr size_t header_size = 6;
    constexpr size_t entry_size = 16;
    std::string directory;
    std::string pictures;
    AppendWords(directory, {0, 1, static_cast<int>(sizes.size())});
    for (const Bitmap& bitmap : sizes) {
        const std::string picture = IconPicture(bitmap);
        // A side has one byte, in which 0 stands for 256.
        directory += {static_cast<char>(bitmap.width), static_cast<char>(bitmap.height)};
        AppendWords(directory, {0, 1, 32});
        AppendNumber(directory, picture.size());
        AppendNumber(directory, header_size + entry_size * sizes.size() + pictures.size());
        pictures += picture;
    }
    return directory + pictures;
}

} // namespace skins
