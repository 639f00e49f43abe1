#include "platform/print/rows_dialog.h"

#include <algorithm>

#include "platform/base/number.h"
#include "platform/controls/controls.h"
#include "platform/dialogs/dialog.h"
#include "platform/windows/windows.h"

namespace platform {

DialogTemplate MakeRowsDialog(std::string caption, const std::vector<FieldRow>& rows,
                              bool options_button) {
    constexpr int width = 226, edge = 7, row_height = 15, field_left = 72, open_list = 120;
    constexpr int button_width = 36, button_height = 11, gap = 2;
    constexpr uint32_t shown = WS_CHILD | WS_VISIBLE;
    constexpr uint32_t field = shown | WS_TABSTOP;

    RegisterControls();
    DialogTemplate dialog;
    dialog.caption = std::move(caption);
    dialog.style = WS_POPUP | WS_CAPTION | WS_SYSMENU | DS_MODALFRAME | DS_CENTER;
    auto& controls = dialog.controls;
    int y = edge;
    for (const FieldRow& row : rows) {
        controls.push_back({"Static", 0, shown, 0, row.label, {edge, y + 1, field_left - edge, 9}});
        if (row.field == print_field_copies)
            controls.push_back({"Edit",
                                row.field,
                                field | ES_NUMBER,
                                WS_EX_CLIENTEDGE,
                                "",
                                {field_left, y, 32, button_height}});
        else
            controls.push_back({"ComboBox",
                                row.field,
                                field | CBS_DROPDOWNLIST,
                                0,
                                "",
                                {field_left, y, width - edge - field_left, open_list}});
        y += row_height;
    }
    y += gap;
    const auto button = [&](uint32_t id, uint32_t style, const char* text, int x) {
        controls.push_back(
            {"Button", id, field | style, 0, text, {x, y, button_width, button_height}});
    };
    if (options_button)
        button(print_button_options, BS_PUSHBUTTON, "Options...", edge);
    button(IDOK, BS_DEFPUSHBUTTON, "OK", width - edge - 2 * button_width - gap);
    button(IDCANCEL, BS_PUSHBUTTON, "Cancel", width - edge - button_width);
    dialog.place = {0, 0, width, y + button_height + edge};
    return dialog;
}

void FillList(WindowHandle dialog, PrintField field, const std::vector<std::string>& names,
              size_t chosen) {
    SendDlgItemMessage(dialog, field, CB_RESETCONTENT);
    for (const std::string& name : names)
        SendDlgItemMessage(dialog, field, CB_ADDSTRING, 0, AsLParam(name.c_str()));
    SendDlgItemMessage(dialog, field, CB_SETCURSEL, chosen);
}

int16_t ReadCopies(WindowHandle dialog) {
    const long long copies = ReadInteger(GetDlgItemText(dialog, print_field_copies)).value_or(1);
    return static_cast<int16_t>(std::clamp<long long>(copies, 1, 9999));
}

} // namespace platform
