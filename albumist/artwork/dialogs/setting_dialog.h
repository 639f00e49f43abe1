// "Edit border...", "Edit frame..." and "Edit clip art..." are one dialog: the colour of a piece of
// artwork, and the particles of its effect with their pictures, size and placement. Each change
// reaches the album at once; the delegate takes them back after Cancel.
//
// A new picture has to be rendered first. Until its file is there the particle is pending: its slot
// and the album keep the old one, and OK waits for it.
//
// setting_dialog.cpp is about colour and placement, setting_dialog_slots.cpp about the particles,
// setting_dialog_layout.cpp about the controls and their places.
#pragma once

#include "albumist/artwork/dialogs/colour_choice.h"
#include "albumist/artwork/dialogs/particle_maker.h"
#include "albumist/toolkit/form_dialog.h"

class L4A_LEWndDelegate;
class L4A_ParticleEffectDelegate;
class VQK_ImageButton;
class VQK_PreviewStatic;

class PAR_SettingDialog : public VQK_FormDialog,
                          public L4A_EffectChangeListener,
                          private AB_Script2ImageFileExporter {
public:
    PAR_SettingDialog(platform::WindowHandle parent, L4A_LEWndDelegate& delegate);

    void ParticleMade(const PAR_ParticleInfo& particle, AB_ImageFileJob job) override;

protected:
    bool OnInitDialog() override;
    void OnOK() override;
    void OnCancel() override;
    const platform::MessageMap& GetMessageMap() const override;

private:
    static constexpr size_t most_slots = 4;

    // ---- Controls and their places
    void SkinControls();
    void SkinParticleGroup();
    void SkinPlacementGroup();
    void PlaceControls();
    unsigned TipOf(unsigned control) const; // 0 for one that says itself what it is for.
    void OnToolTipText(platform::NotifyHeader& header);

    // ---- Colour and placement
    bool HasParticleLayer() const;
    void EffectChanged();
    void ShowPreview();
    void ShowPlacement();
    int GetNumber(unsigned field) const;
    void SetNumber(unsigned field, int number);
    bool IsTyping() const;
    void OnArtworkColour(uint32_t button);
    void OnSlider(uint32_t code, int position, platform::WindowHandle slider);
    void OnFieldLeft(uint32_t field);
    void OnBias();
    void OnRestore();

    // ---- The particles
    std::span<const PAR_ParticleInfo> Slots() const; // The layer's first particles.
    void FillSlots();
    void ShowSlot(size_t slot);
    void ShowSelection();
    void ParticleChanged(size_t slot, const PAR_ParticleInfo& particle);
    void RemovePending(size_t slot);
    void OnImageFileReady(const std::string& file, const std::string& error) override;
    uint32_t AskForKindOfParticle();
    template <class Dialog>
    void ChooseParticle();
    void OnSelectSlot(uint32_t button);
    void OnAddOrReplace();
    void OnRemove();
    void OnRemoveAll();
    void OnTilt();
    void OnParticleColour(uint32_t button);

    L4A_LEWndDelegate& delegate_;
    L4A_ParticleEffectDelegate& effect_;
    VQK_PreviewStatic* preview_ = nullptr;
    PAR_ColourChoice artwork_colours_;
    PAR_ColourChoice particle_colours_;
    std::array<VQK_ImageButton*, most_slots> slot_buttons_ = {};
    size_t selected_slot_ = 0;
    std::map<size_t, PAR_ParticleInfo> pending_particles_; // By slot.
    bool ok_pending_ = false;
    bool takes_typing_ = false; // A field loses the focus when the dialog closes, too.
};
