// Pages in plain numbers: each leaf is taken as it looks by itself, and everything above the leaves
// is worked out by its formula, pixel by pixel. Pages of the real renderer are compared with it.
#pragma once

#include "rxapi11/ssc/path_scanner.h"
#include "rxapi11/sur/reference_test.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <vector>

namespace formulas {

using Pixel = std::array<double, 4>; // the colour multiplied by the opacity, and the opacity

struct Picture {
    int32_t width, height;
    std::vector<Pixel> pixels = std::vector<Pixel>(size_t(width) * size_t(height));
    // How many outlines are near. Two shapes that cover a part of a pixel may or may not overlap
    // there, so all that is known of their composition is that it lies between the pixels around.
    std::vector<int> edges = std::vector<int>(pixels.size());
    int32_t border = 0; // filters have read that far beyond the page, where nothing is known

    size_t place(int32_t x, int32_t y) const { return size_t(y) * size_t(width) + size_t(x); }
    template <typename Action>
    void around(int32_t x, int32_t y, const Action& action) const {
        for (int32_t v = std::max(y - 1, 0); v <= std::min(y + 1, height - 1); v++)
            for (int32_t u = std::max(x - 1, 0); u <= std::min(x + 1, width - 1); u++)
                action(place(u, v));
    }
    template <typename Action>
    void each(const Action& action) const {
        for (int32_t y = 0; y < height; y++)
            for (int32_t x = 0; x < width; x++)
                action(x, y, place(x, y));
    }
};

// Renders a node that stands alone on an empty page.
using Renderer = std::function<std::vector<uint32_t>(const rip_node_ref&)>;

inline Pixel compose(int32_t operation, const Pixel& s, const Pixel& d) {
    const double sa = s[3], da = d[3];
    Pixel result;
    for (size_t i = 0; i < 4; i++) {
        const auto mix = [&](double source, double destination) {
            return source * s[i] + destination * d[i];
        };
        switch (operation) {
        case sur_over:
            result[i] = mix(1, 1 - sa);
            break;
        case sur_in:
            result[i] = mix(da, 0);
            break;
        case sur_out:
            result[i] = mix(1 - da, 0);
            break;
        case sur_atop:
            result[i] = mix(da, 1 - sa);
            break;
        case sur_ratop:
            result[i] = mix(1 - da, sa);
            break;
        case sur_xor:
            result[i] = mix(1 - da, 1 - sa);
            break;
        default: // plusc
            result[i] = std::min(mix(1, 1), 1.0);
        }
    }
    return result;
}

// What a colour matrix or a colour map makes of a straight colour and its opacity.
inline Pixel convert(Core& core, const rip_node& conversion, const Pixel& in) {
    Pixel out = in;
    if (conversion.matrix) {
        for (size_t row = 0; row < 4; row++) {
            out[row] = conversion.matrix->values[row * 5 + 4];
            for (size_t i = 0; i < 4; i++)
                out[row] += conversion.matrix->values[row * 5 + i] * in[i];
            out[row] = std::clamp(out[row], 0.0, 1.0);
        }
        return out;
    }
    const auto from = csc_map_input_ranges(*conversion.map);
    const auto to = csc_map_output_ranges(*conversion.map);
    float given[8] = {}, converted[8] = {};
    for (size_t i = 0; i < 3; i++)
        given[i] = float(from[i].min + in[i] * (from[i].max - from[i].min));
    csc_convert_color(core, *conversion.map, given, converted);
    for (size_t i = 0; i < 3; i++)
        out[i] = std::clamp((double(converted[i]) - to[i].min) / (to[i].max - to[i].min), 0.0, 1.0);
    return out;
}

// Marks the pixels that a path's outlines run through, also where they overlap within its shape.
// How much several outlines cover of a pixel is estimated when it is painted, and sampled when it
// clips.
inline void mark_outlines(Core& core, const rip_node& leaf, Picture& picture) {
    constexpr int32_t lines = 16;
    ssc_edge_table edges;
    const auto scanner = reference::scan_path(core, leaf, lines, edges);
    ssc_span_buffer crossings;
    for (int32_t y = 0; y < picture.height; y++) {
        ssc_edges_step(*scanner, crossings);
        for (const ssc_span_list& line : crossings.in_use())
            for (const ssc_crossing& crossing : line)
                if (crossing.x >= 0 && crossing.x < picture.width)
                    picture.edges[picture.place(int32_t(crossing.x), y)] = 1;
    }
}

inline Picture draw(Core& core, const rip_node_ref& node, int32_t width, int32_t height,
                    const Renderer& render) {
    Picture result{width, height};
    if (node->kind == rip_node_kind::leaf) {
        const auto drawn = render(node);
        result.each([&](int32_t x, int32_t y, size_t i) {
            const double opacity = double(drawn[i] >> 24) / 255;
            for (size_t k = 0; k < 3; k++)
                result.pixels[i][k] = double(drawn[i] >> (8 * k) & 255) / 255 * opacity;
            result.pixels[i][3] = opacity;
            constexpr int steep = 8;
            result.around(x, y, [&](size_t j) {
                if (std::abs(int(drawn[i] >> 24) - int(drawn[j] >> 24)) > steep)
                    result.edges[i] = 1;
            });
        });
        if (node->leaf == sur_leaf::path)
            mark_outlines(core, *node, result);
        return result;
    }

    const Picture source = draw(core, node->source, width, height, render);
    result.edges = source.edges;
    result.border = source.border;
    if (node->kind == rip_node_kind::composite) {
        const Picture destination = draw(core, node->destination, width, height, render);
        result.border = std::max(source.border, destination.border);
        result.each([&](int32_t, int32_t, size_t i) {
            result.pixels[i] = compose(node->operation, source.pixels[i], destination.pixels[i]);
            result.edges[i] = source.edges[i] + destination.edges[i];
        });
    } else if (node->filter) { // three by three weights for all channels
        result.border++;
        result.each([&](int32_t x, int32_t y, size_t i) {
            size_t weight = 0;
            if (x == 0 || y == 0 || x + 1 == width || y + 1 == height)
                return;
            source.around(x, y, [&](size_t j) {
                for (size_t k = 0; k < 4; k++)
                    result.pixels[i][k] +=
                        node->filter->kernel.coefficients[weight] * source.pixels[j][k];
                weight++;
                result.edges[i] = std::max(result.edges[i], source.edges[j]);
            });
        });
    } else {
        result.each([&](int32_t, int32_t, size_t i) {
            Pixel straight = source.pixels[i];
            for (size_t k = 0; k < 3; k++)
                straight[k] = straight[3] > 0 ? straight[k] / straight[3] : 0;
            result.pixels[i] = convert(core, *node, straight);
            for (size_t k = 0; k < 3; k++)
                result.pixels[i][k] *= result.pixels[i][3];
        });
    }
    return result;
}

} // namespace formulas
