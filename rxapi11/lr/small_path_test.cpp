// Small paths on whole pages.
#include "platform/testing/seed.h"
#include "rxapi11/compositor/page_test.h"
#include "rxapi11/lr/render.h"
#include "rxapi11/rip/compose.h"

#include <gtest/gtest.h>
#include <random>

// Paths whose windings are counted are painted run by run. For triangles that comes to the same, so
// they are what small paths are compared with: on paper, and on what lets the ground shine through.
TEST(SmallPath, LooksLikeAnyOther) {
    Core& core = current_core();
    std::mt19937 random(platform::TestSeed());
    const auto between = [&](float low, float high) {
        return std::uniform_real_distribution(low, high)(random);
    };
    constexpr int32_t size = 60;
    const auto paint = [&](float opacity) {
        rip_paint made;
        made.colour = {between(0, 1), between(0, 1), between(0, 1)};
        made.opacity = opacity;
        return rip_intern_paint(core, made);
    };
    rip_stroke_style styles[2];
    styles[1].draw_style = rip_draw_style::winding_counting;

    for (int i = 0; i < 300; i++) {
        const rip_node_ref ground = rip_page_fill(core, paint(i % 2 ? 1 : 0.4f), true);
        rip_node_ref pages[2] = {ground, ground};
        for (int shape = 0; shape < 12; shape++) {
            const float x = between(-5, size), y = between(-5, size), extent = between(0, 30);
            rip_path_builder builder;
            builder.move_to({x, y});
            builder.line_to({x + between(0, extent), y + between(0, extent)});
            builder.line_to({x + between(0, extent), y + between(0, extent)});
            builder.end_edge(false);
            const auto path = builder.take();
            const auto colour = paint(shape % 3 == 0 ? 0.7f : 1);
            for (int style = 0; style < 2; style++) {
                const auto drawn =
                    rip_draw_path(path, colour, rip_intern_stroke_style(core, styles[style]), true);
                pages[style] = rip_composite(core, drawn, sur_over, pages[style], csc_none);
            }
        }
        std::vector<std::vector<uint32_t>> rows[2];
        for (int style = 0; style < 2; style++) {
            TestDevice device(size, size);
            device.antialias_samples = 4;
            const auto list = sur_build_render_list(core, *pages[style], device);
            ASSERT_TRUE(list && lr_render_page(core, *list, device, true, "1"));
            rows[style] = device.rows;
        }
        ASSERT_EQ(rows[0], rows[1]) << "page " << i;
    }
}
