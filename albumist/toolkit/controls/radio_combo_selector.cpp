#include "albumist/toolkit/controls/radio_combo_selector.h"

#include <algorithm>

#include "platform/controls/calls.h"
#include "platform/dialogs/dialog.h"
#include "platform/windows/windows.h"

using namespace platform;

UT_RadioComboSelector::UT_RadioComboSelector(WindowHandle dialog, std::vector<unsigned> button_ids,
                                             unsigned more_button_id, unsigned list_id)
    : dialog_(dialog), button_ids_(std::move(button_ids)), more_button_id_(more_button_id),
      list_id_(list_id) {}

bool UT_RadioComboSelector::SetEntries(const std::vector<std::string>& entries) {
    if (entries == entries_)
        return true;
    const size_t on_buttons = static_cast<size_t>(OnButtons(static_cast<int>(entries.size())));
    for (size_t i = 0; i < button_ids_.size(); i++) {
        if (i < on_buttons)
            SetDlgItemText(dialog_, button_ids_[i], entries[i]);
        ShowControl(button_ids_[i], i < on_buttons);
    }
    const bool needs_list = on_buttons < entries.size();
    if (needs_list && !FillList(entries, static_cast<int>(on_buttons)))
        return false;
    ShowControl(more_button_id_, needs_list);
    ShowControl(list_id_, needs_list);
    entries_ = entries;
    return true;
}

void UT_RadioComboSelector::Select(int index) {
    if (index < 0 || index >= count())
        return;
    selection_ = index;
    const int in_list = index - OnButtons(count());
    for (int i = 0; i < row_length(); i++)
        SetButtonCheck(Item(button_ids_[static_cast<size_t>(i)]), in_list < 0 && i == index);
    SetButtonCheck(Item(more_button_id_), in_list >= 0);
    if (in_list >= 0)
        SetComboChoice(Item(list_id_), in_list);
    UpdateListEnabling();
}

void UT_RadioComboSelector::OnButtonClicked(int position) {
    if (position < 0 || position >= row_length() || position >= count())
        return;
    selection_ = position;
    UpdateListEnabling();
}

void UT_RadioComboSelector::OnMoreClicked() {
    if (GetComboCount(Item(list_id_)) <= 0)
        return;
    if (GetComboChoice(Item(list_id_)) == CB_ERR)
        SetComboChoice(Item(list_id_), 0);
    OnListChanged();
    UpdateListEnabling();
}

void UT_RadioComboSelector::OnListChanged() {
    if (GetComboCount(Item(list_id_)) > 0)
        selection_ = row_length() - 1 + GetComboChoice(Item(list_id_));
}

bool UT_RadioComboSelector::UsesControl(unsigned id) const {
    if (id == more_button_id_ || id == list_id_)
        return NeedsList();
    const auto used_end = button_ids_.begin() + OnButtons(count());
    return std::find(button_ids_.begin(), used_end, id) != used_end;
}

int UT_RadioComboSelector::OnButtons(int entry_count) const {
    return entry_count <= row_length() ? entry_count : std::max(row_length() - 1, 0);
}

bool UT_RadioComboSelector::FillList(const std::vector<std::string>& entries, int first) const {
    const WindowHandle list = Item(list_id_);
    if (!list)
        return false;
    ClearCombo(list);
    for (auto entry = entries.begin() + first; entry != entries.end(); ++entry)
        if (AddComboText(list, *entry) < 0)
            return false;
    SetComboChoice(list, 0);
    return true;
}

WindowHandle UT_RadioComboSelector::Item(unsigned id) const {
    return GetDlgItem(dialog_, id);
}

void UT_RadioComboSelector::ShowControl(unsigned id, bool show) const {
    ShowWindow(Item(id), show ? SW_SHOW : SW_HIDE);
}

void UT_RadioComboSelector::UpdateListEnabling() const {
    if (NeedsList())
        EnableWindow(Item(list_id_), selection_ >= row_length() - 1);
}
