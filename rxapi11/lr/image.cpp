// Pictures.
#include "rxapi11/lr/brush.h"
#include "rxapi11/lr/painter.h"
#include "rxapi11/rot/transformer.h"

namespace {

class Picture final : public lr_painter {
public:
    Picture(lr_scene& scene, const sur_object& o)
        : lr_painter(o), clearing(clears_outside()), smooth(o.clipped && antialiased(scene)) {
        target.object = &object;
        target.colour_class = lr_colour::row;
        target.opacity_class = smooth ? lr_opacity::row_coverage : lr_opacity::row;
        if (object.clipped)
            scanner = ssc_box_scanner_new(scene.core, pixel_box(),
                                          smooth ? scene.device.antialias_samples : 0,
                                          object.first_row, clips(scene));
    }
    ~Picture() override { rot_reset(*object.image); }

    bool prepare(lr_scene& scene) { return scene.page.prepare_object(target); }

    bool paint_row(lr_scene& scene) override {
        if (!scanner)
            return paint_span(scene, object.first_column, object.width());
        const ssc_runs runs = ssc_scanner_next_in_range(*scanner);
        if (clearing && !scene.clear_gaps(object.first_column, object.end_column, runs))
            return false;
        for (const ssc_run& run : runs) {
            if (smooth)
                target.coverage = lr_byte(run.coverage);
            if (!paint_span(scene, run.x, run.count))
                return false;
        }
        return true;
    }

private:
    // A turned picture covers only a part of the columns.
    bool paint_span(lr_scene& scene, int32_t x, int32_t width) {
        const int32_t end = x + width;
        rot_span pixels;
        if (!rot_next_scanline(*object.image, scene.row + object.lead_rows, x, width, pixels))
            return false;
        if (pixels.count == 0)
            return !clearing || scene.clear(x, end);
        if (clearing && !(scene.clear(x, pixels.x) && scene.clear(pixels.x + pixels.count, end)))
            return false;
        target.x = pixels.x;
        target.width = pixels.count;
        target.colour_row = target.opacity_row = {pixels.pixels, 0, 0};
        return target.draw(target);
    }

    const bool clearing;
    const bool smooth;
    ssc_box_scanner_ptr scanner; // only under clips
    lr_object target;
};

} // namespace

lr_painter_ptr lr_make_image(lr_scene& scene, const sur_object& object) {
    auto picture = std::make_unique<Picture>(scene, object);
    if (!picture->prepare(scene))
        return nullptr;
    return picture;
}
