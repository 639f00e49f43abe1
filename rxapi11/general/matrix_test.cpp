#include "rxapi11/general/matrix.h"

#include <gtest/gtest.h>
#include <numbers>

TEST(Matrix, TakesApart) {
    constexpr double pi = std::numbers::pi;
    struct {
        rip_linear matrix;
        matrix_parts parts;
    } cases[] = {
        {{2, 0, 0, 3}, {2, 3, 0, 0}},       {{-1, 0, 0, -1}, {1, 1, 0, pi}},
        {{0, 2, -1, 0}, {2, 1, 0, pi / 2}}, {{1, 0, 1, 1}, {1, 1, 1, 0}},
        {{0, 3, 0, 0}, {3, 0, 0, pi / 2}},  {{0, 0, 0, 4}, {0, 4, 0, 0}},
        {{1, 1, 1, 1}, {0, 0, 0, 0}},
    };
    for (auto& c : cases) {
        matrix_parts parts = gen_mtx_decompose(c.matrix);
        EXPECT_NEAR(parts.x_scale, c.parts.x_scale, 1e-12);
        EXPECT_NEAR(parts.y_scale, c.parts.y_scale, 1e-12);
        EXPECT_NEAR(parts.skew, c.parts.skew, 1e-12);
        EXPECT_NEAR(parts.angle, c.parts.angle, 1e-12);
    }
    EXPECT_TRUE(gen_mtx_equal({1, 0, 0, 1}, {1, 0.1, 0, 1.1}, 0.051));
    EXPECT_FALSE(gen_mtx_equal({1, 0, 0, 1}, {1, 0, 0, 1.0001}, 0));
}
