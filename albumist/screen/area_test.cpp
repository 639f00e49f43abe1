#include <gmock/gmock.h>

#include <random>

#include "albumist/screen/recording_backend_test.h"

namespace {

using testing::ElementsAre;
constexpr int band = vwd_area_band_marker;
constexpr int end = vwd_area_end_marker;

class Area : public testing::Test {
protected:
    vwd_area Rect(int x0, int y0, int x1, int y1) {
        vwd_area area;
        vwd_area_set_rect(area, {x0, y0, x1, y1});
        return area;
    }
    TestContext test_context;
    vwd_context& context = *test_context.context;
};

TEST_F(Area, ListsOnlyWhereRowsChange) {
    EXPECT_EQ(Rect(5, 5, 5, 9), vwd_area());
    const vwd_area square = Rect(0, 0, 10, 10);
    EXPECT_THAT(square.bands, ElementsAre(band, 0, 0, 10, band, 10, 0, 10, end));

    struct Case {
        vwd_rect other;
        std::vector<int32_t> bands;
    };
    const Case cases[] = {
        {{0, 10, 10, 20}, {band, 0, 0, 10, band, 20, 0, 10, end}},
        {{0, 20, 10, 30}, {band, 0, 0, 10, band, 10, 0, 10, band, 20, 0, 10, band, 30, 0, 10, end}},
        {{20, 0, 30, 10}, {band, 0, 0, 10, 20, 30, band, 10, 0, 10, 20, 30, end}},
    };
    for (const Case& each : cases) {
        const vwd_rect& r = each.other;
        const vwd_area other = Rect(r.x0, r.y0, r.x1, r.y1);
        EXPECT_EQ(vwd_area_unite(context, square, other).bands, each.bands);
        EXPECT_EQ(vwd_area_unite(context, other, square).bands, each.bands);
        EXPECT_EQ(vwd_area_intersect(context, square, other), vwd_area());
        EXPECT_EQ(vwd_area_subtract(context, square, other), square);
    }
    EXPECT_EQ(vwd_area_subtract(context, square, square), vwd_area());
}

TEST_F(Area, HoleAndComplement) {
    const vwd_area hole = Rect(3, 3, 6, 6);
    vwd_area ring = vwd_area_subtract(context, Rect(0, 0, 10, 10), hole);
    EXPECT_EQ(ring.bands.size(), 17u);
    std::vector<vwd_rect> rects;
    EXPECT_TRUE(vwd_area_get_rects(ring, rects));
    EXPECT_THAT(rects, ElementsAre(vwd_rect{0, 0, 10, 3}, vwd_rect{0, 3, 3, 6},
                                   vwd_rect{6, 3, 10, 6}, vwd_rect{0, 6, 10, 10}));
    EXPECT_EQ(vwd_area_unite(context, ring, hole), Rect(0, 0, 10, 10));

    const vwd_area outside = vwd_area_subtract(context, vwd_area_everything(), ring);
    EXPECT_TRUE(vwd_area_contains_point(outside, 4, 4));
    EXPECT_TRUE(vwd_area_contains_point(outside, -5, 100));
    EXPECT_FALSE(vwd_area_contains_point(outside, 1, 1));
    EXPECT_FALSE(vwd_area_get_rects(outside, rects));
    EXPECT_EQ(vwd_area_get_bounds(outside),
              (vwd_rect{INT_MIN, INT_MIN, vwd_area_limit, vwd_area_limit}));
    EXPECT_FALSE(vwd_area_intersect(context, outside, Rect(0, 0, 100, 100)).complemented);

    vwd_area_offset(ring, 100, -7);
    EXPECT_EQ(ring.box, (vwd_rect{100, -7, 110, 3}));
    EXPECT_TRUE(vwd_area_contains_point(ring, 101, -6));
    EXPECT_FALSE(vwd_area_contains_point(ring, 104, -3));
}

// A picture of a small part of the plane, one flag a pixel, is what the lists have to agree with.
TEST_F(Area, AgreesWithPixels) {
    constexpr int side = 12;
    std::mt19937 random(7);
    const auto pick = [&random](int limit) { return static_cast<int>(random() % limit); };
    const auto random_area = [&] {
        std::vector<vwd_rect> rects;
        for (int i = pick(5); i >= 0; --i) {
            const int x = pick(side);
            const int y = pick(side);
            rects.push_back({x, y, x + pick(6), y + pick(6)});
        }
        vwd_area area = vwd_area_from_rects(context, rects);
        area.complemented = pick(3) == 0;
        return area;
    };
    for (int round = 0; round < 3000; ++round) {
        const vwd_area a = random_area();
        const vwd_area b = random_area();
        const vwd_area both = vwd_area_intersect(context, a, b);
        const vwd_area any = vwd_area_unite(context, a, b);
        const vwd_area rest = vwd_area_subtract(context, a, b);
        for (int y = -1; y < 2 * side; ++y)
            for (int x = -1; x < 2 * side; ++x) {
                const bool in_a = vwd_area_contains_point(a, x, y);
                const bool in_b = vwd_area_contains_point(b, x, y);
                ASSERT_EQ(vwd_area_contains_point(both, x, y), in_a && in_b);
                ASSERT_EQ(vwd_area_contains_point(any, x, y), in_a || in_b);
                ASSERT_EQ(vwd_area_contains_point(rest, x, y), in_a && !in_b);
            }
        // Equal sets have equal lists, however they came about.
        ASSERT_EQ(vwd_area_subtract(context, any, b), rest);
        std::vector<vwd_rect> rects;
        if (vwd_area_get_rects(any, rects)) {
            std::shuffle(rects.begin(), rects.end(), random);
            ASSERT_EQ(vwd_area_from_rects(context, rects), any);
        }
    }
}

TEST_F(Area, RowByRow) {
    const vwd_area ring = vwd_area_subtract(context, Rect(0, 0, 10, 10), Rect(3, 3, 6, 6));
    EXPECT_FALSE(vwd_area_row_iterator_new(context, vwd_area_everything(), 0));
    const vwd_area_rows rows = vwd_area_row_iterator_new(context, ring, -1);
    for (int y = -1; y < 12; ++y) {
        const vwd_area_row row = vwd_area_row_iterator_next(*rows);
        EXPECT_EQ(row.same_as_previous, y != -1 && y != 0 && y != 3 && y != 6 && y != 10) << y;
        EXPECT_EQ(row.done, y >= 10);
        const std::vector<vwd_row_interval> intervals(row.intervals.begin(), row.intervals.end());
        if (y >= 3 && y < 6)
            EXPECT_THAT(intervals, ElementsAre(vwd_row_interval{0, 3}, vwd_row_interval{6, 10}));
        else
            EXPECT_EQ(intervals.size(), y >= 0 && y < 10 ? 1u : 0u);
    }
}

TEST_F(Area, RegionsHoldFractions) {
    const vwd_real_rect rects[] = {{0.25, 0.25, 1.5, 1.5}, {1, 1, 2.5, 2.5}};
    vwd_region* region = vwd_create_region(test_context, 2, rects);
    EXPECT_TRUE(vwd_region_contains_point(*region, 2.25f, 2.25f));
    EXPECT_FALSE(vwd_region_contains_point(*region, 2.25f, 0.5f));
    vwd_region* corner = vwd_create_region(test_context, 1, rects + 1);
    vwd_region* rest = vwd_subtract_regions(test_context, region, corner);
    int count = 0;
    vwd_real_rect* list = nullptr;
    ASSERT_TRUE(vwd_get_region_rects(test_context, rest, &count, &list));
    EXPECT_THAT(std::span(list, static_cast<size_t>(count)),
                ElementsAre(vwd_real_rect{0.25, 0.25, 1.5, 1}, vwd_real_rect{0.25, 1, 1, 1.5}));
    vwd_free(test_context, list);
    for (vwd_region* each : {region, corner, rest})
        vwd_destroy_region(test_context, each);
    // A number that the list uses as a marker is still an ordinary coordinate.
    const vwd_real_rect tiny = {FLT_MIN, 0, 1, DBL_MAX};
    region = vwd_create_region(test_context, 1, &tiny);
    EXPECT_TRUE(vwd_region_contains_point(*region, 0.5f, 1e30f));
    vwd_destroy_region(test_context, region);
}

} // namespace
