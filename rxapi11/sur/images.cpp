#include "rxapi11/sur/images.h"

#include "rxapi11/rot/transformer.h"
#include "rxapi11/sur/box.h"
#include "rxapi11/sur/passes.h"

void sur_place_image(Core& core, sur_tree& tree, sur_node& picture) {
    if (picture.object.image)
        return;
    // A page of particles has tens of thousands.
    if (core.aborted()) {
        error_aborted(core);
        throw sur_failure();
    }
    // The same picture may stand on the page several times, each time read in its own way.
    const rip_image& image = *picture.image;
    Ref<img_source> source = image.source->clone();
    const auto transformer =
        source ? rot_new(core, std::move(source), image.matrix, image.style) : nullptr;
    if (!transformer)
        throw sur_failure();
    picture.object.image = transformer.get();
    tree.keep(Ref<const rot_transformer>(transformer));
}

static bool is_picture(const sur_object* object) {
    return object->operation <= sur_copy && object->leaf == sur_leaf::image;
}

bool sur_prepare_images(Core& core, const sur_render_list& list, const pri_device& device) {
    rot_overlap together;
    for (const sur_object* object : list.all()) {
        if (!is_picture(object))
            continue;
        if (core.aborted())
            return error_aborted(core);
        if (!rot_prepare_band(*object->image, sur_pixels_of(*object), !object->colour_ignored,
                              device.quality) ||
            !together.add(*object->image))
            return false;
    }
    if (!together.clear())
        return false;
    if (device.decodes_ahead)
        for (const sur_object* object : list.all())
            if (is_picture(object))
                object->image->source->begin();
    return true;
}
