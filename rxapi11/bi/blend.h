// Linear blends of colour and opacity.
//
// A blend changes evenly from one point of the page to another. The renderer asks for its values a
// span at a time and gets a few points between which every value changes evenly with the column, so
// nothing is computed for single pixels. Blends that hardly change across an object's width cost
// two points a span and one addition a row.
#pragma once

#include "rxapi11/general/geometry.h"

#include <array>
#include <cstdint>
#include <optional>
#include <span>

// The values at one column of a row: three colour channels and the opacity, 0 to 1.
struct bi_span_point {
    std::array<float, 4> values;
    int32_t x;
};

// One blend: what it goes from and to, and between which points of the device.
struct bi_ends {
    std::array<float, 3> first;
    std::array<float, 3> last;
    rip_point from;
    rip_point to;
};

// How the values of one blend run along the rows of an object.
struct bi_axis {
    enum Kind { none, step, row_constant, linear };

    Kind kind = none;
    int first_slot = 0; // of the values in a span point
    int slots = 0;
    std::array<float, 4> first{};
    std::array<float, 4> last{};

    // How far the blend has gone: 0 at its start, 1 at its end. Taken at the middle of the object
    // for a constant row, else at column 0.
    double parameter = 0;
    double row_step = 0;
    double column_step = 0;
    double columns_per_unit = 0;
    int32_t rows_past_switch =
        0; // of a blend without length: the row counted from where it changes
};

class bi_blend {
public:
    // For an object over the columns from `first_column` up to `end_column`, from `first_row` on.
    // `tolerance` is the smallest change of a value that the device can show.
    bi_blend(const std::optional<bi_ends>& colour, const std::optional<bi_ends>& opacity,
             int32_t first_column, int32_t end_column, float tolerance, int32_t first_row);

    // The points of a span of the current row, from its first column to one past its last. They
    // stay valid until the next call.
    std::span<const bi_span_point> span_colors(int32_t x, int32_t count);
    void next_row();

private:
    using Points = std::array<bi_span_point, 8>;

    int merge(const Points& colour, const Points& opacity, int32_t end);

    bi_axis colour_axis; // carries the opacity too when both run along the same points
    bi_axis opacity_axis;
    Points points;
};
