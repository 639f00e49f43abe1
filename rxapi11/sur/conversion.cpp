#include "rxapi11/sur/conversion.h"

#include "rxapi11/sur/passes.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr uint32_t colour_channels = 7, opacity_channel = 8;

// The mask of a filter's channels counts from the other end.
constexpr uint8_t filtered_opacity = 1, filtered_colours = 14;

bool row_is_identity(const sur_matrix& matrix, size_t row) {
    for (size_t column = 0; column < 5; column++)
        if (matrix[row * 5 + column] != (row == column ? 1.0f : 0.0f))
            return false;
    return true;
}

bool row_reads_colour(const sur_matrix& matrix, size_t row) {
    return matrix[row * 5] != 0 || matrix[row * 5 + 1] != 0 || matrix[row * 5 + 2] != 0;
}

} // namespace

bool sur_conversion_touches_alpha(const sur_object& conversion) {
    switch (conversion.operation) {
    case sur_colour_matrix:
        return !row_is_identity(*conversion.matrix, 3);
    case sur_colour_map:
        return csc_used_outputs_mask(*conversion.map) & opacity_channel;
    default:
        return conversion.filter->channels & filtered_opacity;
    }
}

bool sur_conversion_needs_color(const sur_object& conversion) {
    switch (conversion.operation) {
    case sur_colour_matrix:
        return row_reads_colour(*conversion.matrix, 3);
    case sur_colour_map:
        return csc_output4_from_color(*conversion.map);
    default: // an unsharp mask weighs the channels by each other
        return conversion.operation == sur_unsharp_mask &&
               conversion.filter->channels & filtered_opacity &&
               conversion.filter->channels & filtered_colours;
    }
}

bool sur_conversion_drops_color(const sur_object& conversion) {
    switch (conversion.operation) {
    case sur_colour_matrix:
        return !row_reads_colour(*conversion.matrix, 0) &&
               !row_reads_colour(*conversion.matrix, 1) &&
               !row_reads_colour(*conversion.matrix, 2) && !row_reads_colour(*conversion.matrix, 3);
    case sur_colour_map:
        return !(csc_used_inputs_mask(*conversion.map) & colour_channels);
    default:
        return false;
    }
}

sur_pixel sur_convert(Core& core, const sur_object& conversion, const sur_pixel& pixel) {
    sur_pixel result = pixel;
    if (conversion.operation == sur_colour_matrix) {
        for (size_t row = 0; row < 4; row++) {
            const float* m = &(*conversion.matrix)[row * 5];
            result[row] =
                m[0] * pixel[0] + m[1] * pixel[1] + m[2] * pixel[2] + m[3] * pixel[3] + m[4];
        }
        return result;
    }

    csc_map& map = *conversion.map;
    const auto inputs = csc_map_input_ranges(map);
    const auto outputs = csc_map_output_ranges(map);
    std::array<float, 8> given{}, converted{};
    for (size_t i = 0; i < std::min<size_t>(4, inputs.size()); i++)
        given[i] = inputs[i].min + pixel[i] * (inputs[i].max - inputs[i].min);
    if (!csc_convert_color(core, map, given.data(), converted.data()))
        throw sur_failure();
    const auto scaled = [&](size_t i) {
        const csc_range range = outputs[i];
        return (std::clamp(converted[i], range.min, range.max) - range.min) /
               (range.max - range.min);
    };
    for (size_t i = 0; i < std::min<size_t>(3, outputs.size()); i++)
        result[i] = scaled(i);
    if (sur_conversion_touches_alpha(conversion))
        result[3] = scaled(3) * (conversion.map_keeps_opacity ? pixel[3] : 1);
    return result;
}

float sur_into_range(const sur_object& conversion, float value) {
    if (conversion.operation == sur_colour_matrix && conversion.matrix_wraps &&
        !(value >= 0 && value <= 1))
        return value - std::floor(value);
    return std::clamp(value, 0.0f, 1.0f);
}
