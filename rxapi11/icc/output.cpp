// Profiles of printers: a table for each rendering intent, to the device, from it, and back and
// forth for a preview of the print.
#include "rxapi11/icc/classes.h"

#include <algorithm>

namespace {

constexpr std::array<csc_range, 8> device_ranges = {
    {{0, 1}, {0, 1}, {0, 1}, {0, 1}, {0, 1}, {0, 1}, {0, 1}, {0, 1}}};

enum Intent { perceptual, relative, saturation, absolute };

using Tables = std::array<uint32_t, 3>; // by intent; absolute colours use the relative table

constexpr Tables to_device = {icc_signature("B2A0"), icc_signature("B2A1"), icc_signature("B2A2")};
constexpr Tables from_device = {icc_signature("A2B0"), icc_signature("A2B1"),
                                icc_signature("A2B2")};
constexpr Tables previews = {icc_signature("pre0"), icc_signature("pre1"), icc_signature("pre2")};
constexpr Tables gamuts = {icc_signature("gamt"), 0, 0};

const Tables& choose_tables(uint32_t selection) {
    if (selection & icc_from_device)
        return from_device;
    if (selection & icc_gamut)
        return gamuts;
    return selection & icc_preview ? previews : to_device;
}

std::array<Intent, 4> choose_intents(uint32_t selection) {
    if (selection & icc_relative_colorimetric)
        return {relative, perceptual, absolute, saturation};
    if (selection & icc_absolute_colorimetric)
        return {absolute, relative, perceptual, saturation};
    if (selection & icc_saturation)
        return {saturation, absolute, relative, perceptual};
    return {perceptual, relative, absolute, saturation};
}

// 0, or the error of a table that doesn't have the channels that its use needs.
int check_channels(const Tables& tables, const icc_lut* lut) {
    if (&tables == &to_device)
        return lut && lut->inputs == 3 ? 0 : 605217;
    if (&tables == &from_device)
        return lut && lut->outputs == 3 ? 0 : 605220;
    if (&tables == &gamuts)
        return !lut || lut->inputs != 3 ? 605218 : lut->outputs != 1 ? 605219 : 0;
    return !lut || lut->inputs != 3 ? 605221 : lut->outputs != 3 ? 605222 : 0;
}

// Relative colours count from the medium's white; absolute ones are as measured.
Ref<csc_map> make_absolute(const icc_request& request, Ref<csc_map> map, bool starts, bool ends) {
    if (starts) {
        const auto white = icc_white_map(request, true);
        map = white ? csc_concat_maps(request.core, *white, *map) : nullptr;
    }
    if (map && ends) {
        const auto white = icc_white_map(request, false);
        map = white ? csc_concat_maps(request.core, *map, *white) : nullptr;
    }
    return map;
}

Ref<csc_map> build(const icc_request& request, const Tables& tables, uint32_t signature,
                   bool as_measured) {
    const auto tag = request.read(signature);
    if (!tag)
        return nullptr;
    const auto* lut = std::get_if<icc_lut>(&*tag);
    if (const int error = check_channels(tables, lut)) {
        request.fail(error);
        return nullptr;
    }
    auto map = csc_new_map(request.core, lut->inputs, lut->outputs);
    if (!map)
        return nullptr;
    const bool starts = &tables != &from_device; // in the connection space
    const bool ends = &tables == &from_device || &tables == &previews;
    const std::span<const csc_range> connection = request.profile.connection_ranges;
    const std::span<const csc_range> device = device_ranges;
    const bool made = (!starts || icc_begin_in_connection_space(request, *map)) &&
                      icc_lut_steps(request, *map, *lut, starts ? connection : device,
                                    ends ? connection : device) &&
                      (!ends || icc_end_in_connection_space(request, *map)) &&
                      csc_finish_map(request.core, *map);
    if (!made)
        return nullptr;
    return as_measured ? make_absolute(request, map, starts, ends) : map;
}

} // namespace

Ref<csc_map> icc_output_profile(const icc_request& request) {
    request.exact_if(request.expects(icc_expect_output));
    const Tables& tables = choose_tables(request.selection);
    for (const Intent intent : choose_intents(request.selection)) {
        const uint32_t signature = tables[intent == absolute ? relative : intent];
        if (request.profile.has_tag(signature)) {
            auto map = build(request, tables, signature, intent == absolute && &tables != &gamuts);
            request.exact_if(bool(map));
            return map;
        }
        request.exact_if(false);
    }
    request.fail(605216);
    return nullptr;
}
