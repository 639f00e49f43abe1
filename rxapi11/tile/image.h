// A piece of page that was rendered once and then fills shapes again and again.
#pragma once

#include "rxapi11/ira/buffer.h"

struct tile_image final : Counted {
    ~tile_image() override;

    int32_t width = 0; // pixels
    int32_t height = 0;
    pool_vector<img_buffer> rows; // one buffer a row; empty until the tile was rendered
    // Once it was rendered. Shared, as a paint may keep the tile while the core's states end.
    std::shared_ptr<struct tile_statistics> counted_in;
};
