// Spans of one row: the compositor's kernels beside pixman's, over a row that is half transparent.
//
// Both start from what their callers have: a flat colour, or 32-bit pixels with opacity. Pixman
// wants colours that are multiplied by their opacity already; the compositor does that on the way.

#include "rxapi11/compositor/prepare.h"
#include "rxapi11/general/core.h"

#include <benchmark/benchmark.h>
#include <pixman.h>

#include <vector>

static constexpr int32_t page_width = 2480; // A4 at 300 dots per inch

static std::vector<uint32_t> source_pixels() {
    std::vector<uint32_t> pixels(page_width);
    for (uint32_t i = 0; i < pixels.size(); ++i)
        pixels[i] = (i * 2654435761u >> 8) % 100 | 0x00102000 | (100 + i % 100) << 24;
    return pixels;
}

static void compositor(benchmark::State& state, int32_t operation, bool flat, int32_t width) {
    const std::vector<uint32_t> pixels = source_pixels();
    sur_object object;
    object.operation = operation;
    lr_object active;
    active.object = &object;
    active.x = 101 % page_width - (width == page_width ? 101 : 0);
    active.width = width;
    active.colour = {10, 20, 30};
    active.opacity = 120;
    if (!flat) {
        active.colour_class = lr_colour::row;
        active.opacity_class = lr_opacity::row;
        active.colour_row = active.opacity_row = {pixels.data(), 0, 0};
    }
    swdil_canvas canvas(current_core(), page_width);
    canvas.planes.write_all();
    std::fill_n(canvas.planes.rows[3], page_width, 200);
    canvas.planes.state = swdil_plane_state::premultiplied;
    swdil_prepare_object(canvas, active);
    for (auto _ : state)
        active.draw(active);
    state.SetItemsProcessed(state.iterations() * width);
}

static void pixman(benchmark::State& state, pixman_op_t operation, bool flat, int32_t width) {
    std::vector<uint32_t> pixels = source_pixels();
    std::vector<uint32_t> row(page_width, 0xc8000000);
    const pixman_color_t colour = {0x1000, 0x1000, 0x1000, 0x7878};
    pixman_image_t* source = flat ? pixman_image_create_solid_fill(&colour)
                                  : pixman_image_create_bits(PIXMAN_a8r8g8b8, page_width, 1,
                                                             pixels.data(), page_width * 4);
    pixman_image_t* target =
        pixman_image_create_bits(PIXMAN_a8r8g8b8, page_width, 1, row.data(), page_width * 4);
    const int16_t x = width == page_width ? 0 : 101;
    for (auto _ : state)
        pixman_image_composite32(operation, source, nullptr, target, 0, 0, 0, 0, x, 0, width, 1);
    state.SetItemsProcessed(state.iterations() * width);
    pixman_image_unref(source);
    pixman_image_unref(target);
}

static const bool registered = [] {
    struct Operator {
        const char* name;
        int32_t ours;
        pixman_op_t theirs;
    };
    for (const Operator& op : {Operator{"over", sur_over, PIXMAN_OP_OVER},
                               {"in", sur_in, PIXMAN_OP_IN},
                               {"atop", sur_atop, PIXMAN_OP_ATOP}})
        for (bool flat : {true, false})
            for (int32_t width : {page_width, 20}) {
                const std::string name = std::string(op.name) + (flat ? "/flat/" : "/image/") +
                                         std::to_string(width) + "/";
                benchmark::RegisterBenchmark((name + "compositor").c_str(), compositor, op.ours,
                                             flat, width);
                benchmark::RegisterBenchmark((name + "pixman").c_str(), pixman, op.theirs, flat,
                                             width);
            }
    return true;
}();
