// How a new particle gets from the dialog in which it is chosen into the effect. The dialog names
// its file and makes its page text; the listener has it rendered, and takes it in when it is there.
#pragma once

#include "albumist/artwork/effects/image_file_exporter.h"
#include "albumist/artwork/effects/particle_info.h"

class L4A_EffectChangeListener {
public:
    // It takes the place of any earlier one for its `particle_index`.
    virtual void ParticleMade(const PAR_ParticleInfo& particle, AB_ImageFileJob job) = 0;

protected:
    ~L4A_EffectChangeListener() = default;
};

// For whoever makes particles for one place of a layer.
class PAR_ParInfoOp {
public:
    PAR_ParInfoOp(int particle_index, L4A_EffectChangeListener& listener)
        : particle_{.particle_index = particle_index}, listener_(listener) {}

    const PAR_ParticleInfo& GetParticleInfo() const { return particle_; } // The newest.
    // Each time under a fresh name. One whose artwork or photo has gone is not made.
    void GenerateParticle(const PAR_Picture& picture);

private:
    void NotifyParticleMade(AB_ImageFileJob job) const;

    PAR_ParticleInfo particle_;
    L4A_EffectChangeListener& listener_;
};
