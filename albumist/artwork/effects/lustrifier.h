// The one place where a shape or a text meets the effects engine. Its edges become an outline, the
// effect file gets the person's changes, and the engine's text is moved onto the shape. Whatever
// fails gives a text that draws nothing.
//
// The program has one. While it lives the engine runs and graphic objects use it.
#pragma once

#include "albumist/gob/services.h"

class L4A_Lustrifier : public O_EffectGenerator {
public:
    L4A_Lustrifier();
    ~L4A_Lustrifier() override;
    L4A_Lustrifier(const L4A_Lustrifier&) = delete;

    RC_Ptr<const O_EffectLayers> ReadLayers(const ici::Value& array) override;
    // Waits for the engine's thread, which itself waits for nobody.
    O_GeneratedEffect GenerateEffect(const O_EffectRequest& request) override;
};
