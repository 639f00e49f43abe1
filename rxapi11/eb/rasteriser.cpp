#include "rxapi11/eb/rasteriser.h"

#include <algorithm>
#include <cmath>

namespace {

int32_t greatest_difference(const eb_blend& blend) {
    int32_t greatest = 0;
    for (size_t k = 0; k < 4; k++)
        if (k < 3 ? blend.colour : blend.opacity)
            greatest = std::max(greatest, std::abs(blend.inside[k] - blend.outline[k]));
    return greatest;
}

rip_box box_of(const eb_place& place) {
    return {float(place.first_column), float(place.first_row),
            float(place.first_column + place.width), float(place.first_row + place.height)};
}

// Something that changes evenly from one corner to another, on the centres of a row.
struct Change {
    double value;
    double a_row;

    Change(double from, double from_y, double to, double to_y, int32_t row) {
        const double height = to_y - from_y;
        a_row = height >= 1e-10 ? (to - from) / height : 0;
        value = height >= 1e-10 ? from + a_row * (row + 0.5 - from_y) : (from + to) / 2;
    }
};

// The edge of a triangle between two of its corners.
struct Side {
    Side(const eb_point& from, const eb_point& to, int32_t row)
        : x(from.x, from.y, to.x, to.y, row), part(from.part, from.y, to.part, to.y, row) {}

    sweb_edge edge(int32_t first_column) const { return {x.value - first_column, x.a_row}; }

    Change x, part;
};

} // namespace

eb_rasteriser::eb_rasteriser(Core& core, const rip_path& path, const eb_blend& given,
                             const eb_place& place)
    : blend(given), first_column(place.first_column), end_row(place.first_row + place.height),
      mesh(path, box_of(place), place.flatness,
           eb_fineness(place.resolution, greatest_difference(given))) {
    shade.row = place.first_row;
    shade.width = place.width;
    for (; next < mesh.triangles.size() && mesh.triangles[next].top_row < shade.row; next++)
        activate(mesh.triangles[next]);

    const rip_box box = box_of(place);
    region = ssc_cull_edges(*mesh.region(), 0, &box);
    ssc_path_shape shape;
    shape.edges = &region;
    shape.draw_style = rip_draw_style::odd_even;
    shape.start_row = place.first_row;
    shape.clips = place.clips;
    shape.range = {box.x0, box.x1};
    scanner = ssc_blend_path_scanner_new(core, shape);
}

// The values where the blend has gone that far. They are rounded when they become bytes.
sweb_values eb_rasteriser::levels(double part) const {
    sweb_values levels{};
    for (size_t k = 0; k < 4; k++)
        levels[k] = int16_t(blend.outline[k] * one_level + one_level / 2 +
                            std::clamp(part, 0.0, 1.0) * difference(k));
    return levels;
}

sweb_values eb_rasteriser::change(double part) const {
    sweb_values change{};
    for (size_t k = 0; k < 4; k++)
        change[k] = int16_t(std::clamp(part * difference(k), -255 * one_level, 255 * one_level));
    return change;
}

void eb_rasteriser::activate(const eb_triangle& triangle) {
    std::array<eb_point, 3> corners = mesh.corners(triangle);
    std::sort(corners.begin(), corners.end(),
              [](const eb_point& a, const eb_point& b) { return a.y < b.y; });
    const auto& [top, middle, bottom] = corners;
    const int32_t row = shade.row, middle_row = eb_row(middle.y), bottom_row = eb_row(bottom.y);
    if (row >= bottom_row)
        return;

    // On which side of the long edge, from top to bottom, the middle corner lies.
    const double turn =
        (middle.x - top.x) * (bottom.y - top.y) - (bottom.x - top.x) * (middle.y - top.y);
    const bool has_upper_section = row < middle_row;
    const Side long_side(top, bottom, row);
    const Side short_side = has_upper_section ? Side(top, middle, row) : Side(middle, bottom, row);
    const bool long_is_left =
        turn > 0 ||
        (turn == 0 &&
         (long_side.x.value < short_side.x.value ||
          (long_side.x.value == short_side.x.value && long_side.x.a_row <= short_side.x.a_row)));
    const Side& left = long_is_left ? long_side : short_side;
    const Side& right = long_is_left ? short_side : long_side;

    sweb_triangle& active = shade.triangles.emplace_back();
    active.last_row = bottom_row - 1;
    active.section_end = has_upper_section ? middle_row - 1 : active.last_row;
    active.left = left.edge(first_column);
    active.right = right.edge(first_column);
    active.values = levels(left.part.value);
    active.row_increments = change(left.part.a_row);
    if (std::fabs(turn) >= 1e-10)
        active.pixel_increments = change(((bottom.y - top.y) * (middle.part - top.part) -
                                          (middle.y - top.y) * (bottom.part - top.part)) /
                                         turn);
    if (has_upper_section && middle_row < std::min(bottom_row, end_row)) {
        const Side lower(middle, bottom, middle_row);
        active.next_edge = lower.edge(first_column);
        active.left_changes = !long_is_left;
        active.next_values = levels(lower.part.value);
        active.next_row_increments = change(lower.part.a_row);
    }
}

eb_rasteriser::Row eb_rasteriser::next_scanline() {
    for (; next < mesh.triangles.size() && mesh.triangles[next].top_row == shade.row; next++)
        activate(mesh.triangles[next]);
    Row row;
    row.pixels = !blend.opacity  ? sweb_row_colour(shade)
                 : !blend.colour ? sweb_row_opacity(shade)
                                 : sweb_row_colour_opacity(shade);
    row.runs = ssc_scanner_centre_runs(*scanner);
    shade.row++;
    return row;
}
