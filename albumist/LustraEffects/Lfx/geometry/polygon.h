// Curves as straight sides. What is packed, placed or traced along an outline works on polygons:
// each edge flattened by halving its curves, with the turning angles of its true corners kept.
#pragma once

#include <vector>

#include "albumist/LustraEffects/Lfx/geometry/edge_shape.h"

// The curve from vertex a to vertex b.
namespace LFX_Segment {

LFX_Point PointAt(const LFX_Vertex& a, const LFX_Vertex& b, double t);
double TangentAngle(const LFX_Vertex& a, const LFX_Vertex& b, double t);
double NormalAngle(const LFX_Vertex& a, const LFX_Vertex& b, double t);
// Answers the vertex in the middle and shortens the two handles to fit.
LFX_Vertex Split(LFX_Vertex& a, LFX_Vertex& b);
// How far the handles are from the chord, or from the anchor where there is no chord.
double Flatness(const LFX_Vertex& a, const LFX_Vertex& b);
// Positive to the left, and 0 for a join that is nearly smooth.
double CornerAngle(const LFX_Vertex& previous, const LFX_Vertex& vertex, const LFX_Vertex& next);

} // namespace LFX_Segment

enum class LFX_Relation { apart = 0, contains = 2, contained = 3, overlapping = 4 };
enum class LFX_Location { outside = 0, inside = 1, at_point = 118 };

// Always closed. Indexes of points go round: the one after the last is the first.
class LFX_Polygon {
public:
    // Once there are this many points, curves are no longer halved.
    static constexpr int most_points = 200'000;

    void Flatten(const LFX_Edge_s& edge, double tolerance, int room = most_points);
    void Clear();
    void ApplyAspect(double aspect);

    const std::vector<LFX_Point>& points() const { return points_; }
    int GetPointCount() const { return static_cast<int>(points_.size()); }
    LFX_Point GetPoint(int index) const { return points_[Wrap(index)]; }
    double GetCornerAngle(int index) const { return corner_angles_[Wrap(index)]; }
    LFX_Line GetSide(int index) const { return {GetPoint(index), GetPoint(index + 1)}; }
    double GetSideLength(int index) const {
        return LFX_Geometry::Distance(GetPoint(index), GetPoint(index + 1));
    }
    // A position is the index of a point and a part of the side after it.
    LFX_Point PointAt(double position) const;

    double GetArea() const; // Positive when it runs with the clock (y upwards).
    bool IsPositive() const { return GetArea() >= 0; }
    bool negative() const { return negative_; } // As it was flattened.
    double GetPerimeter() const { return GetLength(0, GetPointCount()); }
    double GetLength(int start, int end) const;
    void WidenBounds(LFX_Bounds& bounds) const;

    bool Contains(LFX_Point point) const;
    LFX_Location Locate(LFX_Point point) const; // A point on a side is inside.
    LFX_Relation Relation(const LFX_Polygon& other) const;
    double GetMinSquaredDistance(LFX_Point point) const; // The closing side does not count.

private:
    size_t Wrap(int index) const {
        const int count = GetPointCount();
        return index >= 0 && index < count ? index : (index % count + count) % count;
    }
    void AddCurve(LFX_Vertex a, LFX_Vertex b, double tolerance, int room, int depth);

    std::vector<LFX_Point> points_;
    std::vector<double> corner_angles_;
    bool negative_ = false;
};

namespace LFX_Geometry {

// The point that lies `distance` right of both sides at a polygon's point.
LFX_Point OffsetPolygonVertex(const LFX_Polygon& polygon, int index, double distance);

} // namespace LFX_Geometry

// One polygon for each edge of a shape.
class LFX_PolygonSet {
public:
    void Build(const LFX_EdgeShape& shape, double tolerance);
    void Clear();
    void ApplyAspect(double aspect);

    const std::vector<LFX_Polygon>& polygons() const { return polygons_; }
    LFX_Bounds GetBounds() const;
    // Whether more boundaries than holes surround the point.
    bool Contains(LFX_Point point) const;
    double GetMinSquaredDistance(LFX_Point point) const;

private:
    void MeasurePolygons();

    std::vector<LFX_Polygon> polygons_;
    std::vector<LFX_Bounds> bounds_;
};
