// Decides for each leaf whether its picture can stay, moves along or is drawn anew.
#include "albumist/screen/soft/leaf_drawing.h"
#include "albumist/screen/soft/soft_node.h"

namespace {

// What would look better now than it was drawn. What would only look worse stays.
bool QualityRose(int type, int before, int now) {
    const auto rose = [&](int flag) { return (now & flag) > (before & flag); };
    if (type == VWD_NODE_IMAGE)
        return rose(VWD_RENDER_SMOOTH) || rose(VWD_RENDER_HINT) || rose(VWD_RENDER_FILTER);
    return (type == VWD_NODE_PATH || type == VWD_NODE_TEXT) && rose(VWD_RENDER_ANTIALIAS);
}

class LeafUpdate {
public:
    LeafUpdate(vwd_context& context, vwd_node& node, const vwd_matrix& inner,
               const vwd_matrix& outer, const vwd_rect& view)
        : context_(context), node_(node), view_(view), record_(vwd_soft(node)),
          leaf_(std::get<vwd_soft_leaf>(record_.content)), world_(vwd_mx_multiply(inner, outer)),
          device_(vwd_mx_multiply(vwd_geometry_of(node), world_)), pen_(vwd_mx_linear_part(outer)) {
    }

    void Run() {
        const vwd_mx_difference move =
            vwd_mx_compare(leaf_.device, device_, vwd_geometry_tolerance,
                           node_.render_flags & VWD_RENDER_PRECISE ? vwd_precise_pixel_tolerance
                                                                   : vwd_loose_pixel_tolerance);
        const bool fill = node_.type() == VWD_NODE_FILL; // It is the same everywhere.
        if (!record_.layer || leaf_.changed ||
            QualityRose(node_.type(), leaf_.render_flags, node_.render_flags) ||
            (!fill && (move.change >= VWD_MX_MOVED || PenChanged()))) {
            DrawAgain();
        } else if (!fill) {
            Shift(move.shift_x, move.shift_y);
        }
        leaf_.render_flags = node_.render_flags;
    }

private:
    bool PenChanged() const {
        const auto* path = std::get_if<vwd_path>(&node_.content);
        return path && path->pen && !vwd_mx_is_same_pen(leaf_.pen, pen_);
    }

    void Shift(int dx, int dy) {
        vwd_layer& layer = *record_.layer;
        record_.reach = vwd_moved_reach(record_.reach, dx, dy);
        leaf_.device.tx += dx;
        leaf_.device.ty += dy;
        if (!vwd_covers(record_.reach, view_)) {
            DrawMore();
        } else if ((dx != 0 || dy != 0) && !layer.items.empty()) {
            vwd_surface_offset(*layer.items[0].shown.surface, dx, dy);
            vwd_move_layer(context_, layer, dx, dy);
        }
    }

    // What came into view belongs to the same picture, to the last part of a pixel.
    void DrawMore() {
        world_.tx += leaf_.device.tx - device_.tx;
        world_.ty += leaf_.device.ty - device_.ty;
        device_ = leaf_.device;
        DrawAgain(true);
    }

    void DrawAgain(bool moving = false) {
        record_.reach =
            node_.type() == VWD_NODE_FILL ? vwd_everywhere : vwd_reach_for(view_, moving);
        vwd_leaf_picture picture =
            std::visit([this](auto& content) { return Draw(content); }, node_.content);
        if (!record_.layer)
            record_.layer = std::make_shared<vwd_layer>();
        vwd_layer& layer = *record_.layer;
        const vwd_area before = std::exchange(
            layer.area, vwd_area_unite(context_, picture.opaque, picture.translucent));
        layer.items.clear();
        Show(layer, std::move(picture.opaque), picture.surface, true);
        Show(layer, std::move(picture.translucent), picture.surface, false);
        layer.Change(vwd_area_unite(context_, before, layer.area));
        leaf_.device = device_;
        leaf_.pen = pen_;
        leaf_.changed = false;
    }

    static void Show(vwd_layer& layer, vwd_area area, const vwd_surface_ref& surface, bool opaque) {
        if (!area.empty())
            layer.items.push_back({vwd_new_item_id(), {}, std::move(area), {surface, 0}, opaque});
    }

    vwd_leaf_picture Draw(const vwd_path& path) {
        return vwd_draw_path(context_, path, device_, world_, pen_,
                             (node_.render_flags & VWD_RENDER_ANTIALIAS) != 0, record_.reach);
    }
    vwd_leaf_picture Draw(const vwd_text& text) {
        return vwd_draw_text(context_, text, device_,
                             (node_.render_flags & VWD_RENDER_ANTIALIAS) != 0, record_.reach);
    }
    vwd_leaf_picture Draw(const vwd_fill& fill) { return vwd_draw_fill(fill.paint); }
    vwd_leaf_picture Draw(const vwd_mesh& mesh) {
        return vwd_draw_mesh(context_, mesh, device_, record_.reach);
    }
    vwd_leaf_picture Draw(const vwd_grid& grid) {
        return vwd_draw_grid(context_, grid, device_, record_.reach);
    }
    vwd_leaf_picture Draw(const vwd_image_leaf& image) {
        if (!leaf_.source.image && !leaf_.source.pyramid)
            leaf_.source =
                vwd_img_prepare(context_, *image.image, (image.flags & VWD_IMAGE_PYRAMID) != 0);
        return vwd_draw_image(context_, leaf_.source, device_, node_.render_flags,
                              (image.flags & VWD_IMAGE_OPAQUE) != 0, record_.reach);
    }
    vwd_leaf_picture Draw(const vwd_group&) { return {}; }

    vwd_context& context_;
    vwd_node& node_;
    const vwd_rect& view_;
    vwd_soft_node& record_;
    vwd_soft_leaf& leaf_;
    vwd_matrix world_;
    vwd_matrix device_;
    vwd_matrix2 pen_;
};

} // namespace

void vwd_update_leaf(vwd_context& context, vwd_node& leaf, const vwd_matrix& inner,
                     const vwd_matrix& outer, const vwd_rect& view) {
    LeafUpdate(context, leaf, inner, outer, view).Run();
}
