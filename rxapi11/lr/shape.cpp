// Page fills, rectangles and paths.
#include "rxapi11/lr/brush.h"
#include "rxapi11/lr/painter.h"

#include <algorithm>

namespace {

// The part that all shapes share: a brush and the object that the compositor draws.
class Shape : public lr_painter {
public:
    Shape(lr_scene& scene, const sur_object& o)
        : lr_painter(o), brush(*o.paint, o, scene.device.colour_quantum),
          clearing(clears_outside()) {
        target.object = &object;
    }

    bool prepare(lr_scene& scene, lr_cover cover) {
        brush.load(target, cover);
        return scene.page.prepare_object(target);
    }

protected:
    bool clear_gaps(lr_scene& scene, ssc_runs runs) {
        return !clearing || scene.clear_gaps(object.first_column, object.end_column, runs);
    }
    bool draw_covered(ssc_runs runs) {
        for (const ssc_run& run : runs) {
            target.coverage = lr_byte(run.coverage);
            if (!brush.draw(target, run.x, run.count))
                return false;
        }
        return true;
    }

    lr_brush brush;
    lr_object target;
    const bool clearing;
};

class WholeFill final : public Shape {
public:
    using Shape::Shape;
    bool paint_row(lr_scene&) override {
        bool drawn = brush.draw(target, object.first_column, object.width());
        brush.next_row();
        return drawn;
    }
};

class Box final : public Shape {
public:
    Box(lr_scene& scene, const sur_object& o, const rip_box& box)
        : Shape(scene, o), smooth(antialiased(scene)),
          scanner(ssc_box_scanner_new(scene.core, box, smooth ? scene.device.antialias_samples : 0,
                                      o.first_row, clips(scene))) {}

    lr_cover cover() const { return smooth ? lr_cover::coverage : lr_cover::whole; }

    bool paint_row(lr_scene& scene) override {
        ssc_runs runs = ssc_scanner_next_in_range(*scanner);
        if (!clear_gaps(scene, runs))
            return false;
        if (smooth) {
            if (!draw_covered(runs))
                return false;
        } else {
            for (const ssc_run& run : runs) {
                if (!brush.draw(target, run.x, run.count))
                    return false;
            }
        }
        brush.next_row();
        return true;
    }

private:
    const bool smooth;
    ssc_box_scanner_ptr scanner;
};

class Path final : public Shape {
public:
    Path(lr_scene& scene, const sur_object& o) : Shape(scene, o), smooth(antialiased(scene)) {}

    bool start(lr_scene& scene) {
        ssc_path_shape shape = shape_of(scene, *object.path, edges);
        shape.clips = clips(scene);
        counts_windings = shape.draw_style == rip_draw_style::winding_counting;
        if (smooth) {
            smooth_scanner = ssc_aa_path_scanner_new(
                scene.core, shape, {object.first_column, object.end_column, object.end_row});
        } else {
            scanner = ssc_path_scanner_new(scene.core, shape);
        }
        if (!(scanner || smooth_scanner))
            return false;
        // Blends are rounded span by span, so only flat paints can join theirs.
        if (smooth && object.operation == sur_over && object.paint->flat()) {
            masked.object = &object;
            brush.load(masked, lr_cover::bytes);
            mask.resize(size_t(object.width() + lr_mask_padding));
            if (!scene.page.prepare_object(masked))
                return false;
        }
        return prepare(scene, smooth ? lr_cover::coverage : lr_cover::whole);
    }

    bool paint_row(lr_scene& scene) override {
        bool painted = smooth ? paint_smooth(scene) : paint_sampled(scene);
        brush.next_row();
        return painted;
    }

private:
    bool paint_sampled(lr_scene& scene) {
        ssc_runs runs = within_columns(ssc_scanner_first_runs(*scanner));
        if (!clear_gaps(scene, runs))
            return false;
        for (const ssc_run& run : runs) {
            if (!brush.draw(target, run.x, run.count, counts_windings ? run.level : 1))
                return false;
        }
        return true;
    }

