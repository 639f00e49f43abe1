// How keys move in a dialog and press its buttons.

#include "platform/dialogs/dialog_keys.h"

#include <algorithm>

#include "platform/base/text.h"
#include "platform/controls/button.h"
#include "platform/controls/edit.h"
#include "platform/dialogs/dialog.h"
#include "platform/windows/windows.h"

namespace platform {
namespace {

uint32_t CodeOf(WindowHandle control, const Message* message = nullptr) {
    return static_cast<uint32_t>(
        SendMessage(control, WM_GETDLGCODE, message ? message->wparam : 0, AsLParam(message)));
}

bool CanBeUsed(WindowHandle control) {
    return (GetWindowStyle(control) & (WS_VISIBLE | WS_DISABLED)) == WS_VISIBLE;
}

// Controls of dialogs within the dialog count as its own.
void CollectControls(WindowHandle parent, bool usable, std::vector<WindowHandle>& controls) {
    for (const WindowHandle child : GetChildren(parent)) {
        if (usable && !CanBeUsed(child))
            continue;
        if (GetWindowExStyle(child) & WS_EX_CONTROLPARENT)
            CollectControls(child, usable, controls);
        else
            controls.push_back(child);
    }
}

// A dialog inside another one shares its Tab order.
WindowHandle OutermostDialog(WindowHandle dialog) {
    while (GetWindowStyle(dialog) & WS_CHILD &&
           EqualNoCase(GetClassName(GetParent(dialog)), dialog_class))
        dialog = GetParent(dialog);
    return dialog;
}

// So do the bars and panes of a window that says so.
WindowHandle OutermostInTabOrder(WindowHandle dialog) {
    dialog = OutermostDialog(dialog);
    const WindowHandle around = GetAncestor(dialog, Ancestor::parent);
    return GetWindowExStyle(around) & WS_EX_CONTROLPARENT ? around : dialog;
}

// The controls of the group that holds one: from its start up to the next start.
std::vector<WindowHandle> GroupOf(WindowHandle control) {
    const std::vector<WindowHandle> siblings = GetChildren(GetParent(control));
    const auto starts = [](WindowHandle w) { return (GetWindowStyle(w) & WS_GROUP) != 0; };
    const auto at = std::find(siblings.begin(), siblings.end(), control);
    if (at == siblings.end())
        return {};
    auto first = at;
    while (first != siblings.begin() && !starts(*first))
        --first;
    return {first, std::find_if(at + 1, siblings.end(), starts)};
}

// Tab goes to the radio button that is on, whichever of its group has the stop.
WindowHandle CheckedOfGroup(WindowHandle control) {
    if (!(CodeOf(control) & DLGC_RADIOBUTTON) || SendMessage(control, BM_GETCHECK) == 1)
        return control;
    for (const WindowHandle other : GroupOf(control))
        if (CanBeUsed(other) && CodeOf(other) & DLGC_RADIOBUTTON &&
            SendMessage(other, BM_GETCHECK) == 1)
            return other;
    return control;
}

bool IsPushButton(WindowHandle control) {
    return CodeOf(control) & (DLGC_DEFPUSHBUTTON | DLGC_UNDEFPUSHBUTTON);
}

void MarkDefaultButton(WindowHandle button, bool is_default) {
    const uint32_t wrong = is_default ? DLGC_UNDEFPUSHBUTTON : DLGC_DEFPUSHBUTTON;
    if (button && CodeOf(button) & wrong)
        SendMessage(button, BM_SETSTYLE,
                    (GetWindowStyle(button) & 0xFFFF & ~BS_TYPEMASK) |
                        (is_default ? BS_DEFPUSHBUTTON : 0),
                    1);
}

void PressButton(WindowHandle dialog, uintptr_t id) {
    const WindowHandle button = GetDlgItem(dialog, id);
    if (button && !IsWindowEnabled(button))
        MessageBeep();
    else
        SendMessage(dialog, WM_COMMAND, id, static_cast<LParam>(button));
}

void PressEnter(WindowHandle dialog) {
    const WindowHandle focus = GetFocusedControl();
    if (IsPushButton(focus)) {
        if (focus == GetFocus())
            SendMessage(GetParent(focus), WM_COMMAND, GetDlgCtrlID(focus),
                        static_cast<LParam>(focus));
        else
            MessageBeep(); // Its dialog waits for it.
        return;
    }
    const auto answer = static_cast<uintptr_t>(SendMessage(dialog, DM_GETDEFID));
    PressButton(dialog, HighWord(answer) ? LowWord(answer) : uintptr_t{IDOK});
}

void MoveInGroup(WindowHandle dialog, bool previous) {
    const WindowHandle focus = GetFocusedControl();
    const WindowHandle next = GetNextDlgGroupItem(dialog, focus, previous);
    if (!next || next == focus)
        return;
    FocusControl(next);
    if (CodeOf(next) & DLGC_RADIOBUTTON)
        SendMessage(next, BM_CLICK);
}

// True when the key was one of the dialog's.
bool UseKey(WindowHandle dialog, const Message& message) {
    const uint32_t code = CodeOf(message.window, &message);
    if (code & DLGC_WANTALLKEYS)
        return false;
    switch (message.wparam) {
    case VK_TAB:
        if (code & DLGC_WANTTAB || GetKeyState(VK_CONTROL) < 0)
            return false;
        FocusControl(GetNextDlgTabItem(dialog, GetFocusedControl(), GetKeyState(VK_SHIFT) < 0));
        return true;
    case VK_LEFT:
    case VK_UP:
    case VK_RIGHT:
    case VK_DOWN:
        if (code & DLGC_WANTARROWS)
            return false;
        MoveInGroup(dialog, message.wparam == VK_LEFT || message.wparam == VK_UP);
        return true;
    case VK_RETURN:
        PressEnter(dialog);
        return true;
    case VK_ESCAPE:
    case VK_CANCEL:
        PressButton(dialog, IDCANCEL);
        return true;
    default:
        return false;
    }
}

bool HasMnemonic(WindowHandle control, const std::string& typed) {
    if (CodeOf(control) & DLGC_HASSETSEL)
        return false; // What a person wrote.
    const std::string text = GetWindowText(control);
    size_t mark = text.find('&');
    while (mark != std::string::npos && text.substr(mark, 2) == "&&")
        mark = text.find('&', mark + 2);
    return mark != std::string::npos && mark + 1 < text.size() &&
           EqualNoCase(text.substr(mark + 1, CharacterLength(text, mark + 1)), typed);
}

bool JumpToLetter(WindowHandle dialog, char32_t character) {
    std::string typed;
    AppendCharacter(typed, character);
    const WindowHandle outermost = OutermostDialog(dialog);
    std::vector<WindowHandle> controls;
    CollectControls(outermost, true, controls);
    // From the focus on, so that several controls with one letter take turns.
    const auto focus = std::find(controls.begin(), controls.end(), GetFocusedControl());
    if (focus != controls.end())
        std::rotate(controls.begin(), focus + 1, controls.end());
    for (const WindowHandle control : controls) {
        if (!HasMnemonic(control, typed))
            continue;
        const uint32_t code = CodeOf(control);
        if (code & DLGC_STATIC) {
            FocusControl(GetNextDlgTabItem(dialog, control, false));
        } else {
            FocusControl(control);
            if (code & DLGC_BUTTON)
                SendMessage(control, BM_CLICK);
        }
        return true;
    }
    return false;
}

} // namespace

void MarkWhatEnterPresses(WindowHandle dialog, WindowHandle changed) {
    dialog = OutermostDialog(dialog);
    const auto answer = static_cast<uintptr_t>(SendMessage(dialog, DM_GETDEFID));
    const WindowHandle usual = HighWord(answer) ? GetDlgItem(dialog, LowWord(answer)) : 0;
    const WindowHandle focus = GetFocusedControl();
    const WindowHandle pressed = IsChild(dialog, focus) && IsPushButton(focus) ? focus : usual;
    for (const WindowHandle button : {changed, usual})
        MarkDefaultButton(button, button == pressed);
}

WindowHandle GetNextDlgTabItem(WindowHandle dialog, WindowHandle control, bool previous) {
    std::vector<WindowHandle> controls;
    CollectControls(control ? OutermostInTabOrder(dialog) : OutermostDialog(dialog), false,
                    controls);
    if (previous)
        std::reverse(controls.begin(), controls.end());
    // The focus may lie within a control, such as the field of a list.
    const auto at = std::find_if(controls.begin(), controls.end(), [&](WindowHandle w) {
        return w == control || IsChild(w, control);
    });
    if (at != controls.end())
        std::rotate(controls.begin(), at + 1, controls.end());
    for (const WindowHandle next : controls)
        if (GetWindowStyle(next) & WS_TABSTOP && IsWindowEnabled(next) && CanBeUsed(next) &&
            (IsWindowVisible(next) || !IsWindowVisible(dialog))) {
            const WindowHandle stop = CheckedOfGroup(next);
            if (stop != control || next == controls.back())
                return stop;
        }
    return control;
}

WindowHandle GetNextDlgGroupItem(WindowHandle, WindowHandle control, bool previous) {
    std::vector<WindowHandle> group = GroupOf(control);
    if (previous)
        std::reverse(group.begin(), group.end());
    const auto at = std::find(group.begin(), group.end(), control);
    if (at != group.end())
        std::rotate(group.begin(), at + 1, group.end());
    for (const WindowHandle next : group)
        if (CanBeUsed(next) && !(CodeOf(next) & DLGC_STATIC))
            return next;
    return control;
}

void FocusControl(WindowHandle control) {
    if (!control)
        return;
    SetFocus(control);
    if (CodeOf(control) & DLGC_HASSETSEL)
        SendMessage(control, EM_SETSEL, 0, -1);
}

bool IsDialogMessage(WindowHandle dialog, const Message& message) {
    const bool is_key = message.message >= WM_KEYFIRST && message.message <= WM_KEYLAST;
    if (!is_key || (message.window != dialog && !IsChild(dialog, message.window)))
        return false;
    bool used = false;
    if (message.message == WM_KEYDOWN)
        used = UseKey(dialog, message);
    else if (message.message == WM_SYSCHAR)
        used = JumpToLetter(dialog, static_cast<char32_t>(message.wparam));
    else if (message.message == WM_CHAR && !(CodeOf(message.window, &message) & DLGC_WANTCHARS))
        used = message.wparam > ' ' && JumpToLetter(dialog, static_cast<char32_t>(message.wparam));
    if (!used) {
        TranslateMessage(message);
        DispatchMessage(message);
    }
    return true;
}

} // namespace platform
