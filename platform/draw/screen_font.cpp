#include "platform/draw/screen_font.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "platform/fonts/coverage.h"

namespace platform {
namespace {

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

ScreenFont::ScreenFont(const LogFont& description, int density) : description_(description) {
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
    pixels_ *= density;
    font_ = OpenSizedFont(request, pixels_);
    if (font_) {
        metrics_ = font_->metrics();
    } else {
        // A machine without fonts still has to lay out its dialogs.
        metrics_.ascent = pixels_;
        metrics_.descent = pixels_ / 4;
        metrics_.average_width = pixels_ / 2;
    }
}

std::shared_ptr<ScreenFont> ScreenFont::Of(FontHandle font, int density) {
    static std::mutex mutex;
    static std::map<std::pair<FontHandle, int>, std::shared_ptr<ScreenFont>> fonts;
    const std::lock_guard lock(mutex);
    if (const auto found = fonts.find({font, density}); found != fonts.end())
        return found->second;
    if (fonts.size() >= 64)
        fonts.clear();
    return fonts[{font, density}] = std::make_shared<ScreenFont>(*font, density);
}

const SizedFont* ScreenFont::FontFor(char32_t character) {
    if (!font_ || font_->font().GlyphOf(character) != 0)
        return font_.get();
    const auto [entry, fresh] = substitutes_.try_emplace(character);
    if (const std::string face = fresh ? FaceWithCharacter(character) : ""; !face.empty())
        entry->second = OpenSizedFont(
            {face, description_.weight, description_.italic, default_charset}, pixels_);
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
