// Grids and client functions become a grid of 12-bit values, which may take over the curves before
// it: they shape its axes, so that no value is looked up twice.
#include "rxapi11/csc/grid_operation.h"

#include "rxapi11/csc/compile.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int function_nodes = 16; // a side of the grid that stands for a client function

int nearest(double value) {
    return int(std::nearbyint(value));
}

double density_value(const csc_density_curve& curve, double place) {
    const double entry = std::clamp(place, 0.0, 1.0) * 255;
    const size_t k = std::min<size_t>(size_t(entry), 254);
    return (curve[k] + (entry - double(k)) * (curve[k + 1] - curve[k])) / csc_curve_top;
}

// The place at which a density curve has a value.
double density_place(const csc_density_curve& curve, double value) {
    const double target = value * csc_curve_top;
    size_t low = 0, high = 255;
    while (high > low + 1) {
        const size_t middle = (low + high) / 2;
        (curve[middle] > target ? high : low) = middle;
    }
    const double step = curve[high] - curve[low];
    const double part = step > 0 ? std::clamp((target - curve[low]) / step, 0.0, 1.0) : 0;
    return (double(low) + part) / 255;
}

// From a value of the channel to a place on the axis, 0 to 1, which the grid's own range decides.
double axis_place(const csc_shaper& shaper, csc_range grid_range, double place) {
    if (!(shaper.range == grid_range))
        place = (shaper.range.min + place * csc_width(shaper.range) - grid_range.min) /
                csc_width(grid_range);
    return shaper.density ? density_value(*shaper.density, place) : place;
}

csc_shaper csc_shaper_from_curve(const csc_pending_curve& curve, csc_range grid_range, int top,
                                 const csc_density_curve* density) {
    csc_shaper shaper{{}, curve.to, 0, 0, density};
    const auto& values = *curve.values;
    const double last = double(values.size() - 1);
    for (int k = 0; k < 256; k++) {
        const double entry = k * last / 255;
        const size_t j = std::min(size_t(entry), values.size() - 1);
        const double part = entry - double(j);
        const double value =
            k < 255 ? (1 - part) * values[j] + part * values[j + 1] : values.back();
        const double position = top * axis_place(shaper, grid_range, value / csc_full);
        const double limited = std::clamp(position, 0.0, double(top));
        shaper.positions[size_t(k)] = k < 255 ? int(limited + 0.5) : nearest(limited);
    }
    return shaper;
}

csc_shaper plain_shaper(csc_range range, csc_range grid_range, int nodes, int anchor,
                        const csc_density_curve* density) {
    csc_shaper shaper{{}, range, 0, 0, density};
    const int top = (nodes - 1) * 256;
    const bool anchored = anchor > 0 && anchor < 255 && nodes > 2 && !density;
    if (anchored) {
        const int node = std::clamp(nearest(double(anchor) * nodes / 255), 1, nodes - 2);
        shaper.anchor_position = node * 256;
        shaper.anchor_value = range.min + csc_width(range) * anchor / 255;
    }
    for (int k = 0; k < 256; k++) {
        const int at = shaper.anchor_position;
        double position;
        if (!anchored)
            position = top * std::clamp(axis_place(shaper, grid_range, k / 255.0), 0.0, 1.0);
        else if (k < anchor)
            position = double(k) * at / anchor;
        else
            position = double(k - anchor) * (top - at) / (255 - anchor) + at;
        shaper.positions[size_t(k)] = nearest(position);
    }
    return shaper;
}

// The curve that reads and writes just this channel, taken out of the pending ones.
std::optional<csc_pending_curve> take_curve(csc_pending_curves& pending, const csc_step& step,
                                            int channel) {
    const auto found = std::ranges::find_if(pending.curves, [&](const auto& curve) {
        return curve.input == channel && curve.output == channel && !curve.partial;
    });
    // When the grid leaves the channel as it is, others still want the curve's result.
    if (found == pending.curves.end() ||
        std::ranges::find(step.outputs, channel) == step.outputs.end())
        return std::nullopt;
    csc_pending_curve curve = std::move(*found);
    pending.curves.erase(found);
    return curve;
}

