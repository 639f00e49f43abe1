#include "albumist/LustraEffects/Lfx/geometry/polygon.h"

namespace {

constexpr int deepest_split = 24;
constexpr double smallest_corner = 0.025;

// From a point to the first of the others that lies elsewhere.
LFX_Vector AwayFrom(LFX_Point point, std::initializer_list<LFX_Point> others) {
    for (const LFX_Point other : others)
        if (!other.IsNear(point))
            return other - point;
    return {};
}

} // namespace

namespace LFX_Segment {

LFX_Point PointAt(const LFX_Vertex& a, const LFX_Vertex& b, double t) {
    const double u = 1 - t;
    return a.anchor * (u * u * u) + a.out * (3 * t * u * u) + b.in * (3 * t * t * u) +
           b.anchor * (t * t * t);
}

double TangentAngle(const LFX_Vertex& a, const LFX_Vertex& b, double t) {
    const double u = 1 - t;
    const LFX_Vector tangent = (a.out - a.anchor) * (3 * u * u) + (b.in - a.out) * (6 * t * u) +
                               (b.anchor - b.in) * (3 * t * t);
    return tangent.Angle();
}

double NormalAngle(const LFX_Vertex& a, const LFX_Vertex& b, double t) {
    const double angle = TangentAngle(a, b, t) - LFX_pi / 2;
    return angle < -LFX_pi ? angle + 2 * LFX_pi : angle;
}

LFX_Vertex Split(LFX_Vertex& a, LFX_Vertex& b) {
    const LFX_Point between = (a.out + b.in) / 2;
    a.out = (a.anchor + a.out) / 2;
    b.in = (b.in + b.anchor) / 2;
    const LFX_Point in = (a.out + between) / 2;
    const LFX_Point out = (between + b.in) / 2;
    return {in, (in + out) / 2, out};
}

double Flatness(const LFX_Vertex& a, const LFX_Vertex& b) {
    using namespace LFX_Geometry;
    if (Distance(a.anchor, b.anchor) < LFX_tolerance)
        return std::max(Distance(a.anchor, a.out), Distance(b.anchor, b.in));
    const LFX_Line chord = {a.anchor, b.anchor};
    return std::max(DistanceToLine(a.out, chord), DistanceToLine(b.in, chord));
}

double CornerAngle(const LFX_Vertex& previous, const LFX_Vertex& vertex, const LFX_Vertex& next) {
    const LFX_Vector back = AwayFrom(vertex.anchor, {vertex.in, previous.out, previous.anchor});
    const LFX_Vector ahead = AwayFrom(vertex.anchor, {vertex.out, next.in, next.anchor});
    // Subtracted, because a negated zero would point the other way.
    const double incoming = (LFX_Vector{} - back).Angle();
    const double turn = LFX_Geometry::NormaliseAngle(ahead.Angle() - incoming, -LFX_pi, LFX_pi);
    return std::abs(turn) < smallest_corner ? 0 : turn;
}

} // namespace LFX_Segment

void LFX_Polygon::Flatten(const LFX_Edge_s& edge, double tolerance, int room) {
    Clear();
    const size_t count = edge.vertices.size();
    if (count == 0)
        return;
    points_.push_back(edge.vertices[0].anchor);
    for (size_t i = 0; i < count; i++) {
        const LFX_Vertex& vertex = edge.vertices[i];
        corner_angles_.push_back(
            LFX_Segment::CornerAngle(edge.Next(i + count - 2), vertex, edge.Next(i)));
        AddCurve(vertex, edge.Next(i), tolerance, room, 0);
        corner_angles_.resize(points_.size() - 1);
    }
    points_.pop_back(); // The last curve ends on the first point.
    negative_ = !IsPositive();
}

void LFX_Polygon::AddCurve(LFX_Vertex a, LFX_Vertex b, double tolerance, int room, int depth) {
    const double flatness = LFX_Segment::Flatness(a, b);
    const bool bent = flatness >= tolerance && flatness > LFX_tolerance;
    if (!bent || depth == deepest_split || GetPointCount() >= room) {
        points_.push_back(b.anchor);
        return;
    }
    const LFX_Vertex middle = LFX_Segment::Split(a, b);
    AddCurve(a, middle, tolerance, room, depth + 1);
    AddCurve(middle, b, tolerance, room, depth + 1);
}

void LFX_Polygon::Clear() {
    *this = {};
}

void LFX_Polygon::ApplyAspect(double aspect) {
    for (LFX_Point& point : points_)
        point = LFX_WithAspect(point, aspect);
}

LFX_Point LFX_Polygon::PointAt(double position) const {
    const double whole = std::floor(position);
    return GetSide(static_cast<int>(whole)).At(position - whole);
}

double LFX_Polygon::GetArea() const {
    double sum = 0;
    for (int i = 0; i < GetPointCount(); i++)
        sum += GetPoint(i + 1).Cross(GetPoint(i));
    return sum / 2;
}

