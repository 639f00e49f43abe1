#include "platform/dialogs/dialog.h"

#include <algorithm>
#include <memory>
#include <utility>

#include "platform/controls/controls.h"
#include "platform/dialogs/dialog_keys.h"
#include "platform/dialogs/menu_bar.h"
#include "platform/dialogs/resource_module.h"
#include "platform/windows/idle_work.h"
#include "platform/windows/windows.h"

namespace platform {
namespace {

// What a dialog remembers besides what every window does.
struct DialogState {
    uintptr_t default_id = IDOK;
    bool has_default = false;
    // The control that has to wait for the focus: another window is active, or it cannot be used.
    WindowHandle focus = 0;
    bool ended = false;
    intptr_t result = 0;
};
using DialogStateProperty = std::shared_ptr<DialogState>;

DialogStateProperty StateOf(WindowHandle dialog) {
    auto state = GetPropAs<DialogStateProperty>(dialog, "dialog");
    if (!state) { // A window of another class that behaves as a dialog.
        state = std::make_shared<DialogState>();
        SetProp(dialog, "dialog", state);
    }
    return state;
}

void KeepOnScreen(WindowHandle dialog) {
    const Rect place = GetWindowRect(dialog);
    const Rect area = GetWorkArea(place);
    const int x = std::max(area.left, std::min(place.left, area.right - place.width()));
    const int y = std::max(area.top, std::min(place.top, area.bottom - place.height()));
    if (x != place.left || y != place.top)
        SetWindowPos(dialog, 0, x, y, 0, 0, SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
}

void SetDefaultId(WindowHandle dialog, uintptr_t id) {
    DialogState& state = *StateOf(dialog);
    const WindowHandle before = GetDlgItem(dialog, state.default_id);
    state.default_id = id;
    state.has_default = true;
    MarkWhatEnterPresses(dialog, before);
}

bool CanHaveFocus(WindowHandle control) {
    return IsWindowVisible(control) && IsWindowEnabled(control);
}

// A button that disables or hides itself does not hand the next stroke of the same key to another
// one. The dialog has the focus until the control can be used again or a key moves on from it.
void WaitFor(WindowHandle dialog, WindowHandle control) {
    StateOf(dialog)->focus = control;
    if (GetFocus() != dialog) {
        SetFocus(dialog); // Which comes back here.
        return;
    }
    SetProp(GetAncestor(dialog, Ancestor::root), "wanted focus", control);
    MarkWhatEnterPresses(dialog, control);
}

void TakeFocus(WindowHandle dialog) {
    const WindowHandle focus = GetFocus();
    const auto wanted = GetPropAs<WindowHandle>(dialog, "wanted focus");
    const WindowHandle before = std::exchange(StateOf(dialog)->focus, 0);
    if (IsChild(dialog, wanted) && CanHaveFocus(wanted))
        FocusControl(wanted);
    else if (IsChild(dialog, before) && CanHaveFocus(before))
        SetFocus(before);
    else if (IsChild(dialog, before))
        WaitFor(dialog, before);
    else if (!IsChild(dialog, focus))
        FocusControl(GetNextDlgTabItem(dialog, 0, false));
}

LResult DialogProcedure(WindowHandle dialog, uint32_t message, WParam wparam, LParam lparam) {
    switch (message) {
    case WM_INITDIALOG:
        return 1;
    case WM_ERASEBKGND: {
        auto& context = *reinterpret_cast<DeviceContext*>(wparam);
        const LResult brush =
            SendMessage(dialog, WM_CTLCOLORDLG, wparam, static_cast<LParam>(dialog));
        context.FillRect(context.GetClipBox(), FromLParam<const Brush>(brush));
        return 1;
    }
    case WM_ACTIVATE:
        if (LowWord(wparam) != WA_INACTIVE)
            TakeFocus(dialog);
        else if (IsChild(dialog, GetFocus()))
            StateOf(dialog)->focus = GetFocus();
        return 0;
    case WM_SETFOCUS:
        if (IsChild(dialog, wparam) && !CanHaveFocus(wparam))
            StateOf(dialog)->focus = wparam;
        TakeFocus(dialog);
        return 0;
    case WM_KILLFOCUS: // The one that it has waited for was marked.
        MarkWhatEnterPresses(dialog, StateOf(dialog)->focus);
        return 0;
    case WM_CLOSE:
        // A dialog whose Cancel button rests cannot be closed either.
        if (const WindowHandle cancel = GetDlgItem(dialog, IDCANCEL);
            cancel && !IsWindowEnabled(cancel))
            MessageBeep();
        else
            PostMessage(dialog, WM_COMMAND, IDCANCEL);
        return 0;
    case WM_NEXTDLGCTL:
        if (lparam && IsWindowVisible(wparam) && !IsWindowEnabled(wparam))
            WaitFor(dialog, wparam);
        else
            FocusControl(lparam ? static_cast<WindowHandle>(wparam)
                                : GetNextDlgTabItem(dialog, GetFocusedControl(), wparam != 0));
        return 0;
    case WM_BUTTONFOCUS:
        MarkWhatEnterPresses(dialog, wparam);
        return 0;
    case DM_GETDEFID: {
        const DialogState& state = *StateOf(dialog);
        return state.has_default ? MakeLong(static_cast<int>(state.default_id), 0x534B) : 0;
    }
    case DM_SETDEFID:
        SetDefaultId(dialog, wparam);
        return 1;
    case DM_REPOSITION:
        KeepOnScreen(dialog);
        return 0;
    case WM_CONTEXTMENU:
        if (wparam == dialog && ShowSystemMenu(dialog, PointOf(lparam)))
            return 1;
        break;
    default:
        break;
    }
    return DefWindowProc(dialog, message, wparam, lparam);
}

void RegisterClasses() {
    static const bool registered = [] {
        RegisterControls();
        return RegisterClass({.name = std::string(dialog_class), .procedure = DialogProcedure});
    }();
    (void)registered;
}

FontHandle FontOf(const DialogTemplate& dialog) {
    if (dialog.font_face.empty() || dialog.font_size <= 0)
        return GetDefaultGuiFont();
    return CreateFontIndirect({.face = dialog.font_face, .height = -dialog.font_size * 96 / 72});
}

Rect InPixels(const DialogRect& place, Size units) {
    const auto across = [&](int32_t x) { return static_cast<int>(int64_t{x} * units.width / 4); };
    const auto down = [&](int32_t y) { return static_cast<int>(int64_t{y} * units.height / 8); };
    return MakeRect({across(place.x), down(place.y)}, {across(place.width), down(place.height)});
}

WindowHandle MakeDialogWindow(const DialogTemplate& dialog, const DialogCreation& creation,
                              Size units) {
    const bool is_child = dialog.style & WS_CHILD;
    uint32_t extended = dialog.extended_style;
    if (dialog.style & DS_CONTROL || is_child)
        extended |= WS_EX_CONTROLPARENT;
    if (dialog.style & DS_CONTEXTHELP)
        extended |= WS_EX_CONTEXTHELP;
    const Rect client = InPixels(dialog.place, units);
    Rect place = AdjustWindowRectEx(client, dialog.style, false, extended);
    if (!is_child) { // Centred over its owner, or on the screen.
        const Rect around = creation.parent
                                ? GetWindowRect(GetAncestor(creation.parent, Ancestor::root))
                                : GetWorkArea();
        place = MakeRect({(around.left + around.right - place.width()) / 2,
                          (around.top + around.bottom - place.height()) / 2},
                         place.size());
    }
    return CreateWindow({.class_name = dialog_class,
                         .text = dialog.caption,
                         .style = dialog.style & ~WS_VISIBLE,
                         .extended_style = extended,
                         .x = place.left,
                         .y = place.top,
                         .width = place.width(),
                         .height = place.height(),
                         .parent = creation.parent,
                         .parameter = creation.parameter,
                         .procedure = creation.procedure});
}

bool MakeControl(WindowHandle dialog, const DialogControl& control, Size units, FontHandle font) {
    const Rect place = InPixels(control.place, units);
    const WindowHandle window = CreateWindow({.class_name = control.window_class,
                                              .text = control.text,
                                              .style = control.style | WS_CHILD,
                                              .extended_style = control.extended_style,
                                              .x = place.left,
                                              .y = place.top,
                                              .width = place.width(),
                                              .height = place.height(),
                                              .parent = dialog,
                                              .id = control.id});
    if (!window)
        return false;
    SendMessage(window, WM_SETFONT, reinterpret_cast<WParam>(font));
    if (SendMessage(window, WM_GETDLGCODE) & DLGC_DEFPUSHBUTTON) {
        StateOf(dialog)->default_id = control.id;
        StateOf(dialog)->has_default = true;
    }
    return true;
}

} // namespace

std::optional<DialogTemplate> LoadDialog(const ResourceName& id) {
    const auto resources = GetResourceModule();
    return resources ? LoadDialog(*resources, id) : std::nullopt;
}

Size GetDialogBaseUnits(FontHandle font) {
    constexpr std::string_view letters = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz";
    const WindowContext context = GetDC(0);
    context->SelectFont(font ? font : GetDefaultGuiFont());
    const Size size = context->GetTextExtentPoint32(letters);
    return {(size.width + 26) / 52, size.height};
}

WindowHandle CreateDialog(const DialogTemplate& dialog, const DialogCreation& creation) {
    RegisterClasses();
    const FontHandle font = FontOf(dialog);
    const Size units = GetDialogBaseUnits(font);
    const WindowHandle window = MakeDialogWindow(dialog, creation, units);
    if (!window)
        return 0;
    SendMessage(window, WM_SETFONT, reinterpret_cast<WParam>(font));
    for (const DialogControl& control : dialog.controls)
        if (!MakeControl(window, control, units, font)) {
            DestroyWindow(window);
            return 0;
        }
    const WindowHandle first = GetNextDlgTabItem(window, 0, false);
    const LResult choose_focus =
        SendMessage(window, WM_INITDIALOG, first, AsLParam(creation.parameter));
    if (!IsWindow(window))
        return 0;
    if (!(dialog.style & WS_CHILD)) {
        KeepOnScreen(window);
        if (choose_focus)
            SetProp(window, "wanted focus", GetNextDlgTabItem(window, 0, false));
    }
    if (dialog.style & WS_VISIBLE)
        ShowWindow(window, SW_SHOW);
    return window;
}

bool EndDialog(WindowHandle dialog, intptr_t result) {
    if (!IsWindow(dialog))
        return false;
    DialogState& state = *StateOf(dialog);
    state.ended = true;
    state.result = result;
    return PostMessage(dialog, WM_NULL); // Wakes its loop.
}

intptr_t RunModalLoop(WindowHandle dialog, const ModalLoop& loop) {
    const DialogStateProperty state = StateOf(dialog);
    Message message;
    IdleWork idle(loop.idle);
    while (!state->ended && IsWindow(dialog)) {
        if (idle.TakeTurn())
            continue;
        if (!PeekMessage(message, false)) {
            if (loop.until && loop.until())
                return 0;
            WaitMessage();
            continue;
        }
        if (!GetInnerMessage(message))
            return IDCANCEL;
        idle.Renew(message);
        if ((loop.filter && loop.filter(message)) || IsDialogMessage(dialog, message))
            continue;
        TranslateMessage(message);
        DispatchMessage(message);
    }
    return state->ended ? state->result : intptr_t{IDCANCEL};
}

intptr_t DialogBox(const DialogTemplate& dialog, const DialogCreation& creation,
                   const ModalLoop& loop) {
    const WindowHandle owner = creation.parent ? GetAncestor(creation.parent, Ancestor::root) : 0;
    // An owner that somebody else disabled stays so.
    const bool disable = owner && IsWindowEnabled(owner);
    if (disable)
        EnableWindow(owner, false);
    DialogTemplate modal = dialog;
    modal.style |= WS_VISIBLE;
    const WindowHandle window = CreateDialog(modal, creation);
    const intptr_t result = window ? RunModalLoop(window, loop) : -1;
    // The owner has to be enabled before the dialog goes, or the desktop would go to another
    // program.
    if (disable)
        EnableWindow(owner, true);
    if (window && GetActiveWindow() == window && owner)
        SetActiveWindow(owner);
    DestroyWindow(window);
    return result;
}

bool CheckRadioButton(WindowHandle dialog, uintptr_t first, uintptr_t last, uintptr_t check) {
    for (uintptr_t id = first; id <= last; id++)
        SendDlgItemMessage(dialog, id, BM_SETCHECK, id == check);
    return GetDlgItem(dialog, check) != 0;
}

std::string GetDlgItemText(WindowHandle dialog, uintptr_t id) {
    return GetWindowText(GetDlgItem(dialog, id));
}

bool SetDlgItemText(WindowHandle dialog, uintptr_t id, std::string_view text) {
    return SetWindowText(GetDlgItem(dialog, id), text);
}

} // namespace platform
