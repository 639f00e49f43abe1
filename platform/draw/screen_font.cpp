#include "platform/draw/screen_font.h"

#include <algorithm>
#include <cmath>

namespace platform {
namespace {

// The character set whose fonts have a character, for the scripts that common fonts lack.
int CharacterSetOf(char32_t c) {
    struct Script {
        char32_t first;
        char32_t last;
        int character_set;
    };
    static constexpr Script scripts[] = {
        {0x0370, 0x03FF, greek_charset},
        {0x0400, 0x052F, russian_charset},
        {0x0590, 0x05FF, hebrew_charset},
        {0x0600, 0x06FF, arabic_charset},
        {0x0E00, 0x0E7F, thai_charset},
        {0x1100, 0x11FF, hangul_charset},
        {0x1E00, 0x1EFF, vietnamese_charset},
        {0x3040, 0x30FF, shift_jis_charset},
        {0x3100, 0x312F, chinese_traditional_charset},
        {0x3130, 0x318F, hangul_charset},
        {0x3000, 0x9FFF, chinese_simplified_charset},
        {0xAC00, 0xD7AF, hangul_charset},
        {0xF900, 0xFFEF, shift_jis_charset},
    };
    for (const Script& script : scripts)
        if (c >= script.first && c <= script.last)
            return script.character_set;
    return default_charset;
}

// Grey letters keep their own widths, so they are set by those: rounded, but without the hints that
// one-bit letters need.
int NaturalWidth(const SizedFont& font, char32_t character) {
    const auto glyph = font.font().Measure(font.font().GlyphOf(character));
    return glyph ? static_cast<int>(std::lround(static_cast<double>(glyph->advance_width) *
                                                font.pixels() / font.font().metrics().units_per_em))
                 : font.Width(character);
}

constexpr int default_pixels = 12;
constexpr size_t most_glyphs = 4096; // A font that has shown more starts afresh.

} // namespace

ScreenFont::ScreenFont(const LogFont& description) : description_(description) {
    const FontRequest request = {description.face, description.weight, description.italic,
                                 description.character_set};
    pixels_ = std::clamp(std::abs(description.height), 0, 4096);
    if (description.height > 0) {
        if (const auto font = OpenFontOrSubstitute(request)) {
            const FontMetrics& m = font->metrics();
            const int line = std::max(m.windows_ascent + m.windows_descent, 1);
            pixels_ = std::max(pixels_ * m.units_per_em / line, 1);
        }
    }
    if (pixels_ == 0)
        pixels_ = default_pixels;
    font_ = OpenSizedFont(request, pixels_);
    if (font_) {
        metrics_ = font_->metrics();
    } else {
        // A machine without fonts still has to lay out its dialogs.
        metrics_.ascent = pixels_;
        metrics_.descent = pixels_ / 4;
        metrics_.average_width = pixels_ / 2;
        metrics_.maximum_width = pixels_;
    }
}

std::shared_ptr<ScreenFont> ScreenFont::Of(FontHandle font) {
    static std::mutex mutex;
    static std::unordered_map<FontHandle, std::shared_ptr<ScreenFont>> fonts;
    const std::lock_guard lock(mutex);
    if (const auto found = fonts.find(font); found != fonts.end())
        return found->second;
    if (fonts.size() >= 64)
        fonts.clear();
    return fonts[font] = std::make_shared<ScreenFont>(*font);
}

const SizedFont* ScreenFont::FontFor(char32_t character) {
    if (!font_ || font_->font().GlyphOf(character) != 0)
        return font_.get();
    const int character_set = CharacterSetOf(character);
    auto [entry, fresh] = substitutes_.try_emplace(character_set);
    if (fresh)
        entry->second = OpenSizedFont({SubstituteFace(character_set), description_.weight,
                                       description_.italic, character_set},
                                      pixels_);
    const SizedFont* substitute = entry->second.get();
    return substitute && substitute->font().GlyphOf(character) != 0 ? substitute : font_.get();
}

const SizedFont* ScreenFont::SizedFontOf(char32_t character) {
    const std::lock_guard lock(mutex_);
    return FontFor(character);
}

int ScreenFont::Width(char32_t character) {
    if (character < ' ')
        return 0;
    const std::lock_guard lock(mutex_);
    const auto [entry, fresh] = widths_.try_emplace(character);
    if (fresh) {
        const SizedFont* font = FontFor(character);
        entry->second = font ? NaturalWidth(*font, character) : metrics_.average_width;
    }
    return entry->second;
}

std::shared_ptr<const ScreenGlyph> ScreenFont::Glyph(char32_t character) {
    const int width = Width(character);
    const std::lock_guard lock(mutex_);
    if (const auto found = glyphs_.find(character); found != glyphs_.end())
        return found->second;
    if (glyphs_.size() >= most_glyphs)
        glyphs_.clear();
    auto glyph = std::make_shared<ScreenGlyph>();
    glyph->advance = width;
    if (const SizedFont* font = character < ' ' ? nullptr : FontFor(character))
        if (auto raster = font->Raster(character, RasterKind::grey))
            glyph->raster = std::move(*raster);
    return glyphs_[character] = std::move(glyph);
}

} // namespace platform
