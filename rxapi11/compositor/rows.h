// What happens to whole rows of bytes: between straight and premultiplied colour, and between
// planes and 32-bit pixels.
#pragma once

#include <array>
#include <cstdint>

// A row as four planes: three colour channels and the opacity.
using swdil_rows = std::array<uint8_t*, 4>;

// Colours times their opacity, and back. The way back loses what small opacities cannot hold.
void swdil_premultiply_rows(const swdil_rows& rows, int32_t count);
void swdil_straighten_rows(const swdil_rows& rows, int32_t count);

void swdil_pack_row(uint32_t* pixels, const swdil_rows& rows, int32_t count);
void swdil_pack_greys(uint32_t* pixels, const uint8_t* greys, int32_t count); // opaque ones
void swdil_fill_pixels(uint32_t* pixels, uint32_t* end, uint32_t pixel);
void swdil_split_row(const swdil_rows& rows, const uint32_t* pixels, int32_t count);
void swdil_split_colour(const swdil_rows& rows, const uint32_t* pixels, int32_t count);
void swdil_extract_opacity(uint8_t* row, const uint32_t* pixels, int32_t count);
