// Kernels for sources that are opaque everywhere.

#include "rxapi11/compositor/kernels.h"

using namespace swdil_operators;
using State = swdil_plane_state;

static bool swdil_comp_opaque_over(lr_object& object, uint8_t* const rows[4]) {
    swdil_planes& planes = swdil_canvas_of(object).planes;
    swdil_copy_rows(object, rows, 3);
    if (planes.state != State::opaque)
        std::fill_n(planes.under(object)[3], object.width, 255);
    return true;
}

static bool swdil_comp_opaque_copy(lr_object& object, uint8_t* const rows[4]) {
    swdil_comp_opaque_over(object, rows);
    swdil_planes& planes = swdil_canvas_of(object).planes;
    if (object.width == planes.width)
        planes.state = State::opaque;
    return true;
}

// Serves `in` and `atop`.
static bool swdil_comp_opaque_in(lr_object& object, uint8_t* const rows[4]) {
    const State state = swdil_canvas_of(object).planes.state;
    if (state == State::straight || state == State::opaque)
        swdil_copy_rows(object, rows, 3);
    else
        swdil_composite<opaque_in>(object, rows);
    return true;
}

static bool swdil_comp_opaque_out(lr_object& object, uint8_t* const rows[4]) {
    const State state = swdil_canvas_of(object).planes.state;
    if (state == State::opaque)
        return swdil_comp_opaque_rout(object);
    if (state == State::straight)
        swdil_composite<opaque_out_straight>(object, rows);
    else
        swdil_composite<opaque_out>(object, rows);
    return true;
}

// Serves `rover` and `ratop`.
static bool swdil_comp_opaque_rover(lr_object& object, uint8_t* const rows[4]) {
    swdil_planes& planes = swdil_canvas_of(object).planes;
    if (planes.state == State::opaque)
        return true;
    planes.make_premultiplied();
    swdil_composite<opaque_rover>(object, rows);
    return true;
}

bool swdil_comp_opaque_rin(lr_object&) {
    return true;
}

bool swdil_comp_opaque_rout(lr_object& object) {
    swdil_planes& planes = swdil_canvas_of(object).planes;
    planes.fill(object, {});
    if (planes.state == State::opaque)
        planes.state = State::fresh;
    return true;
}

constinit const swdil_kernels swdil_comp_opaque_kernels = [] {
    swdil_kernels kernels{};
    kernels[sur_over] = swdil_comp_opaque_over;
    kernels[sur_in] = swdil_comp_opaque_in;
    kernels[sur_out] = swdil_comp_opaque_out;
    kernels[sur_atop] = swdil_comp_opaque_in;
    kernels[sur_rover] = swdil_comp_opaque_rover;
    kernels[sur_ratop] = swdil_comp_opaque_rover;
    kernels[sur_copy] = swdil_comp_opaque_copy;
    return kernels;
}();
