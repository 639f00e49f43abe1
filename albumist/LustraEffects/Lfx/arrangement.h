// What becomes of the packed circles: the placement shrinks them, each gets a graphic and is turned
// by that graphic's influences, and they are put into the order in which they are drawn.
#pragma once

#include "albumist/LustraEffects/Lfx/packer.h"

struct LFX_Arrangement {
    const LFX_ParticleValues& params;
    const LFX_PolygonSet& outline;
    const LFX_PackingMeasures& measures;
    LFX_Random& random;
    LFX_Effort& effort;
};

// Whether the way from a particle to the outline counts. Deep in a shape it is dear to find.
bool LFX_NeedsEdges(const LFX_ParticleValues& params);
void LFX_Arrange(std::vector<LFX_Particle>& particles, const LFX_Arrangement& how);
void LFX_Shuffle(std::vector<LFX_Particle>& particles, LFX_Random& random);
