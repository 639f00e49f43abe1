#include "platform/windows/accessible.h"

#include "platform/windows/host.h"
#include "platform/windows/windows.h"

namespace platform {
namespace {

bool IsNamedByLabel(AccessibleRole role) {
    switch (role) {
    case AccessibleRole::field:
    case AccessibleRole::choice:
    case AccessibleRole::list:
    case AccessibleRole::tree:
    case AccessibleRole::slider:
    case AccessibleRole::progress:
    case AccessibleRole::spin_button:
        return true;
    default:
        return false;
    }
}

Accessible Describe(WindowHandle window) {
    Accessible object;
    object.window = window;
    object.place = GetWindowRect(window);
    object.enabled = IsWindowEnabled(window);
    object.has_focus = GetFocus() == window;
    object.takes_focus = GetWindowStyle(window) & WS_TABSTOP || object.has_focus;
    SendMessage(window, WM_GETOBJECT, 0, AsLParam(&object));
    // As in every dialog, the label before a control names it.
    std::string label;
    for (const WindowHandle child : GetChildren(window)) {
        if (!(GetWindowStyle(child) & WS_VISIBLE))
            continue;
        Accessible part = Describe(child);
        if (part.name.empty() && IsNamedByLabel(part.role))
            part.name = label;
        label = part.role == AccessibleRole::label ? part.name : "";
        object.parts.push_back(std::move(part));
    }
    return object;
}

} // namespace

void SetLabel(Accessible& object, std::string_view label) {
    const size_t tab = std::min(label.find('\t'), label.size());
    object.key = label.substr(std::min(tab + 1, label.size()));
    object.name.clear();
    for (size_t i = 0; i < tab; i++)
        if (label[i] != '&' || (i + 1 < tab && label[i + 1] == '&' && ++i))
            object.name += label[i];
    // Some have blanks around them, for the looks.
    object.name.erase(0, object.name.find_first_not_of(' '));
    object.name.erase(object.name.find_last_not_of(' ') + 1);
}

std::vector<Accessible> DescribeWindows() {
    std::vector<Accessible> windows;
    for (const WindowHandle window : EnumThreadWindows(std::this_thread::get_id()))
        if (IsWindowVisible(window))
            windows.push_back(Describe(window));
    return windows;
}

void ClickFor(WindowHandle window, Point on_screen) {
    const WindowHandle top = GetAncestor(window, Ancestor::root);
    host_event::PointerMoved(top, on_screen);
    for (const bool pressed : {true, false})
        host_event::ButtonChanged(top, on_screen, host_event::Button::left, pressed);
}

void FocusFor(WindowHandle window) {
    RunOnThread(GetWindowThread(window), [window] { SetFocus(window); });
}

} // namespace platform
