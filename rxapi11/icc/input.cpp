// Profiles of scanners, cameras and displays, colour-space conversions and abstract profiles.
#include "rxapi11/icc/classes.h"

#include <algorithm>

namespace {

constexpr std::array<csc_range, 8> device_ranges = {
    {{0, 1}, {0, 1}, {0, 1}, {0, 1}, {0, 1}, {0, 1}, {0, 1}, {0, 1}}};

bool intents_asked(const icc_request& request) {
    return request.selection & 0xf0;
}

bool warn_without_white(const icc_request& request, std::string_view text) {
    if (!request.warn)
        return true;
    const auto white = request.read(icc_signature("wtpt"));
    if (white && white->index() == 0)
        request.warn(text);
    return white.has_value();
}

Ref<csc_map> finish(const icc_request& request, Ref<csc_map> map) {
    return csc_finish_map(request.core, *map) ? map : nullptr;
}

// A profile of primaries and tone curves, in either direction.
Ref<csc_map> icc_matrix_profile(const icc_request& request, bool from_device) {
    auto map = csc_new_map(request.core, 3, 3);
    if (!map)
        return nullptr;
    const bool made = from_device ? icc_matrix_trc_steps(request, *map, true) &&
                                        icc_end_in_connection_space(request, *map)
                                  : icc_begin_in_connection_space(request, *map) &&
                                        icc_matrix_trc_steps(request, *map, false);
    return made ? finish(request, map) : nullptr;
}

Ref<csc_map> icc_input_lut(const icc_request& request) {
    request.exact_if(request.direction() <= icc_usual_direction);
    const auto tag = request.read(icc_signature("A2B0"));
    if (!tag) {
        request.fail(605230);
        return nullptr;
    }
    const auto* lut = std::get_if<icc_lut>(&*tag);
    if (!lut) {
        request.fail(605231);
        return nullptr;
    }
    auto map = csc_new_map(request.core, 3, 3);
    if (!map)
        return nullptr;
    csc_set_input_space_named(*map, "icc_process_lut_input_profile",
                              std::span(device_ranges).first(3));
    const bool made =
        icc_lut_steps(request, *map, *lut, device_ranges, request.profile.connection_ranges) &&
        icc_end_in_connection_space(request, *map) &&
        warn_without_white(request, "Missing media white point - ignored");
    return made ? finish(request, map) : nullptr;
}

} // namespace

Ref<csc_map> icc_abstract_profile(const icc_request& request) {
    request.exact_if(request.expects(icc_expect_abstract) &&
                     request.direction() <= icc_usual_direction && !intents_asked(request));
    if (!request.profile.has_tag(icc_signature("A2B0")))
        return nullptr;
    const auto tag = request.read(icc_signature("A2B0"));
    if (!tag)
        return nullptr;
    const auto* lut = std::get_if<icc_lut>(&*tag);
    if (!lut) {
        request.fail(605231);
        return nullptr;
    }
    auto map = csc_new_map(request.core, std::max(lut->inputs, 3), std::max(lut->outputs, 3));
    if (!map)
        return nullptr;
    const auto& ranges = request.profile.connection_ranges;
    const bool made = warn_without_white(request, "Missing media white point - ignored") &&
                      icc_begin_in_connection_space(request, *map) &&
                      icc_lut_steps(request, *map, *lut, ranges, ranges) &&
                      icc_end_in_connection_space(request, *map);
    return made ? finish(request, map) : nullptr;
}

Ref<csc_map> icc_colour_space_profile(const icc_request& request) {
    request.exact_if(!intents_asked(request) && request.direction() <= icc_reverse_direction);
    const bool from_device = request.direction() == icc_reverse_direction;
    const auto tag = request.read(from_device ? icc_signature("A2B0") : icc_signature("B2A0"));
    const auto* lut = tag ? std::get_if<icc_lut>(&*tag) : nullptr;
    if (!lut) {
        request.fail(!tag || tag->index() == 0 ? 605228 : 605231);
        return nullptr;
    }
    auto map = csc_new_map(request.core, std::max(lut->inputs, 3), std::max(lut->outputs, 3));
    if (!map)
        return nullptr;
    const auto& ranges = request.profile.connection_ranges;
    const bool made =
        (from_device ? icc_lut_steps(request, *map, *lut, device_ranges, ranges) &&
                           icc_end_in_connection_space(request, *map)
                     : icc_begin_in_connection_space(request, *map) &&
                           icc_lut_steps(request, *map, *lut, ranges, device_ranges)) &&
        warn_without_white(request, "Missing white point tag ignored in LUT Input profile");
    return made ? finish(request, map) : nullptr;
}

Ref<csc_map> icc_input_profile(const icc_request& request) {
    request.exact_if(request.expects(icc_expect_input) && !intents_asked(request));
    const icc_profile& profile = request.profile;
    if (profile.has_tag(icc_signature("A2B0")))
        return icc_input_lut(request);
    if (!profile.has_tag(icc_signature("rXYZ"))) {
        request.fail(profile.has_tag(icc_signature("kTRC")) ? 605209 : 605210);
        return nullptr;
    }
    request.exact_if(request.direction() <= icc_reverse_direction);
    auto map = icc_matrix_profile(request, request.direction() != icc_reverse_direction);
    return map && warn_without_white(request, "Missing media white point - ignored") ? map
                                                                                     : nullptr;
}

Ref<csc_map> icc_display_profile(const icc_request& request) {
    request.exact_if(request.expects(icc_expect_display) && !intents_asked(request) &&
                     request.direction() <= icc_reverse_direction);
    const icc_profile& profile = request.profile;
    if (!profile.has_tag(icc_signature("rXYZ"))) {
        request.fail(profile.has_tag(icc_signature("kTRC")) ? 605211 : 605212);
        return nullptr;
    }
    return icc_matrix_profile(request, request.direction() == icc_reverse_direction);
}
