#include <gmock/gmock.h>

#include <cmath>

#include "albumist/screen/stroker.h"

namespace {

using testing::ElementsAre;
using Points = std::vector<vwd_float_point>;

// The area that a ring encloses, by the sign of its direction.
double Enclosed(const Points& ring) {
    double sum = 0;
    for (size_t i = 0; i + 1 < ring.size(); ++i)
        sum += static_cast<double>(ring[i].x) * ring[i + 1].y -
               static_cast<double>(ring[i + 1].x) * ring[i].y;
    return sum / 2;
}

Points Build(const Points& line, vwd_join_record join, vwd_stroke_shape shape,
             Points* right = nullptr) {
    Points left;
    Points other;
    const std::vector<vwd_join_record> joins(line.size(), join);
    vwd_stroke_outline_build(line, joins, shape, left, right ? *right : other);
    return left;
}

TEST(Stroker, EndsOfLines) {
    const Points line = {{0, 0}, {10, 0}};
    EXPECT_THAT(Build(line, {}, {true, 2, 8, VWD_CAP_BUTT}),
                ElementsAre(vwd_float_point{0, -2}, vwd_float_point{0, 2}, vwd_float_point{10, 2},
                            vwd_float_point{10, -2}, vwd_float_point{0, -2}));
    EXPECT_NEAR(Enclosed(Build(line, {}, {true, 2, 8, VWD_CAP_SQUARE})), -56, 1e-4);
    for (const int points : {40, 42}) { // From the table, and from the series.
        const Points round = Build(line, {}, {true, 2, points, VWD_CAP_ROUND});
        EXPECT_EQ(round.size(), static_cast<size_t>(2 * points + 3));
        EXPECT_NEAR(Enclosed(round), -(40 + M_PI * 4), 0.02);
        const Points dot = Build({{5, 5}}, {}, {true, 2, points, VWD_CAP_ROUND});
        EXPECT_EQ(dot.size(), static_cast<size_t>(2 * points + 1));
        for (const vwd_float_point& p : dot)
            EXPECT_NEAR(std::hypot(p.x - 5, p.y - 5), 2, 0.001);
    }
}

TEST(Stroker, CornersOfLines) {
    // To the right and then down: the left side is the inner one.
    const Points line = {{0, 0}, {10, 0}, {10, 10}};
    const auto covered = [&](vwd_join_shape shape, int16_t count) {
        const vwd_join_record join = {VWD_CORNER_INNER, shape, 0, count};
        return -Enclosed(Build(line, join, {true, 1, 20, VWD_CAP_BUTT}));
    };
    // Both pieces lie over each other in the inner corner, a square of one pixel.
    EXPECT_NEAR(covered(VWD_CORNER_MITER, 0), 41, 1e-4);
    EXPECT_NEAR(covered(VWD_CORNER_BEVEL, 0), 40.5, 1e-4);
    EXPECT_NEAR(covered(VWD_CORNER_ROUND, 10), 40 + M_PI / 4, 0.01);
    // Pieces in one direction have no corner to be mitred: the point itself stands there.
    const Points straight = Build({{0, 0}, {5, 0}, {10, 0}}, {VWD_CORNER_MITER, VWD_CORNER_MITER},
                                  {true, 1, 20, VWD_CAP_BUTT});
    EXPECT_THAT(straight, testing::Contains(vwd_float_point{5, 0}));
}

TEST(Stroker, ClosedLinesHaveTwoRings) {
    Points right;
    const vwd_join_record join = {VWD_CORNER_INNER, VWD_CORNER_MITER};
    const Points left =
        Build({{0, 0}, {10, 0}, {10, 10}, {0, 10}}, join, {false, 1, 20, VWD_CAP_BUTT}, &right);
    EXPECT_EQ(left.front(), left.back());
    EXPECT_EQ(right.front(), right.back());
    EXPECT_NEAR(Enclosed(right), 144, 1e-4);
    EXPECT_THAT(right, testing::Contains(vwd_float_point{11, -1}));
}

} // namespace
