#include "albumist/artwork/dialogs/setting_dialog.h"

#include "albumist/LustraEffects/Lfx/particle_params.h"
#include "albumist/artwork/dialogs/setting_controls.h"
#include "albumist/artwork/dialogs/window_delegate.h"
#include "albumist/toolkit/statics/preview_static.h"
#include "platform/controls/calls.h"
#include "platform/dialogs/resource_module.h"

using namespace platform;
using namespace setting_controls;

namespace {

constexpr int full_circle = 360;

struct ListedBias {
    int option;
    unsigned text;
};
constexpr ListedBias listed_biases[] = {{LFX_Placement::to_edge, IDS_BIAS_TO_EDGE},
                                        {LFX_Placement::from_edge, IDS_BIAS_FROM_EDGE},
                                        {LFX_Placement::direction, IDS_BIAS_DIRECTION}};

// Cut off, but 0.29 stays 29 although its product falls a little short.
int PercentOf(double fraction) {
    return static_cast<int>(std::clamp(fraction, 0.0, 1.0) * full_percent + 1e-6);
}

} // namespace

PAR_SettingDialog::PAR_SettingDialog(WindowHandle parent, L4A_LEWndDelegate& delegate)
    : VQK_FormDialog(IDD_EFFECT_SETTINGS, parent), delegate_(delegate), effect_(delegate.effect()),
      artwork_colours_(artwork_colours), particle_colours_(particle_colours) {}

const MessageMap& PAR_SettingDialog::GetMessageMap() const {
    using Dialog = PAR_SettingDialog;
    static constexpr MessageEntry entries[] = {
        OnCommand<&Dialog::OnArtworkColour>(IDC_ARTWORK_COLOUR_1, IDC_MORE_ARTWORK_COLOURS),
        OnCommand<&Dialog::OnSelectSlot>(IDC_SLOT_1, IDC_SLOT_4),
        OnCommand<&Dialog::OnAddOrReplace>(IDC_REPLACE_PARTICLE),
        OnCommand<&Dialog::OnRemove>(IDC_REMOVE_PARTICLE),
        OnCommand<&Dialog::OnRemoveAll>(IDC_REMOVE_ALL_PARTICLES),
        OnCommand<&Dialog::OnTilt>(IDC_TILT_PARTICLE),
        OnCommand<&Dialog::OnParticleColour>(IDC_MORE_PARTICLE_COLOURS, IDC_PARTICLE_COLOUR_4),
        OnMessage<WM_HSCROLL, &Dialog::OnSlider>(),
        OnControl<&Dialog::OnBias>(CBN_SELCHANGE, IDC_PARTICLE_BIAS),
        OnControl<&Dialog::OnFieldLeft>(EN_KILLFOCUS, IDC_PARTICLE_ANGLE, IDC_PARTICLE_SIZE),
        OnCommand<&Dialog::OnRestore>(IDC_RESTORE_PLACEMENT),
        OnNotify<&Dialog::OnToolTipText>(TTN_NEEDTEXT, 0, UINT32_MAX),
    };
    static const MessageMap map = {entries, &VQK_FormDialog::GetMessageMap()};
    return map;
}

bool PAR_SettingDialog::HasParticleLayer() const {
    return effect_.GetCurrentInfo() != nullptr;
}

bool PAR_SettingDialog::OnInitDialog() {
    const VQK_RedrawLock lock(*this);
    VQK_FormDialog::OnInitDialog();
    SkinControls();
    artwork_colours_.Show(&delegate_.artwork());
    artwork_colours_.HideDisabled();
    PlaceControls();
    if (HasParticleLayer()) {
        for (const ListedBias& bias : listed_biases)
            AddComboText(Item(IDC_PARTICLE_BIAS), LoadText(bias.text));
        if (const double strength = effect_.GetBiasStrength(); strength < 0 || strength > 1)
            effect_.SetBiasStrength(std::clamp(strength, 0.0, 1.0));
        ShowPlacement();
        FillSlots();
        takes_typing_ = true;
    }
    ShowPreview();
    SetFocus(Item(IDOK));
    return false;
}

void PAR_SettingDialog::EffectChanged() {
    delegate_.ApplyEffect();
    ShowPreview();
}

void PAR_SettingDialog::ShowPreview() {
    if (std::optional<L4A_PageText> target = delegate_.GetTargetScript())
        preview_->RequestPreview(std::move(target->script), target->bounds);
}

void PAR_SettingDialog::OnArtworkColour(uint32_t button) {
    if (const std::optional<uint32_t> colour = artwork_colours_.Choose(button)) {
        delegate_.artwork().colour = *colour;
        EffectChanged();
    }
}

