#include "albumist/toolkit/scene/window_hook.h"

#include "albumist/toolkit/scene/root.h"
#include "albumist/toolkit/scene/scene.h"

using namespace platform;

// Between a window and its hook; each may end first.
struct UT_WindowHook::Link {
    UT_WindowHook* hook = nullptr;
    WindowHandle window = 0;
    ProcedureId procedure = 0;
    std::unique_ptr<UT_WindowHook> owned; // When the window keeps the hook.
};

UT_WindowHook::~UT_WindowHook() {
    Detach();
}

bool UT_WindowHook::Attach(WindowHandle window) {
    if (link_ || !IsWindow(window))
        return false;
    link_ = std::make_shared<Link>();
    link_->hook = this;
    link_->window = window;
    link_->procedure = AddProcedure(
        window, [link = link_](WindowHandle, uint32_t message, WParam wparam, LParam lparam) {
            return HookProc(link, message, wparam, lparam);
        });
    OnAttached(window);
    return true;
}

WindowHandle UT_WindowHook::Detach() {
    const std::shared_ptr<Link> link = std::exchange(link_, nullptr);
    if (!link)
        return 0;
    link->hook = nullptr;
    RemoveProcedure(link->window, link->procedure);
    OnDetached(link->window);
    return link->window;
}

bool UT_WindowHook::GiveToWindow(std::unique_ptr<UT_WindowHook> hook, WindowHandle window) {
    if (!hook->Attach(window))
        return false;
    Link& link = *hook->link_;
    link.owned = std::move(hook);
    return true;
}

LResult UT_WindowHook::HookProc(const std::shared_ptr<Link>& link, uint32_t message, WParam wparam,
                                LParam lparam) {
    LResult result = 0;
    const bool handled =
        link->hook && link->hook->WindowProc(link->window, message, wparam, lparam, result);
    // The last message is everybody's cue to let go.
    if (!handled || message == WM_NCDESTROY)
        result = CallNextProcedure(link->window, message, wparam, lparam);
    if (message == WM_NCDESTROY && link->hook)
        link->hook->Detach();
    return result;
}

void VQK_ClipHook::Install(WindowHandle window, VQK_Root& root) {
    GiveToWindow(std::make_unique<VQK_ClipHook>(root), window);
}

void VQK_ClipHook::OnAttached(WindowHandle) {
    root_.UpdateOutputArea();
}

void VQK_ClipHook::OnDetached(WindowHandle) {
    root_.UpdateOutputArea();
}

bool VQK_ClipHook::WindowProc(WindowHandle window, uint32_t message, WParam, LParam lparam,
                              LResult&) {
    if (message == WM_WINDOWPOSCHANGED)
        root_.UpdateOutputArea();
    if (message != VQK_clip_request)
        return false;
    if (IsWindowVisible(window)) {
        FromLParam<Region>(lparam)->Subtract(GetWindowRect(window));
        RedrawWindow(window, nullptr, nullptr, RDW_INVALIDATE | RDW_FRAME);
    }
    return true;
}
