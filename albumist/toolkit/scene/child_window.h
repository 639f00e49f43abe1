// A window class of the system layer as a skinned child window: it paints nothing, and its nodes
// follow its place and visibility.
//
//     class VQK_Thing : public VQK_ChildWindow<platform::CStatic> {
//         void Init(VQK_Root& root, ...) { Attach(root, true); ... fill GetContent() ... }
//         void PreSubclassWindow() override { Join(window()); }
//         void Relayout() override { SetRect(RectInParent()); ... }
//     };
//     VQK_Thing* thing = VQK_SkinControl<VQK_Thing>(root, dialog, IDC_THING, ...);
#pragma once

#include "albumist/toolkit/scene/control.h"
#include "platform/classes/window_object.h"

// Alt opens no menu in a skinned window.
constexpr bool VQK_ShowNoKeyMenu(uint32_t system_command) {
    return (system_command & 0xFFF0) == platform::SC_KEYMENU;
}

template <class Base, class Role = VQK_Control>
class VQK_ChildWindow : public Base, public Role {
public:
    using Role::Attach; // CWnd has one of its own.

protected:
    platform::LResult WindowProc(uint32_t message, platform::WParam wparam,
                                 platform::LParam lparam) override {
        if (message != platform::WM_WINDOWPOSCHANGED) {
            this->FollowWindow(message, wparam, lparam);
            return Base::WindowProc(message, wparam, lparam);
        }
        // WM_MOVE and WM_SIZE come from within, and all that they move is drawn once.
        const VQK_RedrawLock lock(*this);
        this->FollowWindow(message, wparam, lparam);
        return Base::WindowProc(message, wparam, lparam);
    }

    const platform::MessageMap& GetMessageMap() const override {
        using namespace platform;
        static constexpr MessageEntry entries[] = {
            OnMessage<WM_PAINT, &VQK_ChildWindow::OnPaint>(),
            OnMessage<WM_NCPAINT, &VQK_ChildWindow::OnNcPaint>(),
            OnMessage<WM_ERASEBKGND, &VQK_ChildWindow::OnEraseBkgnd>(),
            OnMessage<WM_SYSCOMMAND, &VQK_ChildWindow::OnSysCommand>(),
        };
        static const MessageMap map = {entries, &Base::GetMessageMap()};
        return map;
    }

    // One that could not be skinned stays the plain window that it was.
    void OnPaint() {
        if (this->IsJoined())
            platform::BeginPaint(this->window());
        else
            this->Default();
    }
    void OnNcPaint() {}
    bool OnEraseBkgnd() { return true; }
    void OnSysCommand(uint32_t command, platform::LParam) {
        if (!VQK_ShowNoKeyMenu(command))
            this->Default();
    }
};

// Makes a T, calls its Init with the root and the rest, and puts it onto a control of a dialog,
// which keeps it. Null without such a control.
template <class T, class... Arguments>
T* VQK_SkinControl(VQK_Root& root, platform::WindowHandle dialog, uintptr_t id,
                   Arguments&&... arguments) {
    auto control = std::make_unique<T>();
    control->Init(root, std::forward<Arguments>(arguments)...);
    return platform::SubclassDlgItem(std::move(control), id, dialog);
}
