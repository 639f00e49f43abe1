#include "albumist/artwork/effects/particle_reach.h"

#include <algorithm>

namespace {

// All lengths are in longer sides of the shape.
constexpr double farthest_overhang = 0.75;
constexpr double radius_per_size = 1.0 / 800;  // The engine's, for a square outline.
constexpr double corner_per_half_height = 1.8; // Of a photo of three by two.

// Of the largest circle that the engine lays into the shape.
double RadiusOf(const L4A_LayerInfo& layer) {
    return std::max(layer.size2, 0.0) * radius_per_size;
}

} // namespace

double L4A_GetDrawnScale(const L4A_LayerInfo& layer, const PAR_ParticleInfo& particle) {
    const double radius = RadiusOf(layer);
    const double least = radius * corner_per_half_height / (radius + farthest_overhang);
    return std::max(particle.GetScale(), std::min(least, particle.size));
}
