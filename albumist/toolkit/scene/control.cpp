#include "albumist/toolkit/scene/control.h"

#include "albumist/foundation/exception.h"
#include "albumist/toolkit/scene/root.h"
#include "albumist/toolkit/scene/scene.h"
#include "platform/classes/window_object.h"

using namespace platform;

VQK_Control::~VQK_Control() {
    if (scene_)
        scene_->Forget(*this);
    top_node_.Remove();
}

void VQK_Control::Attach(VQK_Root& root, bool cache) {
    if (scene_)
        scene_->Forget(*this);
    root_ = &root;
    scene_ = root.scene_;
    const VWDX_Display& display = GetDisplay();
    area_node_ = VWDX_Node::Rectangle(display);
    area_node_.SetAlpha(0);
    content_group_ = VWDX_Node::Group(display);
    top_node_ = VWDX_Node::Group(display, VWD_GROUP_IN, {content_group_, area_node_});
    if (cache)
        top_node_.Cache();
}

const VWDX_Display& VQK_Control::GetDisplay() const {
    if (!scene_)
        ThrowAppError("A skinned window has no root.");
    return scene_->display();
}

void VQK_Control::Show(int alpha) {
    top_node_.Show(alpha != 0);
    if (alpha != 0)
        area_node_.SetAlpha(alpha);
}

void VQK_Control::SetRect(const Rect& rect) {
    area_node_.Cover(rect);
}

void VQK_Control::Redraw() const {
    if (scene_)
        scene_->Redraw();
}

void VQK_Control::RedrawSoon() {
    if (scene_)
        scene_->RedrawSoon(*this);
}

void VQK_Control::Join(WindowHandle window) {
    VQK_Container* container = VQK_FindAround<VQK_Container>(window);
    if (!container)
        ThrowAppError("A skinned control lies in no skinned window.");
    container->AddChild(*this);
    own_window_ = window;
    container_window_ = dynamic_cast<CWnd&>(*container).window();
    const VQK_RedrawLock lock(*this);
    Relayout();
    Show(GetWindowStyle(window) & WS_VISIBLE ? 255 : 0);
    Redraw();
}

Rect VQK_Control::RectInParent() const {
    return Move(GetWindowRect(own_window_), ScreenToParent({}));
}

Point VQK_Control::ScreenToParent(Point point) const {
    return point - GetWindowRect(container_window_).corner();
}

void VQK_Control::FollowWindow(uint32_t message, WParam wparam, LParam lparam) {
    if (!IsJoined())
        return;
    if (message == WM_SHOWWINDOW) {
        Show(wparam ? 255 : 0);
    } else if (message == WM_WINDOWPOSCHANGED) {
        const uint32_t flags = FromLParam<WindowPos>(lparam)->flags;
        if (flags & (SWP_HIDEWINDOW | SWP_SHOWWINDOW))
            Show(flags & SWP_HIDEWINDOW ? 0 : 255);
        Relayout();
    } else if (message == WM_DESTROY) {
        scene_->Forget(*this);
        top_node_.Remove();
        container_window_ = 0;
    } else {
        if (message == WM_GETOBJECT)
            TellTexts(*FromLParam<Accessible>(lparam));
        return;
    }
    Redraw();
}

void VQK_Control::TellTexts(Accessible& object) {
    const Point corner = GetWindowRect(container_window_).corner();
    for (const vwd_seen_text& seen : vwd_find_texts(GetDisplay(), top_node_))
        object.written.push_back(
            {seen.text,
             Move(Rect{seen.place.x0, seen.place.y0, seen.place.x1, seen.place.y1}, corner)});
}

VQK_RedrawLock::VQK_RedrawLock(const VQK_Control* any_in_window)
    : scene_(any_in_window ? any_in_window->scene_ : nullptr) {
    if (scene_)
        scene_->Lock();
}

// A frame can fail, and no exception may follow one that is under way.
VQK_RedrawLock::~VQK_RedrawLock() noexcept(false) {
    if (scene_)
        scene_->Unlock((draws_ || scene_->IsAreaOutdated()) &&
                       std::uncaught_exceptions() == exceptions_);
}

int VQK_GetWheelScrollLines() {
    return system_metrics.wheel_lines != 0 ? system_metrics.wheel_lines : 3;
}
