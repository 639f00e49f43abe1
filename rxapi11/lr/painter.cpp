#include "rxapi11/lr/painter.h"

#include <algorithm>

bool lr_painter::clears_outside() const {
    switch (object.operation) {
    case sur_in:
    case sur_out:
    case sur_rin:
    case sur_ratop:
        return true;
    default:
        return object.clears_outside;
    }
}

rip_box lr_painter::pixel_box() const {
    return {float(object.first_column), float(object.first_row), float(object.end_column),
            float(object.end_row)};
}

rip_box lr_painter::limited(const rip_box& box) const {
    rip_box own = pixel_box();
    return {std::max(own.x0, box.x0), std::max(own.y0, box.y0), std::min(own.x1, box.x1),
            std::min(own.y1, box.y1)};
}

ssc_path_shape lr_painter::shape_of(const lr_scene& scene, const rip_path& path,
                                    ssc_edge_table& edges) const {
    const rip_box box = pixel_box();
    edges = ssc_cull_edges(path, float(ssc_stroke_extent(object.stroke)), &box);
    ssc_path_shape shape;
    shape.edges = &edges;
    if (object.stroke) {
        shape.draw_style = object.stroke->draw_style;
        shape.stroke = object.stroke;
    }
    shape.flatness = scene.device.flatness;
    shape.start_row = object.first_row;
    shape.painted = box;
    return shape;
}

lr_painter_ptr lr_make_painter(lr_scene& scene, const sur_object& object) {
    switch (object.operation) {
    case sur_clip:
    case sur_clip_push:
    case sur_clip_pop:
        return lr_make_clip(scene, object);
    case sur_layer_push:
    case sur_capture_begin:
    case sur_capture_end:
    case sur_colour_matrix:
    case sur_colour_map:
    case sur_gradient:
    case sur_convolution:
    case sur_unsharp_mask:
    case sur_clear:
        return lr_make_control(scene, object);
    }
    switch (object.leaf) {
    case sur_leaf::page_fill:
        return lr_make_fill(scene, object);
    case sur_leaf::rectangle:
        return lr_make_rectangle(scene, object);
    case sur_leaf::path:
        return lr_make_path(scene, object);
    case sur_leaf::text:
        return lr_make_text(scene, object);
    case sur_leaf::image:
        return lr_make_image(scene, object);
    case sur_leaf::edge_blend_path:
        return lr_make_edge_blend(scene, object);
    case sur_leaf::layer_composite:
        return lr_make_control(scene, object);
    }
    return nullptr;
}