// What the client function gets at a node.
double csc_grid_node_input(const csc_shaper& shaper, int node, int nodes) {
    const double low = shaper.range.min, width = csc_width(shaper.range);
    const int position = node * 256, top = (nodes - 1) * 256, anchor = shaper.anchor_position;
    if (shaper.density)
        return low + width * density_place(*shaper.density, double(position) / top);
    if (anchor == 0)
        return low + double(position) / top * width;
    if (position < anchor)
        return low + double(position) / anchor * (shaper.anchor_value - low);
    return shaper.anchor_value +
           double(position - anchor) / (top - anchor) * (low + width - shaper.anchor_value);
}

// Turns a step's grid into values of 12 bits.
int twelve_bits(int16_t entry, int fraction_bits) {
    if (fraction_bits <= 4)
        return std::clamp(entry * (1 << (4 - fraction_bits)), -32768, 32767);
    const int shift = fraction_bits - 4;
    return (uint16_t(entry) + (shift > 1 ? 1 << (shift - 1) : 0)) >> shift;
}

// Fills the nodes of an operation in their order.
class NodeFiller {
public:
    NodeFiller(const csc_pending_grid& pending, csc_grid_operation& operation,
               std::span<const size_t> needed)
        : pending(pending), operation(operation), needed(needed) {}

    // False when the client function fails.
    bool fill(size_t axis = 0, size_t node = 0) {
        if (axis == pending.shapers.size())
            return pending.step->as<csc_grid_step>() ? take_values(node) : call_function(node);
        for (int i = 0; i < pending.nodes; i++) {
            inputs[axis] = float(csc_grid_node_input(pending.shapers[axis], i, pending.nodes));
            if (!fill(axis + 1, node + size_t(i) * size_t(operation.axes[axis].stride)))
                return false;
        }
        return true;
    }

    bool outside(size_t output) const { return beyond[output]; }

private:
    void put(size_t node, size_t output, int value) {
        beyond[output] |= value < 0 || value > 4095;
        operation.nodes[node + output] = int16_t(value);
    }

    bool take_values(size_t node) {
        const auto& grid = *pending.step->as<csc_grid_step>();
        for (size_t j = 0; j < needed.size(); j++)
            put(node, j, twelve_bits((*grid.entries)[read + needed[j]], grid.fraction_bits));
        read += pending.outputs.size();
        return true;
    }

    bool call_function(size_t node) {
        csc_slots outputs{};
        if (!pending.step->as<csc_callback_step>()->function(inputs.data(), outputs.data()))
            return false;
        for (size_t j = 0; j < needed.size(); j++) {
            const csc_range to = pending.to[needed[j]];
            const double value = csc_full * (outputs[needed[j]] - double(to.min)) / csc_width(to);
            put(node, j, std::isnan(value) ? 0 : nearest(std::clamp(value, -32767.0, 32767.0)));
        }
        return true;
    }

    const csc_pending_grid& pending;
    csc_grid_operation& operation;
    std::span<const size_t> needed; // which outputs of the step
    csc_slots inputs{};
    size_t read = 0;
    std::array<bool, csc_max_channels> beyond{};
};

bool counts_up(const csc_channels& channels, size_t count) {
    if (channels.size() != count)
        return false;
    for (size_t i = 0; i < count; i++)
        if (channels[i] != int(i))
            return false;
    return true;
}

enum class Kernel { multilinear, tetrahedral, tetrahedral_each };

// Grids with 16 nodes to a side are the common ones, and those with 18 correct photos. They are
// looked up in tetrahedra, where a grey meets greys only and so takes no tint.
Kernel choose_kernel(const csc_pending_grid& pending, const csc_channels& outputs, bool clamps) {
    const auto* grid = pending.step->as<csc_grid_step>();
    const bool whole = grid && grid->fraction_bits == 4; // nodes keep the values nobody reads
    const size_t values = whole ? pending.outputs.size() : outputs.size();
    if (!counts_up(pending.step->inputs, 3) || (pending.nodes != 16 && pending.nodes != 18))
        return Kernel::multilinear;
    if (values == 3 && counts_up(outputs, 3) && (pending.boundary || !clamps))
        return Kernel::tetrahedral;
    if (values == 4 && counts_up(outputs, 4) && pending.boundary)
        return Kernel::tetrahedral;
    return values == 6 && !counts_up(outputs, 6) ? Kernel::tetrahedral_each : Kernel::multilinear;
}

