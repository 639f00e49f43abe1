// Stands between the dialog that edits artwork and the album: holds the selected items, their
// artwork and its effect while a person changes them.
//
// Each change reaches the album at once, and all of them together are one undo step. Cancel takes
// that step back, so every item has again what it had, also where the items differed.
#pragma once

#include "albumist/artwork/effects/page_text.h"
#include "albumist/artwork/effects/particle_effect_delegate.h"
#include "platform/windows/types.h"

class L4A_LEWndDelegate {
public:
    explicit L4A_LEWndDelegate(platform::WindowHandle frame) : frame_(frame) {}
    // The effect is edited as the first of the items that wears the artwork has it.
    void SetSelection(std::vector<ici::Root> items, const AO_Artwork& artwork);
    void EditParticleEffect(); // Nothing without a selection.

    // For the dialog, which changes these two and then applies them.
    AO_Artwork& artwork() { return *artwork_; }
    L4A_ParticleEffectDelegate& effect() { return effect_; }
    void ApplyEffect();
    std::optional<L4A_PageText> GetTargetScript() const; // How it looks now.

private:
    ici::Value GetLustraInfo() const;
    void TakeBack(uint32_t opening_colour);

    platform::WindowHandle frame_;
    std::vector<ici::Root> items_;
    size_t model_ = 0; // The item that is shown.
    RC_Ptr<AO_Artwork> artwork_;
    L4A_ParticleEffectDelegate effect_;
    int opening_undo_index_ = 0;
};
