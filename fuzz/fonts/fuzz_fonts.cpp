// Opens any bytes as a font, measures its characters and draws from it.
#include <cstddef>
#include <cstdint>

#include "platform/fonts/sized_font.h"

using namespace platform;

namespace {

void UseGlyph(const Font& font, uint32_t glyph) {
    font.Measure(glyph);
    font.Outline(glyph);
    for (uint32_t next = 0; next < 8; ++next) {
        font.Kerning(glyph, next);
        font.Kerning(next, glyph);
    }
}

} // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    std::error_code error;
    std::string contents(reinterpret_cast<const char*>(data), size);
    FontChange change = {size % 2 == 1, size % 4 > 1};
    std::shared_ptr<const Font> font = Font::FromMemory(std::move(contents), 0, change, error);
    if (!font)
        return 0;
    SizedFont sized(font, 12);
    int64_t character = -1;
    for (int i = 0; i < 16; ++i) {
        character = font->NextCharacter(character);
        if (character < 0)
            break;
        char32_t code = static_cast<char32_t>(character);
        UseGlyph(*font, font->GlyphOf(code));
        sized.Abc(code);
        sized.Raster(code, RasterKind::one_bit);
        sized.Raster(code, RasterKind::grey, {0.5, 0.25, -2, 1});
    }
    UseGlyph(*font, 0xFFFF);
    return 0;
}
