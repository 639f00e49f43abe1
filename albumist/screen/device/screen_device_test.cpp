#include "albumist/screen/device/screen_device.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <thread>

#include "rxapi11/rxapi11.h"

namespace {

TEST(ScreenDevice, PremultipliesEveryColourWithEveryAlpha) {
    constexpr uint32_t length = 259; // With a tail behind the last four pixels.
    for (uint32_t alpha = 0; alpha < 256; ++alpha) {
        std::vector<uint8_t> row;
        std::vector<uint32_t> expected;
        const auto times = [&](uint8_t colour) { return (colour * alpha + 127) / 255; };
        for (uint32_t x = 0; x < length; ++x) {
            const uint8_t red = x, green = 255 - x, blue = x * 7;
            row.insert(row.end(), {red, green, blue, static_cast<uint8_t>(alpha)});
            expected.push_back(alpha << 24 | times(red) << 16 | times(green) << 8 | times(blue));
        }
        std::vector<uint32_t> made(length);
        VWDX_PremultiplyRow(row.data(), made);
        ASSERT_EQ(made, expected) << alpha;
    }
}

class Page {
public:
    Page(double resolution_x, double resolution_y, double x0, double y0, double x1, double y1) {
        RX_set_dev_param("resolution_x", nullptr, resolution_x);
        RX_set_dev_param("resolution_y", nullptr, resolution_y);
        EXPECT_TRUE(RX_set_render_color_space("device"));
        EXPECT_TRUE(RX_device(VWDX_screen_device, &pixels_, x0, y0, x1, y1)) << RX_error();
    }
    VWDX_Pixels Render(RX_Gob* gob) {
        EXPECT_TRUE(RX_render(gob)) << RX_error();
        RX_close_device();
        return std::move(pixels_);
    }

private:
    VWDX_Pixels pixels_;
};

TEST(ScreenDevice, GivesEachThreadItsOwnPage) {
    ASSERT_TRUE(RX_init(0));
    ASSERT_TRUE(VWDX_RegisterScreenDevice());
    VWDX_Pixels none;
    EXPECT_FALSE(RX_device(VWDX_screen_device, &none, 0, 0, 2, 1));
    EXPECT_THAT(RX_error(), testing::HasSubstr("No resolution passed to the device driver."));
    RX_clear_error();

    std::vector<std::jthread> threads;
    for (const int resolution : {100, 30, 7})
        threads.emplace_back([resolution] {
            for (int round = 0; round < 10; ++round) {
                const VWDX_Pixels pixels = Page(resolution, 50, 0, 0, 2, 1).Render(RX_page_fill());
                ASSERT_EQ(pixels.width(), 2 * resolution);
                ASSERT_EQ(pixels.height(), 50);
                EXPECT_EQ(pixels.row(49).back() >> 24, 255u);
            }
        });
    threads.clear();
    RX_exit();
}

// An object that was moved is drawn in its own units, on which the screen's pixels lie anywhere.
TEST(ScreenDevice, BeginsAtTheCornerOfTheArea) {
    ASSERT_TRUE(RX_init(0));
    ASSERT_TRUE(VWDX_RegisterScreenDevice());
    for (const double corner : {0.0, 0.25, 0.75, -7.5}) {
        Page page(2, 2, corner, corner, corner + 2, corner + 2);
        ASSERT_TRUE(RX_rect(corner + 0.5, corner + 0.5, 0.5, 1));
        const VWDX_Pixels pixels = page.Render(RX_draw(RX_path()));
        std::string shape;
        for (int y = 0; y < 4; ++y) {
            for (const uint32_t pixel : pixels.row(y))
                shape += pixel >> 24 == 0 ? '.' : pixel >> 24 == 255 ? '#' : '?';
            shape += '/';
        }
        EXPECT_EQ(shape, "..../.#../.#../..../") << corner;
    }
    RX_exit();
}

} // namespace
