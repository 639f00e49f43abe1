#include "rxapi11/ssc/shapes_test.h"
#include "rxapi11/ssc/stroke.h"

#include <gtest/gtest.h>
#include <numeric>

static std::vector<Row> picture_of_stroke(const rip_path& path, const rip_stroke_style& style,
                                          int32_t columns, int32_t rows) {
    return smooth_rows(path,
                       {.draw_style = rip_draw_style::stroked, .stroke = &style, .flatness = 0.01f},
                       columns, rows);
}

static double painted(const std::vector<Row>& rows) {
    double sum = 0;
    for (const Row& row : rows)
        for (const double value : row)
            sum += value;
    return sum;
}

TEST(Stroke, OutlinesAnOpenLine) {
    rip_stroke_style style;
    style.width = 1;
    const auto rows = picture_of_stroke(
        path_of({open_line({{1.5f, 1.5f}, {6.5f, 1.5f}, {6.5f, 6.5f}})}), style, 8, 8);
    const Row nothing(8, 0);
    const Row upright = {0, 0, 0, 0, 0, 0, 1, 0};
    const Row end = {0, 0, 0, 0, 0, 0, 0.5, 0};
    const std::vector<Row> expected = {
        nothing, {0, 0.5, 1, 1, 1, 1, 1, 0}, upright, upright, upright, upright, end, nothing};
    for (size_t y = 0; y < 8; y++)
        EXPECT_THAT(rows[y], near_row(expected[y])) << "row " << y;
}

TEST(Stroke, DrawsDashes) {
    struct Case {
        std::vector<float> dashes;
        float offset;
        Row row;
    };
    const Row solid = {0, 1, 1, 1, 1, 1, 1, 1, 1, 0};
    const Case cases[] = {
        {{2, 1}, 0, {0, 1, 1, 0, 1, 1, 0, 1, 1, 0}},
        {{2, 1}, 3e6f + 1, {0, 1, 0, 1, 1, 0, 1, 1, 0, 1}}, // many rounds are skipped at once
        {{2, 1}, -1, {0, 0, 1, 1, 0, 1, 1, 0, 1, 0}},
        {{1}, 1, {0, 0, 1, 0, 1, 0, 1, 0, 1, 0}}, // lengths take turns
        {{0, 0}, 0, solid},                       // patterns that lead nowhere
        {{-1, 2}, 0, solid},
        {{1e-12f, 1e-12f}, 0, solid},
    };
    for (const Case& c : cases) {
        rip_stroke_style style;
        style.width = 1;
        style.dashes.assign(c.dashes.begin(), c.dashes.end());
        style.dash_offset = c.offset;
        const auto rows =
            picture_of_stroke(path_of({open_line({{1, 1.5f}, {9, 1.5f}})}), style, 10, 3);
        Row expected = c.row;
        expected[9] = 0;
        EXPECT_THAT(rows[1], near_row(expected, 1e-4)) << c.dashes[0] << " at " << c.offset;
    }
}

TEST(Stroke, EndsOnLinesBesideWhichADashIsNothing) {
    rip_stroke_style style;
    style.width = 1;
    style.dashes.assign({2, 2});
    constexpr float far = 1e30f;
    const std::vector<rip_point> lines[] = {
        {{-far, 4.5f}, {far, 4.5f}},
        {{far, 4.5f}, {4.5f, 4.5f}, {4.5f, far}},
        {{-far, -far}, {far, far}},
        {{-far, far}, {far, far}, {4.5f, 4.5f}}, // begins with a side that passes by
    };
    ssc_path_shape shape = {.draw_style = rip_draw_style::stroked, .stroke = &style};
    EXPECT_NEAR(painted(smooth_rows(path_of({open_line(lines[0])}), shape, 40, 40)), 40, 1e-3);
    shape.painted = rip_box{0, 0, 40, 40};
    for (const auto& line : lines) {
        const double ink = painted(smooth_rows(path_of({open_line(line)}), shape, 40, 40));
        EXPECT_GT(ink, 15) << line[0].x << ", " << line[0].y;
        EXPECT_LT(ink, 45) << line[0].x << ", " << line[0].y;
    }
}

TEST(Stroke, FillsACurveThatIsSmallerThanThePen) {
    constexpr float radius = 1.5f, handle = 0.5523f * radius, x = 6, y = 6;
    const std::vector<rip_point> circle = {
        {x + radius, y}, {x + radius, y + handle}, {x + handle, y + radius},
        {x, y + radius}, {x - handle, y + radius}, {x - radius, y + handle},
        {x - radius, y}, {x - radius, y - handle}, {x - handle, y - radius},
        {x, y - radius}, {x + handle, y - radius}, {x + radius, y - handle},
        {x + radius, y}};
    const std::vector<rip_segment> curves(4, rip_segment::cubic);
    rip_stroke_style style;
    style.width = 7;
    const auto dot =
        picture_of_stroke(path_of({rip_edge::make(circle, curves, false, false)}), style, 12, 12);
    EXPECT_NEAR(painted(dot), 25 * 3.14159, 1);

    // A quarter of it is painted on both sides of its centre.
    const auto quarter =
        rip_edge::make(std::span(circle).first(4), std::span(curves).first(1), true, false);
    style.cap = rip_cap::butt;
    EXPECT_NEAR(painted(picture_of_stroke(path_of({quarter}), style, 12, 12)),
                (25 + 4) * 3.14159 / 4, 0.8);
}

