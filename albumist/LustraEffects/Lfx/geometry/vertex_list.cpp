#include "albumist/LustraEffects/Lfx/geometry/vertex_list.h"

void LFX_VertexList::Resample(const LFX_Polygon& polygon) {
    Clear();
    const int count = polygon.GetPointCount();
    for (int corner = 0; corner < count; corner++) {
        if (polygon.GetCornerAngle(corner) == 0)
            continue;
        int next = corner + 1;
        while (polygon.GetCornerAngle(next) == 0)
            next++;
        Add({polygon.GetPoint(corner)});
        FillStretch(polygon, corner, next);
    }
    if (vertices_.empty() && count > 0) {
        Add({polygon.GetPoint(0), true});
        FillStretch(polygon, 0, count);
    }
    Renumber();
    ComputeAngles();
}

void LFX_VertexList::FillStretch(const LFX_Polygon& polygon, int start, int end) {
    const double length = polygon.GetLength(start, end);
    const double steps = std::floor((length - 0.1 * spacing_) / spacing_ + 0.5);
    if (!(steps >= 1 && steps <= LFX_Polygon::most_points))
        return;
    const double step = length / steps;
    int side = start;
    double ahead = 0; // From the start of that side.
    for (int placed = 1; placed < steps; placed++) {
        ahead += step;
        for (; side + 1 < end && ahead > polygon.GetSideLength(side); side++)
            ahead -= polygon.GetSideLength(side);
        Add({polygon.GetSide(side).At(ahead / polygon.GetSideLength(side)), true});
    }
}

int LFX_VertexList::Renumber() {
    for (int index = 0; index < GetCount(); index++)
        vertices_[index].index = index;
    return GetCount();
}

void LFX_VertexList::ComputeAngles() {
    const int count = GetCount();
    for (int index = 0; index < count; index++) {
        LFX_ListVertex& vertex = vertices_[index];
        const LFX_Point previous = vertices_[(index + count - 1) % count].point;
        const LFX_Point next = vertices_[(index + 1) % count].point;
        const double turn = (next - vertex.point).Angle() - (previous - vertex.point).Angle();
        vertex.turning_angle = turn < 0 ? turn + 2 * LFX_pi : turn;
        vertex.direction = (next - previous).TurnLeft().Negate().Angle();
    }
}

int LFX_VertexList::FindNear(LFX_Point point) const {
    int nearest = 0;
    double least = 0.25 * spacing_;
    for (int index = 0; index < GetCount(); index++)
        if (const double way = LFX_Geometry::Distance(point, vertices_[index].point); way < least) {
            least = way;
            nearest = index;
        }
    return nearest;
}

int LFX_VertexList::Add(const LFX_ListVertex& vertex) {
    vertices_.push_back(vertex);
    return GetCount() - 1;
}

double LFX_VertexChain::GetArea() const {
    double sum = 0;
    for (size_t i = 0; i < links.size(); i++)
        sum += links[(i + 1) % links.size()].vertex->point.Cross(links[i].vertex->point);
    return sum / 2;
}

double LFX_VertexChain::GetSideLength(int index) {
    const LFX_Point next = links[(index + 1) % GetCount()].vertex->point;
    return links[index].side_length = LFX_Geometry::Distance(links[index].vertex->point, next);
}

double LFX_VertexChain::GetAverageSideLength() const {
    double sum = 0;
    for (const LFX_ChainLink& link : links)
        sum += link.side_length;
    return links.empty() ? 0 : sum / GetCount();
}

int LFX_VertexChain::IndexOf(const LFX_ChainLink& link) const {
    const auto found = std::ranges::find(links, link.partner, &LFX_ChainLink::partner);
    return found == links.end() ? -1 : static_cast<int>(found - links.begin());
}
