// One solver finds every circle that touches three things. The unknowns are the centre and the
// radius. Touching a line is a linear condition on them, and so is the difference between touching
// one circle and touching another. Two linear conditions leave a line of candidates, on which
// touching the remaining circle is a quadratic equation. A point is a circle of radius 0.
#include <algorithm>

#include "albumist/LustraEffects/Lfx/geometry/geometry.h"

namespace LFX_Geometry {
namespace {

// x and y of a centre, counted from the first circle's, and a radius.
struct Unknowns {
    double x, y, r;

    double Dot(const Unknowns& o) const { return x * o.x + y * o.y + r * o.r; }
    Unknowns Cross(const Unknowns& o) const {
        return {y * o.r - r * o.y, r * o.x - x * o.r, x * o.y - y * o.x};
    }
    Unknowns operator+(const Unknowns& o) const { return {x + o.x, y + o.y, r + o.r}; }
    Unknowns operator*(double factor) const { return {x * factor, y * factor, r * factor}; }
};

// factors · unknowns = value
struct Condition {
    Unknowns factors;
    double value;
};

class TouchSolver {
public:
    explicit TouchSolver(const LFX_Circle& first) : first_(first) {}

    Condition Touches(const LFX_Circle& other) const {
        const LFX_Vector at = other.centre - first_.centre;
        const double squares = first_.radius * first_.radius - other.radius * other.radius;
        return {{at.x, at.y, other.radius - first_.radius}, (at.SquaredLength() + squares) / 2};
    }

    Condition LiesRightOf(const LFX_Line& line) const {
        const LFX_Vector right = line.LeftNormal().Negate();
        return {{right.x, right.y, -1}, right.Dot(line.from - first_.centre)};
    }

    // The circles of positive radius, the smaller first.
    std::array<std::optional<LFX_Circle>, 2> Solve(const Condition& p, const Condition& q) const {
        const Unknowns along = p.factors.Cross(q.factors);
        const double square = along.Dot(along);
        if (square < LFX_tolerance * LFX_tolerance)
            return {};
        const Unknowns start =
            (q.factors.Cross(along) * p.value + along.Cross(p.factors) * q.value) * (1 / square);
        const Unknowns step = along * (1 / std::sqrt(square));

        const double reach = start.r + first_.radius;
        const double a = step.x * step.x + step.y * step.y - step.r * step.r;
        const double half_b = start.x * step.x + start.y * step.y - reach * step.r;
        const double c = start.x * start.x + start.y * start.y - reach * reach;
        const double discriminant = half_b * half_b - a * c;
        if (discriminant < 0)
            return {};
        // This form of the roots stays exact when one of them is a straight line.
        const double root = -(half_b + std::copysign(std::sqrt(discriminant), half_b));
        auto one = ToCircle(start + step * (c / root));
        auto other = ToCircle(start + step * (root / a));
        if (other && (!one || other->radius < one->radius))
            std::swap(one, other);
        return {one, other};
    }

private:
    std::optional<LFX_Circle> ToCircle(const Unknowns& found) const {
        if (!(found.r > 0 && found.r < 1 / (LFX_tolerance * LFX_tolerance)))
            return {};
        return LFX_Circle{first_.centre + LFX_Vector{found.x, found.y}, found.r};
    }

    LFX_Circle first_;
};

LFX_Line WithOnItsRight(const LFX_Line& line, LFX_Point p) {
    return Orientation(p, line) > 0 ? LFX_Line{line.to, line.from} : line;
}

} // namespace

std::optional<LFX_Circle> Circumcircle(LFX_Point a, LFX_Point b, LFX_Point c) {
    if (Orientation(a, {b, c}) == 0)
        return {};
    const TouchSolver solver({a});
    return solver.Solve(solver.Touches({b}), solver.Touches({c}))[0];
}

std::optional<LFX_Point> CircleAtLineAndCircle(const LFX_Circle& circle, const LFX_Line& line,
                                               LFX_Point near, double gap, double radius) {
    const Points met =
        IntersectLineCircle(line.MovedRight(radius), {circle.centre, circle.radius + gap});
    if (met.count < 1)
        return {};
    return met.points[Distance(near, met.points[1]) < Distance(near, met.points[0])];
}

std::optional<LFX_Point> CircleAtTwoCircles(const LFX_Circle& first, const LFX_Circle& second,
                                            double radius) {
    const Points met = IntersectCircles({second.centre, second.radius + radius},
                                        {first.centre, first.radius + radius});
    if (met.count < 1)
        return {};
    return met.points[0];
}

std::optional<LFX_Circle> CircleAtTwoLines(const LFX_Line& first, const LFX_Line& second,
                                           LFX_Point p) {
    // The centre moves from p along the first normal until it is as far from the second line.
    const LFX_Vector normal = first.LeftNormal();
    const LFX_Vector other = second.LeftNormal();
    const double closing = 1 - normal.Dot(other);
    if (closing < LFX_tolerance)
        return {};
    const double way = (other.Dot(p - second.from) - normal.Dot(p - first.from)) / closing;
    return LFX_Circle{p + normal * way, std::abs(way)};
}

std::optional<LFX_Circle> CircleThroughTwoPointsAtLine(LFX_Point a, LFX_Point b,
                                                       const LFX_Line& line) {
    if (!LineParams({a, b}, line))
        return {};
    const TouchSolver solver({a});
    const auto [one, other] = solver.Solve(
        solver.Touches({b}), solver.LiesRightOf(WithOnItsRight(line, Lerp(a, b, 0.5))));
    if (other && FootParam(other->centre, line) > FootParam(one->centre, line))
        return other;
    return one;
}

std::optional<LFX_Circle> CircleThroughPointAtLineAndCircle(const LFX_Circle& circle, LFX_Point p,
                                                            const LFX_Line& line) {
    return CircleAtLineAndTwoCircles(WithOnItsRight(line, p), circle, {p}, 0);
}

std::optional<LFX_Circle> CircleAtLineAndTwoCircles(const LFX_Line& line, const LFX_Circle& first,
                                                    const LFX_Circle& second, double margin) {
    const TouchSolver solver(first);
    return solver.Solve(solver.Touches(second), solver.LiesRightOf(line.MovedRight(-margin)))[0];
}

std::optional<LFX_Circle> CircleAtThreeCircles(const LFX_Circle& first, const LFX_Circle& second,
                                               const LFX_Circle& third) {
    const TouchSolver solver(first);
    for (const auto& found : solver.Solve(solver.Touches(second), solver.Touches(third)))
        if (found && Orientation(found->centre, {first.centre, second.centre}) <= 0)
            return found;
    return {};
}

} // namespace LFX_Geometry
