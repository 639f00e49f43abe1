#include "rxapi11/ssc/glyph.h"
#include "rxapi11/ssc/shapes_test.h"

#include <gtest/gtest.h>

using testing::ElementsAre;
using testing::ElementsAreArray;

TEST(GlyphBitmap, TreatsThinPartsByMode) {
    const auto path = path_of({rectangle(0, 0, 2, 4), rectangle(3, 0, 3.3f, 4)});
    struct Case {
        int mode;
        std::vector<int> rows;
    };
    const Case cases[] = {{0, {0xC0, 0xC0, 0xC0, 0xC0}},
                          {1, {0xE0, 0xE0, 0xE0, 0xE0}},
                          {2, {0xC0, 0xE0, 0xE0, 0xC0}},
                          {3, {0xD0, 0xD0, 0xD0, 0xD0}},
                          {4, {0xC0, 0xD0, 0xD0, 0xC0}},
                          {5, {0xD0, 0xD0, 0xD0, 0xD0}},
                          {6, {0xC0, 0xC0, 0xC0, 0xC0}},
                          {7, {0, 0, 0, 0}},
                          {-1, {0, 0, 0, 0}}};
    for (const Case& c : cases) {
        Core core;
        const auto raster = ssc_path_bitmap(core, path, rip_draw_style::odd_even, nullptr,
                                            ssc_dropout(c.mode), 0.5f, 0);
        ASSERT_TRUE(raster);
        EXPECT_EQ(raster->width, 4);
        if (c.mode < 0 || c.mode > 6)
            EXPECT_EQ(raster->data, pool_vector<uint8_t>(4, 0));
        else
            EXPECT_THAT(raster->data, ElementsAreArray(c.rows)) << "mode " << c.mode;
    }
}

TEST(GlyphBitmap, WidensSpansBeforeSampling) {
    const auto path = path_of({rectangle(2.504f, 0, 3.49f, 1)});
    Core core;
    const auto bitmap = [&](float widen) {
        return ssc_path_bitmap(core, path, rip_draw_style::odd_even, nullptr,
                               ssc_dropout::rows_only, 0.5f, widen)
            ->data;
    };
    EXPECT_THAT(bitmap(0), ElementsAre(0));
    EXPECT_THAT(bitmap(0.0078f), ElementsAre(0x80));
}

TEST(GlyphBitmap, HasAPlaneForEachDepthOfWinding) {
    const auto path = path_of({rectangle(-1, -2, 11, 2), rectangle(1, -1, 10, 1)});
    Core core;
    const auto raster = ssc_path_bitmap(core, path, rip_draw_style::winding_counting, nullptr,
                                        ssc_dropout::keep_thin, 0.5f, 0);
    EXPECT_EQ(raster->x_offset, 1);
    EXPECT_EQ(raster->y_offset, 2);
    EXPECT_EQ(raster->planes, 2);
    EXPECT_THAT(raster->data, ElementsAre(0xFF, 0xF0, 0xFF, 0xF0, 0xFF, 0xF0, 0xFF, 0xF0, //
                                          0, 0, 0x3F, 0xE0, 0x3F, 0xE0, 0, 0));

    const auto smooth = ssc_path_alphamap(core, path_of({rectangle(0, 0, 1.5f, 1)}),
                                          rip_draw_style::nonzero_winding, nullptr, 0.5f);
    EXPECT_THAT(smooth->data, ElementsAre(255, 128));
    EXPECT_EQ(ssc_path_alphamap(core, path_of({}), rip_draw_style::odd_even, nullptr, 0.5f)->planes,
              0);
}

// A pen that is wider than high stays so in both passes.
TEST(GlyphBitmap, KeepsThePensShape) {
    rip_stroke_style style;
    style.draw_style = rip_draw_style::stroked;
    style.width = 2;
    style.join = rip_join::round;
    style.cap = rip_cap::round;
    style.matrix = {4, 0, 0, 1};
    Core core;
    const auto raster = ssc_path_bitmap(core, path_of({open_line({{0.5f, 0.5f}, {0.5f, 0.5f}})}),
                                        style.draw_style, &style, ssc_dropout::none, 0.1f, 0);
    int rows = 0;
    for (int y = 0; y < raster->height; y++)
        rows += raster->data[size_t(y) * 2] != 0 || raster->data[size_t(y) * 2 + 1] != 0;
    EXPECT_LE(rows, 3);
}
