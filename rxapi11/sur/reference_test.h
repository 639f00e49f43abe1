// The plainest renderer there is: every node paints into a picture of its own, and pictures are
// composed pixel by pixel. Pages of the real renderer are compared with it.
//
// It knows flat opaque paints without smooth edges, so every pixel is opaque or empty and results
// are exact.
#pragma once

#include "rxapi11/rip/node.h"
#include "rxapi11/ssc/scanner.h"

#include <algorithm>
#include <cmath>
#include <vector>

namespace reference {

struct Pixel {
    std::array<uint8_t, 3> colour{};
    bool painted = false;

    friend bool operator==(const Pixel& a, const Pixel& b) {
        return a.painted == b.painted && (!a.painted || a.colour == b.colour);
    }
};

struct Picture {
    int32_t width, height;
    std::vector<Pixel> pixels = std::vector<Pixel>(size_t(width) * size_t(height));

    Pixel& at(int32_t x, int32_t y) { return pixels[size_t(y) * size_t(width) + size_t(x)]; }
};

inline uint8_t raster(int32_t operation, uint8_t pen, uint8_t below) {
    const int truth =
        operation - sur_r2_black; // bit n: the result for pen and page bits of value n
    int result = 0;
    for (int bit = 0; bit < 8; bit++)
        result |= (truth >> ((pen >> bit & 1) * 2 + (below >> bit & 1)) & 1) << bit;
    return uint8_t(result);
}

inline Pixel compose(const Pixel& a, int32_t operation, const Pixel& b) {
    const Pixel nothing;
    if (operation >= sur_r2_black && a.painted && b.painted) {
        Pixel result = a;
        for (size_t i = 0; i < 3; i++)
            result.colour[i] = raster(operation, a.colour[i], b.colour[i]);
        return result;
    }
    switch (operation) {
    case sur_in:
        return b.painted ? a : nothing;
    case sur_out:
        return b.painted ? nothing : a;
    case sur_atop:
        return b.painted && a.painted ? a : b;
    case sur_ratop:
        return a.painted && b.painted ? b : a;
    case sur_xor:
        return a.painted && b.painted ? nothing : a.painted ? a : b;
    case sur_rover:
        return b.painted ? b : a;
    case sur_rin:
        return a.painted ? b : nothing;
    case sur_rout:
        return a.painted ? nothing : b;
    default:
        break;
    }
    if (a.painted && b.painted && (operation == sur_plusc || operation == sur_plusw)) {
        Pixel sum = a;
        for (size_t i = 0; i < 3; i++) {
            const int value = a.colour[i] + b.colour[i];
            sum.colour[i] = uint8_t(operation == sur_plusc ? std::min(value, 255) : value);
        }
        return sum;
    }
    return a.painted ? a : b;
}

// The scanner of a path, with as many lines of samples in a row; it reads from `edges`.
inline ssc_path_scanner_ptr scan_path(Core& core, const rip_node& leaf, int32_t samples,
                                      ssc_edge_table& edges) {
    const bool stroked = leaf.stroke->draw_style == rip_draw_style::stroked;
    edges = ssc_cull_edges(*leaf.path, stroked ? float(ssc_stroke_extent(leaf.stroke.get())) : 0);
    ssc_path_shape shape;
    shape.edges = &edges;
    shape.draw_style = leaf.stroke->draw_style;
    shape.stroke = leaf.stroke.get();
    return ssc_path_scanner_new(core, shape, samples);
}

inline Picture render_leaf(Core& core, const rip_node& leaf, int32_t width, int32_t height) {
    Picture picture{width, height};
    Pixel paint{{}, true};
    for (size_t i = 0; i < 3; i++)
        paint.colour[i] = uint8_t(std::lround(leaf.paint->colour[i] * 255));
    const auto fill = [&](int32_t row, ssc_runs runs) {
        for (const ssc_run& run : runs)
            for (int32_t x = std::max(run.x, 0); x < std::min(run.x + run.count, width); x++)
                picture.at(x, row) = paint;
    };

    if (leaf.leaf == sur_leaf::path) {
        ssc_edge_table edges;
        const auto scanner = scan_path(core, leaf, 0, edges);
        for (int32_t row = 0; row < height; row++)
            fill(row, ssc_scanner_first_runs(*scanner));
        return picture;
    }
    const rip_box page = {0, 0, float(width), float(height)};
    const auto scanner =
        ssc_box_scanner_new(core, leaf.leaf == sur_leaf::rectangle ? leaf.box : page, 0, 0);
    for (int32_t row = 0; row < height; row++)
        fill(row, ssc_scanner_next_in_range(*scanner));
    return picture;
}

inline Picture render(Core& core, const rip_node& node, int32_t width, int32_t height) {
    if (node.kind == rip_node_kind::leaf)
        return render_leaf(core, node, width, height);
    Picture source = render(core, *node.source, width, height);
    const Picture destination = render(core, *node.destination, width, height);
    for (size_t i = 0; i < source.pixels.size(); i++)
        source.pixels[i] = compose(source.pixels[i], node.operation, destination.pixels[i]);
    return source;
}

} // namespace reference
