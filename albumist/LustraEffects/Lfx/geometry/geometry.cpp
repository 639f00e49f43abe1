#include "albumist/LustraEffects/Lfx/geometry/geometry.h"

#include <algorithm>

namespace LFX_Geometry {

double NormaliseAngle(double angle, double low, double high) {
    constexpr double turn = 2 * LFX_pi;
    if (low > angle + LFX_tolerance)
        angle += turn * std::ceil((low - angle - LFX_tolerance) / turn);
    if (high < angle - LFX_tolerance)
        angle -= turn * std::ceil((angle - LFX_tolerance - high) / turn);
    return angle;
}

double DistanceToLine(LFX_Point p, const LFX_Line& line) {
    const LFX_Vector along = line.to - line.from;
    const double cross = along.Cross(p - line.from);
    return std::sqrt(cross * cross / along.SquaredLength());
}

double SquaredDistanceToSegment(LFX_Point p, const LFX_Line& segment) {
    return (ClosestOnSegment(p, segment) - p).SquaredLength();
}

double DistanceToSegment(LFX_Point p, const LFX_Line& segment) {
    return std::sqrt(SquaredDistanceToSegment(p, segment));
}

int Orientation(LFX_Point p, const LFX_Line& line) {
    const double cross = (line.from - p).Cross(line.to - p);
    return (cross > LFX_tolerance) - (cross < -LFX_tolerance);
}

std::optional<Crossing> LineParams(const LFX_Line& first, const LFX_Line& second) {
    const LFX_Vector u = first.to - first.from;
    const LFX_Vector v = second.to - second.from;
    const double determinant = u.Cross(v);
    if (std::abs(determinant) < LFX_tolerance)
        return {};
    const LFX_Vector between = second.from - first.from;
    return Crossing{between.Cross(v) / determinant, between.Cross(u) / determinant};
}

std::optional<Crossing> SegmentParams(const LFX_Line& first, const LFX_Line& second) {
    const auto at = LineParams(first, second);
    if (at && at->s >= 0 && at->s <= 1 && at->t >= 0 && at->t <= 1)
        return at;
    return {};
}

std::optional<LFX_Point> IntersectLines(const LFX_Line& first, const LFX_Line& second) {
    if (const auto at = LineParams(first, second))
        return first.At(at->s);
    return {};
}

double FootParam(LFX_Point p, const LFX_Line& line) {
    const LFX_Vector along = line.to - line.from;
    const double square = along.SquaredLength();
    return square < LFX_tolerance ? 0 : along.Dot(p - line.from) / square;
}

std::optional<LFX_Point> Foot(LFX_Point p, const LFX_Line& line) {
    if ((line.to - line.from).SquaredLength() < LFX_tolerance)
        return {};
    return line.At(FootParam(p, line));
}

LFX_Point ClosestOnSegment(LFX_Point p, const LFX_Line& segment) {
    return segment.At(std::clamp(FootParam(p, segment), 0.0, 1.0));
}

Points IntersectLineCircle(const LFX_Line& line, const LFX_Circle& circle) {
    const LFX_Vector along = line.to - line.from;
    const double square = along.SquaredLength();
    if (square < LFX_tolerance)
        return {-1};
    const double across = along.Cross(circle.centre - line.from);
    const double room = circle.radius * circle.radius * square - across * across;
    if (room < -LFX_tolerance)
        return {0};
    const bool touches = room < LFX_tolerance;
    const double half = touches ? 0 : std::sqrt(room);
    const double middle = along.Dot(circle.centre - line.from);
    const double first = (middle - half) / square;
    const double second = (middle + half) / square;
    return {touches ? 1 : 2, {line.At(first), line.At(second)}, {first, second}};
}

Points IntersectCircles(const LFX_Circle& first, const LFX_Circle& second) {
    const LFX_Vector between = second.centre - first.centre;
    const double square = between.SquaredLength();
    if (square < LFX_tolerance)
        return {-1};
    const double first_square = first.radius * first.radius;
    const double part = (square + first_square - second.radius * second.radius) / (2 * square);
    const double height_square = first_square - part * part * square;
    if (height_square < -LFX_tolerance)
        return {0};
    const LFX_Point middle = first.centre + between * part;
    if (height_square < LFX_tolerance)
        return {1, {middle, middle}};
    const LFX_Vector aside = between.TurnLeft() * std::sqrt(height_square / square);
    return {2, {middle + aside, middle - aside}};
}

Points TangentPoints(const LFX_Circle& circle, LFX_Point p) {
    const double square = (p - circle.centre).SquaredLength();
    if (square < LFX_tolerance)
        return {-1};
    const double tangent_square = square - circle.radius * circle.radius;
    if (tangent_square < -LFX_tolerance)
        return {0};
    if (tangent_square < LFX_tolerance)
        return {1, {p, p}};
    return IntersectCircles(circle, {p, std::sqrt(tangent_square)});
}

Tangent CommonTangent(const LFX_Circle& first, const LFX_Circle& second) {
    const LFX_Vector between = second.centre - first.centre;
    const double square = between.SquaredLength();
    if (square < LFX_tolerance)
        return {-1};
    const double growth = second.radius - first.radius;
    const double length_square = square - growth * growth;
    if (length_square < -LFX_tolerance)
        return {0};
    const double length = std::sqrt(std::max(length_square, 0.0));
    const LFX_Vector normal = (between.TurnLeft() * length - between * growth) / square;
    return {1, normal.x, normal.y, -(normal.Dot(first.centre) + first.radius)};
}

Points CommonTangentPoints(const LFX_Circle& first, const LFX_Circle& second) {
    const Tangent tangent = CommonTangent(first, second);
    if (tangent.count < 1)
        return {tangent.count};
    const LFX_Vector normal = {tangent.a, tangent.b};
    const LFX_Point nearest = normal * -tangent.c;
    return {2, {nearest + normal.TurnLeft(), nearest - normal.TurnLeft()}};
}

LFX_Point OffsetCorner(LFX_Point previous, LFX_Point corner, LFX_Point next, double distance) {
    const LFX_Vector in = (corner - previous).Normalise();
    const LFX_Vector out = (next - corner).Normalise();
    const double turn = out.Dot(in.TurnLeft());
    if (std::abs(turn) < LFX_tolerance)
        return corner + in.TurnLeft() * distance;
    return corner + (out - in) * distance / turn;
}

} // namespace LFX_Geometry
