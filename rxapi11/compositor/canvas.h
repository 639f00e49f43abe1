// Where objects paint: the current row of a page, the layers that lie on it and its captures.
//
// A row is four planes of bytes. Painting a layer means that fresh planes become the current ones;
// when the layer ends, the planes below are current again and the layer is composited onto them.
// A capture does the same with planes that are kept for filters.
//
// Colour is kept in the form that the last operator left, straight or multiplied by its opacity,
// and is converted only when the next operator needs the other form. The conversion rounds, so when
// it happens is part of the picture.
#pragma once

#include "rxapi11/compositor/rows.h"
#include "rxapi11/lr/active.h"

#include <cassert>
#include <memory>

struct Core;
struct swdil_capture;

enum class swdil_plane_state : int32_t {
    straight = 0,
    premultiplied = 1,
    fresh = 2,  // both at once: every pixel is opaque or transparent black
    opaque = 3, // every pixel is opaque
};

using swdil_pixel = std::array<uint8_t, 4>;

// Rows of one colour are common: empty ones, and paper before anything is printed on it. Such a row
// is only a pixel until something else is painted; then its bytes are written.
struct swdil_planes {
    swdil_rows rows{}; // from column x on
    int32_t x = 0;
    int32_t width = 0;
    swdil_plane_state state = swdil_plane_state::fresh;
    bool uniform = true; // every pixel is `pixel`, whatever the rows hold
    swdil_pixel pixel{};

    swdil_rows at(int32_t column) const {
        assert(!uniform);
        const int32_t offset = column - x;
        return {rows[0] + offset, rows[1] + offset, rows[2] + offset, rows[3] + offset};
    }
    // The rows under an object's span, which has to lie inside the planes.
    swdil_rows under(const lr_object& object) {
        assert(object.x >= x && object.x + object.width <= x + width);
        if (uniform)
            write_uniform();
        return at(object.x);
    }
    void clear(); // transparent black again
    void fill(const lr_object& object, const swdil_pixel& colour);
    void write_uniform(); // does nothing when the rows are written already

    void make_premultiplied(); // unless the planes are fresh or opaque
    void make_straight();
};

// Memory for four planes.
class swdil_plane_block {
public:
    // Transparent planes, in memory that is used again and again.
    swdil_planes fresh(int32_t x, int32_t width);

private:
    pool_vector<uint8_t> bytes;
};

struct swdil_canvas {
    swdil_canvas(Core& core, int32_t width);

    Core& core;
    swdil_planes planes; // what objects paint on now

    // Four rows in which an object's own colour and opacity are prepared; they begin with the
    // span's first pixel and are as wide as the widest planes so far.
    swdil_rows work{};

    // By capture number. A capture lives as long as the active objects that fill or read it.
    pool_vector<std::weak_ptr<swdil_capture>> captures;

    void start_row(); // fresh planes for the next row of the page
    void push_layer(int32_t x, int32_t width);
    swdil_planes pop_layer(); // its rows stay as they are until the next layer is pushed
    void push(const swdil_planes& above);
    void pop();

private:
    swdil_plane_block page_block;
    pool_vector<swdil_plane_block> layer_blocks; // of the open layers, and of earlier ones
    size_t open_layers = 0;
    pool_vector<swdil_planes> below;
    swdil_plane_block work_block;
    int32_t work_width = 0;
};

inline swdil_canvas& swdil_canvas_of(const lr_object& object) {
    return *static_cast<swdil_canvas*>(object.page);
}
