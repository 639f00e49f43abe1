// A window with a context on the real device, whose adapter a test may make poorer.
#pragma once

#include "albumist/screen/d3d/d3d_context.h"
#include "platform/testing/window_test.h"

class D3dTest : public platform::WindowTest {
protected:
    using Pixels = std::vector<uint32_t>;
    using Change = std::function<void(platform::D3DADAPTER&)>;
    static constexpr vwd_rect output = {0, 0, 200, 150};

    // The driver would go on writing into the home folder of the first test.
    D3dTest() { setenv("MESA_SHADER_CACHE_DISABLE", "true", 1); }
    ~D3dTest() override { Close(); }

    void Open(
        const Change& change = [](auto&) {}, const vwd_rect& part = output) {
        Close();
        platform::RegisterClass({.name = "Device"});
        window = platform::CreateWindow({.class_name = "Device",
                                         .style = platform::WS_POPUP | platform::WS_VISIBLE,
                                         .width = output.x1,
                                         .height = output.y1});
        host.RunUntilIdle();
        vwd_d3d_runtime runtime = vwd_d3d_load_runtime();
        runtime.create = [&, real = runtime.create](unsigned version) {
            platform::IDirect3D8* made = real(version);
            if (made)
                change(*(adapter = made->adapter));
            return made;
        };
        vwd_d3d_fallback reason;
        context =
            vwd_d3d_create_context(std::move(runtime), window, {&part, 1}, 0, reason, nullptr);
        ASSERT_TRUE(context) << "reason " << reason;
        root = vwd_create_group(context, VWD_GROUP_OVER, true);
    }

    void Close() {
        if (context) {
            vwd_destroy_node(context, root);
            vwd_destroy_context(std::exchange(context, nullptr));
        }
        DestroyWindows();
    }

    // Below those that are there.
    vwd_node* Add(vwd_node* node) {
        vwd_set_child(context, root, node, vwd_get_slot_count(context, root), true);
        vwd_release_node(context, node);
        return node;
    }

    // Answers whether the frame was lost.
    bool Render() {
        int lost = 0;
        EXPECT_TRUE(vwd_render(context, root, true, &lost)) << Error();
        return lost != 0;
    }

    std::string Error() {
        const char* text = nullptr;
        return vwd_get_error(context, &text) ? text : "";
    }

    static Pixels Read(vwd_context* of, vwd_node* node) {
        Pixels pixels(output.x1 * output.y1);
        EXPECT_TRUE(vwd_read_pixels(of, node, 1, &output, pixels.data(), output.x1 * 4,
                                    VWD_FORMAT_BGRA, nullptr));
        return pixels;
    }

    uint32_t Shown(int x, int y) { return host.Pixel(window, {x, y}) & 0xFFFFFF; }

    platform::WindowHandle window = 0;
    std::shared_ptr<platform::D3DADAPTER> adapter;
    vwd_context* context = nullptr;
    vwd_node* root = nullptr;
};
