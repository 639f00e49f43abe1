// Active objects: render objects that paint on the current row.
//
// The scanline renderer fills in the span, its colour, opacity and coverage, and calls `draw`; the
// compositor chose that function when the object became active (`swdil_prepare_object`).
#pragma once

#include "rxapi11/sur/object.h"

#include <memory>

struct lr_object;

enum class lr_colour : int32_t {
    flat = 0,
    ramp = 1,  // changes evenly from the first to the last pixel of the span
    tile = 2,  // from a tile's row, which repeats
    row = 3,   // from a row of pixels
    layer = 4, // from the layer that is being ended
    count
};

// Where the opacity comes from, and what it is multiplied by.
enum class lr_opacity : int32_t {
    flat = 0,
    ramp = 1,
    tile = 2,
    row = 3,
    layer = 4,
    flat_coverage = 5, // one coverage for the whole span
    ramp_coverage = 6,
    tile_coverage = 7,
    row_coverage = 8,
    flat_bits = 9, // a mask of one bit a pixel
    ramp_bits = 10,
    tile_bits = 11,
    flat_bytes = 12, // a mask of one byte a pixel
    ramp_bytes = 13,
    tile_bytes = 14,
    count
};

// Pixels of a row, or of a tile's row that repeats after `period` pixels. The pixel of the span's
// first column is pixels[start].
struct lr_row {
    const uint32_t* pixels = nullptr;
    int32_t start = 0;
    int32_t period = 0;
};

// Bytes that can be read behind the masks of one byte a pixel, so that blocks may run past a span.
inline constexpr int32_t lr_mask_padding = 32;

// What the compositor keeps with an object while it is active, such as a filter's row table.
struct lr_private : PoolObject {
    virtual ~lr_private() = default;
};

// A function that draws the object's span. False stops the page, with an error pending.
using lr_draw = bool (*)(lr_object& object);

struct lr_object : PoolObject {
    const sur_object* object = nullptr;

    int32_t x = 0; // the span
    int32_t width = 0;

    lr_colour colour_class = lr_colour::flat;
    lr_opacity opacity_class = lr_opacity::flat;
    std::array<uint8_t, 3> colour{};     // flat, or at the span's first pixel
    std::array<uint8_t, 3> end_colour{}; // at its last pixel
    uint8_t opacity = 255;
    uint8_t end_opacity = 255;
    uint8_t coverage = 255;
    lr_row colour_row;
    lr_row opacity_row;
    const uint8_t* mask = nullptr;
    int32_t mask_start = 0; // bit or byte of the span's first pixel

    // The compositor's part.
    lr_draw draw = nullptr;
    lr_draw opacity_step = nullptr;
    lr_draw attribute_step = nullptr;
    bool (*kernel)(lr_object& object, uint8_t* const rows[4]) = nullptr;
    void* page = nullptr; // the compositor's page
    std::unique_ptr<lr_private> data;
};
