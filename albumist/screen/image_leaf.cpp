#include "albumist/screen/node_life.h"
#include "albumist/screen/vwd_int.h"

namespace {

vwd_node* MakeLeaf(vwd_context& context, vwd_image_ref image, const vwd_matrix& placement,
                   int flags) {
    return vwd_make_node(context, vwd_image_leaf{flags, std::move(image), placement});
}

void Update(vwd_context& context, vwd_node& node, vwd_image_ref image, int flags) {
    auto& leaf = std::get<vwd_image_leaf>(node.content);
    leaf.image = std::move(image);
    leaf.flags = flags;
    context.backend.image_changed(context, node);
}

} // namespace

vwd_node* vwd_create_image_node(vwd_context* context, vwd_image* image, const vwd_matrix* placement,
                                int flags) {
    return vwd_call(context,
                    [&] { return MakeLeaf(*context, vwd_img_share(image), *placement, flags); });
}

vwd_node* vwd_create_image_node_from_pixels(vwd_context* context, void* pixels, int width,
                                            int height, int stride, const vwd_matrix* placement,
                                            int flags) {
    return vwd_call(context, [&] {
        return MakeLeaf(*context, vwd_img_wrap_pixels(pixels, width, height, stride), *placement,
                        flags);
    });
}

bool vwd_update_image_node(vwd_context* context, vwd_node* leaf, vwd_image* image, int flags) {
    return vwd_call(context, [&] {
        Update(*context, *leaf, vwd_img_share(image), flags);
        return true;
    });
}

bool vwd_update_image_node_pixels(vwd_context* context, vwd_node* leaf, void* pixels, int width,
                                  int height, int stride, int flags) {
    return vwd_call(context, [&] {
        Update(*context, *leaf, vwd_img_wrap_pixels(pixels, width, height, stride), flags);
        return true;
    });
}

bool vwd_set_image_placement(vwd_context* context, vwd_node* leaf, const vwd_matrix* matrix) {
    return vwd_call(context, [&] {
        vwd_matrix& placement = std::get<vwd_image_leaf>(leaf->content).placement;
        if (vwd_mx_compare(placement, *matrix, vwd_geometry_tolerance, vwd_precise_pixel_tolerance)
                .change < VWD_MX_SHIFTED)
            return true;
        placement = *matrix;
        context->backend.image_placement_changed(*context, *leaf);
        return true;
    });
}
