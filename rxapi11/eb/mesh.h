// The mesh of an edge blend: triangles between neighbouring rungs.
#pragma once

#include "rxapi11/eb/rung.h"
#include "rxapi11/general/path.h"

#include <array>

// Two corners lie at `first` and `second` on a rung and the one after it, the third one step
// further on one of the two.
struct eb_triangle {
    int32_t top_row;
    uint32_t rung;
    uint16_t first;
    uint16_t second;
    bool third_on_next;
};

struct eb_mesh {
    // The shapes are pairs of edges, an outline and the line inside it. What lies outside the box
    // is left out.
    eb_mesh(const rip_path& path, const rip_box& box, float flatness, const eb_fineness& fineness);

    std::array<eb_point, 3> corners(const eb_triangle& triangle) const;
    // The outline of each strip.
    Ref<const rip_path> region() const;

    pool_vector<eb_rung> rungs;
    pool_vector<uint32_t> strips;       // the first rung of each, and one past the last
    pool_vector<eb_triangle> triangles; // by their top rows

private:
    int64_t looked_at = 0;
    void zip(uint32_t rung, const rip_box& box);
    void add(const eb_triangle& triangle, const rip_box& box);
};

// The first row whose pixel centres lie below a height.
int32_t eb_row(double y);
