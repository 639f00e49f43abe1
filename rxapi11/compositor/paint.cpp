#include "rxapi11/compositor/paint.h"

#include "rxapi11/compositor/kernels.h"

using State = swdil_plane_state;

static const swdil_rows& work_of(const lr_object& object) {
    return swdil_canvas_of(object).work;
}

static bool after_colour(lr_object& object) {
    return object.opacity_step ? object.opacity_step(object)
                               : object.kernel(object, work_of(object).data());
}

static bool composite(lr_object& object) {
    return object.kernel(object, work_of(object).data());
}

// Even steps from `first` to `last` in 16-bit fractions.
PLATFORM_WIDE static void fill_ramp(uint8_t* row, int32_t count, uint8_t first, uint8_t last) {
    const int32_t step = count > 1 ? (last - first) * 65536 / (count - 1) : 0;
    const int32_t start = first * 65536 + 32768;
    for (int32_t i = 0; i < count; ++i)
        row[i] = uint8_t((start + i * step) >> 16);
}

// Calls write(offset, pixels, count) for each stretch of a tile's row that lies in the span.
template <typename Write>
static void for_each_repeat(const lr_row& tile, int32_t width, Write write) {
    int32_t start = tile.start;
    for (int32_t done = 0; done < width;) {
        const int32_t count = std::min(tile.period - start, width - done);
        write(done, tile.pixels + start, count);
        done += count;
        start = 0;
    }
}

bool swdil_colour_flat(lr_object& object) {
    for (size_t channel = 0; channel < 3; ++channel)
        std::fill_n(work_of(object)[channel], object.width, object.colour[channel]);
    return after_colour(object);
}

bool swdil_colour_ramp(lr_object& object) {
    for (size_t channel = 0; channel < 3; ++channel)
        fill_ramp(work_of(object)[channel], object.width, object.colour[channel],
                  object.end_colour[channel]);
    return after_colour(object);
}

bool swdil_colour_tile(lr_object& object) {
    const swdil_rows& work = work_of(object);
    for_each_repeat(object.colour_row, object.width,
                    [&](int32_t offset, const uint32_t* pixels, int32_t count) {
                        swdil_split_colour({work[0] + offset, work[1] + offset, work[2] + offset},
                                           pixels, count);
                    });
    return after_colour(object);
}

bool swdil_colour_image(lr_object& object) {
    const uint32_t* pixels = object.colour_row.pixels + object.colour_row.start;
    // Pictures bring their opacity along in the same pixels.
    if (object.opacity_step == swdil_opacity_image &&
        pixels == object.opacity_row.pixels + object.opacity_row.start) {
        swdil_split_row(work_of(object), pixels, object.width);
        return object.attribute_step(object);
    }
    swdil_split_colour(work_of(object), pixels, object.width);
    return after_colour(object);
}

bool swdil_opacity_flat(lr_object& object) {
    std::fill_n(work_of(object)[3], object.width, object.opacity);
    return object.attribute_step(object);
}

bool swdil_opacity_ramp(lr_object& object) {
    fill_ramp(work_of(object)[3], object.width, object.opacity, object.end_opacity);
    return object.attribute_step(object);
}

bool swdil_opacity_tile(lr_object& object) {
    uint8_t* row = work_of(object)[3];
    for_each_repeat(object.opacity_row, object.width,
                    [&](int32_t offset, const uint32_t* pixels, int32_t count) {
                        swdil_extract_opacity(row + offset, pixels, count);
                    });
    return object.attribute_step(object);
}

bool swdil_opacity_image(lr_object& object) {
    swdil_extract_opacity(work_of(object)[3], object.opacity_row.pixels + object.opacity_row.start,
                          object.width);
    return object.attribute_step(object);
}

bool swdil_att_none(lr_object& object) {
    return composite(object);
}

PLATFORM_WIDE static void scale_row(uint8_t* row, uint8_t factor, int32_t count) {
    for (int32_t i = 0; i < count; ++i)
        row[i] = swdil_product(row[i], factor);
}

PLATFORM_WIDE static void scale_row_by_mask(uint8_t* __restrict row, const uint8_t* __restrict mask,
                                            int32_t count) {
    for (int32_t i = 0; i < count; ++i)
        row[i] = swdil_product(row[i], mask[i]);
}

bool swdil_att_constant(lr_object& object) {
    if (object.coverage != 255)
        scale_row(work_of(object)[3], object.coverage, object.width);
    return composite(object);
}

bool swdil_att_bitmask(lr_object& object) {
    uint8_t* row = work_of(object)[3];
    for (int32_t i = 0, bit = object.mask_start; i < object.width; ++i, ++bit)
        row[i] &= uint8_t(-(object.mask[bit >> 3] >> (7 - (bit & 7)) & 1));
    return composite(object);
}

bool swdil_att_bytemask(lr_object& object) {
    scale_row_by_mask(work_of(object)[3], object.mask + object.mask_start, object.width);
    return composite(object);
}

static bool copy_flat(lr_object& object, uint8_t opacity) {
    swdil_planes& planes = swdil_canvas_of(object).planes;
    std::array<uint8_t, 4> pixel = {object.colour[0], object.colour[1], object.colour[2], opacity};
    if (planes.state == State::premultiplied && object.width != planes.width) {
        for (size_t channel = 0; channel < 3; ++channel)
            pixel[channel] = swdil_product(opacity, pixel[channel]);
    } else {
        planes.state = State::straight;
    }
    planes.fill(object, pixel);
    return true;
}

bool swdil_copy_flat(lr_object& object) {
    return copy_flat(object, object.opacity);
}

bool swdil_copy_flat_scaled(lr_object& object) {
    return copy_flat(object, swdil_product(object.opacity, object.coverage));
}

bool swdil_copy_opaque_flat(lr_object& object) {
    swdil_planes& planes = swdil_canvas_of(object).planes;
    planes.fill(object, swdil_pixel_of(object.colour, 255));
    if (object.width == planes.width)
        planes.state = State::opaque;
    return true;
}

bool swdil_layer_begin(lr_object& object) {
    swdil_canvas_of(object).push_layer(object.x, object.width);
    return true;
}

bool swdil_layer_end(lr_object& object) {
    swdil_canvas& canvas = swdil_canvas_of(object);
    canvas.planes.make_straight();
    swdil_planes layer = canvas.pop_layer();
    return object.kernel(object, layer.under(object).data());
}

bool swdil_clear_span(lr_object& object) {
    swdil_planes& planes = swdil_canvas_of(object).planes;
    planes.fill(object, {});
    if (planes.state == State::opaque)
        planes.state = State::fresh;
    return true;
}

bool swdil_clear_opacity_span(lr_object& object) {
    swdil_planes& planes = swdil_canvas_of(object).planes;
    std::fill_n(planes.under(object)[3], object.width, 0);
    if (planes.state == State::opaque)
        planes.state = State::fresh;
    return true;
}
