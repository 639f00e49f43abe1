// The two ways to keep an image small while nobody uses its pixels. Both start with a table that
// says where each row's data begins.
#pragma once

#include <cstdint>
#include <vector>

#include "albumist/screen/vwd.h"

// Whether an image of this size is worth packing.
bool vwd_can_pack(int width, int height);

// Fills image.packed from the pixels. False when that would not be much smaller; then there is no
// packed copy.
bool vwd_pack_image(vwd_image& image);

// Decodes the first `count` pixels of a row.
void vwd_unpack_row(const vwd_image& image, int y, int count, uint32_t* pixels);
uint32_t vwd_get_packed_pixel(const vwd_image& image, int x, int y);
