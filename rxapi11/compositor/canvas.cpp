#include "rxapi11/compositor/canvas.h"

#include "rxapi11/compositor/lanes.h"

#include <algorithm>

void swdil_planes::fill_part(const lr_object& object, const swdil_pixel& colour) {
    const swdil_rows target = under(object);
    for (size_t k = 0; k < 4; ++k)
        std::fill_n(target[k], object.width, colour[k]);
}

void swdil_planes::write_more(int32_t first, int32_t last) {
    if (uniform())
        begin = end = first;
    for (size_t k = 0; k < (grey ? 1 : 4); ++k) {
        std::fill(rows[k] + std::min(first, begin), rows[k] + begin, pixel[k]);
        std::fill(rows[k] + end, rows[k] + std::max(last, end), pixel[k]);
    }
    begin = std::min(first, begin);
    end = std::max(last, end);
}

void swdil_planes::write_colours() {
    grey = false;
    std::copy(rows[0] + begin, rows[0] + end, rows[1] + begin);
    std::copy(rows[0] + begin, rows[0] + end, rows[2] + begin);
    std::fill(rows[3] + begin, rows[3] + end, 255);
}

void swdil_planes::write_all() {
    if (grey)
        write_colours();
    write(0, width);
}

uint8_t* swdil_planes::greys_under(const lr_object& object) {
    grey = grey || (uniform() && pixel[0] == pixel[1] && pixel[0] == pixel[2]);
    if (!grey)
        return nullptr;
    write(object.x - x, object.x - x + object.width);
    return rows[0] + (object.x - x);
}

void swdil_planes::make_premultiplied() {
    if (state != swdil_plane_state::straight)
        return;
    write_all();
    swdil_premultiply_rows(rows, width);
    state = swdil_plane_state::premultiplied;
}

void swdil_planes::straighten() {
    write_all();
    swdil_straighten_rows(rows, width);
    state = swdil_plane_state::straight;
}

void swdil_planes::pack(uint32_t* pixels) const {
    if (grey)
        swdil_pack_greys(pixels, rows[0] + begin, end - begin);
    else
        swdil_pack_row(pixels, at(x + begin), end - begin);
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
