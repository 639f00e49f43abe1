// Layers, captures, clears, conversions and filters: they work on whole columns of the row.
#include "rxapi11/lr/painter.h"

namespace {

class Control final : public lr_painter {
public:
    using lr_painter::lr_painter;

    bool start(lr_scene& scene) {
        target.object = &object;
        if (object.operation <= sur_copy) {
            target.colour_class = lr_colour::layer;
            target.opacity_class = lr_opacity::layer;
        }
        bool changes_colours =
            object.operation >= sur_colour_matrix && object.operation <= sur_unsharp_mask;
        if (object.clipped && changes_colours)
            box = ssc_box_scanner_new(scene.core, pixel_box(), 0, object.first_row, clips(scene));
        return scene.page.prepare_object(target);
    }

    bool paint_row(lr_scene& scene) override {
        if (!box)
            return draw(object.first_column, object.width());
        ssc_runs runs = ssc_scanner_next_in_range(*box);
        if (!scene.clear_gaps(object.first_column, object.end_column, runs))
            return false;
        for (const ssc_run& run : runs) {
            if (!draw(run.x, run.count))
                return false;
        }
        return true;
    }

private:
    bool draw(int32_t x, int32_t width) {
        target.x = x;
        target.width = width;
        return target.draw(target);
    }

    lr_object target;
    ssc_box_scanner_ptr box;
};

} // namespace

lr_painter_ptr lr_make_control(lr_scene& scene, const sur_object& object) {
    auto control = std::make_unique<Control>(object);
    if (!control->start(scene))
        return nullptr;
    return control;
}
