// All functions that the library adds to the script language, one table for each file.
#pragma once

#include "rxapi11/ici/binding.h"

#include <span>

extern const std::span<const rx_function> path_functions;
extern const std::span<const rx_function> matrix_functions;
extern const std::span<const rx_function> paint_functions;
extern const std::span<const rx_function> state_functions;
extern const std::span<const rx_function> drawing_functions;
extern const std::span<const rx_function> device_functions;
extern const std::span<const rx_function> data_functions;
extern const std::span<const rx_function> cmap_functions;
extern const std::span<const rx_function> image_functions;
extern const std::span<const rx_function> text_functions;
extern const std::span<const rx_function> font_functions;
extern const std::span<const rx_function> filter_functions;
extern const std::span<const rx_function> tile_functions;
extern const std::span<const rx_function> ternary_functions;

inline constexpr const std::span<const rx_function>* function_tables[] = {
    &path_functions,   &matrix_functions, &paint_functions, &state_functions,   &drawing_functions,
    &device_functions, &data_functions,   &cmap_functions,  &image_functions,   &text_functions,
    &font_functions,   &filter_functions, &tile_functions,  &ternary_functions,
};
