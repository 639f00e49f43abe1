// The particles in the dialog that edits artwork: four slots, of which one is selected and can be
// changed.

#include "albumist/artwork/dialogs/clipart_dialog.h"
#include "albumist/artwork/dialogs/photo_dialog.h"
#include "albumist/artwork/dialogs/setting_controls.h"
#include "albumist/artwork/dialogs/setting_dialog.h"
#include "albumist/artwork/effects/particle_effect_delegate.h"
#include "albumist/artwork/effects/particle_files.h"
#include "albumist/toolkit/controls/image_button.h"
#include "albumist/toolkit/plain/message_boxes.h"
#include "platform/dialogs/track_menu.h"

using namespace platform;
using namespace setting_controls;

// ---- Showing

std::span<const PAR_ParticleInfo> PAR_SettingDialog::Slots() const {
    const std::span particles = effect_.GetCurrentInfo()->particles;
    return particles.first(std::min(particles.size(), most_slots));
}

void PAR_SettingDialog::FillSlots() {
    PAR_GenOrchestrator files;
    for (size_t slot = 0; slot < Slots().size(); slot++) {
        PAR_ParticleInfo particle = Slots()[slot];
        files.AddParticle(particle);
        effect_.ReplaceParticle(slot, particle);
    }
    files.WaitAll();
    for (size_t slot = 0; slot < most_slots; slot++) {
        if (slot < Slots().size())
            ShowSlot(slot);
        else
            EnableWindow(*slot_buttons_[slot], false);
    }
    const std::span slots = Slots();
    const auto empty = std::ranges::find(slots, false, &PAR_ParticleInfo::HasFile);
    selected_slot_ = empty == slots.end() ? 0 : size_t(empty - slots.begin());
    ShowSelection();
}

void PAR_SettingDialog::ShowSlot(size_t slot) {
    const PAR_ParticleInfo& particle = Slots()[slot];
    slot_buttons_[slot]->LoadImageFile(particle.GetFullPath());
    slot_buttons_[slot]->ShowImage(particle.HasFile() && particle.is_tilted);
}

// And everything else that depends on what the slots hold.
void PAR_SettingDialog::ShowSelection() {
    const VQK_RedrawLock lock(*this);
    const auto enable = [this](unsigned id, bool enabled) { EnableWindow(Item(id), enabled); };
    const bool has_slots = !Slots().empty();
    const bool has_files = std::ranges::any_of(Slots(), &PAR_ParticleInfo::HasFile);
    const PAR_ParticleInfo particle = has_slots ? Slots()[selected_slot_] : PAR_ParticleInfo();
    if (has_slots)
        CheckRadioButton(window(), IDC_SLOT_1, IDC_SLOT_4, IDC_SLOT_1 + selected_slot_);
    const unsigned verb = particle.HasFile() ? IDS_REPLACE_PARTICLE : IDS_ADD_PARTICLE;
    SetDlgItemText(window(), IDC_REPLACE_PARTICLE, LoadText(verb));
    enable(IDC_REPLACE_PARTICLE, has_slots);
    enable(IDC_REMOVE_PARTICLE, particle.HasFile());
    enable(IDC_REMOVE_ALL_PARTICLES, has_files);
    enable(IDC_TILT_PARTICLE, particle.CanTilt());

    const auto* clipart = particle.As<PAR_ClipartParInfo>();
    particle_colours_.Show(clipart ? clipart->GetArtwork().get() : nullptr);

    enable(IDC_PLACEMENT_HEADING, has_files);
    enable(IDC_RESTORE_PLACEMENT, has_files);
    for (const PlacementRow& row : placement_rows)
        for (const unsigned id : {row.label, row.control, row.field})
            enable(id, has_files);
}

// ---- Pictures that are on their way

void PAR_SettingDialog::ParticleMade(const PAR_ParticleInfo& particle, AB_ImageFileJob job) {
    const auto slot = static_cast<size_t>(particle.particle_index);
    if (const auto earlier = pending_particles_.extract(slot))
        CancelFile(earlier.mapped().GetFullPath());
    pending_particles_[slot] = particle;
    RenderScriptToFile(std::move(job));
}

