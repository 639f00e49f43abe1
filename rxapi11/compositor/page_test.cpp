#include "rxapi11/compositor/page_test.h"
#include "rxapi11/compositor/prepare.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <cstring>
#include <random>

using testing::ElementsAre;

TEST(Page, ArrivesInBandsFromTheTop) {
    struct Case {
        int32_t height, band;
        std::vector<int32_t> bands;
    };
    for (const Case& c : {Case{10, 4, {4, 4, 2}}, {8, 4, {4, 4}}, {3, 100, {3}}, {2, 1, {1, 1}}}) {
        TestPage page;
        page.add(sur_copy, 0, 5).flat(1, 2, 3, 4);
        TestDevice device(5, c.height, c.band);
        ASSERT_TRUE(page.render(device));
        EXPECT_EQ(device.bands, c.bands);
        EXPECT_EQ(device.rows.back(), std::vector<uint32_t>(5, pixel(1, 2, 3, 4)));
        EXPECT_EQ(device.aborted, 0);
    }
}

TEST(Page, IsRenderedAgainWhenTheDeviceAsks) {
    TestPage page;
    page.add(sur_copy, 0, 5).flat(9, 9, 9);
    TestDevice device(5, 3, 2);
    device.passes = 3;
    EXPECT_TRUE(page.render(device));
    EXPECT_EQ(device.ended, 3);
    EXPECT_EQ(device.rows.size(), 3u);
}

TEST(Page, AFailedBandAbortsTheDeviceOnce) {
    for (int32_t failing : {0, 2}) { // while rows come, and the last band
        TestPage page;
        page.add(sur_layer_push, 0, 5);
        page.add(sur_copy, 0, 5).flat(9, 9, 9);
        page.add(sur_rover, 0, 5).layer();
        TestDevice device(5, 5, 2);
        device.failing_band = failing;
        EXPECT_FALSE(page.render(device));
        EXPECT_EQ(device.aborted, 1);
        EXPECT_EQ(device.ended, 0);
    }
}

TEST(Page, CanBeGivenUpWithLayersAndCapturesOpen) {
    TestObject capture(sur_capture_begin, 0, 8);
    capture.object.capture_rows = 3;
    TestObject layer(sur_layer_push, 2, 3);
    TestDevice device(8, 4);
    {
        swdil_page page(current_core());
        EXPECT_FALSE(page.abort_page());
        ASSERT_TRUE(page.begin_page(device, false, ""));
        for (TestObject* object : {&capture, &layer}) {
            ASSERT_TRUE(page.prepare_object(object->active));
            ASSERT_TRUE(object->active.draw(object->active));
        }
    }
    EXPECT_EQ(device.aborted, 1);
}

// What nobody painted is transparent, on the page and in layers, whatever earlier rows held.
TEST(Page, BeginsEachRowAndLayerTransparent) {
    TestObject fill(sur_copy, 0, 4);
    fill.flat(7, 7, 7);
    TestObject push(sur_layer_push, 0, 4);
    TestObject end(sur_rover, 0, 4);
    end.layer();
    TestDevice device(4, 3);
    swdil_page page(current_core());
    ASSERT_TRUE(page.begin_page(device, false, ""));
    for (TestObject* object : {&fill, &push, &end})
        ASSERT_TRUE(page.prepare_object(object->active));
    const auto draw = [](TestObject& object) { ASSERT_TRUE(object.active.draw(object.active)); };
    draw(push);
    draw(fill);
    draw(end);
    ASSERT_TRUE(page.end_scanline());
    ASSERT_TRUE(page.end_scanline());
    draw(push);
    draw(end);
    ASSERT_TRUE(page.end_scanline());
    const std::vector<uint32_t> painted(4, pixel(7, 7, 7));
    const std::vector<uint32_t> empty(4, 0);
    EXPECT_THAT(device.rows, ElementsAre(painted, empty, empty));
}

