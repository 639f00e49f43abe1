#include "rxapi11/compositor/prepare.h"

#include "rxapi11/compositor/capture.h"
#include "rxapi11/compositor/filter.h"
#include "rxapi11/compositor/kernels.h"
#include "rxapi11/compositor/paint.h"
#include "rxapi11/compositor/recolour.h"

static constexpr lr_draw colour_functions[] = {
    swdil_colour_flat, swdil_colour_ramp, swdil_colour_tile, swdil_colour_image, swdil_layer_end,
};
static_assert(std::size(colour_functions) == size_t(lr_colour::count));

struct OpacitySteps {
    lr_draw opacity;
    lr_draw attribute;
};
static constexpr OpacitySteps opacity_functions[] = {
    {swdil_opacity_flat, swdil_att_none},
    {swdil_opacity_ramp, swdil_att_none},
    {swdil_opacity_tile, swdil_att_none},
    {swdil_opacity_image, swdil_att_none},
    {swdil_layer_end, nullptr},
    {swdil_opacity_flat, swdil_att_constant},
    {swdil_opacity_ramp, swdil_att_constant},
    {swdil_opacity_tile, swdil_att_constant},
    {swdil_opacity_image, swdil_att_constant},
    {swdil_opacity_flat, swdil_att_bitmask},
    {swdil_opacity_ramp, swdil_att_bitmask},
    {swdil_opacity_tile, swdil_att_bitmask},
    {swdil_opacity_flat, swdil_att_bytemask},
    {swdil_opacity_ramp, swdil_att_bytemask},
    {swdil_opacity_tile, swdil_att_bytemask},
};
static_assert(std::size(opacity_functions) == size_t(lr_opacity::count));

// Objects that do more than composite a source. False when it is none of them.
static bool choose_special(lr_object& object) {
    const bool shape = object.object->opacity_only;
    switch (object.object->operation) {
    case sur_layer_push:
        object.draw = swdil_layer_begin;
        return true;
    case sur_clear:
        object.draw = shape ? swdil_clear_opacity_span : swdil_clear_span;
        return true;
    case sur_capture_begin:
        swdil_capture_prepare(object);
        return true;
    case sur_capture_end:
        swdil_capture_end_prepare(object);
        return true;
    case sur_colour_matrix:
        swdil_matrix_prepare(object);
        return true;
    case sur_colour_map:
        object.draw = swdil_cmap_span;
        return true;
    case sur_gradient:
        swdil_gradient_prepare(object);
        return true;
    case sur_convolution:
        swdil_convolve_prepare(object);
        return true;
    case sur_unsharp_mask:
        swdil_threshold_prepare(object);
        return true;
    default:
        return false;
    }
}

// A layer is the source here, while its composite names the operator as the layer sees it.
static size_t kernel_index(const lr_object& object) {
    const int32_t operation = object.object->operation;
    if (operation < 0 || operation > sur_copy) // choose_special has taken these
        __builtin_unreachable();
    const bool layer = object.opacity_class == lr_opacity::layer;
    return size_t(layer ? sur_reversed(operation) : operation);
}

static void swdil_choose_shape(lr_object& object) {
    const OpacitySteps& steps = opacity_functions[size_t(object.opacity_class)];
    object.draw = steps.opacity;
    object.attribute_step = steps.attribute;
    object.kernel = swdil_comp_shape_kernels[kernel_index(object)];
}

// Leaves `draw` empty for operators that gain nothing from an opaque source.
static void swdil_choose_opaque(lr_object& object) {
    const int32_t operation = object.object->operation;
    const bool flat = object.colour_class == lr_colour::flat;
    if (operation == sur_copy && flat && object.opacity_class == lr_opacity::flat) {
        object.draw = swdil_copy_opaque_flat;
    } else if (operation == sur_rin) {
        object.draw = swdil_comp_opaque_rin;
    } else if (operation == sur_rout) {
        object.draw = swdil_comp_opaque_rout;
    } else if (swdil_kernel kernel = swdil_comp_opaque_kernels[size_t(operation)]) {
        object.draw = colour_functions[size_t(object.colour_class)];
        object.kernel = kernel;
    }
}

static void swdil_choose_general(lr_object& object) {
    if (object.object->operation == sur_copy && object.colour_class == lr_colour::flat) {
        if (object.opacity_class == lr_opacity::flat)
            object.draw = swdil_copy_flat;
        else if (object.opacity_class == lr_opacity::flat_coverage)
            object.draw = swdil_copy_flat_scaled;
        if (object.draw)
            return;
    }
    const OpacitySteps& steps = opacity_functions[size_t(object.opacity_class)];
    object.draw = colour_functions[size_t(object.colour_class)];
    object.opacity_step = steps.opacity;
    object.attribute_step = steps.attribute;
    object.kernel = swdil_comp_kernels[kernel_index(object)];
    if (object.object->operation == sur_over && object.colour_class == lr_colour::flat &&
        object.opacity_class == lr_opacity::flat_bytes)
        object.draw = swdil_over_letters;
}

bool swdil_prepare_object(swdil_canvas& canvas, lr_object& object) {
    object.draw = nullptr;
    object.opacity_step = nullptr;
    object.attribute_step = nullptr;
    object.kernel = nullptr;
    object.data.reset();
    object.page = &canvas;

    if (choose_special(object))
        return true;
    assert(object.object->operation >= 0 && object.object->operation <= sur_copy);
    if (object.object->opacity_only) {
        swdil_choose_shape(object);
        return true;
    }
    if (object.object->opaque && object.opacity_class < lr_opacity::layer)
        swdil_choose_opaque(object);
    if (!object.draw)
        swdil_choose_general(object);
    return true;
}
