// Glyph rasters: outlines of characters as small pictures that text is painted with.
#pragma once

#include "rxapi11/ssc/scanner.h"

// One plane for each depth of winding that is painted (one for most draw styles), row after row. A
// row of a bitmap takes (width + 7) / 8 bytes, its leftmost pixel is the highest bit; a row of an
// alpha map takes a byte a pixel. The outline's origin lies at (x_offset, y_offset). An outline
// without sub-paths has no planes.
struct ssc_glyph_bitmap {
    int32_t width = 0;
    int32_t height = 0;
    int32_t planes = 0;
    int32_t x_offset = 0;
    int32_t y_offset = 0;
    pool_vector<uint8_t> data;
};

// How thin parts of an outline that miss every pixel centre are treated. Modes 1 to 4 look for them
// along rows and columns and set one pixel for each: the left or upper of the two it lies between,
// or the one nearest its middle. Ends of strokes ("stubs") can be left as they are.
enum class ssc_dropout : int32_t {
    rows_only = 0,
    first_pixel = 1,
    first_pixel_no_stubs = 2,
    nearest_pixel = 3,
    nearest_pixel_no_stubs = 4,
    keep_thin = 5, // each part at least a tenth of a pixel wide keeps a pixel
    none = 6,
};

// Spans grow by `widen` pixels at both ends before they are sampled. The answer is empty, with
// error 1301099, when the stroke's matrix cannot be inverted.
std::optional<ssc_glyph_bitmap> ssc_path_bitmap(Core& core, const rip_path& path,
                                                rip_draw_style draw_style,
                                                const rip_stroke_style* stroke, ssc_dropout mode,
                                                float flatness, float widen);
std::optional<ssc_glyph_bitmap> ssc_path_alphamap(Core& core, const rip_path& path,
                                                  rip_draw_style draw_style,
                                                  const rip_stroke_style* stroke, float flatness);
