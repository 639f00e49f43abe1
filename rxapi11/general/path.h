// Paths: lists of shared, unchanging outlines in device space.
//
// An edge is one sub-path: its points and the kinds of its segments. A line uses the next point, a
// cubic Bézier curve the next three. Edges are never changed after they were made, so paths, clips
// and caches share them.
#pragma once

#include "rxapi11/general/counted.h"
#include "rxapi11/general/geometry.h"

#include <optional>
#include <span>
#include <vector>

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

// The union of the edges' boxes. A path without edges has the inverted box, which leaves any box it
// is united with as it was.
rip_box rip_path_bbox(const rip_path& path);
// The bounds of a path whose first edge is a rectangle along the axes, to a tenth of a pixel.
std::optional<rip_box> rip_path_as_rect(const rip_path& path);

// Paths made from others. Edges that stay as they were are shared.
Ref<const rip_path> rip_path_concat(const rip_path& first, const rip_path& second);
Ref<const rip_path> rip_path_reverse(const rip_path& path);
Ref<const rip_path> rip_path_offset(const rip_path& path, float dx, float dy);
Ref<const rip_path> rip_path_transform(const rip_path& path, const rip_matrix& matrix);

// An edge as a client or a script gave it, every segment as a curve: x and y of its start, two
// control points and the end for each segment, mapped by the matrix. The line that only closes an
// open edge is left out.
std::vector<double> rip_edge_curves(const rip_edge& edge, const rip_matrix& matrix);

// What a path counts in the budget of a cache, in bytes.
size_t rip_path_size(const rip_path& path);

// Collects the edges of a path. Points are in device space.
class rip_path_builder {
public:
    // Begins an edge; the one before has been ended.
    void move_to(rip_point p);
    void line_to(rip_point p);
    void curve_to(rip_point control1, rip_point control2, rip_point end);
    // Ends the edge, with a line back to its start when it is not there. An open edge keeps its
    // two ends for strokes.
    void end_edge(bool open);

    // The edges that were ended since the last call, as a path.
    Ref<const rip_path> take();
    void clear();

private:
    void make_room();

    pool_vector<rip_point> points;
    pool_vector<rip_segment> segments;
    pool_vector<Ref<const rip_edge>> edges;
};
