// A window as an object that handles its messages.
//
// The object either makes its window or is put onto one that is there. It can be kept by its maker,
// and then destroys its window when it ends, or be given to the window, which ends it after its
// last message and never in the middle of one.
#pragma once

#include <memory>

#include "platform/classes/command_target.h"

namespace platform {

class CWnd : public CCmdTarget {
public:
    static constexpr std::string_view class_name = "CWnd";

    CWnd() = default;
    ~CWnd() override;
    const RuntimeClass& GetRuntimeClass() const override { return RuntimeClassOf<CWnd>(); }

    // Stands wherever the window itself is meant; 0 while there is none.
    operator WindowHandle() const { return window_; }
    WindowHandle window() const { return window_; }
    // The object of a window; null when it has none.
    static CWnd* FromHandle(WindowHandle window);

    bool Create(WindowCreation creation); // As changed by PreCreateWindow.
    bool SubclassWindow(WindowHandle window);
    bool SubclassDlgItem(uintptr_t id, WindowHandle parent);
    // Gives the object to its window.
    static void GiveToWindow(std::unique_ptr<CWnd> object);

    LResult SendMessage(uint32_t message, WParam wparam = 0, LParam lparam = 0) const {
        return platform::SendMessage(window_, message, wparam, lparam);
    }

    // Sees the messages of this window and of all windows in it before they are dispatched. True
    // when it has dealt with one.
    virtual bool PreTranslateMessage(Message& message);

    // Shows small texts for the child windows; TTN_NEEDTEXT asks this window for them.
    void EnableToolTips();

    // Brings the controls of a dialog up to date through the handlers of `target`.
    void UpdateDialogControls(CCmdTarget& target, bool disable_without_handler);

protected:
    virtual void PreCreateWindow(WindowCreation& creation) { (void)creation; }
    virtual void PreSubclassWindow() {} // Before the first message of a window that is there.
    virtual void PostNcDestroy() {}     // After the last message.

    // Everything that arrives, before the message map.
    virtual LResult WindowProc(uint32_t message, WParam wparam, LParam lparam);
    // What happens without a handler: a question about a control is the control's, the rest is the
    // window class's.
    virtual LResult DefWindowProc(uint32_t message, WParam wparam, LParam lparam);
    // The same for the message that is being handled.
    LResult Default();
    const Message& current_message() const { return current_; }

    virtual bool HandleCommand(WParam wparam, LParam lparam);
    virtual bool HandleNotice(WParam wparam, LParam lparam, LResult& result);
    // A message that the parent was sent about this control: it may answer in the parent's place.
    virtual bool OnChildNotify(uint32_t message, WParam wparam, LParam lparam, LResult& result);

    // For those who let others make the window: a procedure that leads to this object.
    WindowProcedure MakeProcedure();
    void DestroyNow(); // Ends the window together with the object.

private:
    struct Link;

    LResult Receive(WindowHandle window, uint32_t message, WParam wparam, LParam lparam);
    void Attach(WindowHandle window);
    bool HandleByMap(uint32_t message, WParam wparam, LParam lparam, LResult& result);
    bool Reflect(uint32_t message, WParam wparam, LParam lparam, LResult& result);
    void RelayToToolTips(const Message& message);

    WindowHandle window_ = 0;
    std::shared_ptr<Link> link_;
    Message current_;
    WindowHandle tool_tips_ = 0;
    std::vector<WindowHandle> tools_;
};

// Puts an object onto a control, which keeps it from then on. Null without such a control.
template <typename T>
T* SubclassDlgItem(std::unique_ptr<T> object, uintptr_t id, WindowHandle parent) {
    T* control = object.get();
    if (!control->SubclassDlgItem(id, parent))
        return nullptr;
    CWnd::GiveToWindow(std::move(object));
    return control;
}

} // namespace platform
