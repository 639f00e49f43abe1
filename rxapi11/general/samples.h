// Rows of samples in the formats that devices and picture files use.
//
// The library renders rows of 4-byte pixels: up to three colour channels in order, then the
// opacity. Files and printers want samples of other sizes, next to each other or one plane a
// channel, and deliver rows whose samples are stored as differences or whose colours are stored
// coarsely. All functions work on one row in buffers of the caller. Bits count from the most
// significant one.
#pragma once

#include <cstdint>
#include <span>

struct gen_packing {
    const uint8_t* source = nullptr;
    std::span<uint8_t* const> outputs = {}; // one buffer, or one a channel for planes

    int input_width = 0;  // pixels in the source
    int output_width = 0; // pixels to write; the last one is repeated where the source ends
    int first_pixel = 0;
    int channels = 3;     // with the opacity
    bool opacity = false; // the last channel is the opacity
    int bits = 8;         // a sample, 1 to 8

    bool interleaved = true;     // channels next to each other; else planes
    bool signed_colours = false; // channels 1 and 2 are written as value - 128
    bool whole_pixels = false;   // copies the four bytes as they are
    bool inverted = false;
    int threshold = 128; // for one channel of one bit: the level from which on it is set
};
void gen_pack_samples(const gen_packing& packing);

// Samples of 12 or 16 bits from the colour channels and, with `opacity`, the fourth byte.
void gen_expand_samples(const uint8_t* source, uint8_t* output, int count, int channels,
                        bool opacity, int first_pixel, int bits);

// One bit of each plane in turn, for each pixel.
void gen_interleave_bits(std::span<const uint8_t* const> planes, uint8_t* output, int count);

void gen_invert_bytes(std::span<uint8_t> bytes);

// Makes one row of a channel that was stored at a half or a quarter of its size.
struct gen_upsampling {
    int factor = 2; // or 4
    int row = 0;    // of the result
    int first_column = 0;
    int columns = 0;
    int total_width = 0;             // of the result
    const uint8_t* nearer = nullptr; // the stored row at or above this one
    const uint8_t* next = nullptr;   // the one below, or nullptr after the last
};
void gen_upsample_row(const gen_upsampling& from, uint8_t* output);

// Turns differences to the previous pixel back into samples, in place. Samples of 1, 2, 4, 8, 12 or
// 16 bits.
void gen_undo_predictor(uint8_t* row, int channels, int pixels, int bits);
