#include "rxapi11/icc/steps.h"

#include "rxapi11/csc/step.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr std::array<csc_range, 8> unit = {
    {{0, 1}, {0, 1}, {0, 1}, {0, 1}, {0, 1}, {0, 1}, {0, 1}, {0, 1}}};
constexpr int curve_bits = 7; // curves hold 15-bit values
constexpr int curve_top = 255 << curve_bits;

constexpr std::array<uint32_t, 3> colorants = {icc_signature("rXYZ"), icc_signature("gXYZ"),
                                               icc_signature("bXYZ")};
constexpr std::array<uint32_t, 3> tone_curves = {icc_signature("rTRC"), icc_signature("gTRC"),
                                                 icc_signature("bTRC")};

bool rescale(const icc_request& request, csc_map& map, std::span<const csc_range> targets) {
    return csc_rescale_outputs(request.core, map, icc_colors, targets);
}

bool is_identity(const std::array<double, 9>& matrix) {
    for (size_t i = 0; i < 9; i++)
        if (matrix[i] != (i % 4 == 0))
            return false;
    return true;
}

// The tables of all channels, one step for each.
void add_curves(csc_map& map, std::span<const int16_t> tables, size_t entries, int fraction_bits,
                std::span<const csc_range> ranges) {
    const int channels = int(tables.size() / entries);
    for (int c = 0; c < channels; c++) {
        const csc_range range = size_t(c) < ranges.size() ? ranges[size_t(c)] : csc_range{0, 1};
        csc_add_table_step(map, std::array{c}, tables.subspan(size_t(c) * entries, entries),
                           fraction_bits, std::array{range}, 8);
    }
}

// Reads the colours of the primaries as the columns of a matrix.
bool read_colorants(const icc_request& request, std::array<double, 9>& matrix) {
    constexpr std::array names = {"Red", "Green", "Blue"};
    for (size_t c = 0; c < 3; c++) {
        const auto tag = request.read(colorants[c]);
        if (!tag)
            return false;
        const auto* xyz = std::get_if<icc_xyz>(&*tag);
        if (!xyz || xyz->values.empty())
            return error_issue(request.core, tag->index() == 0 ? 605225 : 605226,
                               request.profile.name, names[c]);
        for (size_t row = 0; row < 3; row++)
            matrix[row * 3 + c] = xyz->values[0][row];
    }
    return true;
}

bool icc_colorant_matrix_step(const icc_request& request, csc_map& map, bool inverse) {
    std::array<double, 9> matrix;
    if (!read_colorants(request, matrix))
        return false;
    if (inverse && !csc_invert_matrix(3, matrix))
        return request.fail(605227);
    const std::vector<float> coefficients(matrix.begin(), matrix.end());
    const std::span<const csc_range> ranges =
        inverse ? std::span(unit).first(3)
                : std::span<const csc_range>(request.profile.connection_ranges);
    csc_add_matrix_step(map, icc_colors, icc_colors, coefficients, ranges, 12);
    return true;
}

// The curve's inverse at 256 places. Where the curve stays level at its end, as curves do that
// reach white early, the end counts, so that white stays white.
std::vector<int16_t> inverse_curve(const std::vector<int16_t>& curve) {
    std::vector<int16_t> inverse(256);
    const size_t last = curve.size() - 1;
    for (int k = 0; k < 256; k++) {
        const int target = k << curve_bits;
        size_t low = 0, high = last;
        while (high > low + 1) {
            const size_t middle = (low + high) / 2;
            (target < curve[middle] ? high : low) = middle;
        }
        const double rise = curve[high] - curve[low], above = target - curve[low];
        const double part = rise == 0 ? above >= 0 : std::clamp(above / rise, 0.0, 1.0);
        inverse[size_t(k)] = int16_t(std::lrint((double(low) + part) / double(last) * curve_top));
    }
    return inverse;
}

bool icc_trc_step(const icc_request& request, csc_map& map, int channel, bool inverse) {
    const auto tag = request.read(tone_curves[size_t(channel)]);
    if (!tag)
        return false;
    const auto* curve = std::get_if<icc_curve>(&*tag);
    if (!curve)
        return request.fail(tag->index() == 0 ? 605228 : 605229);
    const auto& entries = curve->entries;
    if (entries.empty())
        return true;
    if (entries.size() == 1) {
        csc_add_gamma_step(map, std::array{channel}, float(entries[0]) / 256, inverse,
                           inverse ? 8 : 12);
        return true;
    }
    std::vector<int16_t> table(entries.size());
    std::ranges::transform(entries, table.begin(), [](uint16_t entry) {
        return int16_t(std::lrint(double(entry) * curve_top / 65535));
    });
    if (inverse)
        table = inverse_curve(table);
    csc_add_table_step(map, std::array{channel}, table, curve_bits, std::span(unit).first(1),
                       inverse ? 12 : 8);
    return true;
}

} // namespace

