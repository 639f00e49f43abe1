#include "albumist/settings/dialogs/margins_dialog.h"

#include <algorithm>
#include <functional>

#include "albumist/foundation/preferences.h"
#include "albumist/foundation/script_value.h"
#include "albumist/foundation/text.h"
#include "albumist/language/settings.h"
#include "albumist/settings/dialogs/margins_preview.h"
#include "albumist/settings/orchestrator.h"
#include "albumist/settings/printer/texts.h"
#include "albumist/toolkit/controls/edit.h"
#include "albumist/toolkit/layout.h"

using namespace platform;

namespace {

// The focus is in a field now. It is posted, since no message can be shown while the focus moves.
constexpr uint32_t WM_MARGIN_FIELD_ENTERED = WM_USER + 100;

constexpr double inches_in_a_millimetre = 1 / 25.4;
constexpr int least_preview_width = 160;
constexpr ASG_MarginsPreview::Look margins_preview_look = {
    .border = 5, .page = skins::white, .outline = skins::line, .inside = RGB(194, 200, 216)};

// By side.
struct MarginControls {
    unsigned label;
    unsigned field;
    unsigned unit;
    unsigned least;
    unsigned name;
    unsigned half_button; // Uses the half of the page at this side.
};
constexpr MarginControls margin_controls[] = {
    {IDC_TOP_MARGIN_LABEL, IDC_TOP_MARGIN, IDC_TOP_MARGIN_UNIT, IDC_TOP_MARGIN_LEAST,
     IDS_MARGIN_TOP, IDC_USE_TOP_HALF},
    {IDC_BOTTOM_MARGIN_LABEL, IDC_BOTTOM_MARGIN, IDC_BOTTOM_MARGIN_UNIT, IDC_BOTTOM_MARGIN_LEAST,
     IDS_MARGIN_BOTTOM, IDC_USE_BOTTOM_HALF},
    {IDC_LEFT_MARGIN_LABEL, IDC_LEFT_MARGIN, IDC_LEFT_MARGIN_UNIT, IDC_LEFT_MARGIN_LEAST,
     IDS_MARGIN_LEFT, IDC_USE_LEFT_HALF},
    {IDC_RIGHT_MARGIN_LABEL, IDC_RIGHT_MARGIN, IDC_RIGHT_MARGIN_UNIT, IDC_RIGHT_MARGIN_LEAST,
     IDS_MARGIN_RIGHT, IDC_USE_RIGHT_HALF},
};

struct MarginPreset {
    unsigned button;
    void (ASG_Orchestrator::*use)();
};
constexpr MarginPreset margin_presets[] = {
    {IDC_AUTOMATIC_MARGINS, &ASG_Orchestrator::SetAllAutomatic},
    {IDC_LEAST_MARGINS, &ASG_Orchestrator::UseMinimumMargins},
    {IDC_USE_TOP_HALF, &ASG_Orchestrator::UseTopHalf},
    {IDC_USE_BOTTOM_HALF, &ASG_Orchestrator::UseBottomHalf},
    {IDC_USE_LEFT_HALF, &ASG_Orchestrator::UseLeftHalf},
    {IDC_USE_RIGHT_HALF, &ASG_Orchestrator::UseRightHalf},
};

} // namespace

DLG_MarginsDlg::DLG_MarginsDlg(ASG_Orchestrator& settings, WindowHandle parent)
    : DLG_SettingsDialog(IDD_PAGE_MARGINS, settings, parent) {
    const bool inches = settings.preferences().GetMeasurementUnits() != 0;
    unit_ = ASG_Text(inches ? IDS_INCHES : IDS_MILLIMETRES);
    for (UT_ScaledValue& value : values_)
        value.SetScale(inches ? inches_in_a_millimetre : 1);
}

const MessageMap& DLG_MarginsDlg::GetMessageMap() const {
    using Dialog = DLG_MarginsDlg;
    static constexpr MessageEntry entries[] = {
        OnControl<&Dialog::OnFieldFocused>(EN_SETFOCUS, IDC_LEFT_MARGIN, IDC_BOTTOM_MARGIN),
        OnMessage<WM_MARGIN_FIELD_ENTERED, &Dialog::OnFieldEntered>(),
        OnCommand<&Dialog::OnEqualise>(IDC_EQUAL_TOP_AND_BOTTOM),
        OnCommand<&Dialog::OnEqualise>(IDC_EQUAL_LEFT_AND_RIGHT),
        OnCommand<&Dialog::OnPreset>(IDC_AUTOMATIC_MARGINS),
        OnCommand<&Dialog::OnPreset>(IDC_LEAST_MARGINS),
        OnCommand<&Dialog::OnPreset>(IDC_USE_TOP_HALF),
        OnCommand<&Dialog::OnPreset>(IDC_USE_BOTTOM_HALF),
        OnCommand<&Dialog::OnPreset>(IDC_USE_LEFT_HALF),
        OnCommand<&Dialog::OnPreset>(IDC_USE_RIGHT_HALF),
    };
    static const MessageMap map = {entries, &DLG_SettingsDialog::GetMessageMap()};
    return map;
}

