#include "albumist/artwork/dialogs/setting_dialog.h"

#include <cmath>

#include "albumist/artwork/dialogs/window_delegate.h"
#include "albumist/language/artwork.h"
#include "albumist/toolkit/button.h"
#include "albumist/toolkit/colour_button.h"
#include "albumist/toolkit/combo_box.h"
#include "albumist/toolkit/edit.h"
#include "albumist/toolkit/layout.h"
#include "albumist/toolkit/preview_static.h"
#include "albumist/toolkit/services.h"
#include "albumist/toolkit/slider.h"
#include "albumist/toolkit/static.h"
#include "platform/classes/colour_dialog.h"
#include "platform/dialogs/resource_module.h"
#include "platform/shell/execute.h"

using namespace platform;

namespace {

constexpr int preview_side = 220;
constexpr Size swatch_size = {30, 20};
constexpr Size least_button = {72, 0};
constexpr int full_percent = 100;
constexpr int full_circle = 360;

constexpr unsigned swatch_ids[] = {IDC_ARTWORK_COLOUR_1, IDC_ARTWORK_COLOUR_2, IDC_ARTWORK_COLOUR_3,
                                   IDC_ARTWORK_COLOUR_4};
// In the order of the list's entries.
constexpr int listed_biases[] = {2, 3, 0};
constexpr unsigned bias_texts[] = {IDS_BIAS_TO_EDGE, IDS_BIAS_FROM_EDGE, IDS_BIAS_DIRECTION};
constexpr int direction_bias = 0;
// By the kind of artwork.
constexpr unsigned effect_captions[] = {IDS_EDIT_BORDER_EFFECT, IDS_EDIT_FRAME_EFFECT,
                                        IDS_EDIT_FRAME_EFFECT, IDS_EDIT_CLIP_ART_EFFECT};
constexpr unsigned colour_headings[] = {IDS_BORDER_COLOUR, IDS_FRAME_COLOUR, IDS_FRAME_COLOUR,
                                        IDS_CLIP_ART_COLOUR};
constexpr unsigned placement_rows[][3] = {
    {IDC_PARTICLE_SIZE_LABEL, IDC_PARTICLE_SIZE_SLIDER, IDC_PARTICLE_SIZE},
    {IDC_PARTICLE_BIAS_LABEL, IDC_PARTICLE_BIAS, IDC_PARTICLE_ANGLE},
    {IDC_PARTICLE_STRENGTH_LABEL, IDC_PARTICLE_STRENGTH_SLIDER, IDC_PARTICLE_STRENGTH}};

// Cut off, but 0.29 stays 29 although its product falls a little short.
int PercentOf(double fraction) {
    return static_cast<int>(std::clamp(fraction, 0.0, 1.0) * full_percent + 1e-6);
}

int NumberInField(const L4A_EffectInfo& info, unsigned field) {
    const L4A_LayerInfo& layer = info.layer;
    if (field == IDC_PARTICLE_ANGLE)
        return static_cast<int>(std::fmod(layer.bias_direction, full_circle + 1));
    if (field == IDC_PARTICLE_SIZE)
        return full_percent -
               PercentOf(info.particles.empty() ? 0.5 : info.particles[0].size_factor);
    const double range = layer.bias_strength_high - layer.bias_strength_low;
    return range > 0 ? PercentOf((layer.bias_strength - layer.bias_strength_low) / range) : 0;
}

} // namespace

PAR_SettingDialog::PAR_SettingDialog(WindowHandle parent, L4A_LEWndDelegate& delegate)
    : VQK_Dialog(IDD_EFFECT_SETTINGS, parent), delegate_(delegate) {}

