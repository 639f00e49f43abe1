#include "rxapi11/rip/path.h"

#include <algorithm>
#include <cstring>
#include <new>

Ref<const rip_edge> rip_edge::make(std::span<const rip_point> points,
                                   std::span<const rip_segment> segments, bool open,
                                   bool added_line) {
    static_assert(sizeof(rip_edge) % alignof(rip_point) == 0);
    void* block =
        PoolObject::operator new(sizeof(rip_edge) + points.size_bytes() + segments.size_bytes());
    auto* edge = ::new (block) rip_edge(uint32_t(points.size()), uint32_t(segments.size()));
    auto* tail = reinterpret_cast<char*>(edge + 1);
    if (!points.empty())
        std::memcpy(tail, points.data(), points.size_bytes());
    if (!segments.empty())
        std::memcpy(tail + points.size_bytes(), segments.data(), segments.size_bytes());
    edge->open = open;
    edge->added_line = added_line;
    edge->box =
        points.empty() ? rip_box{} : rip_box{points[0].x, points[0].y, points[0].x, points[0].y};
    for (const rip_point& p : points) {
        edge->box.x0 = std::min(edge->box.x0, p.x);
        edge->box.y0 = std::min(edge->box.y0, p.y);
        edge->box.x1 = std::max(edge->box.x1, p.x);
        edge->box.y1 = std::max(edge->box.y1, p.y);
    }
    return Ref<const rip_edge>(edge);
}

rip_box rip_path_bbox(const rip_path& path) {
    if (path.edges.empty())
        return {};
    rip_box box = path.edges[0]->box;
    for (const auto& edge : path.edges) {
        box.x0 = std::min(box.x0, edge->box.x0);
        box.y0 = std::min(box.y0, edge->box.y0);
        box.x1 = std::max(box.x1, edge->box.x1);
        box.y1 = std::max(box.y1, edge->box.y1);
    }
    return box;
}
