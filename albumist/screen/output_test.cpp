#include <gmock/gmock.h>

#include "albumist/screen/direct_draw.h"
#include "albumist/screen/recording_backend_test.h"
#include "platform/testing/window_test.h"
#include "platform/windows/painting.h"
#include "platform/windows/window.h"

namespace {

// A display with 256 colours, as a caller's paint context may have it.
struct PaletteContext : platform::DeviceContext {
    PaletteContext()
        : DeviceContext(std::make_shared<platform::Surface>(200, 200), {0, 0, 200, 200},
                        platform::Region(platform::Rect{0, 0, 200, 200})) {}
    platform::DeviceCaps GetDeviceCaps() const override {
        return {.bits_per_pixel = 8, .width = 200, .height = 200};
    }
};

class Output : public platform::WindowTest {
protected:
    void SetUp() override {
        Recorded() = {};
        if (!platform::IsClassRegistered("plain"))
            platform::RegisterClass({.name = "plain"});
        window = platform::CreateWindow({.class_name = "plain",
                                         .style = platform::WS_POPUP | platform::WS_VISIBLE,
                                         .x = 0,
                                         .y = 0,
                                         .width = 120,
                                         .height = 80});
        ASSERT_TRUE(window);
        host.RunUntilIdle();
    }
    void TearDown() override {
        if (context)
            vwd_destroy_context(context);
        vwd_get_direct_display() = {};
        platform::DestroyWindow(window);
    }
    bool Open(int flags, vwd_rect rect = {10, 10, 500, 60}) {
        context = vwd_create_context(window, 1, &rect, flags, VWD_BACKEND_SOFTWARE, nullptr, error);
        return context != nullptr;
    }
    // Draws one colour and shows a part of it. Answers all flags on the way.
    int ShowFrame(uint32_t colour, vwd_rect part) {
        vwd_output_frame frame;
        EXPECT_TRUE(vwd_output_begin(*context, frame));
        int flags = frame.flags;
        if (flags & VWD_OUTPUT_BUSY)
            return flags;
        const vwd_rect box = vwd_area_get_bounds(*frame.area);
        vwd_get_pixel_functions(*context, frame.format).fill(colour, 1, &box, 0, 0, frame.target);
        int more = 0;
        EXPECT_TRUE(vwd_output_end_drawing(*context, more));
        flags |= more;
        vwd_area area;
        vwd_area_set_rect(area, part);
        EXPECT_TRUE(vwd_output_present(*context, area, more));
        format = frame.format;
        return flags | more;
    }
    uint32_t Shown(int x, int y) { return host.Pixel(window, {x, y}) & 0xFFFFFF; }

