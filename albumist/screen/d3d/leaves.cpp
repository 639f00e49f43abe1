#include "albumist/screen/d3d/leaves.h"

#include "albumist/screen/soft/leaf_drawing.h"

namespace {

class FillShape final : public vwd_d3d_shape {
public:
    using vwd_d3d_shape::vwd_d3d_shape;

    vwd_d3d_areas AreasIn(const vwd_rect& view) override {
        const vwd_area all = vwd_area_of(view), none;
        return {paint().alpha != 0 ? all : none, paint().alpha == 255 ? all : none};
    }
    void Draw(const vwd_d3d_painter& painter) override { painter.Fill(paint()); }
    int TexturesNeeded(int) const override { return 0; }
    void AddMemoryUsage(vwd_memory_usage& usage) const override { usage.backend += sizeof *this; }

private:
    const vwd_paint& paint() const { return std::get<vwd_fill>(leaf_.content).paint; }
};

vwd_d3d_shape_ref MakeShape(vwd_d3d_context& d3d, const vwd_node& leaf,
                            const vwd_d3d_placement& place) {
    if (leaf.type() == VWD_NODE_FILL)
        return std::make_unique<FillShape>(d3d, leaf, place);
    if (!vwd_is_matrix_invertible(&place.device))
        return nullptr;
    switch (leaf.type()) {
    case VWD_NODE_PATH:
        return vwd_d3d_make_path_shape(d3d, leaf, place);
    case VWD_NODE_IMAGE:
        return vwd_d3d_make_image_shape(d3d, leaf, place);
    case VWD_NODE_TEXT:
        return vwd_d3d_make_text_shape(d3d, leaf, place);
    default:
        return vwd_d3d_make_mesh_shape(d3d, leaf, place);
    }
}

} // namespace

bool vwd_d3d_shape::Follow(const vwd_d3d_placement& now) {
    const bool precise = (leaf_.render_flags & VWD_RENDER_PRECISE) != 0;
    const vwd_mx_difference move =
        vwd_mx_compare(place_.device, now.device, vwd_geometry_tolerance,
                       precise ? vwd_precise_pixel_tolerance : vwd_loose_pixel_tolerance);
    // An image keeps nothing that depends on its place.
    if (move.change > VWD_MX_SHIFTED && leaf_.type() == VWD_NODE_IMAGE &&
        vwd_is_matrix_invertible(&now.device)) {
        place_ = now;
        return true;
    }
    if (move.change > VWD_MX_SHIFTED || !vwd_mx_is_same_pen(place_.pen, now.pen))
        return false;
    place_.x += move.shift_x;
    place_.y += move.shift_y;
    place_.device.tx += move.shift_x;
    place_.device.ty += move.shift_y;
    place_.world = vwd_mx_multiply(now.world, {.tx = place_.device.tx - now.device.tx,
                                               .ty = place_.device.ty - now.device.ty});
    return true;
}

int vwd_d3d_shape::TexturesOfImage(int mode) const {
    return mode == vwd_d3d_copy ? 1 : TexturesOfPass() * (vwd_d3d_mode_clears(mode) ? 2 : 1);
}

void vwd_d3d_update_shape(vwd_d3d_context& d3d, vwd_d3d_shape_ref& shape, const vwd_node& leaf,
                          const vwd_matrix& parent_world, const vwd_rect& view) {
    if (!vwd_meet(vwd_leaf_bounds(leaf, parent_world), view))
        return shape.reset();
    const vwd_leaf_way way = vwd_way_of(leaf, parent_world);
    const vwd_matrix world = vwd_mx_multiply(way.inner, way.outer);
    const vwd_matrix device = vwd_mx_multiply(vwd_geometry_of(leaf), world);
    const vwd_origin origin(device);
    const vwd_d3d_placement place = {device, world, vwd_mx_linear_part(way.outer), origin.x,
                                     origin.y};
    if (shape && shape->Follow(place))
        return;
    shape.reset();
    shape = MakeShape(d3d, leaf, place);
}