const MessageMap& PAR_SettingDialog::GetMessageMap() const {
    using Dialog = PAR_SettingDialog;
    static constexpr MessageEntry entries[] = {
        OnCommand<&Dialog::OnRecommendedColour>(IDC_ARTWORK_COLOUR_1, IDC_ARTWORK_COLOUR_4),
        OnCommand<&Dialog::OnChooseColour>(IDC_MORE_ARTWORK_COLOURS),
        OnControl<&Dialog::OnBias>(CBN_SELCHANGE, IDC_PARTICLE_BIAS),
        OnControl<&Dialog::OnFieldLeft>(EN_KILLFOCUS, IDC_PARTICLE_ANGLE, IDC_PARTICLE_SIZE),
        OnCommand<&Dialog::OnRestore>(IDC_RESTORE_PLACEMENT),
        OnCommand<&Dialog::OnHelp>(IDHELP),
    };
    static const MessageMap map = {entries, &VQK_Dialog::GetMessageMap()};
    return map;
}

LResult PAR_SettingDialog::WindowProc(uint32_t message, WParam wparam, LParam lparam) {
    if (message == WM_HELP) {
        OnHelp();
        return true;
    }
    // The end of a slider's movement, by the mouse or by a key.
    if (message == WM_HSCROLL && (wparam & 0xFFFF) == SB_ENDSCROLL) {
        for (const auto& [label, slider, field] : placement_rows)
            if (Item(slider) == static_cast<WindowHandle>(lparam))
                SetNumber(field, int(platform::SendMessage(Item(slider), TBM_GETPOS, 0, 0)));
    }
    return VQK_Dialog::WindowProc(message, wparam, lparam);
}

// ---- Making it

WindowHandle PAR_SettingDialog::Item(unsigned id) const {
    return platform::GetDlgItem(window(), id);
}

bool PAR_SettingDialog::OnInitDialog() {
    const VQK_RedrawLock lock(*this);
    VQK_Dialog::OnInitDialog();
    const auto kind = static_cast<size_t>(delegate_.artwork().kind);
    platform::SetWindowText(window(), LoadString(effect_captions[kind]).value_or(""));
    platform::SetWindowText(Item(IDC_ARTWORK_COLOUR_HEADING),
                            LoadString(colour_headings[kind]).value_or(""));
    VQK_ButtonLook look = VQK_push_button;
    look.hint.minimum = least_button;
    for (unsigned id : std::initializer_list<unsigned>{
             IDOK, IDCANCEL, IDHELP, IDC_MORE_ARTWORK_COLOURS, IDC_RESTORE_PLACEMENT})
        VQK_SkinControl<VQK_Button>(*this, window(), id, GetUIFontDesc(), look);
    preview_ = VQK_SkinControl<VQK_PreviewStatic>(*this, window(), IDC_EFFECT_PREVIEW);
    SkinColours();
    SkinPlacement();
    controls_ready_ = true;
    LayoutControls();
    ShowPreview();
    return true;
}

void PAR_SettingDialog::SkinColours() {
    const auto skin = [&](unsigned id, uint32_t colour) {
        return VQK_SkinControl<VQK_ColourButton>(*this, window(), id, skins::swatch_frame, colour,
                                                 true, VQK_SizeHint{swatch_size});
    };
    const AO_Artwork& artwork = delegate_.artwork();
    for (size_t i = 0; i < std::size(swatch_ids); i++) {
        if (i < artwork.recommended_colours.size())
            skin(swatch_ids[i], artwork.recommended_colours[i]);
        else
            platform::ShowWindow(Item(swatch_ids[i]), SW_HIDE);
    }
    chosen_colour_ = skin(IDC_ARTWORK_COLOUR, artwork.colour);
    VQK_SkinControl<VQK_Static>(*this, window(), IDC_ARTWORK_COLOUR_HEADING, GetUIFontDesc());
    if (!artwork.IsRecolourable())
        for (unsigned id :
             {IDC_ARTWORK_COLOUR_HEADING, IDC_ARTWORK_COLOUR, IDC_MORE_ARTWORK_COLOURS})
            platform::ShowWindow(Item(id), SW_HIDE);
}

