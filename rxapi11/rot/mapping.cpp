#include "rxapi11/rot/mapping.h"

#include "rxapi11/general/matrix.h"

#include <algorithm>
#include <array>
#include <cmath>

void rot_add_steps(rot_point& point, const rot_point& step, int64_t count) {
    for (; count > 0; count--)
        rot_step(point, step);
}

rot_scales rot_matrix_scales(const rip_matrix& matrix) {
    const auto origin = rip_map(matrix, 0, 0);
    const auto length = [&](double x, double y) {
        const auto end = rip_map(matrix, x, y);
        const double dx = end.x - origin.x, dy = end.y - origin.y;
        return std::sqrt(dx * dx + dy * dy);
    };
    return {length(1, 0), length(0, 1)};
}

rot_scales rot_matrix_scales(const rip_matrix& matrix, float quality) {
    const double q = std::min(quality * 1.3333333333333333, 100.0);
    const double factor = 1 - ((100 - q) * 0.94 + 5) * 0.01;
    const rot_scales scales = rot_matrix_scales(matrix);
    return {scales.x * factor, scales.y * factor};
}

namespace {

struct Bounds {
    double min_x, min_y, max_x, max_y;
};

using Corners = std::array<rot_point, 4>; // (0, 0), (1, 0), (0, 1), (1, 1) of a box

Corners map_box(const rip_matrix& matrix, double x0, double y0, double x1, double y1) {
    const auto at = [&](double x, double y) {
        const auto point = rip_map(matrix, x, y);
        return rot_point{point.x, point.y};
    };
    return {at(x0, y0), at(x1, y0), at(x0, y1), at(x1, y1)};
}

Bounds bounds_of(const Corners& c) {
    return {std::min({c[0].x, c[1].x, c[2].x, c[3].x}), std::min({c[0].y, c[1].y, c[2].y, c[3].y}),
            std::max({c[0].x, c[1].x, c[2].x, c[3].x}), std::max({c[0].y, c[1].y, c[2].y, c[3].y})};
}

// The size of the picture in millimetres, along the axes of the page.
rot_scales size_of(const img_info& info) {
    const double width = info.width / info.x_resolution;
    const double height = info.height / info.y_resolution;
    return std::fabs(info.placement.a) >= 0.5 ? rot_scales{width, height}
                                              : rot_scales{height, width};
}

bool is_finite(const rip_matrix& m) {
    return std::isfinite(m.a) && std::isfinite(m.b) && std::isfinite(m.c) && std::isfinite(m.d) &&
           std::isfinite(m.e) && std::isfinite(m.f);
}

// Rows that leave their row or column of the picture by less than a pixel count as straight.
rot_orientation rot_classify(const rip_matrix& to_source, const rip_matrix& to_device,
                             const img_info& info) {
    const Corners device = map_box(to_device, 0, 0, info.width, info.height);
    const Bounds box = bounds_of(device);
    const Corners source = map_box(to_source, std::floor(box.min_x), std::floor(box.min_y),
                                   std::ceil(box.max_x), std::ceil(box.max_y));
    const auto level = [&](size_t corner) {
        return std::fabs(device[0].y - device[corner].y) < 1 &&
               std::fabs(source[0].y - source[corner].y) < 1;
    };
    return level(1)   ? rot_orientation::along_rows
           : level(2) ? rot_orientation::along_columns
                      : rot_orientation::general;
}

bool turns_or_skews(const rip_matrix& m) {
    constexpr double nothing = 0.001;
    return (std::fabs(m.a) > nothing || std::fabs(m.d) > nothing) &&
           (std::fabs(m.b) > nothing || std::fabs(m.c) > nothing);
}

// Reduced pictures get more samples, enlarged and turned ones smooth samples. A low quality asks
// for less of both.
void choose_grid_by_scale(rot_mapping& mapping, const img_info& info, const rip_matrix& user_matrix,
                          float quality) {
    mapping.grid_x = mapping.grid_y = 1;
    mapping.bilinear = false;
    if (!(quality > 0.1))
        return;
    const rot_scales scales = rot_matrix_scales(user_matrix);
    const double dx = std::fabs(scales.x / info.x_resolution);
    const double dy = std::fabs(scales.y / info.y_resolution);
    const double t = (100 - std::min(quality * 1.3333333333333335, 100.0)) * 0.07;
    const double reduced = 1 / (t + 1.01), enlarged = t + 1.005;
    mapping.grid_x = dx >= reduced ? 1 : 2;
    mapping.grid_y = dy >= reduced ? 1 : 2;
    mapping.bilinear =
        dx >= enlarged || dy >= enlarged ||
        ((mapping.grid_x == 1 || mapping.grid_y == 1) && turns_or_skews(user_matrix));
}

void rot_choose_grid(rot_mapping& mapping, const img_info& info, const rip_matrix& user_matrix,
                     const rip_image_style& style, float quality) {
    if (style.mode == 2) {
        choose_grid_by_scale(mapping, info, user_matrix, quality);
        return;
    }
    mapping.bilinear = style.mode == 1;
    mapping.grid_x = std::max<int32_t>(style.width, 1);
    mapping.grid_y = std::max<int32_t>(style.height, 1);
}

void rot_set_steps(rot_mapping& mapping) {
    const rip_matrix& m = mapping.to_source;
    const double part_x = 1.0 / mapping.grid_x, part_y = 1.0 / mapping.grid_y;
    mapping.x_substep = {part_x * m.a, part_x * m.b};
    mapping.y_substep = {part_y * m.c, part_y * m.d};
    if (mapping.orientation == rot_orientation::along_columns)
        mapping.x_substep.x = 0;
    if (mapping.orientation == rot_orientation::along_rows)
        mapping.x_substep.y = 0;
    mapping.x_step = mapping.x_substep;
    rot_add_steps(mapping.x_step, mapping.x_substep, mapping.grid_x - 1);
    mapping.y_step = mapping.y_substep;
    rot_add_steps(mapping.y_step, mapping.y_substep, mapping.grid_y - 1);
}

// Whether this scale takes so many pixels to as many, give or take half a pixel.
bool rot_is_unit_scale(double scale, int32_t pixels) {
    return scale > 0 && std::fabs(scale * pixels - pixels) < 0.5;
}

// A picture that is drawn pixel by pixel keeps its pixels, although resolutions are rarely exact.
void copy_when_possible(rot_mapping& mapping, const pixel_box& band) {
    mapping.copies = mapping.orientation == rot_orientation::along_rows && mapping.grid_x == 1 &&
                     mapping.grid_y == 1 && !mapping.bilinear &&
                     rot_is_unit_scale(mapping.x_step.x, band.width);
    if (!mapping.copies)
        return;
    if (rot_is_unit_scale(mapping.y_step.y, band.height)) {
        rip_matrix& m = mapping.to_source;
        const double factor = 1 / m.a;
        m = {1, m.b * factor, m.c * factor, m.d * factor, m.e * factor, m.f * factor};
        rot_set_steps(mapping);
    }
    mapping.x_step.x = mapping.x_substep.x = 1;
}

} // namespace

