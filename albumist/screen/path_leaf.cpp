#include "albumist/screen/node_life.h"
#include "albumist/screen/vwd_int.h"

namespace {

std::vector<vwd_stored_contour> Store(int count, const vwd_contour* contours) {
    std::vector<vwd_stored_contour> stored;
    for (int i = 0; i < count; ++i)
        if (contours[i].count > 0 && contours[i].points)
            stored.push_back({contours[i].open != VWD_CONTOUR_CLOSED,
                              {contours[i].points, contours[i].points + contours[i].count}});
    return stored;
}

} // namespace

vwd_node* vwd_create_path_node(vwd_context* context, int count, const vwd_contour* contours) {
    return vwd_call(context, [&] {
        vwd_path path;
        path.contours = Store(count, contours);
        return vwd_make_node(*context, std::move(path));
    });
}

bool vwd_set_path(vwd_context* context, vwd_node* leaf, int count, const vwd_contour* contours) {
    return vwd_call(context, [&] {
        auto stored = Store(count, contours);
        auto& path = std::get<vwd_path>(leaf->content);
        path.contours.swap(stored);
        path.geometry = {};
        context->backend.path_changed(*context, *leaf);
        return true;
    });
}

int vwd_path_geometry_levels(const vwd_path& path) {
    return path.pen ? path.pen->mode : 0;
}
