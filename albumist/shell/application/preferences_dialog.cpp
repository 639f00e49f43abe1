#include "albumist/shell/application/preferences_dialog.h"

#include "albumist/foundation/preferences.h"
#include "albumist/language/application.h"
#include "albumist/toolkit/controls/button.h"
#include "albumist/toolkit/controls/edit.h"
#include "albumist/toolkit/files/choose.h"
#include "albumist/toolkit/files/typed_names.h"
#include "albumist/toolkit/layout.h"
#include "albumist/toolkit/plain/message_boxes.h"
#include "platform/base/file.h"
#include "platform/base/path.h"

using namespace platform;

namespace {

// A preference that is 0 or 1, as two radio buttons in this order.
struct PreferenceChoice {
    unsigned heading;
    unsigned buttons[2];
    std::string_view key;
    int (*read)(const APP_Prefs& preferences);
};

constexpr PreferenceChoice preference_choices[] = {
    {IDC_UNITS_HEADING,
     {IDC_IN_MILLIMETRES, IDC_IN_INCHES},
     "measurement_units",
     [](const APP_Prefs& preferences) { return preferences.GetMeasurementUnits(); }},
    {IDC_TURNING_HEADING,
     {IDC_TURN_TO_LEFT, IDC_TURN_TO_RIGHT},
     "camera_rotation_direction",
     [](const APP_Prefs& preferences) { return preferences.GetCameraRotationDirection(); }},
    {IDC_CHOOSING_HEADING,
     {IDC_CLICK_ADDS, IDC_CLICK_REPLACES},
     "windows_image_selection",
     [](const APP_Prefs& preferences) -> int { return preferences.GetWindowsImageSelection(); }},
};

} // namespace

APP_PrefDlg::APP_PrefDlg(APP_Prefs& preferences)
    : AB_FormDialog(IDD_PREFERENCES), preferences_(preferences) {}

const MessageMap& APP_PrefDlg::GetMessageMap() const {
    static constexpr MessageEntry entries[] = {
        OnCommand<&APP_PrefDlg::OnChooseEditor>(IDC_CHOOSE_EDITOR),
    };
    static const MessageMap map = {entries, &AB_FormDialog::GetMessageMap()};
    return map;
}

WindowHandle APP_PrefDlg::SkinHeading(unsigned id) {
    return *VQK_SkinControl<VQK_Static>(*this, window(), id, GetUIBoldFontDesc());
}

void APP_PrefDlg::AddControls(CL_Container& column) {
    constexpr CL_Margins below_heading = {.top = 4, .bottom = 14};
    for (const PreferenceChoice& choice : preference_choices) {
        column.AddControl(SkinHeading(choice.heading));
        CL_Container& row = column.AddContainer(CL_Kind::row, 0, below_heading);
        for (const unsigned id : choice.buttons)
            row.AddControl(Skin<VQK_Button>(id, VQK_radio_button), {.right = 16});
        row.AddControl(0, {}, 1);
    }

    column.AddControl(SkinHeading(IDC_EDITOR_HEADING));
    CL_Container& editor = column.AddContainer(CL_Kind::row, 0, {.top = 4});
    editor.AddControl(Skin<VQK_Edit>(IDC_EDITOR_PATH), {}, 1);
    editor_completion_.Attach(GetDlgItem(window(), IDC_EDITOR_PATH));
    SkinPushButton(IDC_CHOOSE_EDITOR);
    editor.AddControl(Item(IDC_CHOOSE_EDITOR), {.left = 4});
    column.AddControl(SkinNote(IDC_EDITOR_NOTE), below_heading);

    column.AddControl(SkinHeading(IDC_PRINTING_HEADING));
    column.AddControl(Skin<VQK_Button>(IDC_PRINT_SEPARATELY, VQK_check_box), {.top = 4});
}

std::string APP_PrefDlg::ExchangeEditor(DataExchange& data) {
    std::string typed = DisplayPath(preferences_.GetPhotoEditorPath());
    data.Text(IDC_EDITOR_PATH, typed);
    if (typed.empty())
        return typed;
    const std::string path = GetFullPathName(FD_TypedPath(typed));
    if (data.saves() && (!PathFileExists(path) || PathIsDirectory(path)))
        data.Refuse(IDC_EDITOR_PATH, UT_SubstituteParams(LoadText(IDS_NO_SUCH_EDITOR), typed));
    return path;
}

void APP_PrefDlg::DoDataExchange(DataExchange& data) {
    const std::string editor = ExchangeEditor(data); // First, since it may be refused.
    for (const PreferenceChoice& choice : preference_choices) {
        const bool before = choice.read(preferences_) != 0;
        bool is_first = !before;
        bool is_second = before;
        data.Check(choice.buttons[0], is_first);
        data.Check(choice.buttons[1], is_second);
        // One that was never set goes on following the desktop.
        if (is_second != before)
            preferences_.SetBool(choice.key, is_second);
    }
    bool separately = preferences_.GetPrintPagesSeparately();
    data.Check(IDC_PRINT_SEPARATELY, separately);
    if (data.saves()) {
        preferences_.SetPhotoEditorPath(editor);
        preferences_.SetPrintPagesSeparately(separately);
    }
}

void APP_PrefDlg::OnChooseEditor() {
    std::string path = FD_TypedPath(GetDlgItemText(window(), IDC_EDITOR_PATH));
    if (FD_ChoosePhotoEditor(path, window()))
        SetDlgItemText(window(), IDC_EDITOR_PATH, DisplayPath(path));
}
