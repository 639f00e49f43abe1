// Pictures on whole pages.
#include "rxapi11/compositor/page_test.h"
#include "rxapi11/lr/render.h"
#include "rxapi11/rip/compose.h"
#include "rxapi11/trials/memory_source.h"

#include <gtest/gtest.h>

namespace {

constexpr uint32_t white = 0xFFFFFFFF, red = 0xFF0000FF;

class ImagePageTest : public testing::Test {
protected:
    Core& core = current_core();
    ~ImagePageTest() override { EXPECT_EQ(core.errors.number, 0) << error_text(core); }

    Ref<const rip_paint> colour(float r, float g, float b) {
        rip_paint paint;
        paint.colour = {r, g, b};
        return rip_intern_paint(core, paint);
    }

    // A red picture with its first corner at (x, y).
    rip_node_ref picture(int32_t width, int32_t height, const rip_matrix& matrix) {
        img_buffer pixels(width, height);
        std::fill_n(pixels.row(0), width * height, red);
        return rip_draw_image(core, make_counted<img_memory_source>(pixels, 1, 1), matrix, {},
                              false);
    }

    // The page over white; its rows as text, R for red.
    std::string render(rip_node_ref page, int32_t width, int32_t height, int32_t passes = 1) {
        page = rip_composite(core, std::move(page), sur_over,
                             rip_page_fill(core, colour(1, 1, 1), false), csc_rgb);
        TestDevice device(width, height);
        device.passes = passes;
        const auto list = sur_build_render_list(core, *page, device);
        EXPECT_TRUE(list && lr_render_page(core, *list, device, true, "1"));
        std::string text;
        for (const auto& row : device.rows) {
            for (const uint32_t pixel : row)
                text += pixel == red ? 'R' : pixel == white ? '.' : '?';
            text += '/';
        }
        return text;
    }
};

TEST_F(ImagePageTest, PaintsWhereThePictureLies) {
    EXPECT_EQ(render(picture(3, 2, {1, 0, 0, -1, 1, 3}), 5, 4), "...../.RRR./.RRR./...../");
    // Each pass of the device plans the picture anew.
    EXPECT_EQ(render(picture(4, 4, {0.5, 0, 0, -0.5, 0, 3}), 3, 3, 2), ".../RR./RR./");
    // Turned by half a right angle only the middle of its box is covered.
    const double s = 0.7071067811865476;
    EXPECT_EQ(render(picture(4, 4, {s, s, -s, s, 3, 0.2}), 6, 6),
              "....../..RR../.RRRR./.RRRR./..RR../....../");
}

TEST_F(ImagePageTest, CutsAndIsCut) {
    const auto image = picture(4, 3, {1, 0, 0, -1, 0, 3});
    const auto box = rip_node_new_rect({1, 1, 3, 3}, colour(1, 0, 0), false);
    const auto compose = [&](const rip_node_ref& a, int32_t operation, const rip_node_ref& b) {
        return render(rip_composite(core, a, operation, b, csc_rgb), 5, 3);
    };
    EXPECT_EQ(compose(image, sur_in, box), "...../.RR../.RR../");
    EXPECT_EQ(compose(image, sur_out, box), "RRRR./R..R./R..R./");
    EXPECT_EQ(compose(box, sur_in, image), "...../.RR../.RR../");
}

} // namespace
