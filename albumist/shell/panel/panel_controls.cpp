#include "albumist/shell/panel/panel_controls.h"

#include <algorithm>
#include <limits>

#include "platform/base/number.h"
#include "platform/controls/controls.h"
#include "platform/windows/windows.h"

using namespace platform;

namespace {

bool ListsExactly(WindowHandle combo, std::span<const std::string> names) {
    if (SendMessage(combo, CB_GETCOUNT) != static_cast<LResult>(names.size()))
        return false;
    std::string listed;
    for (size_t index = 0; index < names.size(); index++) {
        SendMessage(combo, CB_GETLBTEXT, index, AsLParam(&listed));
        if (listed != names[index])
            return false;
    }
    return true;
}

} // namespace

bool IsShown(WindowHandle control) {
    return GetWindowStyle(control) & WS_VISIBLE;
}

void ShowControl(WindowHandle control, bool shown) {
    if (IsShown(control) != shown)
        ShowWindow(control, shown ? SW_SHOWNA : SW_HIDE);
}

void EnableControl(WindowHandle control, bool enabled) {
    if (!(GetWindowStyle(control) & WS_DISABLED) != enabled)
        EnableWindow(control, enabled);
}

void ShowText(WindowHandle control, std::string_view text) {
    if (GetWindowText(control) != text)
        SetWindowText(control, text);
}

bool IsChecked(WindowHandle button) {
    return SendMessage(button, BM_GETCHECK) == BST_CHECKED;
}

void ShowCheck(WindowHandle button, bool checked) {
    if (IsChecked(button) != checked)
        SendMessage(button, BM_SETCHECK, checked);
}

int GetChoice(WindowHandle combo) {
    return static_cast<int>(SendMessage(combo, CB_GETCURSEL));
}

void ShowChoices(WindowHandle combo, std::span<const std::string> names, int chosen) {
    const bool same_names = ListsExactly(combo, names);
    if (!same_names) {
        SendMessage(combo, CB_RESETCONTENT);
        for (const std::string& name : names)
            SendMessage(combo, CB_ADDSTRING, 0, AsLParam(name.c_str()));
    }
    if (!same_names || GetChoice(combo) != chosen)
        SendMessage(combo, CB_SETCURSEL, static_cast<WParam>(chosen));
}

void NumberField::Show(int number, int minimum, int maximum) const {
    const LParam range = MakeLong(maximum, minimum);
    if (SendMessage(spin, UDM_GETRANGE) != range)
        SendMessage(spin, UDM_SETRANGE, 0, range);
    if (const int position = std::clamp(number, minimum, maximum);
        SendMessage(spin, UDM_GETPOS) != position)
        SendMessage(spin, UDM_SETPOS, 0, position);
    ShowText(field, std::to_string(number));
}

int NumberField::Read() const {
    const long long number = ReadInteger(GetWindowText(field)).value_or(0);
    return static_cast<int>(std::clamp<long long>(number, 0, std::numeric_limits<int>::max()));
}

bool NumberField::WasStepped() const {
    return Read() == SendMessage(spin, UDM_GETPOS);
}