// ---- Making it

void DLG_MarginsDlg::SkinControls() {
    for (const MarginPreset& preset : margin_presets)
        SkinButtons({preset.button});
    SkinButtons({IDC_EQUAL_TOP_AND_BOTTOM, IDC_EQUAL_LEFT_AND_RIGHT});
    for (const MarginControls& side : margin_controls) {
        SkinLabels({side.label, side.unit, side.least});
        VQK_SkinControl<VQK_Edit>(*this, window(), side.field, GetUIFontDesc());
        ShowText(side.unit, unit_);
    }
    SkinLabels({IDC_MARGINS_PREVIEW_HEADING, IDC_ALL_MARGINS_HEADING, IDC_HALF_PAGE_HEADING,
                IDC_EQUAL_MARGINS_HEADING, IDC_VERTICAL_MARGINS_HEADING, IDC_VERTICAL_LEAST_HEADING,
                IDC_HORIZONTAL_MARGINS_HEADING, IDC_HORIZONTAL_LEAST_HEADING});
    SkinNotes({IDC_MARGINS_PREVIEW_NOTE, IDC_MARGINS_MIDDLE_NOTE, IDC_MARGINS_LEAST_NOTE});
    preview_ = VQK_SkinControl<ASG_MarginsPreview>(*this, window(), IDC_MARGINS_PREVIEW,
                                                   margins_preview_look);
}

void DLG_MarginsDlg::AddToLayout(CL_Container& column) {
    CL_Container& upper = column.AddContainer(CL_Kind::row);
    CL_Container& picture = upper.AddContainer(CL_Kind::column, 0, {.right = 10}, 1);
    picture.AddControl(Item(IDC_MARGINS_PREVIEW_HEADING), {.right = 6});
    picture.AddControl(0, {.left = least_preview_width});
    picture.AddControl(Item(IDC_MARGINS_PREVIEW), {.top = 4}, 1);
    AddPresets(upper.AddContainer(CL_Kind::column, 0, {.left = 6}));
    column.AddControl(Item(IDC_MARGINS_PREVIEW_NOTE), {.top = 10, .bottom = 10});

    CL_Container& fields = column.AddContainer(CL_Kind::row);
    AddFields(fields.AddContainer(CL_Kind::grid), ASG_top);
    fields.AddControl(Item(IDC_MARGINS_MIDDLE_NOTE), {.left = 15, .right = 15});
    AddFields(fields.AddContainer(CL_Kind::grid), ASG_left);
    column.AddControl(Item(IDC_MARGINS_LEAST_NOTE), {.top = 12});
}

void DLG_MarginsDlg::AddPresets(CL_Container& column) {
    const auto add = [&](unsigned heading, int space_above, Ids buttons) {
        column.AddControl(Item(heading), {.top = space_above});
        for (unsigned button : buttons)
            column.AddControl(Item(button), {.left = 15, .top = 4});
    };
    add(IDC_ALL_MARGINS_HEADING, 0, {IDC_AUTOMATIC_MARGINS, IDC_LEAST_MARGINS});
    add(IDC_HALF_PAGE_HEADING, 10,
        {IDC_USE_TOP_HALF, IDC_USE_BOTTOM_HALF, IDC_USE_LEFT_HALF, IDC_USE_RIGHT_HALF});
    add(IDC_EQUAL_MARGINS_HEADING, 10, {IDC_EQUAL_TOP_AND_BOTTOM, IDC_EQUAL_LEFT_AND_RIGHT});
}

void DLG_MarginsDlg::AddFields(CL_Container& grid, ASG_Side first) {
    const auto add_row = [&](WindowHandle label, WindowHandle field, WindowHandle unit,
                             WindowHandle least) {
        CL_Container& row = grid.AddContainer(CL_Kind::row);
        row.AddControl(label, {.top = 4, .right = 15});
        row.AddControl(field, {.top = 4});
        row.AddControl(unit, {.left = 4, .top = 4});
        row.AddControl(least, {.left = 15, .top = 4});
    };
    if (first == ASG_top)
        add_row(0, Item(IDC_VERTICAL_MARGINS_HEADING), 0, Item(IDC_VERTICAL_LEAST_HEADING));
    else
        add_row(0, Item(IDC_HORIZONTAL_MARGINS_HEADING), 0, Item(IDC_HORIZONTAL_LEAST_HEADING));
    for (ASG_Side side : {first, OppositeSide(first)}) {
        const MarginControls& ids = margin_controls[side];
        add_row(Item(ids.label), Item(ids.field), Item(ids.unit), Item(ids.least));
    }
}

