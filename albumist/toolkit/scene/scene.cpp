#include "albumist/toolkit/scene/scene.h"

#include "albumist/foundation/message.h"
#include "albumist/screen/bridge/shapes.h"
#include "albumist/toolkit/scene/control.h"
#include "platform/base/scoped_value.h"
#include "platform/windows/windows.h"

using namespace platform;

namespace {

vwd_rect RendererRect(const Rect& rect) {
    return {rect.left, rect.top, rect.right, rect.bottom};
}

VWDX_Display OpenDisplay(WindowHandle window) {
    constexpr int smallest = 10;
    const Size size = GetWindowRect(window).size();
    const vwd_rect all = {0, 0, std::max(size.width, smallest), std::max(size.height, smallest)};
    VWDX_Display display(vwd_create_context(window, 1, &all, VWD_CREATE_WHOLE_WINDOW,
                                            VWD_BACKEND_SOFTWARE, nullptr, nullptr));
    // Hairlines stay crisp and stretched pieces have no seams; who wants it smooth asks for it.
    vwd_set_default_antialias(display, 0);
    vwd_set_default_image_smoothing(display, 0);
    vwd_set_default_image_hint(display, 0);
    return display;
}

} // namespace

VQK_Scene::VQK_Scene(WindowHandle window) : window_(window), display_(OpenDisplay(window)) {
    ModifyStyle(window, WS_CLIPCHILDREN, 0); // The children are part of the scene.
}

void VQK_Scene::Redraw() {
    redraw_pending_ = true;
    if (locks_ == 0 && IsWindowVisible(window_))
        Render();
}

void VQK_Scene::RedrawSoon(VQK_Control& outdated) {
    if (std::ranges::find(outdated_, &outdated) == outdated_.end())
        outdated_.push_back(&outdated);
    redraw_pending_ = true;
    if (std::exchange(redraw_posted_, true))
        return;
    RunOnThread(std::this_thread::get_id(), [weak = weak_from_this()] {
        const std::shared_ptr<VQK_Scene> scene = weak.lock();
        if (!scene)
            return;
        scene->redraw_posted_ = false;
        try {
            if (scene->redraw_pending_)
                scene->Redraw();
        } catch (...) {
            AS_ReportException(std::current_exception());
        }
    });
}

void VQK_Scene::CatchUpControls() {
    const ScopedValue locked(locks_, locks_ + 1);
    while (!outdated_.empty()) {
        VQK_Control* control = outdated_.back();
        outdated_.pop_back();
        control->BeforeDraw();
    }
}

void VQK_Scene::Unlock(bool draw) {
    if (locks_ > 0 && --locks_ == 0 && draw && redraw_pending_)
        Redraw();
}

void VQK_Scene::Render() {
    if (!top_ || asking_for_area_)
        return;
    CatchUpControls();
    if (area_outdated_)
        AskForArea();
    redraw_pending_ = false;
    int refused = 0;
    VWDX_Check(display_, vwd_render(display_, top_, true, &refused));
    redraw_pending_ = refused != 0;
    ++frames_drawn_;
}

void VQK_Scene::Expose(const Rect* rect, DeviceContext* target) {
    if (!top_ || !IsWindow(window_))
        return;
    if (redraw_pending_ && locks_ == 0)
        Render();
    const vwd_rect part = rect ? RendererRect(*rect) : vwd_rect();
    int needs_render = 0;
    vwd_set_paint_dc(display_, target);
    const bool exposed = vwd_expose(display_, rect ? 1 : 0, rect ? &part : nullptr, &needs_render);
    vwd_set_paint_dc(display_, nullptr);
    VWDX_Check(display_, exposed);
    if (needs_render)
        Redraw();
}

void VQK_Scene::UpdateOutputArea() {
    if (asking_for_area_)
        return; // The windows that are asked place their frames anew, which is no move.
    area_outdated_ = true;
    Redraw();
}

void VQK_Scene::AskForArea() {
    area_outdated_ = false;
    const Rect place = GetWindowRect(window_);
    Region area(place);
    {
        const ScopedValue asking(asking_for_area_, true);
        SendMessageToDescendants(window_, VQK_clip_request, 0, AsLParam(&area));
    }
    area.Move(-place.corner());
    if (area == area_)
        return;
    std::vector<vwd_rect> rects;
    for (const Rect& rect : area.Rects())
        rects.push_back(RendererRect(rect));
    VWDX_Resize(display_, rects);
    area_ = std::move(area);
}
