// What moving, turning and copying does to the content of a leaf.
#include <cmath>

#include "albumist/screen/node_life.h"
#include "albumist/screen/vwd_int.h"

namespace {

void TransformGradients(vwd_paint& paint, const vwd_matrix& matrix) {
    if (paint.flags & VWD_PAINT_COLOUR_GRADIENT)
        paint.colour_segment = vwd_matrix_transform_segment(paint.colour_segment, matrix);
    if (paint.flags & VWD_PAINT_ALPHA_GRADIENT)
        paint.alpha_segment = vwd_matrix_transform_segment(paint.alpha_segment, matrix);
}

// A gradient can move along its lines of one colour without looking any different.
bool LooksTheSame(const vwd_segment& a, const vwd_segment& b) {
    const vwd_point along_a = {a.x2 - a.x1, a.y2 - a.y1};
    const vwd_point along_b = {b.x2 - b.x1, b.y2 - b.y1};
    const vwd_point moved = {b.x1 - a.x1, b.y1 - a.y1};
    const auto component = [&moved](vwd_point along) {
        const double length = vwd_hypot(along.x, along.y);
        return length > 0 ? std::fabs(moved.x * along.x + moved.y * along.y) / length
                          : vwd_hypot(moved.x, moved.y);
    };
    return component(along_a) < vwd_geometry_tolerance &&
           component(along_b) < vwd_geometry_tolerance &&
           std::fabs(along_a.x - along_b.x) < vwd_geometry_tolerance &&
           std::fabs(along_a.y - along_b.y) < vwd_geometry_tolerance;
}

struct Transformer {
    const vwd_matrix& matrix;

    bool operator()(vwd_path& path) const {
        path.geometry = vwd_mx_multiply(path.geometry, matrix);
        TransformGradients(path.paint, matrix);
        return true;
    }
    bool operator()(vwd_image_leaf& leaf) const {
        leaf.placement = vwd_mx_multiply(leaf.placement, matrix);
        return true;
    }
    bool operator()(vwd_fill& fill) const {
        const vwd_paint before = fill.paint;
        TransformGradients(fill.paint, matrix);
        return !LooksTheSame(before.colour_segment, fill.paint.colour_segment) ||
               !LooksTheSame(before.alpha_segment, fill.paint.alpha_segment);
    }
    bool operator()(vwd_group&) const { return false; }
    template <typename Content> // Texts, meshes and grids.
    bool operator()(Content& content) const {
        content.geometry = vwd_mx_multiply(content.geometry, matrix);
        return true;
    }
};

struct Copier {
    vwd_node_content operator()(const vwd_image_leaf& leaf) const {
        return vwd_image_leaf{leaf.flags, vwd_img_share(leaf.image.get()), leaf.placement};
    }
    vwd_node_content operator()(const vwd_group& group) const {
        vwd_group copy;
        copy.kind = group.kind;
        return copy;
    }
    template <typename Content>
    vwd_node_content operator()(const Content& content) const {
        return content;
    }
};

} // namespace

bool vwd_transform_leaf(vwd_node& leaf, const vwd_matrix& matrix) {
    if (vwd_mx_compare({}, matrix, vwd_geometry_tolerance, vwd_precise_pixel_tolerance).change <
        VWD_MX_SHIFTED)
        return false;
    return std::visit(Transformer{matrix}, leaf.content);
}

vwd_node_content vwd_copy_content(const vwd_node_content& content) {
    return std::visit(Copier(), content);
}
