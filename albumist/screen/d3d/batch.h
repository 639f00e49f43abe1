// A batch is a few triangles with one texture or none, in the coordinates of the output. All that
// is drawn, meshes apart, is a batch first.
#pragma once

#include "albumist/screen/d3d/textures.h"
#include "albumist/screen/stroker.h"

constexpr uint32_t vwd_d3d_white = 0xFFFFFFFF;

struct vwd_d3d_vertex {
    float x = 0, y = 0, z = 0, rhw = 1;
    uint32_t diffuse = 0;  // Multiplied by its alpha, but in a batch of two passes.
    uint32_t specular = 0; // There: the alpha, four times.
    float tu = 0, tv = 0;
};
using vwd_d3d_vertices = std::vector<vwd_d3d_vertex>;

struct vwd_d3d_batch {
    platform::D3DPRIMITIVETYPE type = platform::D3DPT_TRIANGLEFAN;
    vwd_d3d_vertices vertices;
    platform::D3DTexture texture;
    // Colour and alpha both change across it, so they are drawn one after the other.
    bool two_pass = false;

    bool empty() const { return vertices.size() < 3; }
    void SetColour(uint32_t colour);
    void Transform(const vwd_matrix& matrix);
    void Clip(const vwd_rect& rect);
};

vwd_d3d_batch vwd_d3d_quad(const vwd_rect& rect, uint32_t colour,
                           const vwd_d3d_texture_part& part = {});
// The texture's first texel lies at (0, 0).
vwd_d3d_batch vwd_d3d_area_rects(const vwd_area& area, uint32_t colour,
                                 const platform::D3DTexture& texture = {});
vwd_d3d_batch vwd_d3d_points(platform::D3DPRIMITIVETYPE type,
                             std::span<const vwd_float_point> points, int dx, int dy);

// The part of a convex polygon where a x + b y + c is not negative.
vwd_d3d_vertices vwd_d3d_cut(const vwd_d3d_vertices& polygon, double a, double b, double c);
vwd_d3d_vertices vwd_d3d_clip(vwd_d3d_vertices polygon, const vwd_rect& rect);
void vwd_d3d_append_as_triangles(const vwd_d3d_vertices& polygon, vwd_d3d_vertices& list);