    vwd_window window = 0;
    vwd_context* context = nullptr;
    char error[vwd_error_text_size] = {};
    int format = 0;
};

TEST_F(Output, ShowsWhatChangedAndRemembersTheRest) {
    ASSERT_TRUE(Open(0));
    EXPECT_EQ(context->output.area.box, (vwd_rect{0, 0, 110, 50}));
    int needs_render = 0;
    EXPECT_TRUE(vwd_expose(context, 0, nullptr, &needs_render));
    EXPECT_EQ(needs_render, 2);
    EXPECT_EQ(ShowFrame(0xFF336699, {0, 0, 20, 20}), 0);
    EXPECT_EQ(Shown(10, 10), 0x336699u);
    EXPECT_NE(Shown(40, 40), 0x336699u);
    EXPECT_NE(Shown(9, 10), 0x336699u);
    const vwd_rect exposed = {35, 35, 45, 45};
    EXPECT_TRUE(vwd_expose(context, 1, &exposed, &needs_render));
    EXPECT_EQ(needs_render, 0);
    EXPECT_EQ(Shown(40, 40), 0x336699u);
    EXPECT_NE(Shown(50, 50), 0x336699u);

    // With another device context the whole frame appears at once.
    platform::WindowContext device = platform::GetDC(window);
    vwd_set_paint_dc(context, device.get());
    EXPECT_EQ(ShowFrame(0xFF112233, {0, 0, 1, 1}), 0);
    vwd_set_paint_dc(context, nullptr);
    device.reset();
    EXPECT_EQ(Shown(100, 50), 0x112233u);

    const vwd_rect smaller = {0, 0, 30, 30};
    EXPECT_TRUE(vwd_resize(context, 1, &smaller));
    EXPECT_TRUE(vwd_expose(context, 0, nullptr, &needs_render));
    EXPECT_EQ(needs_render, 2);
}

TEST_F(Output, FollowsTheDisplaysDepth) {
    ASSERT_TRUE(Open(0));
    PaletteContext device;
    vwd_set_paint_dc(context, &device);
    EXPECT_EQ(ShowFrame(0xFFFFFFFF, {0, 0, 50, 50}), VWD_OUTPUT_LOST);
    EXPECT_EQ(format, VWD_FORMAT_PALETTE);
    EXPECT_EQ(device.GetPixel({20, 20}), platform::white);
    EXPECT_EQ(ShowFrame(0xFF000000, {0, 0, 50, 50}), 0);
    vwd_set_paint_dc(context, nullptr);
    EXPECT_EQ(ShowFrame(0xFF000000, {0, 0, 50, 50}), VWD_OUTPUT_LOST);
    EXPECT_EQ(format, VWD_FORMAT_BGRA);
}

TEST_F(Output, TellsWhyThereIsNone) {
    const vwd_window real = std::exchange(window, 123456);
    EXPECT_FALSE(Open(0));
    EXPECT_STREQ(error, "GDI error, function GetDC/GetWindowDC: There is no such window.");
    window = real;
    vwd_get_direct_display().fault = [](const char* function) {
        return std::string_view(function) == "CreateSurface" ? 0x88760064u : 0u;
    };
    EXPECT_FALSE(Open(VWD_CREATE_DIRECTDRAW));
    EXPECT_STREQ(error, "DirectDraw error, function CreateSurface: invalid caps bits passed");
}

TEST_F(Output, SurvivesLostSurfaces) {
    vwd_direct_display& display = vwd_get_direct_display();
    display.format = {16, 0xF800, 0x07E0, 0x001F};
    ASSERT_TRUE(Open(VWD_CREATE_DIRECTDRAW));
    EXPECT_EQ(ShowFrame(0xFFFF0000, {0, 0, 50, 50}), 0);
    EXPECT_EQ(format, VWD_FORMAT_565);
    EXPECT_EQ(Shown(30, 30), 0xFF0000u);

    std::vector<std::pair<std::string, uint32_t>> faults;
    display.fault = [&](const char* function) -> uint32_t {
        for (const auto& [name, code] : faults)
            if (name == function)
                return code;
        return DD_OK;
    };
    faults = {{"IsLost", DDERR_SURFACELOST}};
    EXPECT_EQ(ShowFrame(0, {0, 0, 50, 50}), VWD_OUTPUT_LOST);
    faults = {{"IsLost", DDERR_SURFACELOST}, {"Restore", 0x80004005}};
    EXPECT_EQ(ShowFrame(0, {0, 0, 50, 50}), VWD_OUTPUT_LOST | VWD_OUTPUT_BUSY);
    faults = {{"Blt", DDERR_SURFACELOST}};
    EXPECT_EQ(ShowFrame(0, {0, 0, 50, 50}), VWD_OUTPUT_LOST);
    // Another mode, with no room for a surface at first.
    display.format = {};
    faults = {{"IsLost", DDERR_SURFACELOST}, {"Restore", DDERR_WRONGMODE}, {"CreateSurface", 1}};
    EXPECT_EQ(ShowFrame(0, {0, 0, 50, 50}), VWD_OUTPUT_LOST | VWD_OUTPUT_BUSY);
    faults.clear();
    EXPECT_EQ(ShowFrame(0xFF123456, {0, 0, 50, 50}), VWD_OUTPUT_LOST);
    EXPECT_EQ(format, VWD_FORMAT_BGRA);
    EXPECT_EQ(Shown(30, 30), 0x123456u);
}

} // namespace
