// A font as device contexts draw it: the glyphs of a description at its size, each rastered once.
// A character that the face lacks comes from another font that has it.
#pragma once

#include <memory>
#include <mutex>
#include <string>
#include <unordered_map>

#include "platform/draw/font.h"
#include "platform/fonts/font_cache.h"

namespace platform {

struct ScreenGlyph {
    int advance = 0;
    GlyphRaster raster;
};

class ScreenFont {
public:
    explicit ScreenFont(const LogFont& description, int density = 1);

    // Recently used fonts stay ready. With a density everything is that many times as large; such a
    // font gives the letters of a dense screen, the plain one their places.
    static std::shared_ptr<ScreenFont> Of(FontHandle font, int density = 1);

    const TextMetrics& metrics() const { return metrics_; }
    int line_height() const { return metrics_.ascent + metrics_.descent; }
    int Width(char32_t character);
    std::shared_ptr<const ScreenGlyph> Glyph(char32_t character);
    // The font that a character comes from. It lives as long as this one; none without any fonts.
    const SizedFont* SizedFontOf(char32_t character);

private:
    const SizedFont* FontFor(char32_t character);

    std::mutex mutex_;
    LogFont description_;
    int pixels_ = 0; // Of an em.
    std::shared_ptr<const SizedFont> font_;
    TextMetrics metrics_;
    std::unordered_map<char32_t, std::shared_ptr<const SizedFont>> substitutes_;
    std::unordered_map<char32_t, int> widths_;
    std::unordered_map<char32_t, std::shared_ptr<const ScreenGlyph>> glyphs_;
};

} // namespace platform