// ---- Size and placement

int PAR_SettingDialog::GetNumber(unsigned field) const {
    if (field == IDC_PARTICLE_SIZE)
        return full_percent - PercentOf(effect_.GetSizeFactor());
    if (field == IDC_PARTICLE_STRENGTH)
        return PercentOf(effect_.GetBiasStrength());
    const double angle = effect_.GetCurrentInfo()->layer.bias_direction;
    return static_cast<int>(std::clamp<double>(angle, -full_circle, full_circle));
}

void PAR_SettingDialog::SetNumber(unsigned field, int number) {
    if (number == GetNumber(field))
        return ShowPlacement();
    const double fraction = double(number) / full_percent;
    if (field == IDC_PARTICLE_SIZE)
        effect_.SetSizeFactor(1 - fraction);
    else if (field == IDC_PARTICLE_STRENGTH)
        effect_.SetBiasStrength(fraction);
    else
        effect_.SetBiasDirection(number);
    ShowPlacement();
    EffectChanged();
}

void PAR_SettingDialog::ShowPlacement() {
    const VQK_RedrawLock lock(*this);
    for (const PlacementRow& row : slider_rows) {
        SetDlgItemText(window(), row.field, std::to_string(GetNumber(row.field)));
        SetSliderPosition(Item(row.control), GetNumber(row.field));
    }
    const int option = effect_.GetCurrentInfo()->layer.bias_option;
    const ListedBias* bias = std::ranges::find(listed_biases, option, &ListedBias::option);
    const ptrdiff_t entry = bias == std::end(listed_biases) ? -1 : bias - listed_biases;
    SetComboChoice(Item(IDC_PARTICLE_BIAS), static_cast<int>(entry));

    const bool has_angle = option == LFX_Placement::direction;
    SetDlgItemText(window(), IDC_PARTICLE_ANGLE,
                   has_angle ? std::to_string(GetNumber(IDC_PARTICLE_ANGLE)) : "");
    ShowWindow(Item(IDC_PARTICLE_ANGLE), has_angle ? SW_SHOW : SW_HIDE);
}

// The number follows the thumb; the effect only when the mouse or the key lets go of it.
void PAR_SettingDialog::OnSlider(uint32_t code, int, WindowHandle slider) {
    const unsigned field = slider == Item(size_row.control) ? size_row.field : strength_row.field;
    const int position = GetSliderPosition(slider);
    if (code == SB_ENDSCROLL)
        SetNumber(field, position);
    else
        SetDlgItemText(window(), field, std::to_string(position));
}

void PAR_SettingDialog::OnFieldLeft(uint32_t field) {
    if (!takes_typing_ || !(GetWindowStyle(Item(field)) & WS_VISIBLE))
        return;
    const std::string text = GetDlgItemText(window(), field);
    const int most = field == IDC_PARTICLE_ANGLE ? full_circle : full_percent;
    const bool is_number = text.size() <= 3 && text.find_first_not_of("0123456789") == text.npos;
    if (is_number && std::atoi(text.c_str()) <= most)
        SetNumber(field, std::atoi(text.c_str()));
    else
        ShowPlacement();
}

void PAR_SettingDialog::OnBias() {
    const int entry = GetComboChoice(Item(IDC_PARTICLE_BIAS));
    if (entry < 0)
        return;
    SetFocus(Item(IDC_PARTICLE_BIAS)); // An angle that is being typed counts before it is hidden.
    effect_.SetBiasOption(listed_biases[entry].option);
    ShowPlacement();
    EffectChanged();
}

void PAR_SettingDialog::OnRestore() {
    effect_.RestorePlacement();
    ShowPlacement();
    EffectChanged();
}

// ---- Ending. In a field, Enter and Escape end only the typing.

bool PAR_SettingDialog::IsTyping() const {
    return std::ranges::any_of(placement_rows,
                               [&](const auto& row) { return Item(row.field) == GetFocus(); });
}

void PAR_SettingDialog::OnOK() {
    if (IsTyping()) {
        SetFocus(Item(IDOK));
        return;
    }
    ok_pending_ = !pending_particles_.empty();
    if (!ok_pending_) {
        takes_typing_ = false;
        VQK_FormDialog::OnOK();
    }
}

void PAR_SettingDialog::OnCancel() {
    if (IsTyping()) {
        ShowPlacement();
        SetFocus(Item(IDOK));
        return;
    }
    ok_pending_ = takes_typing_ = false;
    for (size_t slot = 0; slot < most_slots; slot++)
        RemovePending(slot);
    VQK_FormDialog::OnCancel();
}
