// The line that runs at a fixed distance beside a chain of cubic curves.
//
// No cubic does that exactly, so each is halved until its neighbour is good enough. At corners the
// neighbours are cut where they cross, or drawn out until they meet. A chain of n curves is given
// as 3 n + 1 points.
#pragma once

#include <optional>
#include <span>
#include <vector>

#include "albumist/gob/edge.h"
#include "albumist/gob/geometry/bezier.h"

struct OffsetChain {
    std::vector<BezierSegment> centre; // The chain itself, as it was divided,
    std::vector<BezierSegment> beside; // and the neighbour of each of its curves.
    // Which curves begin a piece: those after a corner, and from there on every fourth.
    std::vector<bool> begins_piece;
};

// A positive distance is to the right. Nothing when it would take `capacity` points or more.
std::optional<OffsetChain> OffsetBezierPath(std::span<const UT_Point> points, double distance,
                                            size_t capacity);
// The same without halving.
OffsetChain OffsetBezierSegments(std::span<const UT_Point> points, double distance);

// Open edges in pairs: a piece of the edge, then the piece beside it. Round a single point runs a
// circle.
std::vector<O_Edge> OffsetEdge(const O_Edge& edge, double distance);