void PAR_SettingDialog::RemovePending(size_t slot) {
    const auto pending = pending_particles_.extract(slot);
    if (!pending)
        return;
    CancelFile(pending.mapped().GetFullPath());
    if (pending_particles_.empty() && std::exchange(ok_pending_, false))
        platform::PostMessage(window(), WM_COMMAND, IDOK, static_cast<LParam>(Item(IDOK)));
}

void PAR_SettingDialog::OnImageFileReady(const std::string& file, const std::string& error) {
    const auto pending = std::ranges::find(
        pending_particles_, file, [](const auto& entry) { return entry.second.GetFullPath(); });
    if (pending == pending_particles_.end())
        return;
    const auto [slot, particle] = *pending;
    if (error.empty())
        return ParticleChanged(slot, particle);
    ShowSelection();
    ShowErrorMessage(IDS_CANNOT_MAKE_PARTICLE, error);
    RemovePending(slot);
}

void PAR_SettingDialog::ParticleChanged(size_t slot, const PAR_ParticleInfo& particle) {
    RemovePending(slot);
    effect_.ReplaceParticle(slot, particle);
    ShowSlot(slot);
    ShowSelection();
    EffectChanged();
}

// ---- The buttons

void PAR_SettingDialog::OnSelectSlot(uint32_t button) {
    if (button - IDC_SLOT_1 < Slots().size())
        selected_slot_ = button - IDC_SLOT_1;
    ShowSelection();
}

uint32_t PAR_SettingDialog::AskForKindOfParticle() {
    const Rect button = GetWindowRect(Item(IDC_REPLACE_PARTICLE));
    const MenuHandle bar = LoadMenu(IDM_KINDS_OF_PARTICLE);
    SetCursorPos({button.left + 8, button.bottom + 8}); // Onto the first item.
    const uint32_t command =
        TrackPopupMenu(GetSubMenu(bar, 0), {button.left, button.bottom + 1}, window());
    DestroyMenu(bar);
    return command;
}

template <class Dialog>
void PAR_SettingDialog::ChooseParticle() {
    const size_t slot = selected_slot_;
    const PAR_ParticleInfo held = Slots()[slot];
    Dialog dialog(static_cast<int>(slot), window(), *this);
    if (dialog.DoModal() == IDOK || !dialog.GetParticleInfo().HasFile())
        return;
    RemovePending(slot);
    if (Slots()[slot].particle_file_path != held.particle_file_path)
        ParticleChanged(slot, held);
}

void PAR_SettingDialog::OnAddOrReplace() {
    ok_pending_ = false; // The person has thought better of it.
    const uint32_t command = AskForKindOfParticle();
    if (command == ID_CLIP_ART_PARTICLE)
        ChooseParticle<PAR_ClipartDialog>();
    else if (command == ID_PHOTO_PARTICLE)
        ChooseParticle<PAR_FileDialog>();
}

void PAR_SettingDialog::OnRemove() {
    ParticleChanged(selected_slot_, {});
}

void PAR_SettingDialog::OnRemoveAll() {
    for (size_t slot = 0; slot < Slots().size(); slot++) {
        RemovePending(slot);
        effect_.ReplaceParticle(slot, {});
        ShowSlot(slot);
    }
    selected_slot_ = 0;
    ShowSelection();
    EffectChanged();
}

void PAR_SettingDialog::OnTilt() {
    if (!effect_.ToggleParticleTilt(selected_slot_))
        return;
    slot_buttons_[selected_slot_]->ShowImage(Slots()[selected_slot_].is_tilted);
    EffectChanged();
}

void PAR_SettingDialog::OnParticleColour(uint32_t button) {
    const std::optional<uint32_t> colour = particle_colours_.Choose(button);
    const auto* clipart = Slots()[selected_slot_].As<PAR_ClipartParInfo>();
    if (colour && clipart)
        PAR_ParInfoOp(static_cast<int>(selected_slot_), *this)
            .GenerateParticle(PAR_ClipartParInfo{clipart->artwork_file, *colour});
}
