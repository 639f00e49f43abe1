// ICC profiles as colour maps.
#pragma once

#include "rxapi11/csc/map.h"

#include <functional>
#include <memory>

struct Core;
class stream;

// What a caller may ask for. Without any of these a profile converts in the usual direction of its
// class: scanners and cameras from the device, everything else to the device.
enum icc_selection_flags : uint32_t {
    icc_usual_direction = 1,
    icc_reverse_direction = 2,
    icc_direction_mask = 0xf,
    // Output profiles only: which tables, and which rendering intent first.
    icc_from_device = 2,
    icc_preview = 4,
    icc_gamut = 8,
    icc_relative_colorimetric = 0x20,
    icc_absolute_colorimetric = 0x40,
    icc_saturation = 0x80,
    // The class that the caller expects.
    icc_expect_input = 0x100,
    icc_expect_output = 0x200,
    icc_expect_display = 0x400,
    icc_expect_abstract = 0x1000,
    icc_expect_mask = 0x1f00,
};

struct icc_outcome {
    bool exact = true;      // false when the map serves the request only as well as it can
    bool is_profile = true; // false when the file is something else, which is no error
};

using icc_warning = std::function<void(std::string_view)>;

// The map of the profile that starts at an offset of a file.
Ref<csc_map> icc_load_profile(Core& core, std::string_view name, int64_t offset, uint32_t selection,
                              icc_outcome& outcome, const icc_warning& warn = {});
// The same from an open stream; the name is for error texts.
Ref<csc_map> icc_load_profile(Core& core, std::unique_ptr<stream> file, std::string_view name,
                              int64_t offset, uint32_t selection, icc_outcome& outcome,
                              const icc_warning& warn = {});
