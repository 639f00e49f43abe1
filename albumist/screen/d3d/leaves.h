// The shape of a leaf: what is worked out once for drawing it. A shape is counted from an origin of
// whole pixels, so it stays as it is when the leaf moves by whole pixels.
#pragma once

#include "albumist/screen/d3d/primitives.h"

// Where something may change pixels, and where it is certainly opaque.
struct vwd_d3d_areas {
    vwd_area drawn;
    vwd_area covered;
};

// The ways from a leaf to the output.
struct vwd_d3d_placement {
    vwd_matrix device; // Of its geometry.
    vwd_matrix world;  // Of its paint.
    vwd_matrix2 pen;
    int x = 0; // The origin.
    int y = 0;

    vwd_matrix local() const {
        return {device.a, device.b, device.c, device.d, device.tx - x, device.ty - y};
    }
};

class vwd_d3d_shape {
public:
    vwd_d3d_shape(vwd_d3d_context& d3d, const vwd_node& leaf, const vwd_d3d_placement& place)
        : d3d_(d3d), leaf_(leaf), place_(place) {}
    virtual ~vwd_d3d_shape() = default;

    // False when the leaf has changed its place so much that it needs a new shape.
    bool Follow(const vwd_d3d_placement& now);

    virtual vwd_d3d_areas AreasIn(const vwd_rect& view) = 0;
    virtual void Draw(const vwd_d3d_painter& painter) = 0;
    // How many textures of the drawn area's size it takes to draw it in this mode.
    virtual int TexturesNeeded(int mode) const = 0;
    virtual void AddMemoryUsage(vwd_memory_usage& usage) const = 0;

protected:
    static constexpr int grain = 64; // Of areas that are not exact.

    int TexturesOfPass() const { return d3d_.device.draws_into_textures() ? 1 : 2; }
    int TexturesOfImage(int mode) const;

    vwd_d3d_context& d3d_;
    const vwd_node& leaf_;
    vwd_d3d_placement place_;
};
using vwd_d3d_shape_ref = std::unique_ptr<vwd_d3d_shape>;

// Brings the shape up to date. There is none for a leaf that cannot show in the view.
void vwd_d3d_update_shape(vwd_d3d_context& d3d, vwd_d3d_shape_ref& shape, const vwd_node& leaf,
                          const vwd_matrix& parent_world, const vwd_rect& view);

vwd_d3d_shape_ref vwd_d3d_make_path_shape(vwd_d3d_context& d3d, const vwd_node& leaf,
                                          const vwd_d3d_placement& place);
vwd_d3d_shape_ref vwd_d3d_make_image_shape(vwd_d3d_context& d3d, const vwd_node& leaf,
                                           const vwd_d3d_placement& place);
vwd_d3d_shape_ref vwd_d3d_make_text_shape(vwd_d3d_context& d3d, const vwd_node& leaf,
                                          const vwd_d3d_placement& place);
vwd_d3d_shape_ref vwd_d3d_make_mesh_shape(vwd_d3d_context& d3d, const vwd_node& leaf,
                                          const vwd_d3d_placement& place);