void PAR_SettingDialog::SkinPlacement() {
    if (!delegate_.GetCurrentInfo()) {
        for (const auto& row : placement_rows)
            for (unsigned id : row)
                platform::ShowWindow(Item(id), SW_HIDE);
        platform::ShowWindow(Item(IDC_RESTORE_PLACEMENT), SW_HIDE);
        return;
    }
    for (const auto& [label, control, field] : placement_rows) {
        VQK_SkinControl<VQK_Static>(*this, window(), label, GetUIFontDesc());
        VQK_SkinControl<VQK_Edit>(*this, window(), field, GetUIFontDesc());
        platform::SendMessage(Item(field), EM_LIMITTEXT, 3, 0);
        if (control != IDC_PARTICLE_BIAS)
            VQK_SkinControl<VQK_SliderCtrl>(*this, window(), control);
    }
    auto* biases =
        VQK_SkinControl<VQK_ComboBox>(*this, window(), IDC_PARTICLE_BIAS, GetUIFontDesc());
    for (unsigned text : bias_texts)
        biases->AddString(LoadString(text).value_or(""));
    ShowPlacement();
}

void PAR_SettingDialog::LayoutControls() {
    if (!controls_ready_)
        return;
    CL_Container root(CL_Kind::column, window());
    CL_Container& column = root.AddContainer(CL_Kind::column, 0, {15, 15, 15, 10});
    CL_Container& upper = column.AddContainer(CL_Kind::row);
    CL_Container& picture = upper.AddContainer(CL_Kind::stack, 0, {}, 1);
    picture.AddControl(0, {.left = preview_side, .top = preview_side});
    picture.AddControl(Item(IDC_EFFECT_PREVIEW));
    if (delegate_.artwork().IsRecolourable())
        AddColours(upper.AddContainer(CL_Kind::column, 0, {.left = 12}));
    if (delegate_.GetCurrentInfo())
        AddPlacement(column);
    CL_Container& buttons = column.AddContainer(CL_Kind::row, 0, {.top = 12});
    buttons.AddControl(0, {}, 1);
    for (unsigned id : {IDOK, IDCANCEL, IDHELP})
        buttons.AddControl(Item(id), {.left = 4});
    CL_FitAndCentreDialog(root, window());
}

void PAR_SettingDialog::AddColours(CL_Container& column) {
    column.AddControl(Item(IDC_ARTWORK_COLOUR_HEADING));
    column.AddControl(Item(IDC_ARTWORK_COLOUR), {.top = 4});
    CL_Container& swatches = column.AddContainer(CL_Kind::row, 0, {.top = 8});
    for (unsigned id : swatch_ids)
        swatches.AddControl(Item(id), {.right = 3});
    column.AddControl(Item(IDC_MORE_ARTWORK_COLOURS), {.top = 8});
}

void PAR_SettingDialog::AddPlacement(CL_Container& column) {
    CL_Container& grid = column.AddContainer(CL_Kind::grid, 0, {.top = 8});
    for (const auto& [label, control, field] : placement_rows) {
        CL_Container& row = grid.AddContainer(CL_Kind::row);
        row.AddControl(Item(label), {.top = 4, .right = 8});
        row.AddControl(Item(control), {.top = 4, .right = 6}, 1);
        row.AddControl(Item(field), {.top = 4});
    }
    column.AddContainer(CL_Kind::row, 0, {.top = 8}).AddControl(Item(IDC_RESTORE_PLACEMENT));
}

// ---- Showing

void PAR_SettingDialog::ShowPlacement() {
    const L4A_EffectInfo& info = *delegate_.GetCurrentInfo();
    for (const auto& [label, control, field] : placement_rows) {
        const int number = NumberInField(info, field);
        platform::SetWindowText(Item(field), std::to_string(number));
        if (control != IDC_PARTICLE_BIAS)
            platform::SendMessage(Item(control), TBM_SETPOS, true, number);
    }
    const int* bias = std::ranges::find(listed_biases, info.layer.bias_option);
    if (bias != std::end(listed_biases))
        platform::SendMessage(Item(IDC_PARTICLE_BIAS), CB_SETCURSEL, WParam(bias - listed_biases),
                              0);
    platform::ShowWindow(Item(IDC_PARTICLE_ANGLE),
                         info.layer.bias_option == direction_bias ? SW_SHOW : SW_HIDE);
}