bool icc_begin_in_connection_space(const icc_request& request, csc_map& map) {
    const icc_profile& profile = request.profile;
    csc_set_input_space(map, profile.connection_space);
    return profile.connection_space != csc_xyz || rescale(request, map, profile.connection_ranges);
}

bool icc_end_in_connection_space(const icc_request& request, csc_map& map) {
    const int space = request.profile.connection_space;
    csc_set_output_space(map, space);
    return space != csc_xyz || rescale(request, map, csc_standard_space_ranges(csc_xyz));
}

bool icc_lut_steps(const icc_request& request, csc_map& map, const icc_lut& lut,
                   std::span<const csc_range> input_ranges,
                   std::span<const csc_range> output_ranges) {
    if (!is_identity(lut.matrix)) {
        if (lut.wide && !rescale(request, map, std::span(unit).first(3)))
            return false;
        const std::vector<float> coefficients(lut.matrix.begin(), lut.matrix.end());
        csc_add_matrix_step(map, icc_colors, icc_colors, coefficients,
                            lut.wide ? unit : input_ranges, 8, false, true);
    }
    // 16-bit values become 15-bit ones, 8-bit nodes 12-bit ones.
    const auto convert = [&](const std::vector<uint16_t>& values, int narrow_scale) {
        std::vector<int16_t> converted(values.size());
        std::ranges::transform(values, converted.begin(), [&](uint16_t value) {
            return int16_t(lut.wide ? int(float(value) * 0.49805447f) : value * narrow_scale);
        });
        return converted;
    };
    csc_channels inputs, outputs;
    for (int i = 0; i < lut.inputs; i++)
        inputs.push_back(i);
    for (int j = 0; j < lut.outputs; j++)
        outputs.push_back(j);
    const int bits = lut.wide ? curve_bits : 0;
    add_curves(map, convert(lut.input_tables, 1), lut.input_entries, bits, unit);
    csc_add_grid_step(map, inputs, outputs, lut.nodes, convert(lut.grid, 16),
                      lut.wide ? curve_bits : 4, unit, 8);
    add_curves(map, convert(lut.output_tables, 1), lut.output_entries, bits, output_ranges);
    return true;
}

bool icc_matrix_trc_steps(const icc_request& request, csc_map& map, bool from_device) {
    const auto curves = [&] {
        return std::ranges::all_of(icc_colors, [&](int channel) {
            return icc_trc_step(request, map, channel, !from_device);
        });
    };
    if (from_device)
        return curves() && icc_colorant_matrix_step(request, map, false);
    return icc_colorant_matrix_step(request, map, true) && curves();
}

Ref<csc_map> icc_white_map(const icc_request& request, bool to_medium) {
    Core& core = request.core;
    const auto fail = [&](int number) {
        request.fail(number);
        return nullptr;
    };
    const auto tag = request.read(icc_signature("wtpt"));
    if (!tag)
        return fail(605232);
    if (tag->index() == 0)
        return fail(605233);
    const auto* white = std::get_if<icc_xyz>(&*tag);
    if (!white || white->values.empty() ||
        !std::ranges::all_of(white->values[0], [](double value) { return value > 0; }))
        return fail(605234);

    auto map = csc_new_map(core, 3, 3);
    if (!map)
        return nullptr;
    csc_set_input_space(*map, csc_xyz);
    csc_set_output_space(*map, csc_xyz);
    std::array<float, 9> matrix{};
    bool scales = false;
    for (size_t c = 0; c < 3; c++) {
        const double ratio = csc_xyz_white()[c] / white->values[0][c];
        matrix[c * 4] = float(to_medium ? ratio : 1 / ratio);
        scales |= std::fabs(matrix[c * 4] - 1) > 0.00001;
    }
    if (scales)
        csc_add_matrix_step(*map, icc_colors, icc_colors, matrix,
                            csc_standard_space_ranges(csc_xyz), 8);
    if (!csc_finish_map(core, *map))
        return nullptr;
    const int space = request.profile.connection_space;
    map = csc_map_from_standard(core, *map, space);
    return map ? csc_map_to_standard(core, *map, space) : nullptr;
}
