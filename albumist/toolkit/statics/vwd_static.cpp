#include "albumist/toolkit/statics/vwd_static.h"

#include "albumist/screen/bridge/shapes.h"

using namespace platform;

namespace {

constexpr uintptr_t vwd_static_id = 1234;

} // namespace

const MessageMap& UT_VwdStatic::GetMessageMap() const {
    static constexpr MessageEntry entries[] = {
        OnMessage<WM_CREATE, &UT_VwdStatic::OnCreate>(),
        OnMessage<WM_NCDESTROY, &UT_VwdStatic::OnNcDestroy>(),
        OnMessage<WM_PAINT, &UT_VwdStatic::OnPaint>(),
        OnMessage<WM_SIZE, &UT_VwdStatic::OnSize>(),
        OnMessage<WM_SYSCOLORCHANGE, &UT_VwdStatic::OnSysColorChange>(),
    };
    static const MessageMap map = {entries, &CWnd::GetMessageMap()};
    return map;
}

bool UT_VwdStatic::Create(const Rect& place, WindowHandle parent) {
    return CWnd::Create({.class_name = "Static",
                         .style = WS_CHILD,
                         .x = place.left,
                         .y = place.top,
                         .width = place.width(),
                         .height = place.height(),
                         .parent = parent,
                         .id = vwd_static_id});
}

int UT_VwdStatic::OnCreate() {
    const Size size = GetClientRect(window()).size();
    const vwd_rect all = {0, 0, size.width, size.height};
    try {
        display_ = VWDX_Display(
            vwd_create_context(window(), 1, &all, 0, VWD_BACKEND_SOFTWARE, nullptr, nullptr));
        vwd_set_default_image_smoothing(display_, VWD_RENDER_SMOOTH);
        SetRoot(MakeBackground());
    } catch (const VWDX_Exception&) {
        return -1;
    }
    return 0;
}

void UT_VwdStatic::OnNcDestroy() {
    root_ = {};
    display_ = {};
    Default();
}

VWDX_Node UT_VwdStatic::MakeBackground() const {
    VWDX_Node fill(display_, vwd_create_fill_node(display_));
    fill.SetColour(GetSysColor(COLOR_BTNFACE));
    return fill;
}

void UT_VwdStatic::SetRoot(VWDX_Node root) {
    root_ = std::move(root);
    Render();
}

void UT_VwdStatic::Render() {
    int redraw = 1;
    if (root_)
        VWDX_Check(display_, vwd_render(display_, root_, true, &redraw));
}

void UT_VwdStatic::OnPaint() {
    const PaintStruct paint = BeginPaint(window());
    if (!root_)
        return;
    const vwd_rect part = {paint.rect.left, paint.rect.top, paint.rect.right, paint.rect.bottom};
    int needs_render = 0;
    VWDX_Check(display_, vwd_expose(display_, 1, &part, &needs_render));
    if (needs_render)
        Render();
}

void UT_VwdStatic::OnSize(uint32_t, int width, int height) {
    if (!root_ || width <= 0 || height <= 0)
        return;
    const vwd_rect all[] = {{0, 0, width, height}};
    VWDX_Resize(display_, all);
}

void UT_VwdStatic::OnSysColorChange() {
    Render();
}