void PAR_SettingDialog::ShowPreview() {
    if (auto target = delegate_.GetTargetScript())
        preview_->RequestPreview(std::move(target->script), target->bounds);
}

// ---- Changing

void PAR_SettingDialog::EffectChanged() {
    if (delegate_.GetCurrentInfo())
        ShowPlacement();
    delegate_.ApplyEffect();
    ShowPreview();
}

void PAR_SettingDialog::SetColour(uint32_t colour) {
    delegate_.artwork().colour = colour;
    chosen_colour_->SetColour(colour);
    EffectChanged();
}

void PAR_SettingDialog::OnRecommendedColour(uint32_t button) {
    const auto index = size_t(std::ranges::find(swatch_ids, button) - swatch_ids);
    const std::vector<uint32_t>& colours = delegate_.artwork().recommended_colours;
    if (index < std::min(std::size(swatch_ids), colours.size()))
        SetColour(colours[index]);
}

void PAR_SettingDialog::OnChooseColour() {
    CColorDialog dialog(delegate_.artwork().colour, CC_FULLOPEN, window());
    if (dialog.DoModal() == IDOK && dialog.GetColor() != delegate_.artwork().colour)
        SetColour(dialog.GetColor());
}

void PAR_SettingDialog::SetNumber(unsigned field, int number) {
    L4A_EffectInfo& info = *delegate_.GetCurrentInfo();
    if (number == NumberInField(info, field))
        return ShowPlacement();
    L4A_LayerInfo& layer = info.layer;
    const double fraction = double(number) / full_percent;
    if (field == IDC_PARTICLE_ANGLE)
        layer.bias_direction = number;
    else if (field == IDC_PARTICLE_STRENGTH)
        layer.bias_strength =
            std::lerp(layer.bias_strength_low, layer.bias_strength_high, fraction);
    else
        for (PAR_ParticleInfo& particle : info.particles)
            particle.size_factor = std::max(1 - fraction, PAR_ParticleInfo::least_size_factor);
    EffectChanged();
}

void PAR_SettingDialog::OnFieldLeft(uint32_t field) {
    if (!controls_ready_ || !delegate_.GetCurrentInfo())
        return;
    const std::string text = platform::GetWindowText(Item(field));
    const int most = field == IDC_PARTICLE_ANGLE ? full_circle : full_percent;
    const bool is_number = text.size() <= 3 && text.find_first_not_of("0123456789") == text.npos;
    if (is_number && std::atoi(text.c_str()) <= most)
        SetNumber(field, std::atoi(text.c_str()));
    else
        ShowPlacement();
}

void PAR_SettingDialog::OnBias() {
    const LResult entry = platform::SendMessage(Item(IDC_PARTICLE_BIAS), CB_GETCURSEL, 0, 0);
    if (entry < 0)
        return;
    delegate_.GetCurrentInfo()->layer.bias_option = listed_biases[entry];
    EffectChanged();
}

void PAR_SettingDialog::OnRestore() {
    delegate_.RestorePlacement();
    EffectChanged();
}

// ---- Ending. In a field, Enter and Escape end only the typing.

bool PAR_SettingDialog::IsTyping() const {
    return std::ranges::any_of(
        placement_rows, [&](const auto& row) { return Item(row[2]) == platform::GetFocus(); });
}

void PAR_SettingDialog::OnOK() {
    if (IsTyping())
        platform::SetFocus(Item(IDOK));
    else
        VQK_Dialog::OnOK();
}

void PAR_SettingDialog::OnCancel() {
    if (!IsTyping())
        return VQK_Dialog::OnCancel();
    ShowPlacement();
    platform::SetFocus(Item(IDCANCEL));
}

void PAR_SettingDialog::OnHelp() {
    VQK_GetServices().ShowHelp(template_id(), HH_HELP_CONTEXT);
}
