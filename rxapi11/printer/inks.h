// From the colours of a page to cyan, magenta, yellow and black.
//
// A device that makes inks names linear RGB as its colours. A page in "Lab" reaches it unconverted
// all the same, and goes to the inks in one step: eight bits of linear light would show bands.
#pragma once

#include "rxapi11/pri/device.h"

#include <array>

struct Core;

// Amounts from 0 to 1, for linear red, green and blue from 0 to 1.
using ink_formula = std::array<float, 4> (*)(float red, float green, float blue);

Ref<csc_map> ink_map(Core& core, ink_formula formula);
// From the parameter "cmyk_from_linear_map", or else the plain mix that presses get.
Ref<csc_map> press_ink_map(Core& core);

// Sets the device's colours from the parameter "output_color_map", or else to linear RGB.
bool set_linear_colours(Core& core, pri_device& device);

class ink_converter {
public:
    ink_converter(Core& core, Ref<csc_map> inks) : core(core), inks(std::move(inks)) {}

    bool is_sound() const { return bool(inks); }
    bool begin_page(bool converted);
    // The inks of one pixel lie `ink_step` bytes apart, and pixels `pixel_step`.
    bool convert(const img_buffer& row, int width, uint8_t* to, size_t ink_step, int pixel_step);

private:
    Core& core;
    Ref<csc_map> inks;
    Ref<csc_map> way_to_device; // that `whole_way` was made with
    Ref<csc_map> whole_way;
};
