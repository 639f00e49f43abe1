#include "tools/skins/gif_file.h"

#include <gif_lib.h>

#include <map>
#include <stdexcept>

namespace skins {
namespace {

constexpr int gif_colour_bits = 8;
constexpr int gif_colour_count = 1 << gif_colour_bits;

int AppendGifBytes(GifFileType* gif, const GifByteType* bytes, int count) {
    static_cast<std::string*>(gif->UserData)->append(bytes, bytes + count);
    return count;
}

} // namespace

std::string GifFile(const Bitmap& bitmap) {
    GifColorType colours[gif_colour_count] = {};
    std::map<uint32_t, size_t> places;
    std::vector<GifPixelType> pixels;
    for (const uint32_t pixel : bitmap.pixels) {
        const size_t place = places.emplace(pixel, places.size()).first->second;
        if (place == gif_colour_count)
            throw std::runtime_error("A picture has too many colours for a GIF file.");
        colours[place] = {GifByteType(pixel >> 16), GifByteType(pixel >> 8), GifByteType(pixel)};
        pixels.push_back(static_cast<GifPixelType>(place));
    }

    const ColorMapObject palette = {gif_colour_count, gif_colour_bits, false, colours};
    std::string file;
    GifFileType* gif = EGifOpen(&file, AppendGifBytes, nullptr);
    const bool written =
        gif && EGifPutScreenDesc(gif, bitmap.width, bitmap.height, gif_colour_bits, 0, &palette) &&
        EGifPutImageDesc(gif, 0, 0, bitmap.width, bitmap.height, false, nullptr) &&
        EGifPutLine(gif, pixels.data(), static_cast<int>(pixels.size()));
    if (!EGifCloseFile(gif, nullptr) || !written)
        throw std::runtime_error("A GIF file could not be made.");
    return file;
}

} // namespace skins
