// Clips: their shapes are stepped on every row, pushed before and popped after what they govern.
#include "rxapi11/fh/raster.h"
#include "rxapi11/lr/painter.h"
#include "rxapi11/rip/text.h"

#include <algorithm>

namespace {

class ClipShape final : public lr_painter {
public:
    explicit ClipShape(const sur_object& o) : lr_painter(o) {}
    ~ClipShape() override {
        if (place)
            place->reset();
    }

    bool start(lr_scene& scene) {
        int32_t samples = scene.device.antialias_samples;
        place = &scene.clips[size_t(object.number)];
        if (object.leaf == sur_leaf::rectangle) {
            *place = ssc_box_clip_new(limited(object.rectangle), samples, object.first_row,
                                      object.inverted_clip);
            return true;
        }
        const Ref<const rip_path> path = object.leaf == sur_leaf::text
                                             ? rip_text_to_path(*object.text)
                                             : Ref<const rip_path>(object.path);
        ssc_path_shape shape = shape_of(scene, *path, edges);
        if (!object.stroke && object.leaf == sur_leaf::text) {
            // The one letter of the text.
            shape.draw_style =
                fh_char_draw_style(fh_char_of(*object.text->characters[0].glyph), nullptr);
        }
        *place = ssc_path_clip_new(scene.core, shape, samples, object.inverted_clip);
        return bool(*place);
    }

    bool paint_row(lr_scene&) override {
        ssc_clip_next(**place);
        return true;
    }

private:
    ssc_edge_table edges;
    ssc_clip_ptr* place = nullptr;
};

class ClipPush final : public lr_painter {
public:
    using lr_painter::lr_painter;
    bool paint_row(lr_scene& scene) override {
        ssc_clip_stack_push(*scene.clip_stack, *scene.clips[size_t(object.number)]);
        return true;
    }
};

class ClipPop final : public lr_painter {
public:
    using lr_painter::lr_painter;
    bool paint_row(lr_scene& scene) override {
        ssc_clip_stack_pop(*scene.clip_stack);
        return true;
    }
};

} // namespace

lr_painter_ptr lr_make_clip(lr_scene& scene, const sur_object& object) {
    if (object.operation == sur_clip_push)
        return std::make_unique<ClipPush>(object);
    if (object.operation == sur_clip_pop)
        return std::make_unique<ClipPop>(object);
    auto shape = std::make_unique<ClipShape>(object);
    if (!shape->start(scene))
        return nullptr;
    return shape;
}
