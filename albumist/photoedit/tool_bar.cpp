#include "albumist/photoedit/tool_bar.h"

#include "albumist/language/commands.h"
#include "albumist/language/panel.h"
#include "albumist/language/photo_editor.h"
#include "albumist/toolkit/button.h"
#include "albumist/toolkit/layout.h"
#include "albumist/toolkit/static.h"
#include "platform/classes/command_ids.h"
#include "platform/dialogs/resource_module.h"

using namespace platform;

namespace {

struct PictureTool {
    uint32_t command;
    VQK_StateIds pictures;
};
constexpr PictureTool picture_tools[] = {
    {ID_CROP, skins::crop_tool_pictures},
    {ID_TURN_LEFT, skins::ToolPictures(IDB_TOOL_TURN_LEFT)},
    {ID_TURN_RIGHT, skins::ToolPictures(IDB_TOOL_TURN_RIGHT)},
    {ID_EDIT_PHOTO_OUTSIDE, skins::ToolPictures(IDB_TOOL_OTHER_PROGRAM)},
    {ID_EDIT_UNDO, skins::ToolPictures(IDB_TOOL_UNDO)},
    {ID_EDIT_REDO, skins::ToolPictures(IDB_TOOL_REDO)},
};

} // namespace

bool PV_DialogBar::CreateBar() {
    return Create(IDD_PHOTO_TOOLS, frame_);
}

bool PV_DialogBar::OnCmdMsg(const CommandMessage& command) {
    return VQK_Dialog::OnCmdMsg(command) || frame_.OnCmdMsg(command);
}

void PV_DialogBar::SkinControls() {
    const VQK_FontDesc font = GetUIFontDesc();
    for (const PictureTool& tool : picture_tools)
        VQK_SkinControl<VQK_Button>(*this, window(), tool.command, font,
                                    VQK_ButtonLook{.frame = &skins::command_frame,
                                                   .pictures = &tool.pictures,
                                                   .horizontal = VQK_Align::centre});
    VQK_SkinControl<VQK_Button>(*this, window(), ID_AUTO_CORRECT, font, VQK_check_box);
    for (const uint32_t id : {ID_ADJUST_PAGE, ID_ADJUST_ALBUM, ID_PHOTO_DONE, ID_CONTEXT_HELP})
        VQK_SkinControl<VQK_Button>(*this, window(), id, font, VQK_push_button);
    VQK_SkinControl<VQK_Static>(*this, window(), IDC_TOOLS_GAP, font);
    VQK_SkinControl<VQK_Static>(*this, window(), IDC_START_LINE, font, VQK_separator);
}

bool PV_DialogBar::OnInitDialog() {
    const VQK_RedrawLock lock(*this);
    SetWindowText(window(), LoadString(IDS_PHOTO_TOOLS).value_or(""));
    SkinControls();

    constexpr int gap = 6;
    CL_Container root(CL_Kind::column, window());
    const auto add_row = [&](std::initializer_list<uint32_t> ids, int bottom = 0) {
        CL_Container& row = root.AddContainer(CL_Kind::row, 0, {0, 0, gap, bottom});
        for (const uint32_t id : ids)
            row.AddControl(id ? GetDlgItem(window(), id) : 0, {gap, gap},
                           id == 0 || id == IDC_START_LINE || id == IDC_TOOLS_GAP);
    };
    add_row({ID_CROP, ID_TURN_LEFT, ID_TURN_RIGHT, ID_EDIT_PHOTO_OUTSIDE, IDC_TOOLS_GAP,
             ID_EDIT_UNDO, ID_EDIT_REDO});
    add_row({ID_AUTO_CORRECT});
    add_row({0, ID_ADJUST_PAGE, ID_ADJUST_ALBUM});
    add_row({IDC_START_LINE});
    add_row({0, ID_PHOTO_DONE, ID_CONTEXT_HELP}, gap);
    CL_FitAndCentreDialog(root, window());
    return false;
}
