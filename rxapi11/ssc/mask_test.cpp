#include "rxapi11/ssc/mask.h"

#include "platform/testing/seed.h"
#include "rxapi11/ssc/shapes_test.h"

#include <gtest/gtest.h>
#include <random>

using enum rip_draw_style;

// What the scanner finds row by row, as a mask has it.
static std::vector<uint8_t> scanned_mask(Core& core, const ssc_path_shape& shape,
                                         const ssc_area& area) {
    const int32_t width = area.end_column - area.first_column;
    const auto scanner = ssc_aa_path_scanner_new(core, shape, area);
    std::vector<uint8_t> bytes;
    for (int32_t row = shape.start_row; row < area.end_row; row++) {
        std::vector<uint8_t> pixels(size_t(width), 0);
        const bool covered = ssc_path_scanner_next(*scanner) > 0;
        const ssc_runs runs = covered ? ssc_row_runs(*scanner, 0) : ssc_runs();
        for (const ssc_run& run : runs)
            std::fill_n(&pixels.at(size_t(run.x - area.first_column)), run.count,
                        uint8_t(std::lrint(255 * double(run.coverage))));
        bytes.push_back(covered ? uint8_t(runs.front().x - area.first_column) : 0);
        bytes.push_back(covered ? uint8_t(runs.back().x + runs.back().count - runs.front().x) : 0);
        std::ranges::copy(pixels, std::back_inserter(bytes));
    }
    bytes.insert(bytes.end(), ssc_mask::padding, 0);
    return bytes;
}

// Stars that cross themselves, seen through a window that cuts most of them.
TEST(Mask, HoldsWhatTheScannerFinds) {
    std::mt19937 random(platform::TestSeed());
    const auto between = [&](float low, float high) {
        return std::uniform_real_distribution(low, high)(random);
    };
    Core core;
    rip_stroke_style pen;
    pen.draw_style = stroked;
    pen.width = 1.5f;
    for (int i = 0; i < 3000; i++) {
        const float size = i % 3 == 0 ? 200.0f : 12.0f;
        rip_path path;
        for (int edges = 1 + i % 2; edges > 0; edges--) {
            std::vector<rip_point> corners(size_t(3 + i % 4));
            for (rip_point& corner : corners)
                corner = {between(-4, size), between(-4, size)};
            path.edges.push_back(polygon(corners));
        }
        ssc_path_shape shape;
        shape.draw_style = i % 5 == 0 ? stroked : i % 5 == 1 ? odd_even : nonzero_winding;
        shape.stroke = shape.draw_style == stroked ? &pen : nullptr;
        const auto edges = ssc_cull_edges(path, float(ssc_stroke_extent(shape.stroke)));
        shape.edges = &edges;
        shape.start_row = i % 3;
        const ssc_area area = {i % 4, i % 4 + 1 + i % ssc_mask::widest,
                               1 + shape.start_row + i % 90};

        ssc_mask mask;
        ASSERT_TRUE(ssc_make_mask(core, shape, area, mask));
        const std::vector<uint8_t> bytes(mask.bytes.begin(), mask.bytes.end());
        ASSERT_EQ(bytes, scanned_mask(core, shape, area)) << "shape " << i;
    }
}
