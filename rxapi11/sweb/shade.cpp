#include "rxapi11/sweb/shade.h"

#include <algorithm>
#include <cmath>

static void add(sweb_values& values, const sweb_values& increments, int32_t times = 1) {
    for (size_t k = 0; k < 4; ++k)
        values[k] = int16_t(values[k] + increments[k] * times);
}

template <bool colour, bool opacity>
static uint32_t pixel_of(const sweb_values& values) {
    const auto byte = [&](size_t k) { return uint32_t(uint8_t(values[k] >> 7)); };
    uint32_t pixel = 0;
    if constexpr (colour)
        pixel = byte(0) | byte(1) << 8 | byte(2) << 16;
    if constexpr (opacity)
        pixel |= byte(3) << 24;
    return pixel;
}

// Draws the pixels whose centres lie between the edges.
template <bool colour, bool opacity>
static void draw(const sweb_triangle& triangle, uint32_t* pixels, int32_t width) {
    // Limited first: a column far outside the row need not fit a 32-bit number.
    const double left = std::clamp(triangle.left.x, -1e8, 1e8);
    const double right = std::clamp(triangle.right.x, -1e8, 1e8);
    int32_t x = int32_t(std::floor(left + 0.5));
    const int32_t end = std::min(int32_t(std::floor(right + 0.5)), width);
    if (end <= std::max(x, 0))
        return;

    const auto to_centre = int64_t((x - left + 0.5) * 8192);
    sweb_values values;
    for (size_t k = 0; k < 4; ++k)
        values[k] =
            int16_t(((to_centre * triangle.pixel_increments[k]) >> 13) + triangle.values[k]);
    if (x < 0) {
        for (size_t k = 0; k < 4; ++k)
            values[k] = int16_t(values[k] - int64_t(triangle.pixel_increments[k]) * x);
        x = 0;
    }
    for (; x < end; ++x) {
        pixels[x] = pixel_of<colour, opacity>(values);
        add(values, triangle.pixel_increments);
    }
}

// Moves a triangle to the next row; false when it has none.
static bool advance(sweb_triangle& triangle, int32_t row) {
    const auto step = [](sweb_edge& edge) { edge.x += edge.step; };
    if (row < triangle.section_end) {
        step(triangle.left);
        step(triangle.right);
        add(triangle.values, triangle.row_increments);
        return true;
    }
    if (row >= triangle.last_row)
        return false;
    triangle.section_end = triangle.last_row;
    if (triangle.left_changes) {
        triangle.left = triangle.next_edge;
        triangle.values = triangle.next_values;
        triangle.row_increments = triangle.next_row_increments;
        step(triangle.right);
    } else {
        step(triangle.left);
        add(triangle.values, triangle.row_increments);
        triangle.right = triangle.next_edge;
    }
    return true;
}

template <bool colour, bool opacity>
static img_buffer shade_row(sweb_shade& shade) {
    img_buffer row(shade.width, 1);
    std::fill_n(row.row(0), shade.width, 0);
    for (size_t i = shade.triangles.size(); i-- > 0;)
        draw<colour, opacity>(shade.triangles[i], row.row(0), shade.width);
    size_t left = 0;
    for (sweb_triangle& triangle : shade.triangles)
        if (advance(triangle, shade.row))
            shade.triangles[left++] = triangle;
    shade.triangles.resize(left);
    return row;
}

img_buffer sweb_row_colour(sweb_shade& shade) {
    return shade_row<true, false>(shade);
}
img_buffer sweb_row_opacity(sweb_shade& shade) {
    return shade_row<false, true>(shade);
}
img_buffer sweb_row_colour_opacity(sweb_shade& shade) {
    return shade_row<true, true>(shade);
}
