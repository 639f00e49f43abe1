#include "albumist/gob/geometry/bezier.h"

#include <algorithm>
#include <numbers>

#include "albumist/gob/geometry/vector.h"

using namespace plane;

namespace {

constexpr double bezier_tolerance = 1e-7;

bool IsSamePoint(UT_Point a, UT_Point b) {
    return Coincide(a, b, bezier_tolerance);
}

std::optional<UT_Point> FirstOtherThan(UT_Point end, std::initializer_list<UT_Point> points) {
    for (const UT_Point point : points)
        if (!IsSamePoint(point, end))
            return point;
    return {};
}

UT_Rect HullOf(const BezierSegment& segment) {
    const auto& p = segment.p;
    return UT_Rect::Around(p[0], p[1]).Union(UT_Rect::Around(p[2], p[3]));
}

UT_Point MiddleOf(const BezierSegment& segment) {
    const auto& p = segment.p;
    return 0.125 * (p[0] + 3 * p[1] + 3 * p[2] + p[3]);
}

// A handle grows and shrinks with the curvature at its end. `tangent` points the way of travel and
// `bend` from that handle to the other.
double HandleScale(UT_Point tangent, UT_Point bend, double distance) {
    const double length = Length(tangent);
    return 1 + distance * 2 * Cross(tangent, bend) / (3 * length * length * length);
}

} // namespace

BezierSegment BezierSegment::FromPoints(std::span<const UT_Point, 4> points) {
    const UT_Point start = points[0], end = points[3];
    if (IsSamePoint(start, points[1]) && IsSamePoint(points[2], end))
        return {{start, Between(start, end, 1.0 / 3), Between(start, end, 2.0 / 3), end}};
    return {{start, points[1], points[2], end}};
}

bool BezierSegment::IsDegenerate() const {
    return !StartTangent();
}

bool BezierSegment::BoundsOverlap(const BezierSegment& other) const {
    const UT_Rect a = HullOf(*this), b = HullOf(other);
    const double gap =
        std::max({a.xmin - b.xmax, b.xmin - a.xmax, a.ymin - b.ymax, b.ymin - a.ymax});
    return gap <= bezier_tolerance;
}

std::pair<BezierSegment, BezierSegment> BezierSegment::Split(double t) const {
    const UT_Point first = Between(p[0], p[1], t), last = Between(p[2], p[3], t);
    const UT_Point middle = Between(p[1], p[2], t);
    const UT_Point before = Between(first, middle, t), after = Between(middle, last, t);
    const UT_Point cut = Between(before, after, t);
    return {{{p[0], first, before, cut}}, {{cut, after, last, p[3]}}};
}

std::optional<UT_Point> BezierSegment::StartTangent() const {
    return FirstOtherThan(p[0], {p[1], p[2], p[3]});
}

std::optional<UT_Point> BezierSegment::EndTangent() const {
    return FirstOtherThan(p[3], {p[2], p[1], p[0]});
}

BezierSegment::Joint BezierSegment::IsSmoothJoin(const BezierSegment& next) const {
    constexpr double least_corner = 0.01; // In radians.
    if (p[3] != next.p[0])
        return Joint::apart;
    const double cosine = Dot(Unit(p[3] - p[2]), Unit(next.p[0] - next.p[1]));
    const double angle = std::acos(std::clamp(cosine, -1.0, 1.0));
    return std::numbers::pi - angle < least_corner ? Joint::smooth : Joint::corner;
}

void BezierSegment::JoinAtMidpoint(BezierSegment& next) {
    const UT_Point joint = Midpoint(p[3], next.p[0]);
    if (IsSamePoint(p[2], p[3]))
        p[2] = joint;
    if (IsSamePoint(next.p[1], next.p[0]))
        next.p[1] = joint;
    p[3] = next.p[0] = joint;
}

BezierSegment::Offsetted BezierSegment::Offset(double distance) const {
    const UT_Point chord = p[3] - p[0], leaving = p[1] - p[0], arriving = p[3] - p[2];
    const bool has_chord = Length(chord) >= bezier_tolerance;
    BezierSegment beside = *this;

    if (Length(leaving) >= bezier_tolerance) {
        beside.p[0] = p[0] + distance * RightNormal(leaving);
        beside.p[1] = beside.p[0] + HandleScale(leaving, p[2] - p[1], distance) * leaving;
    } else if (has_chord) {
        beside.p[0] = beside.p[1] = p[0] + distance * RightNormal(chord);
    } else {
        return {beside, 0};
    }

    if (Length(arriving) >= bezier_tolerance) {
        beside.p[3] = p[3] + distance * RightNormal(arriving);
        beside.p[2] = beside.p[3] - HandleScale(arriving, p[1] - p[2], distance) * arriving;
    } else if (has_chord) {
        beside.p[3] = beside.p[2] = p[3] + distance * RightNormal(chord);
    } else {
        return {beside, 0};
    }

    const double error = Length(MiddleOf(beside) - MiddleOf(*this)) - std::fabs(distance);
    return {beside, std::fabs(distance) >= bezier_tolerance ? error / distance : error};
}

std::optional<BezierCrossing> BezierSegment::Intersect(const BezierSegment& a,
                                                       const BezierSegment& b, int depth) {
    if (!a.BoundsOverlap(b))
        return {};
    if (depth == 0) {
        const auto chords = LineIntersection(a.p[0], a.p[3], b.p[0], b.p[3]);
        const auto within = [](double t) { return t >= 0 && t <= 1; };
        return chords && within(chords->first) && within(chords->second) ? chords : std::nullopt;
    }
    const auto [a_early, a_late] = a.SplitHalf();
    const auto [b_early, b_late] = b.SplitHalf();
    for (const int i : {1, 0})
        for (const int j : {1, 0})
            if (const auto found = Intersect(i ? a_late : a_early, j ? b_late : b_early, depth - 1))
                return BezierCrossing{(i + found->first) / 2, (j + found->second) / 2};
    return {};
}

std::optional<BezierCrossing> LineIntersection(UT_Point a1, UT_Point a2, UT_Point b1, UT_Point b2) {
    const UT_Point a = a2 - a1, b = b2 - b1;
    const double determinant = Cross(a, b);
    if (std::fabs(determinant) < bezier_tolerance)
        return {};
    return BezierCrossing{Cross(b1 - a1, b) / determinant, Cross(b1 - a1, a) / determinant};
}

bool ExtendToMeet(BezierSegment& segment, BezierSegment& next) {
    const std::optional<UT_Point> before = segment.EndTangent(), after = next.StartTangent();
    if (!before || !after)
        return false;
    const auto crossing = LineIntersection(*before, segment.p[3], *after, next.p[0]);
    if (!crossing)
        return false;
    segment.p[3] = next.p[0] = Between(*before, segment.p[3], crossing->first);
    return true;
}
