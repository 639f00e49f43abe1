#include <gmock/gmock.h>

#include <thread>

#include "albumist/screen/palette.h"
#include "albumist/screen/recording_backend_test.h"

namespace {

const char* ErrorText(vwd_context* context) {
    const char* text = nullptr;
    vwd_get_error(context, &text);
    return text;
}

TEST(Context, TellsTheFirstError) {
    TestContext context;
    vwd_context& c = *context.context;
    struct Case {
        int number;
        const char* arguments[2];
        const char* text;
    };
    const std::string long_text(300, 'x');
    const Case cases[] = {
        {50, {"a", nullptr}, "Test Message- % % % Arg0 = a, Arg1 = , Arg2 = , Arg3 = "},
        {7100, {"no room", "BitBlt"}, "GDI error, function BitBlt: no room"},
        {10000, {"a", "b"}, "Unknown error number - arguments: a b"},
        {1000, {long_text.c_str(), nullptr}, "Invalid input coordinate: "},
    };
    for (const Case& each : cases) {
        vwd_report_error(c, each.number, each.arguments[0], each.arguments[1]);
        vwd_report_out_of_memory(c);
        EXPECT_EQ(vwd_get_error(context, nullptr), each.number);
        EXPECT_STREQ(ErrorText(context), each.text);
        vwd_end_error_scope(c);
        EXPECT_EQ(vwd_get_error(context, nullptr), each.number);
        vwd_clear_error(context);
        EXPECT_EQ(vwd_get_error(context, nullptr), 0);
        EXPECT_EQ(ErrorText(context), nullptr);
    }
}

TEST(Context, KeepsErrorsApartByThread) {
    TestContext context;
    vwd_report_error(*context.context, 3001);
    std::thread([&] {
        EXPECT_EQ(vwd_get_error(context, nullptr), 0);
        vwd_report_out_of_memory(*context.context);
        EXPECT_EQ(vwd_get_error(context, nullptr), 2000);
    }).join();
    EXPECT_EQ(vwd_get_error(context, nullptr), 3001);
}

TEST(Context, CallsTurnWhatIsThrownIntoErrors) {
    TestContext context;
    EXPECT_FALSE(vwd_call(context, []() -> bool { throw std::bad_alloc(); }));
    EXPECT_EQ(vwd_get_error(context, nullptr), 2000);
    // The lock is free again, also for another thread.
    std::thread([&] { EXPECT_EQ(vwd_sync(context), 1); }).join();
    int status = 7;
    EXPECT_FALSE(
        vwd_read_pixels(context, nullptr, 0, nullptr, nullptr, 0, VWD_FORMAT_4_BIT, &status));
    EXPECT_EQ(vwd_create_image(VWD_PACK_NONE, INT_MAX, INT_MAX), nullptr);
}

TEST(Context, CountsMemory) {
    TestContext context;
    vwd_memory_usage before;
    vwd_get_memory_usage(context, &before);
    std::vector<uint32_t> pixels(100);
    const vwd_image_ref image = vwd_img_create(VWD_PACK_NONE, 100, 10);
    vwd_img_lock(*image, true, {});
    const vwd_matrix identity;
    vwd_node* leaf = vwd_create_image_node(context, image.get(), &identity, 0);
    vwd_memory_usage after;
    vwd_get_memory_usage(context, &after);
    // Half of the image, which the test holds too.
    EXPECT_EQ(after.images - before.images, (4000 + sizeof(vwd_image)) / 2);
    EXPECT_GE(after.fixed - before.fixed, sizeof(vwd_node));
    EXPECT_EQ(after.total, after.surfaces + after.bands + after.backend_tables + after.fixed +
                               after.backend + after.pyramids + after.images);
    vwd_destroy_node(context, leaf);
    const char* banner = nullptr;
    const char* date = nullptr;
    vwd_get_version(nullptr, &banner, &date);
    EXPECT_STREQ(banner, "Viewdeck v2.4.6.0");
    EXPECT_STREQ(date, "01/07/2003");
}

TEST(Palette, LivesWhileSomebodyHoldsIt) {
    const vwd_palette* palette = vwd_acquire_palette(nullptr);
    ASSERT_TRUE(palette);
    const std::pair<size_t, uint32_t> colours[] = {
        {0, 0}, {4, 0x0000FF}, {5, 0x002A00}, {35, 0x330000}, {209, 0xFFFFFF}};
    for (const auto& [index, colour] : colours)
        EXPECT_EQ(palette->colours[index], colour);
    EXPECT_EQ(vwd_acquire_palette(nullptr), palette);
    vwd_release_palette();
    vwd_release_palette();
}

TEST(Matrix, TellsHowTwoDiffer) {
    const vwd_matrix from = {2, 0, 0, 2, 1, 1};
    struct Case {
        vwd_matrix to;
        double pixel_tolerance;
        vwd_mx_change change;
        int shift;
    };
    const Case cases[] = {
        {from, 0, VWD_MX_SAME, 0},
        {{2, 0, 0, 2, 1.00001, 1}, 0.1, VWD_MX_CLOSE, 0},
        {{2, 0, 0, 2, 4.05, 1}, 0.1, VWD_MX_SHIFTED, 3},
        {{2, 0, 0, 2, 4.05, 1}, 0.01, VWD_MX_MOVED, 0},
        {{2.1, 0, 0, 2, 1, 1}, 0.1, VWD_MX_DIFFERENT, 0},
    };
    for (const Case& each : cases) {
        const auto difference =
            vwd_mx_compare(from, each.to, vwd_geometry_tolerance, each.pixel_tolerance);
        EXPECT_EQ(difference.change, each.change);
        EXPECT_EQ(difference.shift_x, each.shift);
    }
}

TEST(Matrix, TakesApartAndBack) {
    vwd_matrix turn;
    vwd_set_rotation_matrix(&turn, 0.5);
    vwd_matrix m = vwd_mx_multiply({3, 0, 0, 2, 0, 0}, turn);
    m.tx = 5;
    double sx, sy, shear, angle;
    vwd_decompose_matrix(&m, &sx, &sy, &shear, &angle);
    EXPECT_NEAR(sx, 3, 1e-12);
    EXPECT_NEAR(sy, 2, 1e-12);
    EXPECT_NEAR(shear, 0, 1e-12);
    EXPECT_NEAR(angle, 0.5, 1e-12);
    vwd_matrix inverse;
    vwd_invert_matrix(&m, &inverse);
    const vwd_point p = vwd_mx_apply(inverse, vwd_mx_apply(m, {7, 8}));
    EXPECT_NEAR(p.x, 7, 1e-12);
    EXPECT_NEAR(p.y, 8, 1e-12);
    const vwd_matrix tiny = {1e-6, 0, 0, 1e-6, 0, 0};
    EXPECT_FALSE(vwd_is_matrix_invertible(&tiny));
    EXPECT_EQ(vwd_round_to_int(2.5), 3);
    EXPECT_EQ(vwd_round_to_int(-2.5), -2);

    // Squeezed from the side, a slanted gradient still has its colours on the right lines.
    const vwd_segment squeezed = vwd_matrix_transform_segment({0, 0, 10, 10}, {0.5, 0, 0, 1, 0, 0});
    const vwd_point one_colour = {0.5 * 5, -5}; // Was (5, -5), beside the start.
    EXPECT_NEAR(squeezed.x2 * one_colour.x + squeezed.y2 * one_colour.y, 0, 1e-12);
}

} // namespace