// ---- Showing

void DLG_MarginsDlg::ShowSettings() {
    UpdateValues();
    UpdateLabels();
    preview_->UpdatePreview(settings_);
}

// What is printed beyond the edge is shown as no margin.
void DLG_MarginsDlg::UpdateValues() {
    for (ASG_Side side : ASG_all_sides) {
        UT_ScaledValue& value = values_[side];
        value.SetMinimum(std::max(0.0, settings_.GetPageLimits()[side]));
        value.SetMaximum(std::max(0.0, settings_.GetMaxMargins()[side]));
        value.SetValue(settings_.GetMargins()[side]);
        ShowText(margin_controls[side].field, value.GetValueText());
        ShowText(margin_controls[side].least, value.GetMinimumText() + " " + unit_);
    }
}

void DLG_MarginsDlg::UpdateLabels() {
    for (const MarginControls& side : margin_controls)
        ShowText(side.label, ASG_Text(side.name));
    ShowText(IDC_USE_LEFT_HALF, ASG_Text(IDS_LEFT_HALF));
    ShowText(IDC_USE_RIGHT_HALF, ASG_Text(IDS_RIGHT_HALF));

    const ASG_SwapMode swap = settings_.GetSwapMode();
    if (swap == ASG_SwapMode::none)
        return;
    const ASG_Side bound = swap == ASG_SwapMode::left_and_right ? ASG_left : ASG_top;
    const MarginControls& inside = margin_controls[bound];
    const MarginControls& outside = margin_controls[OppositeSide(bound)];
    ShowText(inside.label, ASG_Text(IDS_MARGIN_INSIDE));
    ShowText(outside.label, ASG_Text(IDS_MARGIN_OUTSIDE));
    ShowText(inside.half_button, ASG_Text(IDS_INSIDE_HALF));
    ShowText(outside.half_button, ASG_Text(IDS_OUTSIDE_HALF));
}

// ---- Changing

void DLG_MarginsDlg::DoDataExchange(DataExchange& data) {
    if (!data.saves() || !edited_)
        return;
    const ASG_Side side = *edited_;
    const unsigned field = margin_controls[side].field;
    UT_ScaledValue& value = values_[side];
    const UT_ScaledValue::Reading reading = value.SetFromText(platform::GetWindowText(Item(field)));

    // No margin means as far beyond the edge as the printer goes.
    const bool none = IsNearlyEqual(value.GetValue(), 0);
    settings_.SetMargin(side, none ? settings_.GetLowestMargins()[side] : value.GetValue());
    if (reading == UT_ScaledValue::below_minimum || reading == UT_ScaledValue::above_maximum) {
        data.Refuse(field, UT_SubstituteParams(ASG_Text(IDS_MARGIN_OUT_OF_RANGE),
                                               value.GetMinimumText(), value.GetMaximumText()));
    }
}

bool DLG_MarginsDlg::PreTranslateMessage(Message& message) {
    // The Tab key does not lead away from a number that is refused.
    if (message.message == WM_KEYDOWN && message.wparam == VK_TAB && !UpdateData())
        return true;
    return DLG_SettingsDialog::PreTranslateMessage(message);
}

void DLG_MarginsDlg::OnFieldFocused(uint32_t field) {
    platform::PostMessage(window(), WM_MARGIN_FIELD_ENTERED, field, 0);
}

void DLG_MarginsDlg::OnFieldEntered(WParam field, LParam) {
    for (ASG_Side side : ASG_all_sides) {
        if (margin_controls[side].field == field && side != edited_ && UpdateData())
            edited_ = side;
    }
}

void DLG_MarginsDlg::OnPreset(uint32_t button) {
    for (const MarginPreset& preset : margin_presets) {
        if (preset.button == button)
            std::invoke(preset.use, settings_);
    }
}

void DLG_MarginsDlg::OnEqualise(uint32_t button) {
    if (!UpdateData())
        return;
    // Symmetry makes them equal; without it they may differ again later.
    for (bool on : {true, false}) {
        if (button == IDC_EQUAL_TOP_AND_BOTTOM)
            settings_.SetVerticalSymmetry(on);
        else
            settings_.SetHorizontalSymmetry(on);
    }
}
