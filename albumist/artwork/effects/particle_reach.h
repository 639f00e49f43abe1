// How far enlarged particles may stick out of their shape. The screen's picture of the drawing has
// room for all of them, and must not grow without end.
#pragma once

#include "albumist/artwork/effects/effect_info.h"

// What the particle's picture is divided by when it is drawn.
double L4A_GetDrawnScale(const L4A_LayerInfo& layer, const PAR_ParticleInfo& particle);
