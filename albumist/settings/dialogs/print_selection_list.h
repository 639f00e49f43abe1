// The list in which a person ticks the sheets to print.
#pragma once

#include "albumist/settings/print_selection.h"
#include "albumist/toolkit/lists/check_list_box.h"

class PRT_PrintSelnCtrl : public VQK_CheckListBox {
public:
    using VQK_CheckListBox::Create;
    // After Init.
    bool Create(platform::WindowHandle parent, const platform::Rect& place, uintptr_t id);

    // While the sheets are the same only the ticks change. False leaves the list empty.
    bool SetSelection(const PRT_PrintSelection& selection);
    void ReadChecks(PRT_PrintSelection& selection) const;

private:
    bool Fill(const PRT_PrintSelection& selection);

    PRT_PrintSelection shown_;
};
