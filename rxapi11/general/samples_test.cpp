#include "rxapi11/general/samples.h"

#include <gtest/gtest.h>
#include <vector>

using Bytes = std::vector<uint8_t>;

static Bytes packed(gen_packing packing, size_t size) {
    Bytes output(size, 0xEE);
    uint8_t* outputs[] = {output.data()};
    packing.outputs = outputs;
    gen_pack_samples(packing);
    return output;
}

TEST(Samples, Pack) {
    const Bytes row = {0xFF, 0x80, 0x10, 1, 127, 2, 3, 4, 128, 5, 6, 7};
    gen_packing packing = {.source = row.data(), .input_width = 3, .output_width = 1};
    packing.bits = 4;
    EXPECT_EQ(packed(packing, 2), (Bytes{0xF8, 0x10}));
    packing.bits = 8;
    packing.signed_colours = true;
    EXPECT_EQ(packed(packing, 3), (Bytes{0xFF, 0x00, 0x90}));
    packing.signed_colours = false;

    // One channel, the last pixel repeated.
    packing.channels = 1;
    packing.output_width = 5;
    EXPECT_EQ(packed(packing, 5), (Bytes{255, 127, 128, 128, 128}));
    packing.bits = 1;
    EXPECT_EQ(packed(packing, 1), (Bytes{0b10111000}));
    packing.threshold = 255;
    EXPECT_EQ(packed(packing, 1), (Bytes{0b10000000}));
    packing.inverted = true;
    EXPECT_EQ(packed(packing, 1), (Bytes{0b01000111}));

    packing.inverted = false;
    packing.bits = 8;
    packing.channels = 2;
    packing.opacity = true;
    packing.output_width = 2;
    EXPECT_EQ(packed(packing, 4), (Bytes{255, 1, 127, 4}));
    packing.interleaved = false;
    Bytes colour(2), opacity(2);
    uint8_t* planes[] = {colour.data(), opacity.data()};
    packing.outputs = planes;
    gen_pack_samples(packing);
    EXPECT_EQ(colour, (Bytes{255, 127}));
    EXPECT_EQ(opacity, (Bytes{1, 4}));
}

TEST(Samples, Expand) {
    const Bytes row = {255, 1, 0, 0, 255, 255, 0, 0};
    Bytes output(4);
    gen_expand_samples(row.data(), output.data(), 1, 2, false, 0, 16);
    EXPECT_EQ(output, (Bytes{0xFF, 0xFF, 0x01, 0x01}));
    gen_expand_samples(row.data(), output.data(), 1, 2, false, 1, 12);
    EXPECT_EQ(output, (Bytes{0xFF, 0xFF, 0xFF, 0x01}));
}

TEST(Samples, InterleaveBits) {
    const uint8_t a = 0b11000000, b = 0b01100000, c = 0b00100000;
    const uint8_t* planes[] = {&a, &b, &c};
    Bytes output(2);
    gen_interleave_bits(planes, output.data(), 3);
    EXPECT_EQ(output, (Bytes{0b10011001, 0b10000000}));
}

TEST(Samples, Upsample) {
    const Bytes upper = {10, 20}, lower = {30, 80};
    struct {
        int factor, row;
        Bytes expected;
    } cases[] = {
        {2, 0, {10, 15, 15, 15}},         {2, 1, {20, 35, 35, 35}},
        {4, 4, {10, 13, 15, 18, 18, 18}}, {4, 1, {15, 20, 25, 30, 30, 30}},
        {4, 3, {25, 35, 45, 55, 55, 55}},
    };
    for (auto& c : cases) {
        Bytes output(c.expected.size());
        gen_upsample_row({.factor = c.factor,
                          .row = c.row,
                          .columns = int(output.size()),
                          .total_width = c.factor * 2,
                          .nearer = upper.data(),
                          .next = lower.data()},
                         output.data());
        EXPECT_EQ(output, c.expected) << c.factor << " row " << c.row;
    }
}

TEST(Samples, UndoPredictor) {
    Bytes bytes = {5, 1, 1, 255};
    gen_undo_predictor(bytes.data(), 1, 4, 8);
    EXPECT_EQ(bytes, (Bytes{5, 6, 7, 6}));
    Bytes words = {0x01, 0xFF, 0x00, 0x02};
    gen_undo_predictor(words.data(), 1, 2, 16);
    EXPECT_EQ(words, (Bytes{0x01, 0xFF, 0x02, 0x01}));
    Bytes twelve = {0xFF, 0xF0, 0x02};
    gen_undo_predictor(twelve.data(), 1, 2, 12);
    EXPECT_EQ(twelve, (Bytes{0xFF, 0xF0, 0x01}));
    Bytes nibbles = {0x12, 0x34}; // two channels
    gen_undo_predictor(nibbles.data(), 2, 2, 4);
    EXPECT_EQ(nibbles, (Bytes{0x12, 0x46}));
}
