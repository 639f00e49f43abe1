// A picture that lies decoded in memory.
#pragma once

#include "rxapi11/ira/buffer.h"
#include "rxapi11/ira/source.h"

class img_memory_source final : public img_source {
public:
    // Resolutions in pixels a millimetre. Without an opacity channel all pixels must be opaque.
    img_memory_source(img_buffer picture, double x_resolution, double y_resolution,
                      bool has_opacity = false);

    bool get_info(img_info& answer) override;
    bool read_row(int32_t row, int32_t x, int32_t count, uint32_t* pixels) override;
    const uint32_t* row_in_place(int32_t row) override { return picture.row(row); }
    Ref<img_source> clone() override;

private:
    img_buffer picture;
    img_info info;
};