// Runs of one colour are written late, and across rows.
TEST(Page, KeepsEachPixelOfPlainAndPaintedRows) {
    constexpr int32_t width = 1200, height = 300;
    std::mt19937 random(5);
    std::vector<uint8_t> mask(width + lr_mask_padding);
    for (uint8_t& coverage : mask)
        coverage = random() % 2 ? 255 : 0;
    constexpr std::array<uint8_t, 3> colours[] = {{255, 255, 255}, {90, 90, 90}, {10, 20, 30}};
    TestDevice device(width, height, 7);
    swdil_page page(current_core());
    ASSERT_TRUE(page.begin_page(device, false, ""));
    std::vector<std::vector<uint32_t>> expected;
    for (int32_t row = 0; row < height; ++row) {
        const auto [p0, p1, p2] = colours[random() % 8 ? 0 : random() % 3];
        const auto [i0, i1, i2] = colours[1 + random() % 2];
        TestObject paper(sur_copy, 0, width);
        paper.flat(p0, p1, p2).object.opaque = true;
        const auto x = int32_t(random() % width);
        TestObject letters(sur_over, x, std::min(1 + int32_t(random() % 75), width - x));
        letters.flat(i0, i1, i2).active.opacity_class = lr_opacity::flat_bytes;
        letters.active.mask = mask.data();
        expected.emplace_back(width, pixel(p0, p1, p2));
        ASSERT_TRUE(page.prepare_object(paper.active) && paper.active.draw(paper.active));
        if (random() % 3) {
            ASSERT_TRUE(page.prepare_object(letters.active) && letters.active.draw(letters.active));
            for (int32_t i = 0; i < letters.active.width; ++i)
                if (mask[size_t(i)])
                    expected.back()[size_t(x + i)] = pixel(i0, i1, i2);
        }
        ASSERT_TRUE(page.end_scanline());
    }
    EXPECT_EQ(device.rows, expected);
}

TEST(Page, CompositesNestedLayers) {
    // A layer's composite names its operator from the side of the layer below.
    TestPage page;
    page.add(sur_copy, 0, 8).flat(0, 0, 200);
    page.add(sur_layer_push, 1, 6);
    page.add(sur_copy, 1, 6).flat(100, 0, 0);
    page.add(sur_layer_push, 3, 2);
    page.add(sur_copy, 3, 2).flat(0, 0, 0, 255);
    page.add(sur_out, 3, 2).layer(); // the layer below, outside this one: a hole in the red
    page.add(sur_rover, 1, 6).layer();
    const uint32_t blue = pixel(0, 0, 200), red = pixel(100, 0, 0);
    EXPECT_THAT(page.row(8), ElementsAre(blue, red, red, blue, blue, red, red, blue));
}

