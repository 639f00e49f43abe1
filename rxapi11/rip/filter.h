// Filters: drawings whose pixels are made from the pixels around them.
//
// A convolution weighs the neighbours of each pixel. Its weights are given in the page's own units,
// over the square from -radius to radius, and become one number for each pixel of the device when
// the filter is made: nothing of the client's runs while a page is rendered. An unsharp mask is a
// convolution that makes edges steeper; a gradient answers how fast the picture changes, which is
// no colour any more and needs a colour map to be painted.
//
// Each function answers a new node, the input itself when nothing would change, or none with an
// error pending.
#pragma once

#include "rxapi11/general/matrix.h"
#include "rxapi11/rip/node.h"

#include <functional>
#include <span>
#include <vector>

struct rip_filter_scope {
    int32_t channels = 15;     // 8, 4, 2 the colour channels, 1 the opacity; others stay
    bool premultiplied = true; // transparent pixels lend no colour to their neighbours
    rip_matrix matrix;         // the page's units to pixels
    int32_t colour_space = 0;  // in which it is calculated
};

struct rip_kernel_size {
    double radius;
    double total = 1;       // the sum of all weights in the end
    bool integrate = false; // weights are means over their pixels instead of single samples
};

// The weight of a place around the pixel, which lies at (0, 0). False fails the filter and leaves
// an error pending.
using rip_kernel_function = std::function<bool(double x, double y, double& weight)>;

// A pixel of the device on the page: its centre, half of two of its edges, and its area.
struct rip_pixel_shape {
    double x, y;
    double edge1_x, edge1_y;
    double edge2_x, edge2_y;
    double area;
};
// The sum of all weights inside a pixel.
using rip_integral_function = std::function<bool(const rip_pixel_shape& pixel, double& weight)>;

// Whether the drawing can be filtered at all; `refusal` is the error in a colour space that cannot
// be filtered.
bool rip_can_filter(Core& core, const rip_node& input, const rip_filter_scope& scope,
                    int32_t refusal);

rip_node_ref rip_convolve_func(Core& core, rip_node_ref input, const rip_kernel_function& function,
                               const rip_kernel_size& size, const rip_filter_scope& scope);
rip_node_ref rip_convolve_integral_func(Core& core, rip_node_ref input,
                                        const rip_integral_function& function,
                                        const rip_kernel_size& size, const rip_filter_scope& scope);
// `count` by `count` weights, row by row, spread evenly over the square.
rip_node_ref rip_convolve_regular_table(Core& core, rip_node_ref input, size_t count,
                                        std::span<const double> weights,
                                        const rip_kernel_size& size, const rip_filter_scope& scope);

// Weights at positions of their own, row by row. Between them they change evenly, towards the
// square's border to 0; positions that are equal make a step.
struct rip_kernel_table {
    std::vector<double> x, y; // both begin with -radius and end with radius
    std::span<const double> weights;
};
enum class rip_positions { good, falling, too_often_equal };
// Adds the square's border to the positions of one side.
rip_positions rip_frame_positions(std::span<const double> positions, double radius,
                                  std::vector<double>& framed);
rip_node_ref rip_convolve_general_table(Core& core, rip_node_ref input,
                                        const rip_kernel_table& table, const rip_kernel_size& size,
                                        const rip_filter_scope& scope);

// Sharpening by `amount` shows fully where the picture changes by more than `high`, and not at all
// where it changes by less than `low`; both are parts of a channel's range. 0 for both means
// everywhere.
struct rip_sharpness {
    double radius;
    double amount;
    double low = 0;
    double high = 1;
};
rip_node_ref rip_unsharp_mask(Core& core, rip_node_ref input, const rip_sharpness& sharpness,
                              const rip_filter_scope& scope);

// Adds up how strongly each of several square kernels answers. Without kernels, those that compare
// a pixel with its four neighbours.
struct rip_gradient_kernels {
    int32_t count = 0;
    int32_t size = 0; // rows and columns of each
    std::span<const double> values;
};
rip_node_ref rip_gradient(Core& core, rip_node_ref input, const rip_gradient_kernels& kernels,
                          double scale, const rip_filter_scope& scope);
