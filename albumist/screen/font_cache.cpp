#include "albumist/screen/font_cache.h"

#include <cmath>

#include "albumist/screen/vwd_int.h"

double vwd_font_scale(const vwd_matrix2& matrix) {
    const double along = vwd_hypot(matrix.a, matrix.b);
    return along > 0 ? std::fabs(vwd_get_matrix2_determinant(&matrix)) / along : 0;
}

int vwd_font_pixels(double scale) {
    return scale > 0.5 ? vwd_round_to_int(std::min<double>(scale, vwd_largest_font)) : 1;
}

std::shared_ptr<platform::ScreenFont>
vwd_font_cache_lookup(vwd_context& context, const std::string& face, int pixels, int style) {
    style &= VWD_FONT_BOLD | VWD_FONT_ITALIC;
    auto& fonts = context.fonts->fonts;
    const vwd_font_cache::key key = {face, pixels, style};
    if (const auto found = fonts.find(key); found != fonts.end())
        return found->second;
    if (fonts.size() > vwd_most_fonts)
        fonts.clear();
    platform::LogFont description;
    description.face = face;
    description.height = -pixels;
    description.weight = style & VWD_FONT_BOLD ? 700 : 400;
    description.italic = (style & VWD_FONT_ITALIC) != 0;
    return fonts[key] = std::make_shared<platform::ScreenFont>(description);
}

void vwd_font_cache_get_memory_usage(const vwd_font_cache& cache, vwd_memory_usage& usage) {
    usage.fixed += sizeof cache + cache.fonts.size() *
                                      (sizeof(vwd_font_cache::key) + sizeof(platform::ScreenFont));
}

namespace {

// A font as the measuring functions use it.
struct MeasuredFont {
    vwd_matrix2 matrix;
    int pixels;
    std::shared_ptr<platform::ScreenFont> font;

    MeasuredFont(vwd_context& context, const vwd_font& description)
        : matrix(description.matrix), pixels(vwd_font_pixels(vwd_font_scale(matrix))),
          font(vwd_font_cache_lookup(context, description.face, pixels, description.style)) {}

    vwd_point Along(double distance) const {
        return {matrix.a * distance / pixels, matrix.b * distance / pixels};
    }
    vwd_point Across(double distance) const {
        return {matrix.c * distance / pixels, matrix.d * distance / pixels};
    }
};

// The font of a character, which only a machine without fonts lacks.
const platform::SizedFont& FontOf(vwd_context& context, const MeasuredFont& font, int character) {
    if (const auto* sized = font.font->SizedFontOf(static_cast<char32_t>(character)))
        return *sized;
    vwd_report_win32_error(context, "CreateFont", "No font is installed.");
    throw vwd_failure();
}

} // namespace

bool vwd_layout_chars(vwd_context* context, int count, vwd_char* characters, bool kerning) {
    return vwd_call(context, [&] {
        const vwd_font* description = nullptr;
        std::optional<MeasuredFont> font;
        for (int i = 0; i < count; ++i) {
            vwd_char& character = characters[i];
            if (character.font && character.font != description) {
                description = character.font;
                font.emplace(*context, *description);
            }
            if (!font)
                return false;
            const auto code = static_cast<char32_t>(character.code);
            int width = font->font->Width(code);
            if (kerning && i + 1 < count) {
                const vwd_char& next = characters[i + 1];
                if (!next.font || next.font == description)
                    width += FontOf(*context, *font, character.code)
                                 .Kerning(code, static_cast<char32_t>(next.code));
            }
            character.advance = font->Along(width);
        }
        return true;
    });
}

bool vwd_get_glyph_metrics(vwd_context* context, const vwd_char* character, const vwd_font* font,
                           vwd_glyph_metrics* metrics) {
    return vwd_call(context, [&] {
        const vwd_font* description = font ? font : character->font;
        if (!description)
            return false;
        const MeasuredFont measured(*context, *description);
        const platform::SizedFont& sized = FontOf(*context, measured, character->code);
        const auto code = static_cast<char32_t>(character->code);
        const platform::AbcWidths widths = sized.Abc(code);
        const auto raster = sized.Raster(code, platform::RasterKind::one_bit);
        const int top = raster ? raster->top : 0;
        const int height = raster ? raster->height : 0;
        *metrics = {measured.Along(widths.a), measured.Along(widths.b), measured.Along(widths.c),
                    measured.Across(top), measured.Across(top - height)};
        return true;
    });
}

bool vwd_get_font_metrics(vwd_context* context, const vwd_font* font, vwd_font_metrics* metrics) {
    return vwd_call(context, [&] {
        const MeasuredFont measured(*context, *font);
        const platform::TextMetrics& m = measured.font->metrics();
        *metrics = {measured.Across(m.ascent), measured.Across(-m.descent),
                    measured.Across(m.internal_leading), measured.Across(m.external_leading)};
        return true;
    });
}
