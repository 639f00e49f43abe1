#include "albumist/LustraEffects/Lfx/blend_figures.h"

#include "albumist/LustraEffects/Lfx/geometry/polygon.h"

namespace {

// Lengths are parts of a figure's longer side.
constexpr double flatness = 0.0005;
constexpr double foot_distance = 0.02;
constexpr double most_skew = 0.01;
constexpr double fan_step = LFX_pi / 12;
constexpr size_t most_sides = 1500; // Of those that a ridge is measured from.
constexpr double most_feet = 5000;  // On a longer outline they stand further apart.
constexpr size_t longest_strip = 200;
constexpr int feet_between_reports = 256;

struct Outline {
    LFX_Edge_s edge;
    LFX_Polygon polygon = {};
    LFX_Bounds bounds = {};
    const Outline* boundary = nullptr; // Of a hole.

    double flat_within() const { return flatness * bounds.extent(); }
    void Reverse() {
        edge.Reverse();
        polygon.Flatten(edge, flat_within());
    }
};

// Boundaries run with the clock and holes against it, also after a Transform has mirrored them.
std::vector<Outline> FindOutlines(const LFX_EdgeShape& shape) {
    std::vector<Outline> outlines;
    double area = 0;
    for (const LFX_Edge_s& edge : shape.edges()) {
        Outline outline = {.edge = edge, .bounds = edge.GetBounds()};
        outline.polygon.Flatten(edge, outline.flat_within());
        area += outline.polygon.GetArea();
        if (outline.polygon.GetPointCount() > 2 && outline.bounds.extent() > LFX_tolerance)
            outlines.push_back(std::move(outline));
    }
    if (area < 0)
        std::ranges::for_each(outlines, &Outline::Reverse);

    for (Outline& hole : outlines) {
        if (hole.polygon.IsPositive())
            continue;
        for (const Outline& other : outlines)
            if (other.polygon.IsPositive() && other.bounds.Intersects(hole.bounds) &&
                (!hole.boundary || other.bounds.extent() < hole.boundary->bounds.extent()) &&
                other.polygon.Contains(hole.polygon.GetPoint(0)))
                hole.boundary = &other;
    }
    for (Outline& outline : outlines)
        if (!outline.boundary && !outline.polygon.IsPositive())
            outline.Reverse(); // A hole in nothing.
    return outlines;
}

// ---- Rings

// Points at even distances along the whole polygon, as a blend will walk it.
std::vector<LFX_Point> WalkEvenly(const LFX_Polygon& polygon, int count) {
    std::vector<LFX_Point> points;
    const double step = polygon.GetPerimeter() / count;
    double ahead = 0;
    for (int side = 0; side < polygon.GetPointCount(); side++) {
        const double length = polygon.GetSideLength(side);
        for (; ahead < length; ahead += step)
            points.push_back(polygon.GetSide(side).At(ahead / length));
        ahead -= length;
    }
    return points;
}

// Both run the same way, and begin side by side.
LFX_BlendFigure::Ring MakeRing(const Outline& boundary, const Outline& hole) {
    LFX_BlendFigure::Ring ring = {boundary.edge, hole.edge};
    ring.hole.Reverse();
    const LFX_Point start = boundary.edge.vertices[0].anchor;
    std::vector<LFX_Vertex>& vertices = ring.hole.vertices;
    auto nearest = vertices.begin();
    for (auto vertex = vertices.begin(); vertex != vertices.end(); ++vertex)
        if (LFX_Geometry::Distance(vertex->anchor, start) + LFX_tolerance <
            LFX_Geometry::Distance(nearest->anchor, start))
            nearest = vertex;
    std::rotate(vertices.begin(), nearest, vertices.end());
    return ring;
}

// Whether a blend from the boundary to the hole keeps to what lies between them. The legs of an A
// are too far from its hole.
bool IsRing(const LFX_BlendFigure::Ring& ring, const Outline& boundary, const Outline& hole) {
    constexpr int samples = 64;
    LFX_Polygon inner;
    inner.Flatten(ring.hole, hole.flat_within());
    const std::vector<LFX_Point> from = WalkEvenly(boundary.polygon, samples);
    const std::vector<LFX_Point> to = WalkEvenly(inner, samples);
    int astray = 0;
    for (size_t i = 0; i < std::min(from.size(), to.size()); i++)
        for (const double part : {0.2, 0.5, 0.8}) {
            const LFX_Point point = LFX_Geometry::Lerp(from[i], to[i], part);
            astray += !boundary.polygon.Contains(point) || inner.Contains(point);
        }
    return astray <= samples / 8; // An edge may be wavy.
}

// ---- Ridges

struct Rung {
    LFX_Point edge;
    LFX_Point ridge;
};

// The radius of the circle that touches `foot` and the line through the side, from within.
double RadiusAtSide(LFX_Point foot, LFX_Vector inwards, const LFX_Line& side) {
    const LFX_Vector along = side.to - side.from;
    const double length = along.Length();
    const LFX_Vector to_from = side.from - foot;
    double radius = LFX_Bounds::far;
    // One end is enough: the other begins the next side.
    if (const double towards = to_from.Dot(inwards); towards > LFX_tolerance)
        radius = to_from.SquaredLength() / (2 * towards);
    if (length < LFX_tolerance)
        return radius;
    const LFX_Vector right = along.TurnLeft().Negate() / length;
    const double distance = right.Dot(foot - side.from);
    const double closing = 1 - right.Dot(inwards);
    if (distance < LFX_tolerance || closing < LFX_tolerance)
        return radius;
    const double touching = distance / closing;
    const double at = (foot + inwards * touching - side.from).Dot(along) / (length * length);
    return at >= 0 && at <= 1 ? std::min(radius, touching) : radius;
}

class RidgeFinder {
public:
    RidgeFinder(std::span<const Outline* const> outlines, const LFX_Progress& progress)
        : extent_(outlines[0]->bounds.extent()), progress_(progress) {
        size_t count = 0;
        double length = 0;
        for (const Outline* outline : outlines) {
            count += outline->polygon.points().size();
            length += outline->polygon.GetPerimeter();
        }
        foot_distance_ = std::max(foot_distance * extent_, length / most_feet);
        const int stride = static_cast<int>(count / most_sides) + 1;
        for (const Outline* outline : outlines)
            for (int i = 0; i < outline->polygon.GetPointCount(); i += stride)
                sides_.push_back(
                    {outline->polygon.GetPoint(i), outline->polygon.GetPoint(i + stride)});
    }

