// Paths: lists of shared, unchanging outlines in device space.
//
// An edge is one sub-path: its points and the kinds of its segments. A line uses the next point, a
// cubic Bézier curve the next three. Edges are never changed after they were made, so paths, clips
// and caches share them.
#pragma once

#include "rxapi11/general/counted.h"
#include "rxapi11/general/geometry.h"

#include <span>

enum class rip_segment : uint8_t { line = 0, cubic = 1 };

class rip_edge final : public Counted {
public:
    // Copies points and segments; the box is taken from the points.
    static Ref<const rip_edge> make(std::span<const rip_point> points,
                                    std::span<const rip_segment> segments, bool open,
                                    bool added_line);

    std::span<const rip_point> points() const { return {first_point(), point_count}; }
    std::span<const rip_segment> segments() const {
        return {reinterpret_cast<const rip_segment*>(first_point() + point_count), segment_count};
    }

    rip_box box;
    bool open;       // a stroke of it has two ends with caps
    bool added_line; // the last segment only closes the outline; open edges do not stroke it

private:
    // Points and segments follow the object in the same block of memory.
    rip_edge(uint32_t points, uint32_t segments) : point_count(points), segment_count(segments) {}
    const rip_point* first_point() const { return reinterpret_cast<const rip_point*>(this + 1); }

    uint32_t point_count;
    uint32_t segment_count;
};

struct rip_path final : Counted {
    pool_vector<Ref<const rip_edge>> edges;
};

// The union of the edges' boxes; an empty path has the box {0, 0, 0, 0}.
rip_box rip_path_bbox(const rip_path& path);