TEST(Paint, ColoursOpacitiesAndMasks) {
    const std::vector<uint32_t> tile = {pixel(10, 11, 12, 13), pixel(20, 21, 22, 23),
                                        pixel(30, 31, 32, 33)};
    const uint8_t bits[] = {0x04, 0x80};
    const uint8_t bytes[] = {9, 255, 0, 128, 1};

    const auto draw = [&](int32_t width, auto set) {
        TestPage page;
        set(page.add(sur_copy, 0, width).flat(50, 60, 70, 255).active);
        return page.row(width);
    };
    EXPECT_THAT(draw(3,
                     [](lr_object& o) {
                         o.colour_class = lr_colour::ramp;
                         o.opacity_class = lr_opacity::ramp;
                         o.colour = {200, 0, 5};
                         o.end_colour = {100, 255, 5};
                         o.opacity = 0;
                         o.end_opacity = 100;
                     }),
                ElementsAre(pixel(200, 0, 5, 0), pixel(150, 128, 5, 50), pixel(100, 255, 5, 100)));
    EXPECT_THAT(draw(1,
                     [](lr_object& o) {
                         o.colour_class = lr_colour::ramp;
                         o.opacity_class = lr_opacity::flat;
                         o.end_colour = {1, 2, 3};
                     }),
                ElementsAre(pixel(50, 60, 70)));
    EXPECT_THAT(draw(5,
                     [&](lr_object& o) {
                         o.colour_class = lr_colour::tile;
                         o.opacity_class = lr_opacity::tile;
                         o.colour_row = o.opacity_row = {tile.data(), 2, 3};
                     }),
                ElementsAre(tile[2], tile[0], tile[1], tile[2], tile[0]));
    EXPECT_THAT(draw(4,
                     [&](lr_object& o) {
                         o.opacity_class = lr_opacity::flat_bits;
                         o.mask = bits;
                         o.mask_start = 5;
                     }),
                ElementsAre(pixel(50, 60, 70), pixel(50, 60, 70, 0), pixel(50, 60, 70, 0),
                            pixel(50, 60, 70)));
    EXPECT_THAT(draw(3,
                     [&](lr_object& o) {
                         o.opacity_class = lr_opacity::flat_bytes;
                         o.mask = bytes;
                         o.mask_start = 2;
                         o.opacity = 100;
                     }),
                ElementsAre(pixel(50, 60, 70, 0), pixel(50, 60, 70, 50), pixel(50, 60, 70, 0)));
    EXPECT_THAT(draw(2,
                     [&](lr_object& o) {
                         o.opacity_class = lr_opacity::row_coverage;
                         o.opacity_row = {tile.data(), 1, 0};
                         o.coverage = 128;
                     }),
                ElementsAre(pixel(50, 60, 70, 12), pixel(50, 60, 70, 17)));
}

// Flat colour that replaces what is there keeps the form of a row that it covers in part.
TEST(Paint, CopiesOfFlatColourIntoPremultipliedRows) {
    for (int32_t width : {3, 6}) {
        TestPage page;
        page.add(sur_copy, 0, 6).flat(255, 255, 255, 20);
        page.add(sur_over, 0, 6).flat(255, 255, 255, 0); // leaves the row premultiplied
        page.add(sur_copy, 0, width).flat(90, 90, 90, 10);
        const uint8_t colour = width == 6 ? 90 : 102; // 90 * 10 / 255 rounds to 4, and back to 102
        EXPECT_EQ(page.row(6)[0], pixel(colour, colour, colour, 10)) << width;
    }
}

// Rows are kept as short as they can be, which no pixel may show.
TEST(Canvas, WritesOnlyWhereSomethingIsPainted) {
    constexpr uint32_t width = 150;
    std::mt19937 random(3);
    std::vector<uint8_t> mask(width + lr_mask_padding);
    for (uint8_t& coverage : mask)
        coverage = random() % 3 ? uint8_t(random() >> 8) : 0;
    for (int round = 0; round < 500; ++round) {
        swdil_canvas sparing(current_core(), width), written(current_core(), width);
        for (int step = 0; step < 6; ++step) {
            const uint32_t x = step ? random() % width : 0;
            TestObject object(step ? sur_over : sur_copy, int32_t(x),
                              int32_t(step ? 1 + random() % (width - x) : width));
            const auto grey = uint8_t(random() % 4 ? random() >> 8 : 0);
            const auto blue = uint8_t(random() >> 8);
            object.flat(grey, grey, random() % 4 ? grey : blue, random() % 2 ? 255 : 90);
            object.object.opaque = random() % 8 != 0;
            if (step && random() % 4) {
                object.object.opaque = false;
                object.active.opacity_class = lr_opacity::flat_bytes;
                object.active.mask = mask.data();
            }
            for (swdil_canvas* canvas : {&sparing, &written}) {
                ASSERT_TRUE(swdil_prepare_object(*canvas, object.active));
                ASSERT_TRUE(object.active.draw(object.active));
            }
            written.planes.write_all();
        }
        sparing.planes.write_all();
        ASSERT_EQ(sparing.planes.state, written.planes.state);
        for (size_t plane = 0; plane < 4; ++plane)
            ASSERT_EQ(std::memcmp(sparing.planes.rows[plane], written.planes.rows[plane], width), 0)
                << "round " << round << " plane " << plane;
    }
}
