// An edge blend runs from the edge of a figure to a line further in. Round a single hole that line
// is the hole's edge. In any other figure it is the ridge: the places that are equally far from two
// edges or more, as on the roof of a house with that plan.
#pragma once

#include <optional>
#include <vector>

#include "albumist/LustraEffects/Lfx/module.h"

// A stretch of an edge and the stretch of the ridge that belongs to it, both walked evenly.
struct LFX_BlendStrip {
    std::vector<LFX_Point> edge;
    std::vector<LFX_Point> ridge;
};

// A boundary with its holes. It has either a ring or strips.
struct LFX_BlendFigure {
    struct Ring {
        LFX_Edge_s boundary;
        LFX_Edge_s hole;
    };
    std::optional<Ring> ring;
    std::vector<LFX_BlendStrip> strips;
};

struct LFX_Blends {
    std::vector<LFX_BlendFigure> figures;
    // The strips end a little before the ridge, for where two overlapped nothing would be drawn.
    // These copies of the edges, drawn in nearly as far, surround what is left.
    std::vector<std::vector<LFX_Point>> core;
};

// On the way from the edge to the ridge, from 0 to 1.
constexpr double LFX_strip_reach = 0.985;

// Nothing when cancelled.
std::optional<LFX_Blends> LFX_FindBlends(const LFX_EdgeShape& shape, double core_reach,
                                         const LFX_Progress& progress);
