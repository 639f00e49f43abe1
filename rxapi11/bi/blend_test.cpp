#include "rxapi11/bi/blend.h"

#include <gtest/gtest.h>

#include <sstream>

static const float colour_step = 1.0f / 256;

static bi_ends black_to_white(rip_point from, rip_point to) {
    return {{0, 0, 0}, {1, 1, 1}, from, to};
}

// "column:red,opacity" for every point of a span.
static std::string described(std::span<const bi_span_point> points) {
    std::ostringstream text;
    for (const bi_span_point& p : points)
        text << p.x << ":" << p.values[0] << "," << p.values[3] << " ";
    return text.str();
}

TEST(Blend, AlongTheRowsBreaksWhereTheBlendEnds) {
    bi_blend blend(black_to_white({0, 0}, {100, 0}), {}, 0, 200, colour_step, 0);
    EXPECT_EQ(described(blend.span_colors(0, 200)), "0:0.005,0 100:1,0 200:1,0 ");
    EXPECT_EQ(described(blend.span_colors(120, 30)), "120:1,0 150:1,0 ");
    blend.next_row();
    EXPECT_EQ(described(blend.span_colors(-20, 30)), "-20:0,0 0:0,0 10:0.095,0 ");
}

TEST(Blend, DownThePageHasOneValueForARow) {
    bi_blend blend(black_to_white({0, 0}, {0, 100}), {}, 0, 50, colour_step, 49);
    blend.next_row();
    EXPECT_EQ(described(blend.span_colors(3, 4)), "3:0.505,0 7:0.505,0 ");
}

TEST(Blend, WithoutLengthSwitchesAtItsRow) {
    bi_blend blend(black_to_white({0, 10.2f}, {0, 10.2f}), {}, 0, 50, colour_step, 9);
    EXPECT_EQ(described(blend.span_colors(0, 1)), "0:0,0 1:0,0 ");
    blend.next_row();
    EXPECT_EQ(described(blend.span_colors(0, 1)), "0:1,0 1:1,0 ");
}

TEST(Blend, ColourAndOpacityAlongDifferentPointsAreMerged) {
    bi_ends fading = {{0, 0, 0}, {1, 0, 0}, {50, 0}, {150, 0}};
    bi_blend blend(black_to_white({0, 0}, {100, 0}), fading, 0, 200, colour_step, 0);
    EXPECT_EQ(described(blend.span_colors(0, 200)),
              "0:0.005,0 50:0.5025,0 100:1,0.5 150:1,1 200:1,1 ");

    bi_blend together(black_to_white({0, 0}, {100, 0}), bi_ends{{1}, {0}, {0, 0}, {100, 0}}, 0, 50,
                      colour_step, 0);
    EXPECT_EQ(described(together.span_colors(0, 50)), "0:0.005,0.995 50:0.495,0.505 ");
}
