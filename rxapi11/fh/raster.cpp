#include "rxapi11/fh/raster.h"

#include "rxapi11/ssc/glyph.h"

#include <algorithm>

// Pixels between a curve and the lines drawn for it. Letters are small, so this costs little, and
// it is done once.
constexpr float flatness = 0.1f;

static void copy_bits(const uint8_t* bits, int32_t width, uint8_t* coverage) {
    for (int32_t x = 0; x < width; x++)
        coverage[x] = (bits[x >> 3] >> (7 - (x & 7)) & 1) ? 255 : 0;
}

static Ref<fh_raster> make_raster(const ssc_glyph_bitmap& bitmap, bool smooth) {
    auto raster = make_counted<fh_raster>();
    raster->left = -bitmap.x_offset;
    raster->top = -bitmap.y_offset;
    raster->width = bitmap.width;
    raster->height = bitmap.height;
    raster->planes = bitmap.planes;
    raster->pitch = (bitmap.width + fh_raster::block - 1) / fh_raster::block * fh_raster::block;
    const size_t rows = size_t(bitmap.planes) * size_t(bitmap.height);
    const auto source_pitch = size_t(smooth ? bitmap.width : (bitmap.width + 7) / 8);
    raster->coverage.resize(rows * size_t(raster->pitch));
    for (size_t row = 0; row < rows; row++) {
        const uint8_t* from = bitmap.data.data() + row * source_pitch;
        uint8_t* to = raster->coverage.data() + row * size_t(raster->pitch);
        if (smooth)
            std::copy_n(from, bitmap.width, to);
        else
            copy_bits(from, bitmap.width, to);
    }
    return raster;
}

const fh_raster* fh_make_glyph(Core& core, const fh_char& character, const rip_stroke_style* stroke,
                               bool smooth) {
    const rip_draw_style style = fh_char_draw_style(character, stroke);
    const auto bitmap = smooth
                            ? ssc_path_alphamap(core, *character.outline, style, stroke, flatness)
                            : ssc_path_bitmap(core, *character.outline, style, stroke,
                                              ssc_dropout::keep_thin, flatness, 0);
    if (!bitmap)
        return nullptr;
    Ref<fh_raster> raster = make_raster(*bitmap, smooth);
    raster->stroke = Ref<const rip_stroke_style>(stroke);
    raster->smooth = smooth;
    raster->next = std::move(character.rasters);
    character.rasters = std::move(raster);
    return character.rasters.get();
}

Ref<const rip_path> fh_cache_char_path(const fh_char& character, float x, float y) {
    return rip_path_offset(*character.outline, x, y);
}

Ref<const rip_stroke_style> fh_char_stroke_style(Core& core, const fh_char& character,
                                                 const rip_stroke_style* stroke) {
    if (stroke)
        return Ref<const rip_stroke_style>(stroke);
    rip_stroke_style filled;
    filled.draw_style = character.typeface->fill_rule;
    return rip_intern_stroke_style(core, filled);
}
