// Dialogs: windows made from templates, with the keyboard rules that people know from them.
//
// A dialog's own procedure stands before the class's and passes on what it does not handle, as any
// window procedure does. After all controls are there it gets WM_INITDIALOG; the answer 0 says that
// it has set the focus itself.
#pragma once

#include <optional>
#include <string_view>

#include "platform/base/resource_records.h"
#include "platform/windows/window.h"

namespace platform {

// What the usual buttons are called by.
enum DialogButton {
    IDOK = 1,
    IDCANCEL = 2,
    IDABORT = 3,
    IDRETRY = 4,
    IDIGNORE = 5,
    IDYES = 6,
    IDNO = 7,
    IDCLOSE = 8,
    IDHELP = 9
};

constexpr std::string_view dialog_class = "#32770";

struct DialogCreation {
    WindowHandle parent = 0; // Of a dialog with WS_CHILD what it lies in, else its owner.
    WindowProcedure procedure = {};
    void* parameter = nullptr; // Comes with WM_CREATE and WM_INITDIALOG.
};

std::optional<DialogTemplate> LoadDialog(const ResourceName& id); // From the resource module.

// A dialog that stays while its caller goes on. 0 when one of its controls cannot be made.
WindowHandle CreateDialog(const DialogTemplate& dialog, const DialogCreation& creation);

// What a dialog's loop does besides the keyboard rules: `filter` may take messages before they see
// them, and `idle` is what it does in between (platform/windows/idle_work.h). As soon as `until`
// holds, the dialog ends by itself and answers 0.
struct ModalLoop {
    std::function<bool(Message&)> filter = {};
    std::function<bool(int)> idle = {};
    std::function<bool()> until = {};
};

// A dialog that its caller waits for: its owner is disabled meanwhile. Answers what EndDialog was
// given, or -1 when there was no dialog.
intptr_t DialogBox(const DialogTemplate& dialog, const DialogCreation& creation,
                   const ModalLoop& loop = {});
bool EndDialog(WindowHandle dialog, intptr_t result);
// The loop of a dialog that is there already; it ends with EndDialog or with the window.
intptr_t RunModalLoop(WindowHandle dialog, const ModalLoop& loop = {});

// The keyboard rules: Tab and arrows move, Enter and Esc press buttons, letters jump to what they
// are underlined in. True when the message was for the dialog and is dealt with.
bool IsDialogMessage(WindowHandle dialog, const Message& message);

// The next control that Tab stops at, or that the arrow keys reach within a group.
WindowHandle GetNextDlgTabItem(WindowHandle dialog, WindowHandle control, bool previous);
WindowHandle GetNextDlgGroupItem(WindowHandle dialog, WindowHandle control, bool previous);
// Moves the focus and selects the text of a field.
void FocusControl(WindowHandle control);

Size GetDialogBaseUnits(FontHandle font); // Of 4 units across and 8 down.

// Checks one of the radio buttons from `first` to `last` and no other.
bool CheckRadioButton(WindowHandle dialog, uintptr_t first, uintptr_t last, uintptr_t check);
std::string GetDlgItemText(WindowHandle dialog, uintptr_t id);
bool SetDlgItemText(WindowHandle dialog, uintptr_t id, std::string_view text);

} // namespace platform