TEST(Stroke, LeavesNoHoleWhereAShortLineBendsEverMore) {
    const std::vector<rip_point> points = {
        {23.4f, 26.9f}, {19.5f, 26.9f}, {27.6f, 23.1f}, {33.3f, 32.9f}};
    const auto line = rip_edge::make(points, std::vector{rip_segment::cubic}, true, false);
    rip_stroke_style style;
    style.width = 20;
    style.cap = rip_cap::butt;
    const auto picture = picture_of_stroke(path_of({line}), style, 50, 50);
    for (size_t y = 20; y < 30; y++)
        EXPECT_NEAR(*std::min_element(&picture[y][16], &picture[y][30]), 1, 0.01) << y;
}

// However long the line is.
TEST(Stroke, LeavesNoHoleWhereALineEndsInATightBend) {
    constexpr float y = 12, bend = 86, radius = 0.7f;
    const std::vector<rip_point> points = {
        {4, y}, {bend, y}, {bend + 1, y}, {bend + 1, y + 2 * radius}, {bend, y + 2 * radius}};
    const std::vector<rip_segment> segments = {rip_segment::line, rip_segment::cubic};
    rip_stroke_style style;
    style.width = 14;
    style.cap = rip_cap::butt;
    const auto hook =
        picture_of_stroke(path_of({rip_edge::make(points, segments, true, false)}), style, 100, 24);
    for (size_t row = 6; row < 18; row++)
        EXPECT_NEAR(std::accumulate(&hook[row][4], &hook[row][size_t(bend)], 0.0), bend - 4, 0.01)
            << row;
}

TEST(Stroke, ShapesCornersAndEnds) {
    const auto corner = path_of({open_line({{5, 20}, {20, 20}, {20, 35}})});
    const auto area = [&](rip_join join, float limit, rip_cap cap) {
        rip_stroke_style style;
        style.width = 8;
        style.join = join;
        style.miter_limit = limit;
        style.cap = cap;
        return painted(picture_of_stroke(corner, style, 40, 48));
    };
    const double bevel = area(rip_join::bevel, 10, rip_cap::butt);
    EXPECT_NEAR(bevel, 2 * 15 * 8 - 16 + 8, 0.1);
    EXPECT_NEAR(area(rip_join::miter, 1.5f, rip_cap::butt), bevel + 8, 0.1);
    EXPECT_NEAR(area(rip_join::miter, 1.3f, rip_cap::butt), bevel, 0.1);
    const double pi = 3.14159265358979;
    EXPECT_NEAR(area(rip_join::round, 10, rip_cap::butt), bevel - 8 + 4 * pi, 0.5);
    EXPECT_NEAR(area(rip_join::bevel, 10, rip_cap::projected), bevel + 2 * 32, 0.1);
    EXPECT_NEAR(area(rip_join::bevel, 10, rip_cap::round), bevel + 16 * pi, 1);
}

TEST(Stroke, DrawsRingsAndDots) {
    rip_stroke_style style;
    style.width = 2;
    const auto ring = picture_of_stroke(path_of({rectangle(3, 3, 9, 9)}), style, 12, 12);
    EXPECT_NEAR(painted(ring), 8 * 8 - 4 * 4, 1e-3);
    EXPECT_EQ(ring[6][6], 0);

    const auto point = path_of({open_line({{6, 6}, {6, 6}})});
    EXPECT_EQ(painted(picture_of_stroke(point, style, 12, 12)), 0);
    style.cap = rip_cap::round;
    style.width = 8;
    EXPECT_NEAR(painted(picture_of_stroke(point, style, 12, 12)), 16 * 3.14159, 1);
}

TEST(Stroke, TellsHowFarItReaches) {
    struct Case {
        rip_join join;
        rip_cap cap;
        float limit;
        double extent;
    };
    const Case cases[] = {{rip_join::round, rip_cap::butt, 10, 1},
                          {rip_join::round, rip_cap::projected, 10, 1.414213562373095},
                          {rip_join::miter, rip_cap::butt, 4, 4},
                          {rip_join::miter, rip_cap::projected, 1.2f, 1.414213562373095}};
    for (const Case& c : cases) {
        rip_stroke_style style;
        style.width = 2;
        style.join = c.join;
        style.cap = c.cap;
        style.miter_limit = c.limit;
        EXPECT_DOUBLE_EQ(ssc_stroke_extent(&style), c.extent);
        style.matrix = {2, 0, 0, 3};
        EXPECT_DOUBLE_EQ(ssc_stroke_extent(&style), 3 * c.extent);
    }
    EXPECT_EQ(ssc_stroke_extent(nullptr), 0);
}

TEST(Stroke, NeedsAMatrixThatCanBeInverted) {
    const ssc_edge_table edges;
    for (const double determinant : {1e-13, 1e-15}) {
        rip_stroke_style style;
        style.matrix = {determinant, 0, 0, 1};
        Core core;
        const ssc_path_shape shape = {
            .edges = &edges, .draw_style = rip_draw_style::stroked, .stroke = &style};
        const bool works = determinant > 1e-14;
        EXPECT_EQ(bool(ssc_path_scanner_new(core, shape)), works);
        EXPECT_EQ(bool(ssc_aa_path_scanner_new(core, shape, {0, 9, 9})), works);
        EXPECT_EQ(core.errors.number, works ? 0 : 1301099);
    }
}
