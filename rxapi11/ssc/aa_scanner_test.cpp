#include "rxapi11/ssc/clip.h"
#include "rxapi11/ssc/shapes_test.h"

#include <gtest/gtest.h>
#include <random>

using enum rip_draw_style;

TEST(SmoothPath, AddsUpAreasByDrawStyle) {
    const auto squares =
        path_of({rectangle(0.5f, 0.5f, 3.5f, 3.5f), rectangle(2.5f, 2.5f, 5.5f, 5.5f)});
    const auto row = [&](rip_draw_style style) {
        return smooth_rows(squares, {.draw_style = style}, 6, 6)[2];
    };
    EXPECT_THAT(row(odd_even), near_row({0.5, 1, 0.75, 0.5, 0.5, 0.25}));
    EXPECT_THAT(row(nonzero_winding), near_row({0.5, 1, 1, 1, 0.5, 0.25}));

    Core core;
    const auto edges = ssc_cull_edges(squares, 0);
    const auto scanner = ssc_aa_path_scanner_new(
        core, {.edges = &edges, .draw_style = winding_counting, .start_row = 2}, {0, 6, 6});
    ASSERT_EQ(ssc_path_scanner_next(*scanner), 2);
    EXPECT_THAT(row_of_runs(ssc_row_runs(*scanner, 0), 6), near_row({0.5, 1, 1, 1, 0.5, 0.25}));
    EXPECT_THAT(row_of_runs(ssc_row_runs(*scanner, 1), 6), near_row({0, 0, 0.25, 0, 0, 0}));
}

TEST(SmoothPath, KeepsNothingOutsideThePaintedPixels) {
    // The same rectangle seen through all windows, with corners far outside of them.
    const auto path =
        path_of({polygon({{-3e9f, 2.5f}, {6.5f, 2.5f}, {6.5f, 1e30f}, {-3e9f, 1e30f}}),
                 rectangle(0.5f, 0.5f, 2.5f, 1.5f)});
    const auto rows = smooth_rows(path, {}, 8, 6);
    EXPECT_THAT(rows[0], near_row({0.25, 0.5, 0.25, 0, 0, 0, 0, 0}));
    EXPECT_THAT(rows[2], near_row({0.5, 0.5, 0.5, 0.5, 0.5, 0.5, 0.25, 0}));
    EXPECT_THAT(rows[5], near_row({1, 1, 1, 1, 1, 1, 0.5, 0}));

    Core core;
    const auto edges = ssc_cull_edges(path, 0);
    const auto scanner =
        ssc_aa_path_scanner_new(core, {.edges = &edges, .start_row = 4}, {3, 5, 5});
    ASSERT_EQ(ssc_path_scanner_next(*scanner), 1);
    ASSERT_EQ(ssc_row_runs(*scanner, 0).size(), 1u);
    EXPECT_EQ(ssc_row_runs(*scanner, 0)[0].x, 3);
    EXPECT_EQ(ssc_row_runs(*scanner, 0)[0].count, 2);
    EXPECT_EQ(ssc_path_scanner_next(*scanner), 0);
}

// Rows are worked out ahead, as many as make a good piece of work. An outline that runs through all
// of them meets one small outline after the other.
TEST(SmoothPath, IsWholeWhenItIsWorkedOutInParts) {
    constexpr int columns = 100;
    constexpr int rows = 600;
    rip_path path;
    path.edges.push_back(rectangle(0.5f, 0, 1.5f, rows));
    for (int y = 0; y < rows; y++)
        for (int x = 3 + y % 2; x < columns; x += 4)
            path.edges.push_back(
                rectangle(float(x) + 0.25f, float(y), float(x) + 0.75f, float(y) + 1));
    const auto painted = smooth_rows(path, {}, columns, rows);
    for (int y = 0; y < rows; y++) {
        Row expected(columns, 0.0);
        expected[0] = expected[1] = 0.5;
        for (int x = 3 + y % 2; x < columns; x += 4)
            expected[size_t(x)] = 0.25; // two corners in a pixel count as one between them
        ASSERT_THAT(painted[size_t(y)], near_row(expected)) << "row " << y;
    }
}

// The area that a triangle and a pixel share, by cutting the triangle with the pixel's sides.
static double exact_area(std::vector<rip_point> triangle, int column, int row) {
    struct P {
        double x, y;
    };
    std::vector<P> shape;
    for (const auto p : triangle)
        shape.push_back({p.x - column, p.y - row});
    const auto cut = [&](auto inside) { // > 0 inside
        std::vector<P> kept;
        for (size_t i = 0; i < shape.size(); i++) {
            const P a = shape[i];
            const P b = shape[(i + 1) % shape.size()];
            const double da = inside(a);
            const double db = inside(b);
            if (da >= 0)
                kept.push_back(a);
            if ((da >= 0) != (db >= 0))
                kept.push_back(
                    {a.x + (b.x - a.x) * da / (da - db), a.y + (b.y - a.y) * da / (da - db)});
        }
        shape = kept;
    };
    cut([](P p) { return p.x; });
    cut([](P p) { return 1 - p.x; });
    cut([](P p) { return p.y; });
    cut([](P p) { return 1 - p.y; });
    double area = 0;
    for (size_t i = 0; i < shape.size(); i++) {
        const P a = shape[i];
        const P b = shape[(i + 1) % shape.size()];
        area += (a.x * b.y - a.y * b.x) / 2;
    }
    return std::abs(area);
}

