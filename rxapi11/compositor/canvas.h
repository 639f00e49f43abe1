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

#include <bit>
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

// Put together as a number: a word that was just written byte by byte is slow to read.
inline swdil_pixel swdil_pixel_of(const std::array<uint8_t, 3>& colour, uint8_t opacity) {
    return std::bit_cast<swdil_pixel>(uint32_t(colour[0]) | uint32_t(colour[1]) << 8 |
                                      uint32_t(colour[2]) << 16 | uint32_t(opacity) << 24);
}

// Most rows have one colour at first: empty ones, and paper before anything is printed on it. So
// bytes are written only where something else is painted, and between such places.
struct swdil_planes {
    swdil_rows rows{}; // from column x on
    int32_t x = 0;
    int32_t width = 0;
    swdil_plane_state state = swdil_plane_state::fresh;
    // The columns that are written, counted from x on. Every other pixel is `pixel`, whatever the
    // rows hold.
    int32_t begin = 0;
    int32_t end = 0;
    swdil_pixel pixel{};
    // Black letters on white paper are most of what is printed: there the first row stands for all
    // three colours, and every pixel is opaque.
    bool grey = false;

    bool uniform() const { return begin == end; }

    swdil_rows at(int32_t column) const {
        const int32_t offset = column - x;
        assert(!grey && offset >= begin && offset <= end);
        return {rows[0] + offset, rows[1] + offset, rows[2] + offset, rows[3] + offset};
    }
    // The rows under an object's span, which has to lie inside the planes.
    swdil_rows under(const lr_object& object) {
        assert(object.x >= x && object.x + object.width <= x + width);
        if (grey)
            write_colours();
        write(object.x - x, object.x - x + object.width);
        return at(object.x);
    }
    // The row of greys there, or nullptr where colours may be. Only for opaque planes.
    uint8_t* greys_under(const lr_object& object);
    void clear() { set(swdil_pixel(), swdil_plane_state::fresh); } // transparent black again
    void set(const swdil_pixel& colour, swdil_plane_state become) {
        begin = end = 0;
        grey = false;
        pixel = colour;
        state = become;
    }
    void fill(const lr_object& object, const swdil_pixel& colour) {
        if (object.width == width)
            set(colour, state);
        else
            fill_part(object, colour);
    }

    void write(int32_t first, int32_t last) { // at least these columns
        if (first < begin || last > end)
            write_more(first, last);
    }
    void write_all();

    void make_premultiplied(); // unless the planes are fresh or opaque
    void make_straight() {
        if (state == swdil_plane_state::premultiplied)
            straighten();
    }
    void pack(uint32_t* pixels) const; // the columns that are written

private:
    void fill_part(const lr_object& object, const swdil_pixel& colour);
    void straighten();
    void write_more(int32_t first, int32_t last);
    void write_colours();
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

    void start_row() { // fresh planes for the next row of the page
        assert(below.empty());
        planes.clear();
    }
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
