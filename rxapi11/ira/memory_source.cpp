#include "rxapi11/ira/memory_source.h"

#include <algorithm>

img_memory_source::img_memory_source(img_buffer decoded, double x_resolution, double y_resolution,
                                     bool has_opacity)
    : picture(std::move(decoded)) {
    info.width = picture.width();
    info.height = picture.rows();
    info.x_resolution = x_resolution;
    info.y_resolution = y_resolution;
    info.placement = img_upright(info.width, info.height);
    info.has_opacity = has_opacity;
    info.reader = "memory";
}

bool img_memory_source::get_info(img_info& answer) {
    answer = info;
    return true;
}

bool img_memory_source::read_row(int32_t row, int32_t x, int32_t count, uint32_t* pixels) {
    std::copy_n(picture.row(row) + x, count, pixels);
    return true;
}

Ref<img_source> img_memory_source::clone() {
    return make_counted<img_memory_source>(*this);
}
