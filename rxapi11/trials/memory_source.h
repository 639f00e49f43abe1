// A picture that lies decoded in memory.
#pragma once

#include "rxapi11/ira/buffer.h"
#include "rxapi11/ira/source.h"

#include <algorithm>

class img_memory_source final : public img_source {
public:
    // Resolutions in pixels a millimetre. Without an opacity channel all pixels must be opaque.
    img_memory_source(img_buffer decoded, double x_resolution, double y_resolution,
                      bool has_opacity = false)
        : picture(std::move(decoded)) {
        info.width = picture.width();
        info.height = picture.rows();
        info.x_resolution = x_resolution;
        info.y_resolution = y_resolution;
        info.placement = img_upright(info.width, info.height);
        info.has_opacity = has_opacity;
    }

    bool get_info(img_info& answer) override {
        answer = info;
        return true;
    }
    bool read_row(int32_t row, int32_t x, int32_t count, uint32_t* pixels) override {
        std::copy_n(picture.row(row) + x, count, pixels);
        return true;
    }
    const uint32_t* row_in_place(int32_t row) override { return picture.row(row); }
    Ref<img_source> clone() override { return make_counted<img_memory_source>(*this); }

private:
    img_buffer picture;
    img_info info;
};