bool rot_setup_mapping(Core& core, rot_mapping& mapping, const img_info& info,
                       const rip_matrix& user_matrix, const rip_image_style& style, float quality,
                       const pixel_box& band) {
    const auto to_user = rip_inverse(user_matrix);
    const auto from_placement = rip_inverse(info.placement);
    if (!to_user || !from_placement)
        return error_issue(core, 1301098);
    const rot_scales size = size_of(info);
    const rip_matrix to_unit_square = {to_user->a / size.x, to_user->b / size.y,
                                       to_user->c / size.x, to_user->d / size.y,
                                       to_user->e / size.x, to_user->f / size.y};
    mapping.to_source = rip_concat(to_unit_square, info.placement);
    const rip_matrix to_device =
        rip_concat(rip_concat(*from_placement, rip_scaling(size.x, size.y)), user_matrix);
    if (!is_finite(mapping.to_source) || !is_finite(to_device))
        return error_issue(core, 1301098);

    if (mapping.orientation == rot_orientation::unknown)
        mapping.orientation = rot_classify(mapping.to_source, to_device, info);
    rot_choose_grid(mapping, info, user_matrix, style, quality);
    rot_set_steps(mapping);
    copy_when_possible(mapping, band);
    return true;
}

bool rot_band_inside(const rot_mapping& mapping, const img_info& info, const pixel_box& band) {
    const Bounds box =
        bounds_of(map_box(mapping.to_source, band.x, band.y, double(band.x) + band.width,
                          double(band.y) + band.height));
    const double margin = std::max(std::max(band.width, band.height) * 0.0001, 1.0);
    return margin < box.min_x && margin < box.min_y && box.max_x < info.width - margin &&
           box.max_y < info.height - margin;
}
