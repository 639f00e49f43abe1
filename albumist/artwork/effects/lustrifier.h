// The one place where a shape or a text meets the effects engine. Its edges become an outline, the
// effect file gets the person's changes, and the engine's text is moved onto the shape. Whatever
// fails gives a text that draws nothing.
//
// The program has one. While it lives the engine runs and graphic objects use it.
#pragma once

#include <memory>

#include "albumist/gob/services.h"

class PAR_FileRenderer;

class L4A_Lustrifier : public O_EffectGenerator {
public:
    L4A_Lustrifier();
    ~L4A_Lustrifier() override;
    L4A_Lustrifier(const L4A_Lustrifier&) = delete;
    static L4A_Lustrifier& Current();

    PAR_FileRenderer& particle_files();

    RC_Ptr<const O_EffectLayers> ReadLayers(const ici::Value& array) override;
    // Waits for the engine's thread, and for the files of particles unless it is in a hurry.
    O_GeneratedEffect GenerateEffect(const O_EffectRequest& request) override;

private:
    std::unique_ptr<PAR_FileRenderer> particle_files_; // Most albums need none.
};
