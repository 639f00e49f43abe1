// Plane geometry on plain values: vectors, distances, where lines and circles meet, and circles
// that touch them. Left and right are meant with y upwards. A line runs through two points, from
// the first towards the second. A construction that has no solution answers nothing.
#pragma once

#include <array>
#include <cmath>
#include <numbers>
#include <optional>

constexpr double LFX_tolerance = 1e-8;
constexpr double LFX_pi = std::numbers::pi;

constexpr double LFX_Radians(double degrees) {
    return degrees * (LFX_pi / 180);
}

struct LFX_Vector {
    double x = 0;
    double y = 0;

    static LFX_Vector FromPoints(LFX_Vector p, LFX_Vector q) { return {q.x - p.x, q.y - p.y}; }
    static LFX_Vector FromAngle(double angle) { return {std::cos(angle), std::sin(angle)}; }
    double SquaredLength() const { return x * x + y * y; }
    double Length() const { return std::sqrt(SquaredLength()); }
    double Angle() const { return std::atan2(y, x); }
    // Of length 1, unless it is too short to have a direction.
    [[nodiscard]] LFX_Vector Normalise() const {
        const double length = Length();
        return length < LFX_tolerance ? *this : LFX_Vector{x / length, y / length};
    }
    [[nodiscard]] LFX_Vector TurnLeft() const { return {-y, x}; }
    [[nodiscard]] LFX_Vector Negate() const { return {-x, -y}; }
    double Dot(LFX_Vector other) const { return x * other.x + y * other.y; }
    double Cross(LFX_Vector other) const { return x * other.y - y * other.x; }
    bool IsNear(LFX_Vector other) const {
        return std::abs(x - other.x) <= LFX_tolerance && std::abs(y - other.y) <= LFX_tolerance;
    }

    bool operator==(const LFX_Vector&) const = default;
    LFX_Vector operator+(LFX_Vector other) const { return {x + other.x, y + other.y}; }
    LFX_Vector operator-(LFX_Vector other) const { return {x - other.x, y - other.y}; }
    LFX_Vector operator*(double factor) const { return {x * factor, y * factor}; }
    LFX_Vector operator/(double divisor) const { return {x / divisor, y / divisor}; }
};
using LFX_Point = LFX_Vector;

struct LFX_Circle {
    LFX_Point centre;
    double radius = 0;
};

struct LFX_Line {
    LFX_Point from;
    LFX_Point to;

    LFX_Vector Direction() const { return (to - from).Normalise(); }
    LFX_Vector LeftNormal() const { return Direction().TurnLeft(); }
    LFX_Point At(double t) const { return from + (to - from) * t; }
    LFX_Line MovedRight(double distance) const {
        const LFX_Vector step = LeftNormal() * distance;
        return {from - step, to - step};
    }
};

namespace LFX_Geometry {

// The angle turned by whole turns into low..high.
double NormaliseAngle(double angle, double low, double high);
inline LFX_Point Lerp(LFX_Point p, LFX_Point q, double t) {
    return p + (q - p) * t;
}
inline double Distance(LFX_Point p, LFX_Point q) {
    return (q - p).Length();
}
double DistanceToLine(LFX_Point p, const LFX_Line& line);
double SquaredDistanceToSegment(LFX_Point p, const LFX_Line& segment);
double DistanceToSegment(LFX_Point p, const LFX_Line& segment);
// 1 when the point lies left of the line, -1 when right, 0 on it.
int Orientation(LFX_Point p, const LFX_Line& line);

// The crossing is first.At(s) and second.At(t).
struct Crossing {
    double s = 0;
    double t = 0;
};
std::optional<Crossing> LineParams(const LFX_Line& first, const LFX_Line& second);
std::optional<Crossing> SegmentParams(const LFX_Line& first, const LFX_Line& second);
std::optional<LFX_Point> IntersectLines(const LFX_Line& first, const LFX_Line& second);
double FootParam(LFX_Point p, const LFX_Line& line); // 0 on a line without length.
std::optional<LFX_Point> Foot(LFX_Point p, const LFX_Line& line);
LFX_Point ClosestOnSegment(LFX_Point p, const LFX_Line& segment);

struct Points {
    int count = 0; // -1 when the question has no meaning, as for two circles with one centre.
    std::array<LFX_Point, 2> points = {};
    std::array<double, 2> params = {}; // Along the line, where there is one.
};
Points IntersectLineCircle(const LFX_Line& line, const LFX_Circle& circle); // In the line's order.
// The first point lies left of the way from the first centre to the second.
Points IntersectCircles(const LFX_Circle& first, const LFX_Circle& second);
Points TangentPoints(const LFX_Circle& circle, LFX_Point p);

// The line a x + b y + c = 0, with a² + b² = 1.
struct Tangent {
    int count = 0;
    double a = 0;
    double b = 0;
    double c = 0;
};
Tangent CommonTangent(const LFX_Circle& first, const LFX_Circle& second);
Points CommonTangentPoints(const LFX_Circle& first, const LFX_Circle& second);

// The point that lies `distance` left of both sides of a corner.
LFX_Point OffsetCorner(LFX_Point previous, LFX_Point corner, LFX_Point next, double distance);

// Circles that touch, always from outside.

std::optional<LFX_Circle> Circumcircle(LFX_Point a, LFX_Point b, LFX_Point c);
// The centre nearest to `near` that lies `gap` from the circle and `radius` right of the line.
std::optional<LFX_Point> CircleAtLineAndCircle(const LFX_Circle& circle, const LFX_Line& line,
                                               LFX_Point near, double gap, double radius);
// The centre of a circle of that radius, right of the way from the first circle to the second.
std::optional<LFX_Point> CircleAtTwoCircles(const LFX_Circle& first, const LFX_Circle& second,
                                            double radius);
// Touches the first line at `p` and lies on the same side of both lines.
std::optional<LFX_Circle> CircleAtTwoLines(const LFX_Line& first, const LFX_Line& second,
                                           LFX_Point p);
// Of two solutions the one that lies further along the line.
std::optional<LFX_Circle> CircleThroughTwoPointsAtLine(LFX_Point a, LFX_Point b,
                                                       const LFX_Line& line);
// Of two solutions these answer the smaller.
std::optional<LFX_Circle> CircleThroughPointAtLineAndCircle(const LFX_Circle& circle, LFX_Point p,
                                                            const LFX_Line& line);
// Lies right of the line and reaches over it by `margin`.
std::optional<LFX_Circle> CircleAtLineAndTwoCircles(const LFX_Line& line, const LFX_Circle& first,
                                                    const LFX_Circle& second, double margin);
// Lies right of the way from the first circle to the second.
std::optional<LFX_Circle> CircleAtThreeCircles(const LFX_Circle& first, const LFX_Circle& second,
                                               const LFX_Circle& third);

} // namespace LFX_Geometry
