// Paths whose paint changes from their outline inwards.
#include "rxapi11/eb/rasteriser.h"
#include "rxapi11/lr/brush.h"
#include "rxapi11/lr/painter.h"

#include <algorithm>

namespace {

std::array<uint8_t, 4> bytes_of(const rip_rgb& colour, float opacity) {
    return {lr_byte(colour[0]), lr_byte(colour[1]), lr_byte(colour[2]), lr_byte(opacity)};
}

eb_blend blend_of(const rip_paint& paint) {
    return {paint.colour_kind == rip_paint_kind::edge_blend,
            paint.opacity_kind == rip_paint_kind::edge_blend, bytes_of(paint.colour, paint.opacity),
            bytes_of(paint.end_colour, paint.end_opacity)};
}

class EdgeBlend final : public lr_painter {
public:
    EdgeBlend(lr_scene& scene, const sur_object& o)
        : lr_painter(o), clearing(clears_outside()),
          brush(*o.paint, o, scene.device.colour_quantum),
          rasteriser(scene.core, *o.path, blend_of(*o.paint),
                     {o.first_column, o.first_row, o.width(), o.end_row - o.first_row,
                      scene.device.flatness,
                      std::min(scene.device.x_resolution, scene.device.y_resolution),
                      clips(scene)}) {
        target.object = &object;
        brush.load(target, lr_cover::whole);
    }

    bool prepare(lr_scene& scene) { return scene.page.prepare_object(target); }

    bool paint_row(lr_scene& scene) override {
        const eb_rasteriser::Row row = rasteriser.next_scanline();
        if (clearing && !scene.clear_gaps(object.first_column, object.end_column, row.runs))
            return false;
        brush.set_shade(row.pixels.row(0), object.first_column);
        for (const ssc_run& run : row.runs) {
            if (!brush.draw(target, run.x, run.count))
                return false;
        }
        brush.next_row();
        return true;
    }

private:
    const bool clearing;
    lr_brush brush;
    lr_object target;
    eb_rasteriser rasteriser;
};

} // namespace

lr_painter_ptr lr_make_edge_blend(lr_scene& scene, const sur_object& object) {
    auto blend = std::make_unique<EdgeBlend>(scene, object);
    if (!blend->prepare(scene))
        return nullptr;
    return blend;
}