double LFX_Polygon::GetLength(int start, int end) const {
    if (end < start)
        end += GetPointCount();
    double length = 0;
    for (int i = start; i < end; i++)
        length += GetSideLength(i);
    return length;
}

void LFX_Polygon::WidenBounds(LFX_Bounds& bounds) const {
    for (const LFX_Point point : points_)
        bounds.Widen(point);
}

bool LFX_Polygon::Contains(LFX_Point p) const {
    if (points_.empty())
        return false;
    bool inside = false;
    LFX_Point q = points_.back();
    for (const LFX_Point r : points_) {
        if ((q.y >= p.y) != (r.y >= p.y)) {
            if ((q.x >= p.x) == (r.x >= p.x))
                inside ^= q.x >= p.x;
            else
                inside ^= p.x <= r.x - (r.y - p.y) * (q.x - r.x) / (q.y - r.y);
        }
        q = r;
    }
    return inside;
}

LFX_Location LFX_Polygon::Locate(LFX_Point point) const {
    // The sides that cross a ray to the right and one to the left. Only for a point on a side is
    // one number odd and the other even.
    bool odd_right = false;
    bool odd_left = false;
    for (int i = 0; i < GetPointCount(); i++) {
        const LFX_Point p = GetPoint(i) - point;
        const LFX_Point before = GetPoint(i - 1) - point;
        if (p == LFX_Point{})
            return LFX_Location::at_point;
        const auto crossing = [&] { return p.Cross(before) / (before.y - p.y); };
        if ((p.y > 0) != (before.y > 0))
            odd_right ^= crossing() > 0;
        if ((p.y < 0) != (before.y < 0))
            odd_left ^= crossing() < 0;
    }
    return odd_right || odd_left ? LFX_Location::inside : LFX_Location::outside;
}

LFX_Relation LFX_Polygon::Relation(const LFX_Polygon& other) const {
    const auto mine_inside =
        std::ranges::count_if(points_, [&](LFX_Point p) { return other.Contains(p); });
    const auto others_inside =
        std::ranges::count_if(other.points_, [&](LFX_Point p) { return Contains(p); });
    if (mine_inside == 0 && others_inside == 0)
        return LFX_Relation::apart;
    if (mine_inside == 0 && others_inside == other.GetPointCount())
        return LFX_Relation::contains;
    if (mine_inside == GetPointCount() && others_inside == 0)
        return LFX_Relation::contained;
    return LFX_Relation::overlapping;
}

double LFX_Polygon::GetMinSquaredDistance(LFX_Point point) const {
    double least = LFX_Bounds::far;
    for (int i = 0; i + 1 < GetPointCount(); i++)
        least = std::min(least, LFX_Geometry::SquaredDistanceToSegment(point, GetSide(i)));
    return least;
}

LFX_Point LFX_Geometry::OffsetPolygonVertex(const LFX_Polygon& polygon, int index,
                                            double distance) {
    return OffsetCorner(polygon.GetPoint(index - 1), polygon.GetPoint(index),
                        polygon.GetPoint(index + 1), -distance);
}

void LFX_PolygonSet::Build(const LFX_EdgeShape& shape, double tolerance) {
    Clear();
    int room = LFX_Polygon::most_points;
    for (const LFX_Edge_s& edge : shape.edges()) {
        polygons_.emplace_back().Flatten(edge, tolerance, room);
        room = std::max(room - polygons_.back().GetPointCount(), 0);
    }
    MeasurePolygons();
}

void LFX_PolygonSet::Clear() {
    *this = {};
}

void LFX_PolygonSet::ApplyAspect(double aspect) {
    for (LFX_Polygon& polygon : polygons_)
        polygon.ApplyAspect(aspect);
    MeasurePolygons();
}

void LFX_PolygonSet::MeasurePolygons() {
    bounds_.clear();
    for (const LFX_Polygon& polygon : polygons_)
        polygon.WidenBounds(bounds_.emplace_back());
}

LFX_Bounds LFX_PolygonSet::GetBounds() const {
    LFX_Bounds whole;
    for (const LFX_Bounds& bounds : bounds_)
        whole.Widen(bounds);
    return whole;
}

bool LFX_PolygonSet::Contains(LFX_Point point) const {
    int winding = 0;
    for (size_t i = 0; i < polygons_.size(); i++)
        if (bounds_[i].Intersects({point, point}) && polygons_[i].Contains(point))
            winding += polygons_[i].negative() ? -1 : 1;
    return winding > 0;
}

double LFX_PolygonSet::GetMinSquaredDistance(LFX_Point point) const {
    double least = LFX_Bounds::far;
    for (const LFX_Polygon& polygon : polygons_)
        least = std::min(least, polygon.GetMinSquaredDistance(point));
    return least;
}
