// The pixels of characters. They are made once for each way of drawing a character and stay with
// it.
#pragma once

#include "rxapi11/fh/character.h"

struct fh_raster final : Counted {
    int32_t left = 0; // of the first column and row, from the character's origin
    int32_t top = 0;
    int32_t width = 0;
    int32_t height = 0;
    int32_t planes = 0; // more than one where windings are counted

    // A byte a pixel: how much of it is covered. Rows end with enough zeros to be read in blocks.
    static constexpr int32_t block = 16;
    int32_t pitch = 0;
    pool_vector<uint8_t> coverage;
    const uint8_t* plane(int32_t number) const {
        return coverage.data() + ptrdiff_t(number) * height * pitch;
    }

    // What it was made for.
    Ref<const rip_stroke_style> stroke;
    bool smooth = false;

    Ref<fh_raster> next; // of the same character
};

// Makes the pixels that `fh_cache_get_glyph` does not find.
const fh_raster* fh_make_glyph(Core& core, const fh_char& character, const rip_stroke_style* stroke,
                               bool smooth);

// Without a stroke style the character is filled by the rule of its font. Pixels that are not
// smooth are covered wholly or not at all. Nullptr with an error pending.
inline const fh_raster* fh_cache_get_glyph(Core& core, const fh_char& character,
                                           const rip_stroke_style* stroke, bool smooth) {
    for (const fh_raster* known = character.rasters.get(); known; known = known->next.get())
        if (known->stroke.get() == stroke && known->smooth == smooth)
            return known;
    return fh_make_glyph(core, character, stroke, smooth);
}

// The outline with the character's origin at a point.
Ref<const rip_path> fh_cache_char_path(const fh_char& character, float x, float y);

// How a character is filled or drawn, also as a style of its own.
inline rip_draw_style fh_char_draw_style(const fh_char& character, const rip_stroke_style* stroke) {
    return stroke ? stroke->draw_style : character.typeface->fill_rule;
}
Ref<const rip_stroke_style> fh_char_stroke_style(Core& core, const fh_char& character,
                                                 const rip_stroke_style* stroke);
