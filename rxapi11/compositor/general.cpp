// Kernels for sources with colour and opacity.

#include "rxapi11/compositor/kernels.h"

using namespace swdil_operators;
using State = swdil_plane_state;

static swdil_planes& planes_of(lr_object& object) {
    return swdil_canvas_of(object).planes;
}

// Operators that always work on premultiplied planes and leave them so.
template <typename Operator>
static bool comp_premultiplied(lr_object& object, uint8_t* const rows[4]) {
    swdil_planes& planes = planes_of(object);
    planes.make_premultiplied();
    swdil_composite<Operator>(object, rows);
    planes.state = State::premultiplied;
    return true;
}

static bool swdil_comp_over(lr_object& object, uint8_t* const rows[4]) {
    if (planes_of(object).state != State::opaque)
        return comp_premultiplied<over>(object, rows);
    swdil_composite<over_opaque>(object, rows);
    return true;
}

static bool swdil_comp_rover(lr_object& object, uint8_t* const rows[4]) {
    // Nothing shows below opaque pixels.
    return planes_of(object).state == State::opaque || comp_premultiplied<rover>(object, rows);
}

static bool swdil_comp_atop(lr_object& object, uint8_t* const rows[4]) {
    planes_of(object).make_premultiplied();
    swdil_composite<atop>(object, rows);
    return true;
}

static bool swdil_comp_in(lr_object& object, uint8_t* const rows[4]) {
    swdil_planes& planes = planes_of(object);
    if (planes.state == State::premultiplied) {
        swdil_composite<in>(object, rows);
        return true;
    }
    if (planes.state == State::opaque)
        swdil_copy_rows(object, rows, 4);
    else
        swdil_composite<in_straight>(object, rows);
    planes.state = State::straight;
    return true;
}

static bool swdil_comp_out(lr_object& object, uint8_t* const rows[4]) {
    swdil_planes& planes = planes_of(object);
    if (planes.state == State::premultiplied) {
        swdil_composite<out>(object, rows);
    } else if (planes.state == State::opaque) {
        planes.fill(object, {});
        planes.state = State::fresh;
    } else {
        swdil_composite<out_straight>(object, rows);
        planes.state = State::straight;
    }
    return true;
}

// rin and rout: colours fade with the opacity only while they are multiplied by it.
template <typename Operator>
static bool comp_fade(lr_object& object, uint8_t* const rows[4]) {
    swdil_planes& planes = planes_of(object);
    if (planes.state == State::premultiplied) {
        swdil_composite<Operator>(object, rows);
    } else {
        swdil_composite<shape<Operator>>(object, rows);
        planes.state = State::straight;
    }
    return true;
}

template <auto bits>
static bool comp_raster(lr_object& object, uint8_t* const rows[4]) {
    swdil_planes& planes = planes_of(object);
    planes.make_straight();
    swdil_composite<raster<bits>>(object, rows);
    planes.state = State::straight;
    return true;
}

static bool swdil_comp_copy(lr_object& object, uint8_t* const rows[4]) {
    swdil_planes& planes = planes_of(object);
    if (planes.state == State::premultiplied && object.width != planes.width) {
        swdil_composite<copy_premultiplied>(object, rows);
        return true;
    }
    swdil_copy_rows(object, rows, 4);
    planes.state = State::straight;
    return true;
}

constinit const swdil_kernels swdil_comp_kernels = std::to_array<swdil_kernel>({
    swdil_comp_over,
    swdil_comp_in,
    swdil_comp_out,
    swdil_comp_atop,
    comp_premultiplied<xor_>,
    comp_premultiplied<plusc>,
    comp_premultiplied<plusw>,
    swdil_comp_rover,
    comp_fade<rin>,
    comp_fade<rout>,
    comp_premultiplied<ratop>,
    comp_raster<r2_black>,
    comp_raster<r2_notmergepen>,
    comp_raster<r2_masknotpen>,
    comp_raster<r2_notcopypen>,
    comp_raster<r2_maskpennot>,
    comp_raster<r2_not>,
    comp_raster<r2_xorpen>,
    comp_raster<r2_notmaskpen>,
    comp_raster<r2_maskpen>,
    comp_raster<r2_notxorpen>,
    comp_raster<r2_nop>,
    comp_raster<r2_mergenotpen>,
    comp_raster<r2_copypen>,
    comp_raster<r2_mergepennot>,
    comp_raster<r2_mergepen>,
    comp_raster<r2_white>,
    swdil_comp_copy,
});