void lay_out(const csc_pending_grid& pending, csc_grid_operation& operation) {
    operation.lanes = (operation.outputs.size() + 3) / 4 * 4;
    size_t stride = operation.lanes, beyond = 0;
    operation.axes.resize(pending.shapers.size());
    for (size_t i = pending.shapers.size(); i-- > 0; stride *= size_t(pending.nodes)) {
        auto& axis = operation.axes[i];
        axis.channel = pending.step->inputs[i];
        axis.stride = int32_t(stride);
        beyond += stride;
        const auto& positions = pending.shapers[i].positions;
        for (size_t k = 0; k < 258; k++) {
            const int position = positions[std::clamp<size_t>(k, 1, 256) - 1];
            axis.places[k] = {(position >> 8) * axis.stride, position & 255};
        }
    }
    operation.nodes.assign(stride + beyond, 0);
}

} // namespace

void csc_compile_grid_begin(csc_compiler& compiler, const csc_shared_step& step, bool boundary) {
    const auto* grid = step->as<csc_grid_step>();
    const auto* callback = step->as<csc_callback_step>();
    csc_pending_grid pending{step,    grid ? grid->nodes : function_nodes, {}, step->outputs, {},
                             boundary};
    for (const int channel : step->outputs)
        pending.to.push_back(compiler.next_chosen(channel));

    auto* curves = std::get_if<csc_pending_curves>(&compiler.pending);
    for (size_t i = 0; i < step->inputs.size(); i++) {
        const int channel = step->inputs[i];
        const auto* density =
            callback && !callback->densities.empty() ? &callback->densities[i] : nullptr;
        const auto curve = curves ? take_curve(*curves, *step, channel) : std::nullopt;
        const csc_range range = compiler.chosen(channel);
        const csc_range grid_range = grid ? step->input_ranges[i] : curve ? curve->to : range;
        if (curve) {
            pending.shapers.push_back(
                csc_shaper_from_curve(*curve, grid_range, (pending.nodes - 1) * 256, density));
            pending.boundary &= curves->boundary;
        } else {
            pending.shapers.push_back(
                plain_shaper(range, grid_range, pending.nodes, step->anchors[i], density));
        }
    }
    if (curves)
        csc_compile_curves_flush(compiler, false, false);
    compiler.pending = std::move(pending);
}

bool csc_compile_grid_flush(csc_compiler& compiler, bool clamp) {
    const auto pending = std::get<csc_pending_grid>(std::move(compiler.pending));
    compiler.pending = std::monostate();
    auto operation = std::make_unique<csc_grid_operation>();
    std::vector<size_t> needed;
    for (size_t j = 0; j < pending.outputs.size(); j++) {
        if (pending.outputs[j] < 0)
            continue;
        needed.push_back(j);
        operation->outputs.push_back(pending.outputs[j]);
    }
    if (needed.empty())
        return true;

    lay_out(pending, *operation);
    NodeFiller filler(pending, *operation, needed);
    if (!filler.fill())
        return false;
    bool clamps = false;
    for (size_t j = 0; j < needed.size(); j++)
        clamps |= clamp && filler.outside(j);
    const Kernel kernel = choose_kernel(pending, operation->outputs, clamps);
    operation->tetrahedral = kernel != Kernel::multilinear;
    for (auto& axis : operation->axes) {
        if (operation->tetrahedral)
            break;
        // Values that left their range stand at the ends of the axis, whatever its shape.
        axis.places.front() = {0, 0};
        axis.places.back() = {(pending.nodes - 1) * axis.stride, 0};
    }
    operation->low.fill(-32768);
    operation->high.fill(32767);
    for (size_t j = 0; j < needed.size(); j++) {
        if (kernel == Kernel::tetrahedral ? !clamps
                                          : kernel == Kernel::multilinear || !filler.outside(j))
            continue;
        operation->low[j] = 0;
        operation->high[j] = csc_full;
    }
    compiler.operations.push_back(std::move(operation));
    return true;
}