    // Round the whole polygon, with the first one again at the end. Empty when cancelled.
    std::vector<Rung> FindRungs(const LFX_Polygon& polygon) {
        rungs_.clear();
        for (int i = 0; i < polygon.GetPointCount(); i++) {
            AddCorner(polygon, i);
            const LFX_Line side = polygon.GetSide(i);
            const double length = polygon.GetSideLength(i);
            const int feet = std::max(1, int(std::ceil(length / foot_distance_)));
            for (int foot = 0; foot < feet; foot++)
                AddFoot(side.At((foot + 0.5) / feet), side.LeftNormal().Negate());
            if (cancelled_)
                return {};
        }
        JoinSmoothCorners();
        rungs_.push_back(rungs_.front());
        return rungs_;
    }

private:
    void AddFoot(LFX_Point at, LFX_Vector inwards) {
        double radius = extent_;
        for (const LFX_Line& side : sides_)
            radius = std::min(radius, RadiusAtSide(at, inwards, side));
        rungs_.push_back({at, at + inwards * radius});
        cancelled_ |= rungs_.size() % feet_between_reports == 0 && !progress_(0, {});
    }

    // The ridge runs into a corner of the figure, and round one that juts into it.
    void AddCorner(const LFX_Polygon& polygon, int index) {
        const LFX_Point corner = polygon.GetPoint(index);
        const double turn = polygon.GetCornerAngle(index);
        if (turn <= 0) {
            if (turn == 0)
                smooth_.push_back(rungs_.size());
            rungs_.push_back({corner, corner});
            return;
        }
        const double before = polygon.GetSide(index - 1).LeftNormal().Negate().Angle();
        const int steps = static_cast<int>(std::ceil(turn / fan_step));
        for (int step = 0; step <= steps; step++)
            AddFoot(corner, LFX_Vector::FromAngle(before + turn * step / steps));
    }

