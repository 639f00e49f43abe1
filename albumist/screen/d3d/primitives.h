// The six things that leaves come down to. Each is combined with the target within one rectangle,
// in all of which it counts: a mode that clears does so wherever the thing is not.
#pragma once

#include "albumist/screen/d3d/paint.h"
#include "albumist/screen/d3d/passes.h"

struct vwd_d3d_mesh_vertex {
    float x = 0, y = 0, z = 0, rhw = 1;
    uint32_t diffuse = 0;
};

struct vwd_d3d_mesh {
    std::vector<vwd_point> places;
    std::vector<uint32_t> colours; // Multiplied by their alpha.
    std::vector<vwd_triangle> triangles;

    vwd_rect BoxOf(const vwd_triangle& triangle) const;
};

class vwd_d3d_painter {
public:
    vwd_d3d_painter(vwd_d3d_context& d3d, const vwd_rect& clip, int mode)
        : d3d_(d3d), clip_(clip), mode_(mode) {}

    const vwd_rect& clip() const { return clip_; }

    // The image's pixels are multiplied by the paint.
    void ImageAtOffset(const vwd_d3d_texture_ref& entry, int x, int y,
                       const vwd_d3d_paint& paint) const;
    void ImageUnderMatrix(const vwd_d3d_texture_ref& entry, const vwd_matrix& matrix) const;
    void Fill(const vwd_d3d_paint& paint) const;
    void Polygon(vwd_d3d_batch fan, const vwd_d3d_paint& paint) const;
    void Triangles(vwd_d3d_batch list, const vwd_d3d_paint& paint) const;
    // `own_mode` puts the triangles together.
    void Mesh(const vwd_d3d_mesh& mesh, int dx, int dy, int own_mode) const;

    // The part of an image that shows in the rectangle.
    vwd_rect NeededOf(const vwd_image& image, const vwd_matrix& matrix) const;

private:
    void Draw(vwd_d3d_batch batch) const; // As it is, whatever the mode.
    void Combine(vwd_d3d_batch batch) const;
    void DrawMesh(const vwd_d3d_mesh& mesh, int dx, int dy, bool reversed) const;
    vwd_rect Reach() const;

    // Lets another painter draw into a clear target, which is then combined with this one's.
    template <typename Action>
    void InPass(int inner_mode, Action action) const {
        vwd_d3d_begin_offscreen_pass(d3d_, clip_);
        action(vwd_d3d_painter(d3d_, clip_, inner_mode));
        vwd_d3d_end_offscreen_pass(d3d_, mode_);
    }

    vwd_d3d_context& d3d_;
    vwd_rect clip_;
    int mode_;
};
