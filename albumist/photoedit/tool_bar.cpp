#include "albumist/photoedit/tool_bar.h"

#include "albumist/language/commands.h"
#include "albumist/language/panel.h"
#include "albumist/language/photo_editor.h"
#include "albumist/photoedit/adjustments.h"
#include "albumist/photoedit/photo_frame.h"
#include "albumist/photoedit/photo_view.h"
#include "albumist/skins/effect_dialogs.h"
#include "albumist/toolkit/controls/button.h"
#include "albumist/toolkit/controls/slider.h"
#include "albumist/toolkit/layout.h"
#include "albumist/toolkit/statics/static.h"
#include "platform/classes/command_ids.h"
#include "platform/controls/calls.h"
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

constexpr int slider_line = 5;
constexpr int slider_page = 20;

// A double click brings it back to its middle.
class AdjustmentSlider : public VQK_SliderCtrl {
protected:
    const MessageMap& GetMessageMap() const override {
        static constexpr MessageEntry entries[] = {
            OnMessage<WM_LBUTTONDBLCLK, &AdjustmentSlider::OnDoubleClick>()};
        static const MessageMap map = {entries, &VQK_SliderCtrl::GetMessageMap()};
        return map;
    }

private:
    void OnDoubleClick(uint32_t, Point) {
        SetPos(0);
        platform::SendMessage(GetParent(window()), WM_HSCROLL, SB_ENDSCROLL,
                              static_cast<LParam>(window()));
    }
};

} // namespace

const MessageMap& PV_DialogBar::GetMessageMap() const {
    static constexpr MessageEntry entries[] = {
        OnMessage<WM_SETCURSOR, &PV_DialogBar::OnSetCursor>(),
        OnMessage<WM_HELP, &PV_DialogBar::OnHelp>(),
        OnMessage<WM_HSCROLL, &PV_DialogBar::OnSlider>(),
        OnNotify<&PV_DialogBar::OnToolTipText>(TTN_NEEDTEXT, 0, UINT32_MAX),
    };
    static const MessageMap map = {entries, &VQK_Dialog::GetMessageMap()};
    return map;
}

AcceleratorTable PV_DialogBar::GetAccelerators() {
    return frame_.GetDefaultAccelerator();
}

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
    for (const PV_Adjustment& adjustment : PV_adjustments) {
        VQK_SkinControl<VQK_Static>(*this, window(), adjustment.label, font);
        auto* const slider = VQK_SkinControl<AdjustmentSlider>(*this, window(), adjustment.slider,
                                                               skins::lying_thumb_pictures,
                                                               skins::lying_channel_frame);
        slider->SetRange(-PV_slider_end, PV_slider_end);
        slider->SetLineSize(slider_line);
        slider->SetPageSize(slider_page);
    }
    VQK_SkinControl<VQK_Static>(*this, window(), IDC_TOOLS_GAP, font);
    VQK_SkinControl<VQK_Static>(*this, window(), IDC_START_LINE, font, VQK_separator);
}

bool PV_DialogBar::OnInitDialog() {
    const VQK_RedrawLock lock(*this);
    SetWindowText(window(), LoadText(IDS_PHOTO_TOOLS));
    // A message that a tool brings about then belongs to the editor, not to its tools.
    SetWindowExStyle(window(), GetWindowExStyle(window()) | WS_EX_TOOLWINDOW);
    SkinControls();
    LayOut();
    CreateToolTips();
    return false;
}