    // Where a curve was cut into sides, the ridge goes on between its neighbours.
    void JoinSmoothCorners() {
        const size_t count = rungs_.size();
        for (const size_t i : smooth_)
            rungs_[i].ridge = LFX_Geometry::Lerp(rungs_[(i + count - 1) % count].ridge,
                                                 rungs_[(i + 1) % count].ridge, 0.5);
        smooth_.clear();
    }

    const double extent_;
    double foot_distance_ = 0;
    const LFX_Progress& progress_;
    std::vector<LFX_Line> sides_;
    std::vector<Rung> rungs_;
    std::vector<size_t> smooth_;
    bool cancelled_ = false;
};

// How far the rungs from `first` to `last` lean when both lines are walked evenly.
double SkewOf(std::span<const Rung> rungs, double enough) {
    const auto walk = [&](LFX_Point Rung::*line) {
        std::vector<double> way = {0};
        for (size_t i = 1; i < rungs.size(); i++)
            way.push_back(way.back() + LFX_Geometry::Distance(rungs[i - 1].*line, rungs[i].*line));
        return way;
    };
    const std::vector<double> edge = walk(&Rung::edge);
    const std::vector<double> ridge = walk(&Rung::ridge);
    double skew = 0;
    if (edge.back() < LFX_tolerance || ridge.back() < LFX_tolerance)
        return 0;
    for (size_t i = 1; i < rungs.size() && skew <= enough; i++)
        skew = std::max(skew, std::abs(edge[i] / edge.back() - ridge[i] / ridge.back()) *
                                  std::max(edge.back(), ridge.back()));
    return skew;
}

// A strip is not cut at the foot of a fan, or its edge would be a single point.
bool IsFan(std::span<const Rung> rungs) {
    return std::ranges::all_of(rungs, [&](const Rung& r) { return r.edge == rungs[0].edge; });
}

void AddStrips(std::span<const Rung> rungs, double most, std::vector<LFX_BlendStrip>& strips) {
    for (size_t first = 0; first + 1 < rungs.size();) {
        size_t count = 2;
        while (first + count < rungs.size() &&
               (IsFan(rungs.subspan(first, count)) ||
                (count < longest_strip && SkewOf(rungs.subspan(first, count + 1), most) <= most)))
            count++;
        LFX_BlendStrip& strip = strips.emplace_back();
        for (const Rung& rung : rungs.subspan(first, count)) {
            strip.edge.push_back(rung.edge);
            strip.ridge.push_back(LFX_Geometry::Lerp(rung.edge, rung.ridge, LFX_strip_reach));
        }
        first += count - 1;
    }
}

} // namespace

std::optional<LFX_Blends> LFX_FindBlends(const LFX_EdgeShape& shape, double core_reach,
                                         const LFX_Progress& progress) {
    LFX_Blends blends;
    const std::vector<Outline> outlines = FindOutlines(shape);
    for (const Outline& boundary : outlines) {
        if (boundary.boundary)
            continue;
        std::vector<const Outline*> figure = {&boundary};
        for (const Outline& hole : outlines)
            if (hole.boundary == &boundary)
                figure.push_back(&hole);

        LFX_BlendFigure& found = blends.figures.emplace_back();
        if (figure.size() == 2) {
            found.ring = MakeRing(boundary, *figure[1]);
            if (IsRing(*found.ring, boundary, *figure[1]))
                continue;
            found.ring.reset();
        }
        RidgeFinder ridge(figure, progress);
        for (const Outline* outline : figure) {
            const std::vector<Rung> rungs = ridge.FindRungs(outline->polygon);
            if (rungs.empty())
                return {};
            AddStrips(rungs, most_skew * boundary.bounds.extent(), found.strips);
            std::vector<LFX_Point>& core = blends.core.emplace_back();
            for (const Rung& rung : rungs)
                core.push_back(LFX_Geometry::Lerp(rung.edge, rung.ridge, core_reach));
        }
    }
    return blends;
}
