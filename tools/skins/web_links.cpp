// The arrows of exported web pages, as GIF files.

#include <algorithm>

#include "tools/skins/families.h"
#include "tools/skins/icons.h"

namespace skins {
namespace {

// A picture of accent on white, whose red tells the shade. The codes are not packed: with 128
// colours each is one byte, as long as the table is cleared before they would grow.
std::string AccentGifFile(const Bitmap& bitmap) {
    constexpr int shades = 128, clear = 128, end = 129, accent_red = 0x2C;
    constexpr size_t run = 100;
    const std::string size = {static_cast<char>(bitmap.width), 0, static_cast<char>(bitmap.height),
                              0};
    std::string file = "GIF87a" + size + std::string("\xF6\0\0", 3);
    for (int shade = 0; shade < shades; shade++)
        for (const int channel : {accent_red, 0x6C, 0xBC})
            file += static_cast<char>(channel + (255 - channel) * shade / (shades - 1));
    file += std::string(",\0\0\0\0", 5) + size + std::string("\0\7", 2);
    for (size_t first = 0; first < bitmap.pixels.size(); first += run) {
        const size_t count = std::min(run, bitmap.pixels.size() - first);
        file += {static_cast<char>(count + 1), static_cast<char>(clear)};
        for (const uint32_t pixel : std::span(bitmap.pixels).subspan(first, count)) {
            const int redness = std::max(0, static_cast<int>(pixel >> 16 & 255) - accent_red);
            file += static_cast<char>(redness * (shades - 1) / (255 - accent_red));
        }
    }
    return file + std::string{1, static_cast<char>(end), 0, ';'};
}

} // namespace

void AddWebLinks(Collection& collection) {
    const auto add = [&](const char* name, int width, const Icon& icon) {
        const Bitmap picture = Draw({width, 47}, 1, [&](Easel& easel) {
            easel.Cover(white);
            DrawIcon(easel, icon, accent, easel.bounds().centre(), 2);
        });
        collection.AddFile("GIF", name, AccentGifFile(picture));
    };
    add("EW_FIRST_LINK", 50, icons::collapse);
    add("EW_LAST_LINK", 50, icons::expand);
    add("EW_PREV_LINK", 38, icons::arrow_left);
    add("EW_NEXT_LINK", 38, icons::arrow_right);
}

} // namespace skins
