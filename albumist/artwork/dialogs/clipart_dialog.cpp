#include "albumist/artwork/dialogs/clipart_dialog.h"

#include "albumist/artwork/orchestrator/art_orchestrator.h"
#include "albumist/language/artwork.h"
#include "albumist/toolkit/layout.h"

using namespace platform;

PAR_ClipartDialog::PAR_ClipartDialog(int particle_index, WindowHandle parent,
                                     L4A_EffectChangeListener& listener)
    : VQK_FormDialog(IDD_CLIP_ART_PARTICLE, parent), PAR_ParInfoOp(particle_index, listener) {}

const MessageMap& PAR_ClipartDialog::GetMessageMap() const {
    static constexpr MessageEntry entries[] = {
        OnControl<&PAR_ClipartDialog::OnItemClicked>(VQK_ITEM_CLICKED, IDC_PARTICLE_CLIP_ART),
    };
    static const MessageMap map = {entries, &VQK_FormDialog::GetMessageMap()};
    return map;
}

bool PAR_ClipartDialog::OnInitDialog() {
    const VQK_RedrawLock lock(*this);
    VQK_FormDialog::OnInitDialog();
    list_.Init(*this, GetUIFontDesc());
    list_.Create({0, 0, 100, 100}, window(), IDC_PARTICLE_CLIP_ART);
    SetWindowText(list_, GetWindowText(window())); // For those who have it read out.
    SkinButtonRow();
    PlaceControls();
    list_.FillList(*AO_ArtOrchestrator::Current());
    return true;
}

void PAR_ClipartDialog::PlaceControls() {
    constexpr int least_width = 210;
    constexpr int margin = 11;
    CL_Container root(CL_Kind::column, window());
    root.AddControl(0, {.right = least_width});
    CL_Container& list = root.AddContainer(CL_Kind::stack, 0, {}, 1);
    list.AddControl(list_, {margin, margin, margin, 10});
    AddButtonRow(root, {margin, 0, margin, 8});
    // The list takes half of the screen's height that the dialog would leave free.
    const int spare =
        GetWorkArea(GetWindowRect(GetOwner(window()))).height() - root.Measure().height;
    list.AddControl(0, {.top = list.GetMeasuredSize().height + spare / 2});
    CL_FitAndCentreDialog(root, window());
}

void PAR_ClipartDialog::OnItemClicked() {
    if (const RC_Ptr<AO_Artwork> artwork = list_.GetSelectedArtwork())
        GenerateParticle(PAR_ClipartParInfo{artwork->kit_path, artwork->colour});
}
