// The device that renders a tile: its rows are kept instead of printed.
#pragma once

#include "rxapi11/general/core.h"
#include "rxapi11/pri/device.h"
#include "rxapi11/tile/image.h"

#include <memory>

class tile_device final : public pri_device {
public:
    explicit tile_device(Core& core) : core(core) {}

    bool begin_page(bool converted, std::string_view page_name) override;
    bool write_band(img_buffer band) override;
    bool end_page(bool& again) override;
    bool abort_page() override;

    Ref<tile_image> tile;

private:
    Core& core;
    size_t rows_written = 0;
};

// A device for the rectangle of `width` by `height` in the space that `matrix` maps to the pixels
// of the parent device. Nothing, with an error pending, when the tile would have no size.
std::unique_ptr<tile_device> tile_create(Core& core, const pri_device& parent,
                                         const rip_matrix& matrix, double width, double height);

// What the core's tiles hold now.
struct tile_statistics {
    int64_t tiles = 0;
    int64_t row_bytes = 0;
};
const tile_statistics& tile_usage(Core& core);
