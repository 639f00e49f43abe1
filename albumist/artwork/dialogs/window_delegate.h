// Stands between "Edit effect..." and the album: holds the selected items, their artwork and its
// effect while a person changes them, and gives everything back after Cancel.
#pragma once

#include "albumist/artwork/effects/effect_info.h"
#include "albumist/artwork/orchestrator/artwork.h"
#include "platform/windows/types.h"

class L4A_LEWndDelegate {
public:
    struct Target {
        std::string script;
        UT_Rect bounds;
    };

    explicit L4A_LEWndDelegate(platform::WindowHandle frame) : frame_(frame) {}
    void SetSelection(std::vector<ici::Root> items, const AO_Artwork& artwork); // At least one.
    void EditParticleEffect();

    // For the dialog, which changes these two and then applies them.
    AO_Artwork& artwork() { return *artwork_; }
    L4A_EffectInfo* GetCurrentInfo(); // Null without a layer that may be changed.
    void RestorePlacement();
    void ApplyEffect();
    std::optional<Target> GetTargetScript() const; // How the first item looks now.

private:
    platform::WindowHandle frame_;
    std::vector<ici::Root> items_;
    RC_Ptr<AO_Artwork> artwork_;
    L4A_EffectInfoArray infos_;
    L4A_EffectInfoArray saved_infos_;
    size_t current_ = 0;
    bool is_applied_ = false;
};
