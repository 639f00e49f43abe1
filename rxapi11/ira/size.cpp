#include "rxapi11/ira/size.h"

#include <algorithm>
#include <cmath>

img_orientation img_read_orientation(uint32_t number) {
    return number >= 1 && number <= 8 ? img_orientation(number) : img_orientation::upright;
}

rip_matrix img_placement(img_orientation orientation, double width, double height) {
    const double w = width, h = height;
    switch (orientation) {
    case img_orientation::upright:
        return {w, 0, 0, -h, 0, h};
    case img_orientation::mirrored:
        return {-w, 0, 0, -h, w, h};
    case img_orientation::upside_down:
        return {-w, 0, 0, h, w, 0};
    case img_orientation::flipped:
        return {w, 0, 0, h, 0, 0};
    case img_orientation::transposed:
        return {0, h, -w, 0, w, 0};
    case img_orientation::turned_right:
        return {0, -h, -w, 0, w, h};
    case img_orientation::transposed_across:
        return {0, -h, w, 0, 0, h};
    case img_orientation::turned_left:
        return {0, h, w, 0, 0, 0};
    }
    return {w, 0, 0, -h, 0, h};
}

img_resolution img_sound_resolution(double x, double y) {
    const auto sound = [](double resolution) {
        return resolution > 1.5 * img_dots_an_inch && resolution < 1e6 * img_dots_an_inch;
    };
    if (!sound(x))
        x = sound(y) ? y : 72 * img_dots_an_inch;
    return {x, sound(y) ? y : x};
}

img_size img_size_of(const img_info& info) {
    const rip_matrix& m = info.placement;
    const double width = std::fabs(m.a + m.c), height = std::fabs(m.b + m.d);
    img_size size = {int32_t(width + 0.5),       int32_t(height + 0.5), width / info.x_resolution,
                     height / info.y_resolution, info.x_resolution,     info.y_resolution};
    if (m.a == 0) {
        std::swap(size.width, size.height);
        std::swap(size.width_mm, size.height_mm);
        std::swap(size.x_resolution, size.y_resolution);
    }
    return size;
}

double img_wanted_reduction(const img_info& info, const img_access& access) {
    if (!(access.x_resolution > 0 && access.y_resolution > 0))
        return 1;
    const img_size size = img_size_of(info);
    return std::max(
        std::min(size.x_resolution / access.x_resolution, size.y_resolution / access.y_resolution),
        1.0);
}

const char* img_opacity_name(const img_info& info) {
    return !info.has_opacity      ? "None"
           : info.one_bit_opacity ? "Bilevel"
           : info.premultiplied   ? "Associated"
                                  : "Unassociated";
}
