#include "rxapi11/lr/brush.h"

#include <cmath>

static int32_t wrapped(int64_t place, int32_t period) {
    auto rest = int32_t(place % period);
    return rest < 0 ? rest + period : rest;
}

lr_brush::lr_brush(const rip_paint& given, const sur_object& object, float colour_quantum)
    : paint(given), tile(given.tile.get()) {
    std::optional<bi_ends> colour, opacity;
    if (paint.colour_kind == rip_paint_kind::blend)
        colour = {paint.colour, paint.end_colour, paint.colour_from, paint.colour_to};
    if (paint.opacity_kind == rip_paint_kind::blend)
        opacity = {{paint.opacity}, {paint.end_opacity}, paint.opacity_from, paint.opacity_to};
    if (colour || opacity)
        blend = std::make_unique<bi_blend>(colour, opacity, object.first_column, object.end_column,
                                           colour_quantum, object.first_row);
    if (tile) {
        tile_column = int32_t(std::floor(paint.tile_origin.x + 0.5));
        auto origin_row = int64_t(std::floor(paint.tile_origin.y + 0.5));
        tile_row = wrapped(object.first_row - origin_row, tile->height);
    }
}

static lr_opacity opacity_class(rip_paint_kind kind, lr_cover cover) {
    static constexpr lr_opacity flat[] = {lr_opacity::flat, lr_opacity::flat_coverage,
                                          lr_opacity::flat_bits, lr_opacity::flat_bytes};
    static_assert(std::size(flat) == size_t(lr_cover::count));
    // Each way of covering has its classes in the order flat, ramp, tile, row.
    return lr_opacity(int(flat[int(cover)]) + int(kind));
}

void lr_brush::load(lr_object& target, lr_cover cover) const {
    target.colour_class = lr_colour(int(paint.colour_kind));
    target.opacity_class = opacity_class(paint.opacity_kind, cover);
    for (size_t i = 0; i < 3; i++)
        target.colour[i] = lr_byte(paint.colour[i]);
    target.opacity = lr_byte(paint.opacity);
}

bool lr_brush::draw(lr_object& target, int32_t x, int32_t width, int32_t times,
                    int32_t mask_column) {
    if (blend)
        return draw_blend(target, x, width, times, mask_column);
    if (tile) {
        if (tile->rows.empty())
            return true;
        int32_t period = tile->width;
        target.colour_row = {tile->rows[size_t(tile_row)].row(0),
                             wrapped(int64_t(x) - tile_column, period), period};
        target.opacity_row = target.colour_row;
    }
    return paint_span(target, x, width, times, mask_column);
}

bool lr_brush::paint_span(lr_object& target, int32_t x, int32_t width, int32_t times,
                          int32_t mask_column) {
    target.x = x;
    target.width = width;
    target.mask_start = x - mask_column;
    if (shade)
        target.colour_row = target.opacity_row = {shade, x - shade_column, 0};
    for (; times > 0; times--) {
        if (!target.draw(target))
            return false;
    }
    return true;
}

bool lr_brush::draw_blend(lr_object& target, int32_t x, int32_t width, int32_t times,
                          int32_t mask_column) {
    const bool colours = paint.colour_kind == rip_paint_kind::blend;
    const bool opacities = paint.opacity_kind == rip_paint_kind::blend;
    auto take = [&](const bi_span_point& point, std::array<uint8_t, 3>& colour, uint8_t& opacity) {
        if (colours)
            colour = {lr_byte(point.values[0]), lr_byte(point.values[1]), lr_byte(point.values[2])};
        if (opacities)
            opacity = lr_byte(point.values[3]);
    };

    std::span<const bi_span_point> points = blend->span_colors(x, width);
    take(points[0], target.end_colour, target.end_opacity);
    for (size_t i = 1; i < points.size(); i++) {
        target.colour = colours ? target.end_colour : target.colour;
        target.opacity = opacities ? target.end_opacity : target.opacity;
        take(points[i], target.end_colour, target.end_opacity);
        const int32_t start = points[i - 1].x;
        if (!paint_span(target, start, points[i].x - start, times, mask_column))
            return false;
    }
    return true;
}

void lr_brush::next_row() {
    if (blend)
        blend->next_row();
    if (tile && ++tile_row == tile->height)
        tile_row = 0;
}
