#include <gmock/gmock.h>

#include "albumist/screen/recording_backend_test.h"

namespace {

using testing::ElementsAre;

// Gives a row one segment of these runs, which start where the last one ends.
void SetRow(vwd_command_surface& surface, int y, std::vector<vwd_run*> runs, int end) {
    vwd_row_head& head = surface.row(y);
    vwd_run* last = &head;
    for (vwd_run* run : runs) {
        last->next = run;
        last = run;
    }
    head.last = last;
    last->next = vwd_run_add_end(surface, end, 0);
}

std::vector<uint32_t> Read(const vwd_surface& surface, int x, int y, int count) {
    std::vector<uint32_t> pixels(static_cast<size_t>(count), 0xEE);
    vwd_get_surface_pixels(&surface, x, y, count, pixels.data());
    return pixels;
}

constexpr int32_t Value(int byte) {
    return byte << vwd_ramp_bits;
}

TEST(Surface, RunsGiveTheSamePixelsFromAnyStart) {
    const auto surface = vwd_surface_create_commands(5, 1, 4, 4); // Small blocks, so many of them.
    auto* steps = reinterpret_cast<int32_t*>(vwd_span_list_reserve(*surface, 7));
    const int32_t increments[] = {Value(1), 3 << 21, -Value(1), -(1 << 21), 12345, -777, 90001};
    std::copy(std::begin(increments), std::end(increments), steps);
    const int32_t values[] = {Value(10), Value(20), Value(200), Value(250)};
    const uint32_t pixels[] = {11, 12, 13, 14};
    SetRow(*surface, 5,
           {vwd_run_add_flat(*surface, 0, 0xFF102030, VWD_RUN_OPAQUE),
            vwd_run_add_linear(*surface, 3, values, steps, 0),
            vwd_run_add_quadratic(*surface, 20, values, steps, steps + 4, 0),
            vwd_run_add_empty(*surface, 60, 0), vwd_run_add_pixels(*surface, 65, pixels, 0)},
           69);
    const std::vector<uint32_t> row = Read(*surface, -2, 5, 75);
    EXPECT_THAT(std::span(row).first(8), ElementsAre(0, 0, 0xFF102030, 0xFF102030, 0xFF102030,
                                                     0xFAC8140A, 0xFAC7140B, 0xFAC6150C));
    EXPECT_THAT(std::span(row).subspan(66), ElementsAre(0, 11, 12, 13, 14, 0, 0, 0, 0));
    for (int x = 0; x < 70; ++x)
        ASSERT_EQ(Read(*surface, x, 5, 1)[0], row[static_cast<size_t>(x + 2)]) << x;

    vwd_surface_offset(*surface, 100, 10);
    EXPECT_EQ(Read(*surface, 98, 15, 75), row);
    vwd_surface_extend_rows(*surface, 12, 10);
    EXPECT_EQ(surface->first_row, 12);
    EXPECT_EQ(surface->rows.size(), 10u);
    EXPECT_EQ(Read(*surface, 98, 15, 75), row);
    EXPECT_EQ(Read(*surface, 98, 12, 2), std::vector<uint32_t>(2));
}

TEST(Surface, KeepsTheMemoryItPointsInto) {
    auto from = vwd_surface_create_commands(0, 1, 100, 100);
    const std::weak_ptr<vwd_run_arena> memory = from->arena;
    auto to = vwd_surface_create_commands(0, 1, 100, 100);
    vwd_surface_keep(*to, *from);
    vwd_surface_keep(*to, *from);
    EXPECT_EQ(to->arena->kept.size(), 1u);
    from.reset();
    EXPECT_FALSE(memory.expired());
    to.reset();
    EXPECT_TRUE(memory.expired());
}

TEST(Surface, GrowsAroundWhatItShows) {
    TestContext context;
    vwd_context& c = *context.context;
    auto surface = vwd_surface_create(c, 10, 10, 20, 20, true);
    {
        const vwd_surface_guard guard(*surface);
        *surface->at(12, 13) = 5;
    }
    vwd_area_set_rect(surface->valid, {12, 13, 14, 15});
    const vwd_surface* before = surface.get();
    vwd_surface_grow_to(c, surface, {12, 12, 30, 30});
    EXPECT_EQ(surface.get(), before);
    vwd_surface_grow_to(c, surface, {12, 13, 44, 45});
    EXPECT_EQ(surface->box(), (vwd_rect{10, 11, 46, 47}));
    EXPECT_TRUE(surface->persistent);
    const vwd_surface_guard guard(*surface);
    EXPECT_EQ(*surface->at(12, 13), 5u);
}

TEST(PixelFormats, StoreColours) {
    TestContext context;
    struct Case {
        int format;
        uint32_t colour;
        std::vector<uint8_t> bytes;
    };
    const Case cases[] = {
        {VWD_FORMAT_PALETTE, 0xFF808080, {87, 122, 87, 122}},
        {VWD_FORMAT_PALETTE, 0xFFFFFFFF, {209, 209}},
        {VWD_FORMAT_565, 0xFFFF8000, {0x00, 0xFC}},
        {VWD_FORMAT_555, 0xFFFF8000, {0x00, 0x7E}},
        {VWD_FORMAT_RGB, 0x80112233, {0x11, 0x22, 0x33}},
        {VWD_FORMAT_BGR, 0x80112233, {0x33, 0x22, 0x11}},
        {VWD_FORMAT_RGBA, 0x80112233, {0x11, 0x22, 0x33, 0x80}},
        {VWD_FORMAT_BGRA, 0x80112233, {0x33, 0x22, 0x11, 0x80}},
    };
    const auto image = vwd_surface_create(*context.context, 0, 0, 4, 1, false);
    const vwd_surface_guard guard(*image);
    const auto commands = vwd_surface_create_commands(0, 1, 100, 100);
    for (const Case& each : cases) {
        std::fill_n(image->at(0, 0), 4, each.colour);
        SetRow(*commands, 0, {vwd_run_add_flat(*commands, -3, each.colour, 0)}, 4);
        const auto& functions = vwd_get_pixel_functions(*context.context, each.format);
        const vwd_rect rect = {0, 0, 4, 1};
        for (int kind = 0; kind < 3; ++kind) {
            std::vector<uint8_t> row(16);
            vwd_pixel_target target = {row.data(), 16};
            if (kind == 0)
                functions.copy(image.get(), 1, &rect, 0, 0, &target);
            else if (kind == 1)
                functions.fill(each.colour, 1, &rect, 0, 0, &target);
            else
                functions.commands(commands.get(), 1, &rect, 0, 0, &target);
            EXPECT_TRUE(std::equal(each.bytes.begin(), each.bytes.end(), row.begin()))
                << each.format << " " << kind;
        }
    }
}

TEST(PixelFormats, PutOnlyTheArea) {
    TestContext context;
    vwd_context& c = *context.context;
    vwd_paint paint;
    paint.red = 200;
    paint.green = 100;
    paint.blue = 50;
    paint.alpha = 128;
    const auto surface = vwd_surface_create_paint(paint);
    std::vector<uint32_t> pixels(16);
    vwd_pixel_target target = {reinterpret_cast<uint8_t*>(pixels.data()), 16};
    const vwd_rect rects[] = {{11, 20, 12, 21}, {10, 22, 12, 23}};
    vwd_put_surface(vwd_get_pixel_functions(c, VWD_FORMAT_BGRA), *surface,
                    vwd_area_from_rects(c, rects), 10, 20, &target);
    EXPECT_THAT(pixels, ElementsAre(0, 0x80643219, 0, 0, 0, 0, 0, 0, 0x80643219, 0x80643219, 0, 0,
                                    0, 0, 0, 0));
}

} // namespace
