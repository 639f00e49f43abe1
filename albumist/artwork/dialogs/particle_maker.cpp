#include "albumist/artwork/dialogs/particle_maker.h"

#include "albumist/artwork/effects/particle_files.h"

void PAR_ParInfoOp::GenerateParticle(const PAR_Picture& picture) {
    particle_.picture = picture;
    RenameParticleFile(particle_);
    if (std::optional<AB_ImageFileJob> job = PAR_MakeParticleJob(particle_))
        NotifyParticleMade(std::move(*job));
}

void PAR_ParInfoOp::NotifyParticleMade(AB_ImageFileJob job) const {
    listener_.ParticleMade(particle_, std::move(job));
}
