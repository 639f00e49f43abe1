// A scene in a window on a dense screen.
#include "albumist/screen/vwd.h"
#include "platform/testing/window_test.h"

namespace {

struct DenseWindow : platform::WindowTest, testing::WithParamInterface<int> {};

TEST_P(DenseWindow, ShowsEachPixelOfADensePictureAtItsPlainPlace) {
    platform::SetDensity(2);
    platform::RegisterClass({.name = "plain"});
    const auto window = platform::CreateWindow({.class_name = "plain",
                                                .style = platform::WS_POPUP | platform::WS_VISIBLE,
                                                .width = 60,
                                                .height = 40});
    const vwd_rect part = {10, 10, 60, 40};
    char error[vwd_error_text_size] = {};
    vwd_context* context =
        vwd_create_context(window, 1, &part, GetParam(), VWD_BACKEND_SOFTWARE, nullptr, error);
    ASSERT_TRUE(context) << error;
    uint32_t pixels[] = {0xFFFF0000, 0xFF00FF00, 0xFF0000FF, 0xFFFFFFFF};
    const vwd_matrix placement = {0.5, 0, 0, 0.5, 40.5, 20};
    vwd_node* leaf =
        vwd_create_image_node_from_pixels(context, pixels, 2, 2, 8, &placement, VWD_IMAGE_OPAQUE);
    const auto shown = [&] {
        return std::array{host.DensePixel(window, {101, 60}), host.DensePixel(window, {102, 60}),
                          host.DensePixel(window, {101, 61}), host.DensePixel(window, {102, 61})};
    };
    int again = 0;
    EXPECT_TRUE(vwd_render(context, leaf, true, &again));
    EXPECT_THAT(shown(), testing::ElementsAreArray(pixels));

    platform::GetDC(window)->FillRect({0, 0, 60, 40}, platform::black);
    const vwd_rect lost = {50, 30, 52, 31};
    EXPECT_TRUE(vwd_expose(context, 1, &lost, &again));
    EXPECT_THAT(shown(), testing::ElementsAreArray(pixels));
    vwd_destroy_node(context, leaf);
    vwd_destroy_context(context);
}

INSTANTIATE_TEST_SUITE_P(Presenters, DenseWindow, testing::Values(0, VWD_CREATE_DIRECTDRAW));

} // namespace
