#include "albumist/gob/offset.h"

#include <cmath>

namespace {

constexpr double offset_tolerance = 0.2; // As a share of the distance.
constexpr int most_halvings = 20;
constexpr int crossing_depth = 8;
constexpr int most_smooth_joints = 3;

std::vector<BezierSegment> SegmentsOf(std::span<const UT_Point> points) {
    std::vector<BezierSegment> segments;
    for (size_t at = 0; at + 3 < points.size(); at += 3) {
        const BezierSegment segment = BezierSegment::FromPoints(points.subspan(at).first<4>());
        if (!segment.IsDegenerate())
            segments.push_back(segment);
    }
    return segments;
}

// False when the chain has grown too long.
bool AppendOffset(OffsetChain& chain, const BezierSegment& segment, double distance, int halvings,
                  size_t capacity) {
    const auto [beside, error] = segment.Offset(distance);
    if (halvings > 0 && std::fabs(error) > offset_tolerance) {
        const auto [first, second] = segment.SplitHalf();
        return AppendOffset(chain, first, distance, halvings - 1, capacity) &&
               AppendOffset(chain, second, distance, halvings - 1, capacity);
    }
    chain.centre.push_back(segment);
    chain.beside.push_back(beside);
    return 3 * chain.centre.size() + 1 < capacity;
}

void JoinCorners(OffsetChain& chain) {
    const size_t count = chain.centre.size();
    for (size_t i = 0; i < count; i++) {
        const size_t next = (i + 1) % count;
        if (chain.centre[i].IsSmoothJoin(chain.centre[next]) != BezierSegment::Joint::corner)
            continue;
        BezierSegment &before = chain.beside[i], &after = chain.beside[next];
        // A loop of one curve lies on itself everywhere, which is no crossing.
        const auto crossing =
            next == i ? std::nullopt : BezierSegment::Intersect(before, after, crossing_depth);
        if (crossing) {
            before = before.Split(crossing->first).first;
            after = after.Split(crossing->second).second;
        } else {
            ExtendToMeet(before, after);
        }
        before.JoinAtMidpoint(after);
    }
}

void MarkBreaks(OffsetChain& chain) {
    const size_t count = chain.centre.size();
    chain.begins_piece.assign(count, false);
    int smooth_joints = 0;
    for (size_t i = 0; i < count; i++) {
        const size_t next = (i + 1) % count;
        const bool goes_on =
            chain.centre[i].IsSmoothJoin(chain.centre[next]) == BezierSegment::Joint::smooth &&
            smooth_joints < most_smooth_joints;
        smooth_joints = goes_on ? smooth_joints + 1 : 0;
        chain.begins_piece[next] = !goes_on;
    }
}

std::optional<OffsetChain> OffsetWithin(std::span<const UT_Point> points, double distance,
                                        int halvings, size_t capacity) {
    OffsetChain chain;
    for (const BezierSegment& segment : SegmentsOf(points))
        if (!AppendOffset(chain, segment, distance, halvings, capacity))
            return {};
    JoinCorners(chain);
    MarkBreaks(chain);
    return chain;
}

// ---- Edges

std::vector<UT_Point> ChainOf(const O_Edge& edge) {
    std::vector<UT_Point> points = {edge.points[0].point.GetPosition()};
    const size_t count = edge.points.size();
    for (size_t i = 0; i < (edge.open ? count - 1 : count); i++) {
        const O_CtrlPt& next = edge.points[(i + 1) % count];
        points.insert(points.end(), {edge.points[i].out.GetPosition(), next.in.GetPosition(),
                                     next.point.GetPosition()});
    }
    return points;
}

O_Edge OpenEdgeAlong(std::span<const BezierSegment> segments) {
    O_Edge edge = {.points = {segments.front().p[0]}, .open = true};
    for (const BezierSegment& segment : segments) {
        edge.points.back().out = segment.p[1];
        edge.AddControlPoint({segment.p[2], segment.p[3], segment.p[3]});
    }
    return edge;
}

std::vector<O_Edge> DotAround(UT_Point centre, double radius) {
    if (radius <= 0)
        return {};
    const double r = radius, k = 0.5522 * radius; // The handles of a quarter circle.
    O_Edge circle = {.points = {{{-r, 0}, {-r, 0}, {-r, k}},
                                {{-k, r}, {0, r}, {k, r}},
                                {{r, k}, {r, 0}, {r, -k}},
                                {{k, -r}, {0, -r}, {-k, -r}},
                                {{-r, -k}, {-r, 0}, {-r, 0}}},
                     .open = true};
    circle.Transform(UT_Matrix::Translation(centre.x, centre.y));
    return {O_Edge{.points = {centre}, .open = true}, circle};
}

} // namespace

std::optional<OffsetChain> OffsetBezierPath(std::span<const UT_Point> points, double distance,
                                            size_t capacity) {
    return OffsetWithin(points, distance, most_halvings, capacity);
}

OffsetChain OffsetBezierSegments(std::span<const UT_Point> points, double distance) {
    return *OffsetWithin(points, distance, 0, SIZE_MAX);
}

std::vector<O_Edge> OffsetEdge(const O_Edge& edge, double distance) {
    if (edge.points.empty())
        return {};
    const UT_Point start = edge.points[0].point.GetPosition();
    if (edge.points.size() == 1)
        return DotAround(start, distance);

    constexpr size_t most_growth = 10;
    const std::vector<UT_Point> points = ChainOf(edge);
    auto chain = OffsetBezierPath(points, distance, most_growth * points.size() + 1);
    if (!chain)
        chain = OffsetBezierSegments(points, distance);
    const size_t count = chain->centre.size();
    if (count == 0)
        return DotAround(start, distance);

    std::vector<O_Edge> edges;
    for (size_t first = 0, end = 1; end <= count; end++) {
        if (end < count && !chain->begins_piece[end])
            continue;
        edges.push_back(OpenEdgeAlong(std::span(chain->centre).subspan(first, end - first)));
        edges.push_back(OpenEdgeAlong(std::span(chain->beside).subspan(first, end - first)));
        first = end;
    }
    return edges;
}
