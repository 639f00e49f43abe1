// Offers a list of choices through a row of radio buttons. When the row is too short, its last
// button gives way to a further one, with a drop-down list beside it that holds the rest.
//
// The selector owns no windows: it works on the controls of a dialog by their ids, and the dialog
// passes their notices on to it.
#pragma once

#include <string>
#include <vector>

#include "platform/windows/types.h"

class UT_RadioComboSelector {
public:
    UT_RadioComboSelector(platform::WindowHandle dialog, std::vector<unsigned> button_ids,
                          unsigned more_button_id, unsigned list_id);

    // False when the list cannot take its entries. The selection stays: call Select next.
    bool SetEntries(const std::vector<std::string>& entries);
    void Select(int index);
    int GetSelection() const { return selection_; } // -1 before the first choice.

    void OnButtonClicked(int position); // In the row.
    void OnMoreClicked();
    void OnListChanged();

    // Whether a control carries a part of the choice at present.
    bool UsesControl(unsigned id) const;

private:
    int count() const { return static_cast<int>(entries_.size()); }
    int row_length() const { return static_cast<int>(button_ids_.size()); }
    // How many of so many entries get a button of their own.
    int OnButtons(int entry_count) const;
    bool NeedsList() const { return count() > row_length(); }

    bool FillList(const std::vector<std::string>& entries, int first) const;
    platform::WindowHandle Item(unsigned id) const;
    void ShowControl(unsigned id, bool show) const;
    void UpdateListEnabling() const;

    platform::WindowHandle dialog_;
    std::vector<unsigned> button_ids_;
    unsigned more_button_id_;
    unsigned list_id_;
    std::vector<std::string> entries_;
    int selection_ = -1;
};
