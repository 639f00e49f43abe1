#include <thread>

#include "albumist/screen/d3d/d3d_test.h"

using namespace platform;

namespace {

// Has no device: it notes what is asked for, and refuses.
struct RefusingDirect3D final : IDirect3D8 {
    RefusingDirect3D(D3DRESULT answer, D3DPRESENT_PARAMETERS& asked)
        : answer_(answer), asked_(asked) {}
    D3DRESULT CreateDevice(const D3DPRESENT_PARAMETERS& parameters,
                           std::unique_ptr<IDirect3DDevice8>&) override {
        asked_ = parameters;
        return answer_;
    }
    D3DRESULT answer_;
    D3DPRESENT_PARAMETERS& asked_;
};

class D3dDevice : public D3dTest {
protected:
    vwd_node* Box(double x0, double y0, double x1, double y1, int red, int green, int blue) {
        const vwd_path_point corners[] = {vwd_corner(x0, y0), vwd_corner(x1, y0),
                                          vwd_corner(x1, y1), vwd_corner(x0, y1)};
        const vwd_contour contour = vwd_closed_contour(corners);
        vwd_node* box = vwd_create_path_node(context, 1, &contour);
        vwd_set_colour(context, box, red, green, blue);
        return Add(box);
    }
    vwd_node* Picture(Pixels& pixels, int width, const vwd_matrix& place) {
        return Add(vwd_create_image_node_from_pixels(context, pixels.data(), width,
                                                     static_cast<int>(pixels.size()) / width,
                                                     width * 4, &place, 0));
    }
    size_t TextureBytes() { return vwd_d3d(*context).textures.bytes_in_use(); }
};

TEST_F(D3dDevice, GivesTheReasonWhyItCannotBeUsed) {
    Open();
    const auto reason_of = [&](vwd_d3d_runtime runtime) {
        vwd_d3d_fallback reason;
        EXPECT_FALSE(
            vwd_d3d_create_context(std::move(runtime), window, {&output, 1}, 0, reason, nullptr));
        return static_cast<int>(reason);
    };
    EXPECT_EQ(reason_of(vwd_d3d_load_runtime("NONE.DLL")), 1);
    EXPECT_EQ(reason_of(vwd_d3d_load_runtime("platform_base.dll")), 2);
    EXPECT_EQ(reason_of({nullptr, [](unsigned) { return nullptr; }}), 3);
    const auto without = [](D3DUSAGE usage) {
        return [usage](D3DADAPTER& a) {
            std::erase_if(a.formats, [&](auto format) { return format.first == usage; });
        };
    };
    const std::pair<int, Change> cases[] = {
        {4, [](auto&) {}},
        {6, [](auto& a) { a.caps.DeviceType = D3DDEVTYPE_REF; }},
        {7, without(D3DUSAGE_TEXTURE)},
        {8, [](auto& a) { a.caps.Caps2 = 0; }},
        {9, [](auto& a) { a.caps.DestBlendCaps &= ~(1u << D3DBLEND_INVDESTALPHA); }},
        {9, [](auto& a) { a.caps.ShadeCaps = D3DPSHADECAPS_COLORGOURAUDRGB; }},
        {10, [](auto& a) { a.caps.MaxTextureWidth = a.caps.MaxTextureHeight = 1023; }},
        {11, [](auto& a) { a.presents = false; }},
        {12, [&](auto& a) { a.display_format = D3DFMT_R5G6B5, without(D3DUSAGE_RENDERTARGET)(a); }},
        {5,
         [](auto& a) { a.caps.MaxTextureHeight = 512; }}, // Good enough to be asked for a device.
    };
    D3DPRESENT_PARAMETERS asked;
    for (const auto& each : cases) {
        auto* refusing = new RefusingDirect3D(
            each.first == 4 ? D3DERR_OUTOFVIDEOMEMORY : D3DERR_NOTAVAILABLE, asked);
        each.second(*refusing->adapter);
        EXPECT_EQ(reason_of({nullptr, [=](unsigned) { return refusing; }}), each.first);
    }
    EXPECT_EQ(asked.back_buffer, (Size{200, 150}));
    EXPECT_EQ(asked.format, D3DFMT_A8R8G8B8);
}

TEST_F(D3dDevice, IsChosenOnRequestAndElseTheSoftwareStepsIn) {
    Open();
    int reason = -1;
    vwd_context* made =
        vwd_create_context(window, 1, &output, 0, VWD_BACKEND_DIRECT3D, &reason, nullptr);
    EXPECT_EQ(reason, 0);
    EXPECT_EQ(vwd_get_backend(made), VWD_BACKEND_DIRECT3D);
    vwd_destroy_context(made);

    const vwd_rect too_wide = {0, 0, adapter->caps.MaxTextureWidth + 1, 1};
    const WindowHandle wide = CreateWindow(
        {.class_name = "Device", .style = WS_POPUP, .width = too_wide.x1, .height = 1});
    made = vwd_create_context(wide, 1, &too_wide, 0, VWD_BACKEND_DIRECT3D, &reason, nullptr);
    EXPECT_EQ(reason, VWD_D3D_NO_DEVICE);
    EXPECT_EQ(vwd_get_backend(made), VWD_BACKEND_SOFTWARE);
    vwd_destroy_context(made);
}

TEST_F(D3dDevice, ShowsOnlyWhatChangedAndShowsItAgainOnRequest) {
    Open([](auto&) {}, {20, 10, 200, 150});
    vwd_node* small = Box(0, 0, 10, 10, 255, 0, 0);
    Box(0, 0, 500, 500, 0, 0, 255);
    int needs_render = 0;
    EXPECT_TRUE(vwd_expose(context, 0, nullptr, &needs_render) && needs_render);
    Render();
    EXPECT_EQ(Shown(20, 10), 0xFF0000u);
    EXPECT_EQ(Shown(30, 10), 0x0000FFu);

    const uint32_t scribble = 0xFF123456;
    GetDC(window)->StretchDIBits({0, 0, 200, 150}, {0, 0, 1, 1}, {1, -1}, &scribble);
    Render();
    EXPECT_EQ(Shown(20, 10), 0x123456u);
    vwd_set_colour(context, small, 0, 255, 0);
    std::thread([&] { Render(); }).join();
    EXPECT_EQ(Shown(29, 19), 0x00FF00u);
    EXPECT_EQ(Shown(100, 100), 0x123456u);
    const vwd_rect exposed = {0, 90, 110, 110};
    EXPECT_TRUE(vwd_expose(context, 1, &exposed, &needs_render) && !needs_render);
    EXPECT_EQ(Shown(100, 100), 0x0000FFu);
    EXPECT_EQ(Shown(10, 100), 0x123456u);

    vwd_resize(context, 1, &output);
    Render();
    EXPECT_EQ(Shown(9, 9), 0x00FF00u);
    EXPECT_EQ(Shown(199, 149), 0x0000FFu);
}

TEST_F(D3dDevice, SkipsFramesWhileItIsLost) {
    Open();
    const vwd_point points[] = {{0, 0}, {50, 0}, {0, 50}, {50, 50}};
    const uint32_t red[] = {0xFF0000FF, 0xFF0000FF, 0xFF0000FF, 0xFF0000FF};
    Add(vwd_create_grid_node(context, 1, 1, points, red));
    vwd_node* ground = Box(0, 0, 200, 150, 0, 0, 255);
    EXPECT_FALSE(Render());
    adapter->taken_away = true;
    vwd_set_colour(context, ground, 0, 255, 0);
    EXPECT_TRUE(Render());
    EXPECT_TRUE(Render());
    int needs_render = 0;
    EXPECT_TRUE(vwd_expose(context, 0, nullptr, &needs_render) && needs_render);
    adapter->taken_away = false;
    EXPECT_FALSE(Render());
    EXPECT_EQ(Shown(10, 10), 0xFF0000u);
    EXPECT_EQ(Shown(100, 100), 0x00FF00u);
    EXPECT_EQ(Error(), "");
}

TEST_F(D3dDevice, DrawsSharplyOnADenseScreen) {
    SetDensity(2);
    Open();
    Box(0, 0, 10.5, 10, 255, 0, 0);
    Box(0, 0, 200, 150, 0, 0, 255);
    Render();
    EXPECT_EQ(host.DensePixel(window, {20, 19}) & 0xFFFFFF, 0xFF0000u);
    EXPECT_EQ(host.DensePixel(window, {21, 19}) & 0xFFFFFF, 0x0000FFu);
    EXPECT_EQ(Shown(199, 149), 0x0000FFu);
}

TEST_F(D3dDevice, KeepsTexturesWithinTheirBudget) {
    Open([](auto& a) {
        a.texture_memory = 240000 + 30000;
    }); // The window's, and room for two small ones.
    std::vector<Pixels> pictures = {Pixels(100, 0xFF110000), Pixels(100, 0xFF002200),
                                    Pixels(100, 0xFF000033)};
    vwd_node* first = Picture(pictures[0], 10, {});
    Picture(pictures[0], 10, {.ty = 20});
    Render();
    EXPECT_EQ(TextureBytes(), 32u * 32 * 4);
    for (const size_t i : {1u, 2u}) {
        Picture(pictures[i], 10, {.tx = 20.0 * static_cast<double>(i)});
        Render();
    }
    EXPECT_EQ(TextureBytes(), 2u * 32 * 32 * 4);
    Pixels large(100 * 100, 0xFF444444);
    Picture(large, 100, {.tx = 100});
    std::ranges::fill(pictures[0], 0xFF550000);
    vwd_update_image_node_pixels(context, first, pictures[0].data(), 10, 10, 40, 0);
    Render();
    EXPECT_EQ((Pixels{Shown(5, 5), Shown(25, 5), Shown(45, 5), Shown(150, 50)}),
              (Pixels{0x550000, 0x002200, 0x000033, 0x444444}));
    EXPECT_LE(TextureBytes(), vwd_d3d(*context).textures.budget());
}

TEST_F(D3dDevice, MakesTheDashesOfALongLineWhereTheyAreSeen) {
    Open();
    constexpr double far = 1e8;
    const vwd_path_point points[] = {vwd_corner(-far, 4), vwd_corner(far, 4)};
    const vwd_contour contour = vwd_open_contour(points);
    vwd_node* line = Add(vwd_create_path_node(context, 1, &contour));
    Box(0, 0, 200, 150, 0, 0, 255);
    vwd_set_colour(context, line, 255, 0, 0);
    const double dashes[] = {4, 6};
    vwd_set_stroke(context, line, 4, VWD_JOIN_MITER, VWD_CAP_BUTT, 10, 0, 2, dashes, 0);
    vwd_set_transform_levels(context, line, 1);
    // A hundred million is a whole number of rounds.
    for (const int moved : {0, 3, 5000}) {
        const vwd_matrix place = {.tx = static_cast<double>(moved)};
        vwd_set_transform(context, line, 0, &place);
        Render();
        for (int x = 0; x < 200; ++x)
            EXPECT_EQ(Shown(x, 4) == 0xFF0000u, (x - moved + 10000) % 10 < 4) << moved << " " << x;
    }
}

TEST_F(D3dDevice, DrawsALargeImageFromASmallVersion) {
    Open([](auto& a) { a.caps.MaxTextureWidth = a.caps.MaxTextureHeight = 1024; });
    Pixels photo(2000 * 1000, 0xFF336699), strip(2000, 0xFF000000);
    Picture(photo, 2000, {.a = 0.1, .d = 0.1});
    Render();
    EXPECT_EQ(Shown(199, 99), 0x336699u);
    EXPECT_EQ(TextureBytes(), 250u * 125 * 4);

    Picture(strip, 2000, {.a = 0.1, .ty = 120});
    EXPECT_FALSE(vwd_render(context, root, true, nullptr));
    EXPECT_THAT(
        Error(),
        testing::StartsWith("Direct3D error, function CreateTexture: The method call is invalid."));
    vwd_clear_error(context);
    vwd_show_child(context, root, 1, false);
    EXPECT_FALSE(Render());
}

} // namespace
