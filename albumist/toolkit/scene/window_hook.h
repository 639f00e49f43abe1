// Sees the messages of any window before the window does. A window may have several hooks; the one
// attached last is asked first. Every hook comes off after the window's last message.
#pragma once

#include <memory>

#include "platform/windows/window.h"

class VQK_Root;

class UT_WindowHook {
public:
    UT_WindowHook() = default;
    virtual ~UT_WindowHook();
    UT_WindowHook(const UT_WindowHook&) = delete;
    UT_WindowHook& operator=(const UT_WindowHook&) = delete;

    bool Attach(platform::WindowHandle window); // False without such a window, or with one already.
    platform::WindowHandle Detach();            // The window it had, or 0.
    // Attaches a hook that ends with the window.
    static bool GiveToWindow(std::unique_ptr<UT_WindowHook> hook, platform::WindowHandle window);

protected:
    virtual void OnAttached(platform::WindowHandle) {}
    virtual void OnDetached(platform::WindowHandle) {}
    // True when the message is dealt with, and nobody else gets it.
    virtual bool WindowProc(platform::WindowHandle window, uint32_t message,
                            platform::WParam wparam, platform::LParam lparam,
                            platform::LResult& result) = 0;

private:
    struct Link;
    static platform::LResult HookProc(const std::shared_ptr<Link>& link, uint32_t message,
                                      platform::WParam wparam, platform::LParam lparam);

    std::shared_ptr<Link> link_;
};

// Keeps the scene of a skinned window off a window in it that paints itself.
class VQK_ClipHook : public UT_WindowHook {
public:
    explicit VQK_ClipHook(VQK_Root& root) : root_(root) {}
    static void Install(platform::WindowHandle window, VQK_Root& root);

protected:
    void OnAttached(platform::WindowHandle) override;
    void OnDetached(platform::WindowHandle) override;
    bool WindowProc(platform::WindowHandle window, uint32_t message, platform::WParam wparam,
                    platform::LParam lparam, platform::LResult& result) override;

private:
    VQK_Root& root_;
};
