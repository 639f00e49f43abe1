#include "rxapi11/rot/pixels.h"

#include "rxapi11/rot/kernel.h"

#include <gtest/gtest.h>

#include <cstdlib>

namespace {

// a goes towards b by (4 step + 1) / 255 of the way, rounded alike in both directions.
int blend(int a, int b, int step) {
    const int way = (std::abs(b - a) * (4 * step + 1) + 127) / 255;
    return b < a ? a - way : a + way;
}

TEST(RotPixelsTest, BlendsInSteps) {
    EXPECT_EQ(blend(0, 255, 63), 253);
    EXPECT_EQ(blend(255, 0, 63), 2);
    for (int step = 0; step < 64; step++) {
        const rot_weight weight = rot_weight_of(step);
        for (int a = 0; a < 256; a++) {
            uint32_t from[256], to[256], blended[256];
            for (int b = 0; b < 256; b++) {
                from[b] = uint32_t(a) * 0x01010101;
                to[b] = uint32_t(b) * 0x01010101;
            }
            rot_blend_down(from, to, weight, blended, 256);
            for (int b = 0; b < 256; b++)
                ASSERT_EQ(blended[b], uint32_t(blend(a, b, step)) * 0x01010101)
                    << a << " " << b << " " << step;
        }
    }
}

TEST(RotPixelsTest, DividesByOpacity) {
    uint32_t pixels[] = {0xFF102030, 0x80402010, 0x00FFFFFF, 0x10208040};
    rot_unpremultiply(pixels, 4);
    EXPECT_EQ(pixels[0], 0xFF102030);
    EXPECT_EQ(pixels[1], 0x80804020);
    EXPECT_EQ(pixels[2], 0u);
    EXPECT_EQ(pixels[3], 0x10FFFFFF);
    rot_premultiply(pixels, 4);
    EXPECT_EQ(pixels[1], 0x80402010);
}

TEST(RotPixelsTest, WeighsSamplesByWholeNumbers) {
    const auto weights = [](int32_t filter, int32_t columns, int32_t rows) {
        const rot_kernel kernel = rot_kernel_new(filter, columns, rows);
        return std::vector<int>(kernel.weights.begin(), kernel.weights.end());
    };
    EXPECT_EQ(weights(1, 3, 3), (std::vector{1, 2, 1, 2, 3, 2, 1, 2, 1}));
    EXPECT_EQ(weights(2, 2, 2), (std::vector{1, 1, 1, 1}));
    EXPECT_EQ(weights(0, 3, 1), (std::vector{1, 1, 1}));
    EXPECT_EQ(weights(3, 3, 1), (std::vector{1, 12, 1})); // 2 to the power 4 * 0.9428 squared
}

} // namespace
