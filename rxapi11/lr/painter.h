// Painters: what render objects do on each row while they are active.
#pragma once

#include "rxapi11/lr/scene.h"

class lr_painter : public PoolObject {
public:
    explicit lr_painter(const sur_object& object) : object(object) {}
    virtual ~lr_painter() = default;

    // Paints the scene's current row. False stops the page, with an error pending.
    virtual bool paint_row(lr_scene& scene) = 0;

    const sur_object& object;

protected:
    // Shapes under `in`, `out` and their like leave nothing beside them in their box.
    bool clears_outside() const;
    bool antialiased(const lr_scene& scene) const {
        return object.antialiased && scene.device.antialias_samples > 0;
    }
    const ssc_clip_stack* clips(const lr_scene& scene) const {
        return object.clipped ? scene.clip_stack.get() : nullptr;
    }
    rip_box pixel_box() const;
    // The columns and rows of a smaller box that lie in the object's own.
    rip_box limited(const rip_box& box) const;
    // What a scanner needs to know of the object's path, or of one that stands for it. Its outlines
    // go into `edges`.
    ssc_path_shape shape_of(const lr_scene& scene, const rip_path& path,
                            ssc_edge_table& edges) const;
};

using lr_painter_ptr = std::unique_ptr<lr_painter>;

// The painter of an object that begins on the scene's current row; nothing with an error pending.
lr_painter_ptr lr_make_painter(lr_scene& scene, const sur_object& object);

// One kind of object each; `lr_make_painter` chooses.
lr_painter_ptr lr_make_fill(lr_scene& scene, const sur_object& object);
lr_painter_ptr lr_make_rectangle(lr_scene& scene, const sur_object& object);
lr_painter_ptr lr_make_path(lr_scene& scene, const sur_object& object);
bool lr_is_small_path(const lr_scene& scene, const sur_object& object);
lr_painter_ptr lr_make_small_path(lr_scene& scene, const sur_object& object);
lr_painter_ptr lr_make_text(lr_scene& scene, const sur_object& object);
lr_painter_ptr lr_make_image(lr_scene& scene, const sur_object& object);
lr_painter_ptr lr_make_edge_blend(lr_scene& scene, const sur_object& object);
lr_painter_ptr lr_make_control(lr_scene& scene, const sur_object& object);
lr_painter_ptr lr_make_clip(lr_scene& scene, const sur_object& object);
