// The picture files of clip-art and photo particles: their names, their page texts, and making
// those that are missing. Whatever path an album names, files are written only into the particle
// folder.
#pragma once

#include "albumist/artwork/effects/image_file_exporter.h"
#include "albumist/artwork/effects/particle_info.h"

constexpr double PAR_resolution = 2.8346; // Pixels for each millimetre.

bool PAR_ParticleFileExists(const PAR_ParticleInfo& particle);
// Gives it a name that no file has and that was not handed out in this run.
void RenameParticleFile(PAR_ParticleInfo& particle);
// Nothing when its artwork or its photo is missing, or no album is open.
std::optional<AB_ImageFileJob> PAR_MakeParticleJob(const PAR_ParticleInfo& particle);

// Renders the files that stored particles lack, each once however many effects ask for it. When one
// has come, the views show it in the effects that they drew without it.
class PAR_FileRenderer : private AB_Script2ImageFileExporter {
public:
    // Not valid when the particle has nothing to render.
    std::shared_future<bool> Render(const PAR_ParticleInfo& particle);

private:
    void OnImageFileReady(const std::string& file, const std::string& error) override;

    std::map<std::string, std::shared_future<bool>> renders_; // By file.
};

// Sees to the files of one effect's particles. Their renders go on when it is gone.
class PAR_GenOrchestrator {
public:
    void AddParticle(PAR_ParticleInfo& particle);     // It may get another name.
    void WaitAll();                                   // Until each render has ended, well or not.
    std::vector<std::string> GetPendingFiles() const; // Those that it has not waited for.

private:
    std::map<std::string, std::shared_future<bool>> renders_; // By file.
};
