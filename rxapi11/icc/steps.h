// What the tags of a profile add to a map.
//
// XYZ values of a profile are relative to its illuminant, those of the library to the library's
// white; maps that start or end in XYZ scale between the two.
#pragma once

#include "rxapi11/csc/build.h"
#include "rxapi11/icc/profile.h"

// A profile on its way to becoming a map.
struct icc_request {
    Core& core;
    const icc_profile& profile;
    uint32_t selection;
    icc_outcome& outcome;
    const icc_warning& warn;

    // Raises an error about the file; answers false.
    bool fail(int number) const { return error_issue(core, number, profile.name); }
    uint32_t direction() const { return selection & icc_direction_mask; }
    // The map is made all the same, but not exactly as it was asked for.
    void exact_if(bool exact) const { outcome.exact = outcome.exact && exact; }
    bool expects(uint32_t expected) const {
        const uint32_t wanted = selection & icc_expect_mask;
        return wanted == 0 || wanted == expected;
    }
    std::optional<icc_tag> read(uint32_t signature) const {
        return icc_read_tag(core, profile, signature, warn);
    }
};

inline constexpr std::array icc_colors = {0, 1, 2};

bool icc_begin_in_connection_space(const icc_request& request, csc_map& map);
bool icc_end_in_connection_space(const icc_request& request, csc_map& map);

// The steps of a table tag. Device values range from 0 to 1.
bool icc_lut_steps(const icc_request& request, csc_map& map, const icc_lut& lut,
                   std::span<const csc_range> input_ranges,
                   std::span<const csc_range> output_ranges);
// Tone curves and the colours of the primaries, from the device or to it.
bool icc_matrix_trc_steps(const icc_request& request, csc_map& map, bool from_device);

// The map between colours as measured and colours relative to the medium's white.
Ref<csc_map> icc_white_map(const icc_request& request, bool to_medium);
