// Kernels that change only the opacity. Colours keep their bytes and are read in the new state.

#include "rxapi11/compositor/kernels.h"

using namespace swdil_operators;
using State = swdil_plane_state;

template <typename Operator, State after = State::premultiplied>
static bool comp_shape(lr_object& object, uint8_t* const rows[4]) {
    swdil_composite<shape<Operator>>(object, rows);
    swdil_canvas_of(object).planes.state = after;
    return true;
}

static bool swdil_comp_shape_over(lr_object& object, uint8_t* const rows[4]) {
    return swdil_canvas_of(object).planes.state == State::opaque || comp_shape<over>(object, rows);
}

static bool swdil_comp_shape_out(lr_object& object, uint8_t* const rows[4]) {
    return swdil_canvas_of(object).planes.state == State::opaque
               ? comp_shape<out, State::fresh>(object, rows)
               : comp_shape<out>(object, rows);
}

static bool swdil_comp_shape_atop(lr_object&, uint8_t* const[4]) {
    return true;
}

static bool swdil_comp_shape_copy(lr_object& object, uint8_t* const rows[4]) {
    swdil_planes& planes = swdil_canvas_of(object).planes;
    std::copy_n(rows[3], object.width, planes.under(object)[3]);
    if (planes.state != State::premultiplied || object.width == planes.width)
        planes.state = State::straight;
    return true;
}

constinit const swdil_kernels swdil_comp_shape_kernels = [] {
    swdil_kernels kernels{};
    kernels[sur_over] = swdil_comp_shape_over;
    kernels[sur_in] = comp_shape<in>;
    kernels[sur_out] = swdil_comp_shape_out;
    kernels[sur_atop] = swdil_comp_shape_atop;
    kernels[sur_xor] = comp_shape<xor_>;
    kernels[sur_plusc] = comp_shape<plusc>;
    kernels[sur_plusw] = comp_shape<plusc>;
    kernels[sur_rover] = comp_shape<rover>;
    kernels[sur_rin] = comp_shape<rin>;
    kernels[sur_rout] = comp_shape<rout>;
    kernels[sur_ratop] = comp_shape<shape_ratop>;
    for (size_t operation = sur_r2_black; operation <= sur_r2_white; ++operation)
        kernels[operation] = comp_shape<shape_larger, State::straight>;
    kernels[sur_copy] = swdil_comp_shape_copy;
    return kernels;
}();