TEST(SmoothPath, CoversWhatTrianglesCover) {
    constexpr int size = 24;
    std::mt19937 random(7);
    std::uniform_real_distribution<float> place(-6, size + 6);
    int pixels = 0;
    int different = 0;
    for (int round = 0; round < 400; round++) {
        std::vector<rip_point> corners;
        for (int i = 0; i < 3; i++)
            corners.push_back({place(random), place(random)});
        if (round % 4 == 0) // corners on the grid's lines
            for (rip_point& p : corners)
                p = {std::round(p.x), std::round(p.y)};
        for (const auto style : {odd_even, nonzero_winding}) {
            const auto rows =
                smooth_rows(path_of({polygon(corners)}), {.draw_style = style}, size, size);
            for (int y = 0; y < size; y++)
                for (int x = 0; x < size; x++) {
                    const double exact = exact_area(corners, x, y);
                    const double covered = rows[size_t(y)][size_t(x)];
                    bool corner_inside = false;
                    for (const rip_point p : corners)
                        corner_inside |= std::abs(p.x - float(x) - 0.5f) <= 0.5f &&
                                         std::abs(p.y - float(y) - 0.5f) <= 0.5f;
                    pixels++;
                    if (std::abs(exact - covered) < 1e-5)
                        continue;
                    different++;
                    if (!corner_inside) {
                        ASSERT_NEAR(covered, exact, 0.005)
                            << "pixel " << x << ", " << y << " of " << corners[0].x << ","
                            << corners[0].y << " " << corners[1].x << "," << corners[1].y << " "
                            << corners[2].x << "," << corners[2].y;
                    }
                }
        }
    }
    EXPECT_LT(different, pixels / 100);
}

// A band between two lines, each given by two points and drawn far beyond them.
static Ref<const rip_edge> band(rip_point a, rip_point b, rip_point c, rip_point d) {
    const auto beyond = [](rip_point from, rip_point to) {
        return rip_point{to.x + (to.x - from.x) * 5, to.y + (to.y - from.y) * 5};
    };
    return polygon({beyond(b, a), beyond(a, b), beyond(d, c), beyond(c, d)});
}

// Two strokes that lie on each other leave the pixel whole, whichever way their sides cross in its
// corners.
TEST(SmoothPath, HasNoHolesWhereOutlinesCross) {
    const auto path = path_of({band({4.35f, 4}, {4, 4.28f}, {4.89f, 5}, {5, 4.57f}),
                               band({4.11f, 4}, {4, 4.45f}, {4.7f, 5}, {5, 4.76f})});
    EXPECT_GT(smooth_rows(path, {}, 9, 9)[4][4], 0.95);
}

// Two outlines in a pixel, by where they lie and which way they go.
TEST(SmoothPath, AddsUpTwoOutlinesInAPixel) {
    const rip_point above = {-1, -1}, above_right = {3.5f, -1}, above_left = {-1, 3.5f};
    const rip_point below = {4, 4}, below_right = {4, -0.5f}, below_left = {-0.5f, 4};
    const auto corner = polygon({above, above_right, above_left}); // an eighth of the pixel
    const auto hole = polygon({above, above_left, above_right});
    const auto other_corner = polygon({below, below_left, below_right}); // another eighth
    const auto other_hole = polygon({below, below_right, below_left});
    const auto page = rectangle(-2, -2, 5, 5);
    const auto wide = rectangle(-2, -2, 1.75f, 5);
    const auto narrow = rectangle(-2, -2, 1.25f, 5);
    const auto narrow_hole = polygon({{-2, -2}, {-2, 5}, {1.25f, 5}, {1.25f, -2}});
    const struct {
        const char* name;
        rip_path path;
        double covered;
    } cases[] = {
        {"apart", path_of({corner, other_corner}), 0.25},
        {"apart, one the other way", path_of({corner, other_hole}), 0.25},
        {"two holes", path_of({page, hole, other_hole}), 0.75},
        {"one within the other", path_of({wide, narrow}), 1},
        {"one cut out of the other", path_of({wide, narrow_hole}), 0.5},
    };
    for (const auto& c : cases)
        EXPECT_NEAR(smooth_rows(c.path, {}, 4, 4)[1][1], c.covered, 1e-6) << c.name;
}

TEST(SmoothPath, IsCutByRangeAndClips) {
    const auto path = path_of({rectangle(0, 0, 8, 2)});
    ssc_path_shape shape;
    shape.range = {{2.25f, 4.5f}};
    EXPECT_THAT(smooth_rows(path, shape, 8, 2)[1], near_row({0, 0, 0.75, 1, 0.5, 0, 0, 0}));

    Core core;
    const auto edges = ssc_cull_edges(path, 0);
    const auto stack = ssc_clip_stack_new(2);
    const auto clip = ssc_box_clip_new({1.5f, 0.5f, 4, 9}, 2, 0, false);
    const auto scanner =
        ssc_aa_path_scanner_new(core, {.edges = &edges, .clips = stack.get()}, {0, 8, 2});
    for (const Row& expected :
         {Row{0, 0.25, 0.5, 0.5, 0, 0, 0, 0}, Row{0, 0.5, 1, 1, 0, 0, 0, 0}}) {
        ssc_clip_next(*clip);
        ssc_clip_stack_push(*stack, *clip);
        ASSERT_EQ(ssc_path_scanner_next(*scanner), 1);
        EXPECT_THAT(row_of_runs(ssc_row_runs(*scanner, 0), 8), near_row(expected));
        ssc_clip_stack_pop(*stack);
    }
}
