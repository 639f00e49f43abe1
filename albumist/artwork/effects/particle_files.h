// The picture files of clip-art and photo particles: their names, their page texts, and making
// those that are missing. Whatever path an album names, files are written only into the particle
// folder.
#pragma once

#include "albumist/artwork/effects/effect_info.h"
#include "albumist/artwork/effects/image_file_exporter.h"
#include "albumist/artwork/orchestrator/artwork.h"

constexpr double PAR_resolution = 2.8346; // Pixels for each millimetre.

// The clip art or the mask; null when it is not on this computer.
RC_Ptr<AO_Artwork> PAR_FindArtwork(const PAR_ParticleInfo& particle);
// Gives it a name that no file has and that was not handed out in this run.
void PAR_RenameParticleFile(PAR_ParticleInfo& particle);
// Nothing when its artwork or its photo is missing, or no album is open.
std::optional<AB_ImageFileJob> PAR_MakeParticleJob(const PAR_ParticleInfo& particle);
// Renders what is missing and waits for it. Particles may get other names on the way.
void PAR_GenerateParticles(L4A_EffectInfoArray& infos);
