#include "tools/screen/window.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <cstdio>

#include "platform/windows/message_queue.h"
#include "platform/windows/messages.h"
#include "platform/windows/painting.h"
#include "platform/windows/window.h"
#include "tools/screen/page.h"

using namespace platform;

namespace {

class PageWindow {
public:
    explicit PageWindow(WindowHandle window) : window_(window) {
        const vwd_rect client = Client();
        char reason[vwd_error_text_size];
        context_ = vwd_create_context(window, 1, &client, 0, VWD_BACKEND_SOFTWARE, nullptr, reason);
        if (!context_)
            Fail(nullptr, reason);
        page_ = MakePage(context_);
    }
    ~PageWindow() {
        vwd_destroy_node(context_, page_.root);
        vwd_destroy_context(context_);
    }

    void Resize() {
        const vwd_rect client = Client();
        Check(vwd_resize(context_, 1, &client));
    }

    // What the window lost comes back from the last frame, if there is one.
    void Paint() {
        const PaintStruct paint = BeginPaint(window_);
        const vwd_rect lost = {paint.rect.left, paint.rect.top, paint.rect.right,
                               paint.rect.bottom};
        int needs_render = 0;
        vwd_set_paint_dc(context_, paint.context.get());
        Check(vwd_expose(context_, 1, &lost, &needs_render));
        if (needs_render)
            Render();
        vwd_set_paint_dc(context_, nullptr);
    }

    // The photos float, the other two turn.
    void ShowAt(double seconds) {
        for (size_t i = 0; i < page_.photos.size(); ++i) {
            const double phase = seconds + static_cast<double>(i);
            Place(context_, page_.photos[i],
                  Placed(60 + 270 * static_cast<double>(i) + 20 * std::cos(phase),
                         140 + 15 * std::sin(2 * phase), 6 * std::sin(phase), 0.4));
        }
        Place(context_, page_.star, Placed(130, 480, 60 * seconds));
        Place(context_, page_.ellipse, Placed(430, 480, -20 * seconds));
        Render();
    }

    int frames() const { return frames_; }

private:
    vwd_rect Client() const {
        const Rect client = GetClientRect(window_);
        return {0, 0, client.width(), client.height()};
    }
    void Check(bool done) const {
        if (!done)
            Fail(context_, "The page cannot be shown");
    }
    void Render() {
        Check(vwd_render(context_, page_.root, true, nullptr));
        ++frames_;
    }

    WindowHandle window_;
    vwd_context* context_ = nullptr;
    Page page_;
    int frames_ = 0;
};

PageWindow* shown = nullptr; // The only one, while it is open.

LResult Procedure(WindowHandle window, uint32_t message, WParam wparam, LParam lparam) {
    switch (message) {
    case WM_ERASEBKGND:
        return 1; // The page covers everything.
    case WM_SIZE:
        if (shown)
            shown->Resize();
        return 0;
    case WM_PAINT:
        if (shown)
            shown->Paint();
        return 0;
    case WM_DESTROY:
        PostQuitMessage(0);
        return 0;
    default:
        return DefWindowProc(window, message, wparam, lparam);
    }
}

} // namespace

int ShowPage(double seconds) {
    RegisterClass({.name = "Page", .procedure = Procedure});
    const WindowHandle window = CreateWindow({.class_name = "Page",
                                              .text = "Page",
                                              .style = WS_CAPTION | WS_SYSMENU | WS_THICKFRAME,
                                              .x = 40,
                                              .y = 40,
                                              .width = page_width,
                                              .height = page_height});
    PageWindow page(window);
    shown = &page;
    ShowWindow(window, SW_SHOW);
    constexpr uint32_t frame_time = 16; // Milliseconds
    SetTimer(window, 1, frame_time);

    using Clock = std::chrono::steady_clock;
    const auto start = Clock::now();
    const auto passed = [start] {
        return std::chrono::duration<double>(Clock::now() - start).count();
    };
    Message message;
    while (GetMessage(message)) {
        if (message.message != WM_TIMER) {
            TranslateMessage(message);
            DispatchMessage(message);
        } else if (seconds > 0 && passed() >= seconds) {
            DestroyWindow(window);
        } else {
            page.ShowAt(passed());
        }
    }
    shown = nullptr;
    std::printf("%.0f frames a second\n", page.frames() / passed());
    return 0;
}
