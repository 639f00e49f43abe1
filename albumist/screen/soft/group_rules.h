// How the kinds of groups treat two pictures, A of the lower slots and B of the higher ones.
#pragma once

#include <array>

#include "albumist/screen/soft/pixel_blend.h"

// What is seen where A and B meet.
enum class vwd_meeting : uint8_t {
    nothing,
    only_a,
    blend,
    opaque_blend,
};

struct vwd_group_kind_rule {
    vwd_composite_op op;
    bool keeps_a; // Where there is no B,
    bool keeps_b; // and the other way round.
    // By whether A is opaque, then B.
    std::array<std::array<vwd_meeting, 2>, 2> meetings;
};

// The kinds after these are the first ones with A for B.
constexpr int vwd_unswapped_kinds = VWD_GROUP_OVER_SWAPPED;

constexpr std::array<vwd_group_kind_rule, vwd_unswapped_kinds> vwd_group_kind_rules = [] {
    using enum vwd_meeting;
    return std::to_array<vwd_group_kind_rule>({
        {VWD_COMPOSE_OVER, true, true, {{{blend, opaque_blend}, {only_a, only_a}}}},
        {VWD_COMPOSE_IN, false, false, {{{blend, only_a}, {blend, only_a}}}},
        {VWD_COMPOSE_OUT, true, false, {{{blend, nothing}, {blend, nothing}}}},
        {VWD_COMPOSE_ATOP, false, true, {{{blend, opaque_blend}, {blend, only_a}}}},
        {VWD_COMPOSE_PLUS_ATOP, false, true, {{{blend, opaque_blend}, {blend, opaque_blend}}}},
        {VWD_COMPOSE_XOR, true, true, {{{blend, blend}, {blend, nothing}}}},
        {VWD_COMPOSE_PLUS, true, true, {{{blend, opaque_blend}, {opaque_blend, opaque_blend}}}},
        {VWD_COMPOSE_PLUS_IN, false, false, {{{blend, blend}, {blend, opaque_blend}}}},
    });
}();
