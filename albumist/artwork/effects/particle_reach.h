// How far enlarged particles stick out of their shape. The screen draws only what lies inside a
// drawing's bounds, and its pictures must not grow without end. So the bounds grow with the
// particles, and those stop growing where the bounds do: the printer prints what the screen shows.
#pragma once

#include "albumist/artwork/effects/effect_info.h"

// What the particle's picture is divided by when it is drawn.
double L4A_GetDrawnScale(const L4A_LayerInfo& layer, const PAR_ParticleInfo& particle);
// In longer sides of the shape. 0 for an effect as its designer made it.
double L4A_GetOverhang(const L4A_EffectInfoArray& infos);
