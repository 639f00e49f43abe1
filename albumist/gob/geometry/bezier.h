// One cubic curve, and what it takes to lay another beside it. Points less than 1e-7 apart are the
// same here.
#pragma once

#include <array>
#include <optional>
#include <span>
#include <utility>

#include "albumist/foundation/geometry.h"

// How far along each of two lines or curves they cross, from 0 at the start to 1 at the end.
struct BezierCrossing {
    double first;
    double second;
};

struct BezierSegment {
    enum class Joint { apart, corner, smooth };
    struct Offsetted;

    // A straight segment gets handles at its thirds, so that it has tangents.
    static BezierSegment FromPoints(std::span<const UT_Point, 4> points);

    bool IsDegenerate() const; // A mere point.
    bool BoundsOverlap(const BezierSegment& other) const;
    std::pair<BezierSegment, BezierSegment> Split(double t) const;
    std::pair<BezierSegment, BezierSegment> SplitHalf() const { return Split(0.5); }
    // The nearest control point that differs from the start, or from the end.
    std::optional<UT_Point> StartTangent() const;
    std::optional<UT_Point> EndTangent() const;

    // A handle that lies on the common point makes a corner.
    Joint IsSmoothJoin(const BezierSegment& next) const;
    void JoinAtMidpoint(BezierSegment& next);
    // The curve that runs at a distance to the right of this one, as well as one cubic can.
    Offsetted Offset(double distance) const;
    // Found by halving both `depth` times. Of several crossings it is the last.
    static std::optional<BezierCrossing> Intersect(const BezierSegment& a, const BezierSegment& b,
                                                   int depth);

    std::array<UT_Point, 4> p;
};

struct BezierSegment::Offsetted {
    BezierSegment segment;
    double error; // At its middle, as a share of the distance.
};

// Nothing for parallel lines.
std::optional<BezierCrossing> LineIntersection(UT_Point a1, UT_Point a2, UT_Point b1, UT_Point b2);
// Moves the end of one and the start of the next along their tangents to where those cross.
bool ExtendToMeet(BezierSegment& segment, BezierSegment& next);
