// Fills an outline with circles of varied size: first into its corners, then along its sides, then
// inwards from each pair of neighbours. Afterwards they are shrunk by the placement and get their
// graphics, rotations and order (see arrangement.h).
//
// While they are packed, circles are larger by the spacing and the outline is squeezed by the
// eccentricity. The order in which random numbers are drawn is part of how a stored effect looks.
#pragma once

#include <deque>

#include "albumist/LustraEffects/Lfx/geometry/random.h"
#include "albumist/LustraEffects/Lfx/geometry/side_index.h"
#include "albumist/LustraEffects/Lfx/particle_params.h"

struct LFX_Particle : LFX_Circle {
    double rotation = 0;       // Radians.
    double edge_distance = 0;  // These two only where the parameters need them.
    double edge_direction = 0; // From the centre to the nearest point of the outline.
    double order_key = 0;
    int graphic = 0;
};

// What the parameters mean for one outline, in page units.
struct LFX_PackingMeasures {
    double stretch = 1;
    double width = 0;
    double height = 0;
    double line_height = 0; // Of one line of a text.
    LFX_Point centre;       // The middle of the bounds.
    double reference = 0;   // The size of a letter, of which the sizes below are parts.
    double spacing = 0;
    double min_radius = 0;
    double max_radius = 0;
};

class LFX_Packer {
public:
    // Particles that would be more than this are made larger.
    static constexpr size_t most_particles = 30'000;

    explicit LFX_Packer(LFX_Progress progress) : effort_(std::move(progress)) {}

    // The shape is in page units. Answers done, failed or cancelled.
    LFX_State Pack(const LFX_EdgeShape& shape, const LFX_ParticleValues& params);
    const std::vector<LFX_Particle>& particles() const { return particles_; } // Lowest first.

private:
    using LFX_ParticlePair = std::pair<int, int>;
    static constexpr int nobody = -1;

    void Measure(const LFX_EdgeShape& shape, const LFX_Packing& packing);
    void PackCorners(const LFX_Polygon& polygon);
    void PackReflexCorner(LFX_Point from, LFX_Point corner, LFX_Point to);
    void PackSides();
    std::optional<LFX_Circle> FillSeed(const LFX_Polygon& polygon, double position);
    void StartFront();
    void PackInterior();
    std::optional<LFX_Circle> FillBeside(LFX_ParticlePair pair);
    void MeasureParticles(bool with_edges);

    double DrawRadius(double part_of_range = 1);
    bool Stopped() const { return effort_.ended() || circles_.size() >= most_particles; }
    bool ReportCount(int of_percent);
    int Add(const LFX_Circle& circle);
    // The nearest circle that reaches further than `slack` into this one.
    int FindOverlap(const LFX_Circle& circle, LFX_ParticlePair except = {nobody, nobody},
                    double slack = LFX_tolerance);
    // How much of its own radius, without the spacing, the sides leave to a circle.
    double Room(const LFX_Circle& circle) const;
    bool ClearsSides(const LFX_Circle& circle) const;
    bool LiesOnAnother(const LFX_Circle& circle);
    bool FitsCorner(const LFX_Circle& circle);
    bool IsInside(LFX_Point point);

    LFX_Effort effort_;
    LFX_Random random_;
    LFX_PolygonSet outline_;  // As it came,
    LFX_PolygonSet polygons_; // and squeezed.
    size_t outline_points_ = 0;
    LFX_PackingMeasures measures_;
    double expected_count_ = 1;
    std::optional<LFX_SideIndex> sides_;
    std::vector<LFX_Circle> circles_; // As they were found; the grid and the front index these.
    LFX_CellGrid grid_;
    std::deque<LFX_ParticlePair> front_;
    std::vector<int> listing_; // The circles at the corners, along the outline, and inside.
    std::vector<LFX_Particle> particles_;
};
