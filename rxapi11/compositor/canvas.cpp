#include "rxapi11/compositor/canvas.h"

#include "rxapi11/compositor/lanes.h"

#include <algorithm>

void swdil_planes::clear() {
    state = swdil_plane_state::fresh;
    uniform = true;
    pixel = {};
}

void swdil_planes::fill(const lr_object& object, const swdil_pixel& colour) {
    if (object.width == width) {
        assert(object.x == x);
        uniform = true;
        pixel = colour;
        return;
    }
    const swdil_rows target = under(object);
    for (size_t k = 0; k < 4; ++k)
        std::fill_n(target[k], object.width, colour[k]);
}

void swdil_planes::write_uniform() {
    if (!uniform)
        return;
    uniform = false;
    for (size_t k = 0; k < 4; ++k)
        std::fill_n(rows[k], width, pixel[k]);
}

void swdil_planes::make_premultiplied() {
    if (state != swdil_plane_state::straight)
        return;
    write_uniform();
    swdil_premultiply_rows(rows, width);
    state = swdil_plane_state::premultiplied;
}

void swdil_planes::make_straight() {
    if (state != swdil_plane_state::premultiplied)
        return;
    write_uniform();
    swdil_straighten_rows(rows, width);
    state = swdil_plane_state::straight;
}

swdil_planes swdil_plane_block::fresh(int32_t x, int32_t width) {
    const size_t stride = (size_t(width) + swdil_row_padding + 31) & ~size_t(31);
    if (bytes.size() < 4 * stride)
        bytes.assign(4 * stride, 0);
    uint8_t* first = bytes.data();
    swdil_planes planes;
    planes.rows = {first, first + stride, first + 2 * stride, first + 3 * stride};
    planes.x = x;
    planes.width = width;
    return planes;
}

swdil_canvas::swdil_canvas(Core& core, int32_t width) : core(core) {
    planes = page_block.fresh(0, width);
    work_width = width;
    work = work_block.fresh(0, width).rows;
}

void swdil_canvas::start_row() {
    assert(below.empty());
    planes.clear();
}

void swdil_canvas::push(const swdil_planes& above) {
    if (above.width > work_width) {
        work_width = above.width;
        work = work_block.fresh(0, work_width).rows;
    }
    below.push_back(planes);
    planes = above;
}

void swdil_canvas::pop() {
    assert(!below.empty());
    planes = below.back();
    below.pop_back();
}

void swdil_canvas::push_layer(int32_t x, int32_t layer_width) {
    if (open_layers == layer_blocks.size())
        layer_blocks.emplace_back();
    push(layer_blocks[open_layers].fresh(x, layer_width));
    ++open_layers;
}

swdil_planes swdil_canvas::pop_layer() {
    const swdil_planes layer = planes;
    pop();
    --open_layers;
    return layer;
}
