#include "albumist/settings/dialogs/print_selection_list.h"

using namespace platform;

bool PRT_PrintSelnCtrl::Create(WindowHandle parent, const Rect& place, uintptr_t id) {
    constexpr uint32_t style = WS_CHILD | WS_VISIBLE | WS_BORDER | WS_VSCROLL | WS_HSCROLL |
                               WS_TABSTOP | LBS_NOTIFY | LBS_OWNERDRAWFIXED | LBS_HASSTRINGS |
                               LBS_NOINTEGRALHEIGHT;
    return Create(style, place, parent, id);
}

bool PRT_PrintSelnCtrl::Fill(const PRT_PrintSelection& selection) {
    ResetContent();
    for (const PRT_PrintSelection::Sheet& sheet : selection.GetSheets()) {
        if (InsertString(GetCount(), sheet.name) < 0) {
            ResetContent();
            return false;
        }
    }
    shown_ = selection;
    return true;
}

bool PRT_PrintSelnCtrl::SetSelection(const PRT_PrintSelection& selection) {
    const VQK_RedrawLock lock(*this);
    const std::vector<PRT_PrintSelection::Sheet>& sheets = selection.GetSheets();
    const bool is_shown = selection.HasSameSheets(shown_) && GetCount() == std::ssize(sheets);
    if (!is_shown && !Fill(selection))
        return false;
    for (int i = 0; i < std::ssize(sheets); i++)
        SetCheck(i, sheets[i].selected);
    return true;
}

void PRT_PrintSelnCtrl::ReadChecks(PRT_PrintSelection& selection) const {
    for (int i = 0; i < GetCount() && i < std::ssize(selection.GetSheets()); i++)
        selection.Select(i, GetCheck(i) != 0);
}
