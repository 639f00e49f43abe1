#include "albumist/screen/area_work.h"
#include "albumist/screen/font_cache.h"
#include "albumist/screen/vwd_int.h"

namespace {

template <typename T>
size_t Bytes(const std::vector<T>& list) {
    return list.size() * sizeof(T);
}

size_t Bytes(const vwd_pen& pen) {
    return sizeof pen + Bytes(pen.dashes);
}

struct ContentBytes {
    size_t operator()(const vwd_path& path) const {
        size_t bytes = Bytes(path.contours) + (path.pen ? Bytes(path.pen->dashes) : 0);
        for (const vwd_stored_contour& contour : path.contours)
            bytes += Bytes(contour.points);
        return bytes;
    }
    size_t operator()(const vwd_image_leaf&) const { return 0; } // Counted with its image.
    size_t operator()(const vwd_text& text) const {
        size_t bytes = Bytes(text.characters) + Bytes(text.fonts) + Bytes(text.paints);
        for (const vwd_text_font& font : text.fonts)
            bytes += font.face.size() + 1;
        for (const vwd_pen& pen : text.pens)
            bytes += Bytes(pen);
        return bytes;
    }
    size_t operator()(const vwd_fill&) const { return 0; }
    size_t operator()(const vwd_mesh& mesh) const {
        return Bytes(mesh.vertices) + Bytes(mesh.colours) + Bytes(mesh.triangles);
    }
    size_t operator()(const vwd_grid& grid) const {
        return Bytes(grid.vertices) + Bytes(grid.colours);
    }
    size_t operator()(const vwd_group& group) const {
        return Bytes(group.children) + Bytes(group.visible);
    }
};

vwd_memory_usage UsageOf(vwd_context& context, vwd_node& node) {
    vwd_memory_usage usage;
    context.backend.get_node_memory_usage(context, node, usage, true);
    usage.fixed += sizeof(vwd_node) + Bytes(node.levels) + std::visit(ContentBytes(), node.content);
    if (const auto* leaf = std::get_if<vwd_image_leaf>(&node.content))
        usage.images += vwd_img_memory_share(*leaf->image);
    if (node.clip) {
        usage.fixed += sizeof(vwd_clip);
        vwd_region_get_memory_usage(node.clip->region, usage, false);
    }
    return usage;
}

void SetTotal(vwd_memory_usage& usage) {
    usage.total = usage.surfaces + usage.bands + usage.backend_tables + usage.fixed +
                  usage.backend + usage.pyramids + usage.images;
}

} // namespace

void vwd_get_node_memory_usage(vwd_context* context, vwd_node* node, vwd_memory_usage* own,
                               vwd_memory_usage* subtree) {
    const std::lock_guard guard(context->lock);
    *own = UsageOf(*context, *node);
    SetTotal(*own);
    if (!subtree)
        return;
    *subtree = {};
    vwd_walk(*node, [&](vwd_node& each) {
        vwd_add_memory_usage(*subtree, UsageOf(*context, each));
        return true;
    });
    SetTotal(*subtree);
}

void vwd_get_memory_usage(vwd_context* context, vwd_memory_usage* usage) {
    const std::lock_guard guard(context->lock);
    *usage = {};
    context->backend.get_memory_usage(*context, *usage, false);
    vwd_area_work_get_memory_usage(*context->area_work, *usage);
    vwd_font_cache_get_memory_usage(*context->fonts, *usage);
    for (vwd_node* node : context->nodes)
        vwd_add_memory_usage(*usage, UsageOf(*context, *node));
    const vwd_stroker& stroker = context->stroker;
    usage->fixed += sizeof(vwd_context) + context->nodes.size() * sizeof(vwd_node*) +
                    Bytes(stroker.points) + Bytes(stroker.joins) + Bytes(stroker.left) +
                    Bytes(stroker.right);
    SetTotal(*usage);
}

void vwd_add_memory_usage(vwd_memory_usage& total, const vwd_memory_usage& part) {
    total.total += part.total;
    total.surfaces += part.surfaces;
    total.image_surfaces += part.image_surfaces;
    total.command_surfaces += part.command_surfaces;
    total.paint_surfaces += part.paint_surfaces;
    total.bands += part.bands;
    total.backend_tables += part.backend_tables;
    total.fixed += part.fixed;
    total.backend += part.backend;
    total.pyramids += part.pyramids;
    total.images += part.images;
}
