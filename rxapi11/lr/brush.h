// Brushes: a paint on the current row of one object.
//
// Shapes hand their spans to a brush, which fills in the colour and opacity of each span and has
// the compositor draw it. Flat paints cost nothing more; blends are cut into pieces along which
// colours change evenly; tiles are rows that repeat.
#pragma once

#include "rxapi11/bi/blend.h"
#include "rxapi11/lr/active.h"
#include "rxapi11/rip/paint.h"

#include <cmath>
#include <memory>

// What tells how much of a span's pixels the shape covers.
enum class lr_cover { whole, coverage, bits, bytes, count };

// A value from 0 to 1 as a byte.
inline uint8_t lr_byte(float value) {
    return uint8_t(std::lrint(255 * double(value)));
}

class lr_brush {
public:
    // For an object that starts on `first_row` of the device.
    lr_brush(const rip_paint& paint, const sur_object& object, float colour_quantum);

    // Prepares an active object for this paint, before the compositor sees it.
    void load(lr_object& target, lr_cover cover) const;
    // Draws the columns from x on `times` times. Masks count from `mask_column`.
    bool draw(lr_object& target, int32_t x, int32_t width, int32_t times = 1,
              int32_t mask_column = 0);
    void next_row();
    // The row of an edge blend, which begins at a column of the device. It is set anew for each
    // row.
    void set_shade(const uint32_t* pixels, int32_t column) {
        shade = pixels;
        shade_column = column;
    }

private:
    bool paint_span(lr_object& target, int32_t x, int32_t width, int32_t times,
                    int32_t mask_column);
    bool draw_blend(lr_object& target, int32_t x, int32_t width, int32_t times,
                    int32_t mask_column);

    const rip_paint& paint;
    std::unique_ptr<bi_blend> blend;
    const tile_image* const tile; // of the paint, which flat paints need not be asked for
    int32_t tile_column = 0;      // of the device, where the tile's first column lies
    int32_t tile_row = 0;
    const uint32_t* shade = nullptr;
    int32_t shade_column = 0;
};
