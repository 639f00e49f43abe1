#include "rxapi11/rip/effects_font.h"

#include "rxapi11/rip/draw.h"
#include "rxapi11/rip/state.h"

namespace {

constexpr auto whole_state = int32_t(rip_gc_group::all);

// False, without an error, when there is no state `from`.
bool try_copy_state(Core& core, int32_t to, int32_t from) {
    ErrorsAside aside(core);
    return rip_gc_copy(core, whole_state, to, from);
}

rip_node_ref draw_part(Core& core, const fh_effects_part& part) {
    const rip_own_state own(core);
    try_copy_state(core, 0, part.state);
    return rip_draw(core, part.outline);
}

void apply_to_current(Core& core, const fh_state_defaults& record) {
    if (const auto& lab = record.colour) {
        rip_gc_set_color(core, {.first = {{(*lab)[0], (*lab)[1], (*lab)[2]}}});
        rip_gc_set_cspace(core, csc_lab, nullptr);
    }
    if (record.opacity)
        rip_gc_set_opacity(core, {.first = *record.opacity, .last = *record.opacity});
    if (record.draw_style)
        rip_gc_set_draw_style(core, *record.draw_style);
    if (record.stroke_width)
        rip_gc_set_stroke_width(core, *record.stroke_width);
    if (record.join)
        rip_gc_set_line_join_style(core, *record.join);
    if (record.cap)
        rip_gc_set_line_cap_style(core, *record.cap);
    if (record.miter_limit)
        rip_gc_set_miter_limit(core, *record.miter_limit);
    if (record.dash)
        rip_gc_set_dash(core, record.dash->offset, record.dash->lengths);
    if (record.choice)
        rip_gc_set_choice_num(core, *record.choice);
    if (record.antialiased)
        rip_gc_set_antialiasing(core, *record.antialiased);
}

} // namespace

rip_node_ref fh_char_make_node(Core& core, const fh_char& character, double x, double y) {
    rip_node_ref drawn;
    for (const fh_effects_part& part : fh_char_parts(character, x, y)) {
        if (part.choice != 0 && part.choice != rip_current_gc(core).choice)
            continue;
        rip_node_ref piece = draw_part(core, part);
        if (!piece)
            return nullptr;
        drawn = drawn ? rip_node_new_composite(std::move(piece), sur_over, std::move(drawn))
                      : std::move(piece);
    }
    return drawn ? drawn : rip_draw(core, rip_path_builder().take());
}

void rip_gc_apply_defaults(Core& core, std::span<const fh_state_defaults> defaults) {
    for (int32_t number = 0; number < std::ssize(defaults); number++) {
        if (!try_copy_state(core, number, number))
            rip_gc_default(core, number);
        rip_gc_swap(core, whole_state, 0, number);
        apply_to_current(core, defaults[size_t(number)]);
        rip_gc_swap(core, whole_state, 0, number);
    }
}
