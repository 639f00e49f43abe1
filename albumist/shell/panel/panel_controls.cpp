#include "albumist/shell/panel/panel_controls.h"

#include <algorithm>
#include <limits>

#include "platform/base/number.h"
#include "platform/controls/calls.h"
#include "platform/windows/windows.h"

using namespace platform;

namespace {

bool ListsExactly(WindowHandle combo, std::span<const std::string> names) {
    if (GetComboCount(combo) != std::ssize(names))
        return false;
    int index = 0;
    return std::ranges::all_of(
        names, [&](const std::string& name) { return GetComboText(combo, index++) == name; });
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
    return GetButtonCheck(button) == BST_CHECKED;
}

void ShowCheck(WindowHandle button, bool checked) {
    if (IsChecked(button) != checked)
        SetButtonCheck(button, checked);
}

void ShowChoices(WindowHandle combo, std::span<const std::string> names, int chosen) {
    const bool same_names = ListsExactly(combo, names);
    if (!same_names) {
        ClearCombo(combo);
        for (const std::string& name : names)
            AddComboText(combo, name);
    }
    if (!same_names || GetComboChoice(combo) != chosen)
        SetComboChoice(combo, chosen);
}

void NumberField::Show(int number, int minimum, int maximum) const {
    if (const SpinRange range = {minimum, maximum}; GetSpinRange(spin) != range)
        SetSpinRange(spin, range);
    if (const int position = std::clamp(number, minimum, maximum);
        GetSpinPosition(spin) != position)
        SetSpinPosition(spin, position);
    ShowText(field, std::to_string(number));
}

int NumberField::Read() const {
    const long long number = ReadInteger(GetWindowText(field)).value_or(0);
    return static_cast<int>(std::clamp<long long>(number, 0, std::numeric_limits<int>::max()));
}

bool NumberField::WasStepped() const {
    return Read() == GetSpinPosition(spin);
}