void PV_DialogBar::LayOut() {
    constexpr uint32_t spare_room = 0;
    constexpr int gap = 6;
    CL_Container root(CL_Kind::column, window());
    const auto add_row = [&](std::initializer_list<uint32_t> ids, int bottom = 0) {
        CL_Container& row = root.AddContainer(CL_Kind::row, 0, {0, 0, gap, bottom});
        for (const uint32_t id : ids) {
            if (id == spare_room)
                row.AddControl(0, {}, 1);
            else
                row.AddControl(GetDlgItem(window(), id), {gap, gap},
                               id == IDC_START_LINE || id == IDC_TOOLS_GAP);
        }
    };
    add_row({ID_CROP, ID_TURN_LEFT, ID_TURN_RIGHT, ID_EDIT_PHOTO_OUTSIDE, IDC_TOOLS_GAP,
             ID_EDIT_UNDO, ID_EDIT_REDO});
    add_row({ID_AUTO_CORRECT});
    CL_Container& sliders = root.AddContainer(CL_Kind::grid, 0, {0, 0, gap, 0});
    for (const PV_Adjustment& adjustment : PV_adjustments) {
        CL_Container& row = sliders.AddContainer(CL_Kind::row, 0, {});
        row.AddControl(GetDlgItem(window(), adjustment.label), {gap, gap}, 0);
        row.AddControl(GetDlgItem(window(), adjustment.slider), {gap, gap}, 1);
    }
    add_row({spare_room, ID_ADJUST_PAGE, ID_ADJUST_ALBUM});
    add_row({IDC_START_LINE});
    add_row({spare_room, ID_PHOTO_DONE, ID_CONTEXT_HELP}, gap);
    CL_FitAndCentreDialog(root, window());
}

// The bar is rarely the active window, so its tips show regardless of that.
void PV_DialogBar::CreateToolTips() {
    tips_ = CreateWindow({.class_name = "tooltips_class32",
                          .style = WS_POPUP | TTS_ALWAYSTIP,
                          .extended_style = WS_EX_NOACTIVATE | WS_EX_TOPMOST,
                          .parent = window()});
    for (const PictureTool& tool : picture_tools) {
        const ToolInfo tip = {
            .flags = TTF_IDISHWND, .window = window(), .id = GetDlgItem(window(), tool.command)};
        AddTool(tips_, tip);
    }
}

// A button without a text has the name of its command for a tip.
void PV_DialogBar::OnToolTipText(NotifyHeader& notice) {
    const auto command = static_cast<unsigned>(GetDlgCtrlID(notice.id));
    const std::string prompt_and_name = LoadText(command);
    static_cast<ToolTipText&>(notice).text = prompt_and_name.substr(prompt_and_name.find('\n') + 1);
}

void PV_DialogBar::ShowAdjustments() {
    for (const PV_Adjustment& adjustment : PV_adjustments)
        SetSliderPosition(GetDlgItem(window(), adjustment.slider),
                          PV_PositionOf(adjustment, frame_.view()->GetAdjustment(adjustment)));
}

// A value may lie beyond the slider's end, or between two of its places. It stays as it is until
// the thumb moves.
void PV_DialogBar::OnSlider(uint32_t code, int, WindowHandle slider) {
    AB_PhotoView* const view = frame_.view();
    if (!view) // The editor closes while the thumb is held.
        return;
    for (const PV_Adjustment& adjustment : PV_adjustments) {
        if (GetDlgItem(window(), adjustment.slider) != slider)
            continue;
        const int position = GetSliderPosition(slider);
        if (position != PV_PositionOf(adjustment, view->GetAdjustment(adjustment)))
            view->Adjust(adjustment, position);
    }
    if (code == SB_ENDSCROLL)
        view->FinishAdjusting();
}

bool PV_DialogBar::PreTranslateMessage(Message& message) {
    if (message.message >= WM_MOUSEFIRST && message.message <= WM_MOUSELAST)
        ShowMouseToTips(tips_, message);
    return VQK_Dialog::PreTranslateMessage(message);
}

// The pointer changes as soon as a tool is chosen, before it has reached the photo.
bool PV_DialogBar::OnSetCursor() {
    return VQK_Dialog::OnSetCursor() || frame_.view()->ShowToolCursor();
}

bool PV_DialogBar::OnHelp() {
    frame_.SendMessage(WM_COMMAND, ID_PHOTO_EDITOR_HELP);
    return true;
}
