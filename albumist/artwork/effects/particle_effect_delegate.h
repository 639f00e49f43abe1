// An effect file together with a person's changes to its user layers.
//
//     L4A_ParticleEffectDelegate effect;
//     effect.LoadEffectFile("frames\\hearts.eff");
//     effect.ReadUserLayers(); // Or ApplyEffectInfos, with what the album has kept.
//     effect.SetSizeFactor(0.25);
//     Store(effect.infos());
//
// The setters change the description of the current layer, and there must be one. The document
// gets descriptions only through ApplyEffectInfos: every drawing of the effect loads its own.
#pragma once

#include <memory>

#include "albumist/artwork/effects/effect_info.h"

class LFX_EffectDocument;

class L4A_ParticleEffectDelegate {
public:
    L4A_ParticleEffectDelegate();
    ~L4A_ParticleEffectDelegate();

    bool LoadEffectFile(const std::string& name); // After that it has no descriptions.
    LFX_EffectDocument& document() { return *document_; }

    // Both take a snapshot. The current layer is the first that is marked as selected.
    void ReadUserLayers();
    // What fits no layer or no graphic of the document is kept, and passed over.
    void ApplyEffectInfos(L4A_EffectInfoArray infos);

    const L4A_EffectInfoArray& infos() const { return infos_; }
    const L4A_EffectInfo* GetCurrentInfo() const; // Null without a user layer.

    void SetBiasOption(int option) { current().layer.bias_option = option; }
    void SetBiasDirection(double angle) { current().layer.bias_direction = angle; }
    double GetBiasStrength() const; // From 0 to 1 within the layer's range.
    void SetBiasStrength(double fraction);
    double GetSizeFactor() const; // A smaller factor makes larger particles.
    void SetSizeFactor(double factor);

    // Both are false without such a particle; the first also for one that has no tilt.
    bool ToggleParticleTilt(size_t index);
    // The new one takes place, size and tilt from the old one.
    bool ReplaceParticle(size_t index, const PAR_ParticleInfo& particle);

    void SaveSnapshot() { saved_ = infos_; }
    void RestoreLayer() { current() = saved_.at(current_); }
    void RestorePlacement(); // And the sizes; the pictures stay.

private:
    L4A_EffectInfo& current() { return infos_.at(current_); }
    void TakeOver(L4A_EffectInfoArray infos);

    std::string file_;
    std::unique_ptr<LFX_EffectDocument> document_;
    L4A_EffectInfoArray infos_;
    L4A_EffectInfoArray saved_;
    size_t current_ = 0;
};