    // The scanner rounds whole spans to pixels; cut before that, they would round differently.
    ssc_runs within_columns(ssc_runs runs) {
        const int32_t begin = object.first_column, end = object.end_column;
        if (runs.empty() || (runs.front().x >= begin && runs.back().x + runs.back().count <= end))
            return runs;
        cut_runs.clear();
        for (ssc_run run : runs) {
            const int32_t run_end = std::min(run.x + run.count, end);
            run.x = std::max(run.x, begin);
            run.count = run_end - run.x;
            if (run.count > 0)
                cut_runs.push_back(run);
        }
        return cut_runs;
    }

    bool paint_smooth(lr_scene& scene) {
        int32_t lists = ssc_path_scanner_next(*smooth_scanner);
        if (!clear_gaps(scene, lists ? ssc_row_runs(*smooth_scanner, 0) : ssc_runs()))
            return false;
        for (int32_t i = 0; i < lists; i++) {
            if (!draw_joined(ssc_row_runs(*smooth_scanner, i)))
                return false;
        }
        return true;
    }

    // Draws short runs that touch as one span with a mask: a smooth edge is a chain of single
    // pixels, and each span has its price.
    bool draw_joined(ssc_runs runs) {
        constexpr int32_t short_run = 32;
        if (mask.empty())
            return draw_covered(runs);
        while (!runs.empty()) {
            const int32_t begin = runs.front().x;
            int32_t x = begin;
            size_t joined = 0;
            for (const ssc_run& run : runs) {
                if (run.x != x || run.count > short_run)
                    break;
                uint8_t* const place = &mask[size_t(x - object.first_column)];
                const uint8_t covered = lr_byte(run.coverage);
                if (run.count == 1) // as nearly all on an edge
                    *place = covered;
                else
                    std::fill_n(place, run.count, covered);
                x += run.count;
                joined++;
            }
            // A span over a whole layer would let the compositor round in another way.
            if (joined < 2 || x - begin == object.width()) {
                joined = std::max<size_t>(joined, 1);
                if (!draw_covered(runs.first(joined)))
                    return false;
            } else {
                masked.mask = &mask[size_t(begin - object.first_column)];
                if (!brush.draw(masked, begin, x - begin, 1, begin))
                    return false;
            }
            runs = runs.subspan(joined);
        }
        return true;
    }

    const bool smooth;
    lr_object masked;
    pool_vector<uint8_t> mask; // of the object's columns
    bool counts_windings = false;
    ssc_edge_table edges;
    std::vector<ssc_run> cut_runs;
    ssc_path_scanner_ptr scanner;
    ssc_aa_path_scanner_ptr smooth_scanner;
};

lr_painter_ptr make_box(lr_scene& scene, const sur_object& object, const rip_box& box) {
    auto painter = std::make_unique<Box>(scene, object, box);
    if (!painter->prepare(scene, painter->cover()))
        return nullptr;
    return painter;
}

} // namespace

lr_painter_ptr lr_make_fill(lr_scene& scene, const sur_object& object) {
    if (object.clipped)
        return make_box(scene, object,
                        {float(object.first_column), float(object.first_row),
                         float(object.end_column), float(object.end_row)});
    auto fill = std::make_unique<WholeFill>(scene, object);
    if (!fill->prepare(scene, lr_cover::whole))
        return nullptr;
    return fill;
}

lr_painter_ptr lr_make_rectangle(lr_scene& scene, const sur_object& object) {
    const rip_box& r = object.rectangle;
    return make_box(
        scene, object,
        {std::max(float(object.first_column), r.x0), std::max(float(object.first_row), r.y0),
         std::min(float(object.end_column), r.x1), std::min(float(object.end_row), r.y1)});
}

lr_painter_ptr lr_make_path(lr_scene& scene, const sur_object& object) {
    if (lr_is_small_path(scene, object))
        return lr_make_small_path(scene, object);
    auto path = std::make_unique<Path>(scene, object);
    if (!path->start(scene))
        return nullptr;
    return path;
}
