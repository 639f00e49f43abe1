#include "rxapi11/rip/state.h"

#include "rxapi11/rip/state_record.h"

namespace {

rip_render_info& info(Core& core) {
    return core.state<rip_render_info>();
}

Ref<rip_gc> default_gc(const rip_render_info& state) {
    Ref<rip_gc> gc = make_counted<rip_gc>();
    gc->font = state.default_font;
    return gc;
}

// The numbered state of the top level, free to be changed: nobody else holds it.
rip_gc& own_gc(rip_render_info& state, int32_t number) {
    Ref<rip_gc>& slot = state.slot(number);
    if (!slot)
        slot = default_gc(state);
    else if (slot->references() > 1)
        slot = make_counted<rip_gc>(*slot);
    return *slot;
}

enum class Affects { nothing, paint, stroke };

// Changes an attribute of the current state.
template <typename T>
void set(Core& core, T rip_gc::*attribute, T value, Affects affected = Affects::nothing) {
    rip_render_info& state = info(core);
    own_gc(state, 0).*attribute = std::move(value);
    if (affected == Affects::paint)
        state.paint = nullptr;
    if (affected == Affects::stroke)
        state.stroke = nullptr;
}

// Calls `action` with the two attributes that a group names.
template <typename Action>
void with_group(int32_t group, rip_gc& a, rip_gc& b, Action action) {
    switch (rip_gc_group(group)) {
    case rip_gc_group::colour:
        return action(a.colour, b.colour);
    case rip_gc_group::opacity:
        return action(a.opacity, b.opacity);
    case rip_gc_group::colour_space:
        return action(a.space, b.space);
    case rip_gc_group::image_transform_style:
        return action(a.image_style, b.image_style);
    case rip_gc_group::draw_style:
        return action(a.draw_style, b.draw_style);
    case rip_gc_group::stroke_width:
        return action(a.stroke_width, b.stroke_width);
    case rip_gc_group::line_join_style:
        return action(a.join, b.join);
    case rip_gc_group::line_cap_style:
        return action(a.cap, b.cap);
    case rip_gc_group::miter_limit:
        return action(a.miter_limit, b.miter_limit);
    case rip_gc_group::dash:
        return action(a.dash, b.dash);
    case rip_gc_group::font:
        return action(a.font, b.font);
    case rip_gc_group::type_direction:
        return action(a.vertical, b.vertical);
    case rip_gc_group::font_matrix:
        return action(a.font_matrix, b.font_matrix);
    case rip_gc_group::font_draw_style:
        return action(a.font_draw_style, b.font_draw_style);
    case rip_gc_group::antialiasing:
        return action(a.antialiased, b.antialiased);
    case rip_gc_group::choice_number:
        return action(a.choice, b.choice);
    default:
        return;
    }
}

bool is_group(int32_t group) {
    return group >= int32_t(rip_gc_group::all) && group < int32_t(rip_gc_group::end);
}

} // namespace

rip_render_info::rip_render_info() {
    levels.push_back({default_gc(*this), {}});
    matrices.emplace_back();
}

void rip_render_info_init(Core& core, const rip_matrix& device_matrix, Ref<const Counted> font) {
    rip_render_info fresh;
    fresh.default_font = std::move(font);
    fresh.matrices.back() = device_matrix;
    fresh.slot(0) = default_gc(fresh);
    info(core) = std::move(fresh);
}

rip_saves_matched rip_render_info_free(Core& core) {
    rip_render_info& state = info(core);
    const rip_saves_matched matched = {state.levels.size() == 1, state.matrices.size() == 1};
    state = rip_render_info();
    return matched;
}

const rip_gc& rip_current_gc(Core& core) {
    return *info(core).levels.back().current;
}

const rip_matrix& rip_current_matrix(Core& core) {
    return info(core).matrices.back();
}

rip_own_state::rip_own_state(Core& core)
    : core(core), before(std::make_unique<const rip_render_info>(info(core))) {}

rip_own_state::~rip_own_state() {
    rip_render_info& state = info(core);
    state.levels = before->levels;
    state.matrices = before->matrices;
    state.forget_derived();
}

void rip_gc_save(Core& core) {
    rip_render_info& state = info(core);
    state.levels.push_back(rip_render_info::Level(state.levels.back()));
}

bool rip_gc_restore(Core& core) {
    rip_render_info& state = info(core);
    if (state.levels.size() == 1)
        return error_issue(core, 901003);
    state.levels.pop_back();
    state.forget_derived();
    return true;
}

void rip_gc_default(Core& core, int32_t number) {
    rip_render_info& state = info(core);
    state.slot(number) = default_gc(state);
    if (number == 0)
        state.forget_derived();
}

void rip_gc_clear(Core& core) {
    info(core).levels.back().numbered.clear();
}

bool rip_gc_copy(Core& core, int32_t group, int32_t to, int32_t from) {
    rip_render_info& state = info(core);
    const Ref<rip_gc> source = state.slot(from);
    if (!source)
        return error_issue(core, 1301093, from);
    if (!is_group(group))
        return error_issue(core, 1301094);
    if (to == from)
        return true;

    if (rip_gc_group(group) == rip_gc_group::all)
        state.slot(to) = source;
    else
        with_group(group, own_gc(state, to), *source, [](auto& a, const auto& b) { a = b; });
    if (to == 0)
        state.forget_derived();
    return true;
}

bool rip_gc_swap(Core& core, int32_t group, int32_t a, int32_t b) {
    rip_render_info& state = info(core);
    if (!is_group(group))
        return error_issue(core, 1301095);
    if (a == b)
        return true;

    rip_gc& first = own_gc(state, a);
    rip_gc& second = own_gc(state, b);
    if (rip_gc_group(group) == rip_gc_group::all)
        std::swap(state.slot(a), state.slot(b));
    else
        with_group(group, first, second, [](auto& x, auto& y) { std::swap(x, y); });
    if (a == 0 || b == 0)
        state.forget_derived();
    return true;
}

void rip_gc_set_color(Core& core, rip_colour_source colour) {
    if (colour.kind == rip_paint_kind::tile)
        set(core, &rip_gc::opacity,
            rip_opacity_source{.kind = colour.kind, .from = colour.from, .tile = colour.tile});
    set(core, &rip_gc::colour, std::move(colour), Affects::paint);
}

void rip_gc_set_opacity(Core& core, rip_opacity_source opacity) {
    if (opacity.kind == rip_paint_kind::tile)
        set(core, &rip_gc::colour,
            rip_colour_source{.kind = opacity.kind, .from = opacity.from, .tile = opacity.tile});
    set(core, &rip_gc::opacity, std::move(opacity), Affects::paint);
}

void rip_gc_set_cspace(Core& core, int32_t space, Ref<csc_map> map) {
    const rip_colour_space& old = rip_current_gc(core).space;
    if (old.space == space && old.map == map)
        return;
    set(core, &rip_gc::space, rip_colour_space{space, std::move(map)}, Affects::paint);
    info(core).to_render_space = nullptr;
}

void rip_gc_set_image_transform_style(Core& core, const rip_image_style& style) {
    set(core, &rip_gc::image_style, style);
}
void rip_gc_set_draw_style(Core& core, rip_draw_style style) {
    set(core, &rip_gc::draw_style, style, Affects::stroke);
}
void rip_gc_set_stroke_width(Core& core, float width) {
    set(core, &rip_gc::stroke_width, width, Affects::stroke);
}
void rip_gc_set_miter_limit(Core& core, float limit) {
    set(core, &rip_gc::miter_limit, limit, Affects::stroke);
}
void rip_gc_set_line_join_style(Core& core, rip_join join) {
    set(core, &rip_gc::join, join, Affects::stroke);
}
void rip_gc_set_line_cap_style(Core& core, rip_cap cap) {
    set(core, &rip_gc::cap, cap, Affects::stroke);
}
void rip_gc_set_dash(Core& core, float offset, std::span<const float> lengths) {
    rip_dash dash;
    if (!lengths.empty())
        dash = {offset, {lengths.begin(), lengths.end()}};
    set(core, &rip_gc::dash, std::move(dash), Affects::stroke);
}
void rip_gc_set_font(Core& core, Ref<const Counted> font) {
    set(core, &rip_gc::font, std::move(font));
}
void rip_gc_set_type_direction(Core& core, bool vertical) {
    set(core, &rip_gc::vertical, vertical);
}
void rip_gc_set_font_draw_style(Core& core, rip_draw_style style) {
    set(core, &rip_gc::font_draw_style, style);
}
void rip_gc_set_antialiasing(Core& core, bool antialiased) {
    set(core, &rip_gc::antialiased, antialiased);
}
void rip_gc_set_choice_num(Core& core, int32_t number) {
    set(core, &rip_gc::choice, number);
}

void rip_set_matrix(Core& core, const rip_matrix& matrix) {
    rip_render_info& state = info(core);
    state.matrices.back() = matrix;
    state.paint = nullptr;
    state.stroke = nullptr;
}

void rip_concat_matrix(Core& core, const rip_matrix& matrix) {
    rip_set_matrix(core, rip_concat(matrix, rip_current_matrix(core)));
}

void rip_save_matrix(Core& core) {
    info(core).matrices.push_back(rip_matrix(rip_current_matrix(core)));
}

bool rip_restore_matrix(Core& core) {
    rip_render_info& state = info(core);
    if (state.matrices.size() == 1)
        return error_issue(core, 901004);
    state.matrices.pop_back();
    state.paint = nullptr;
    state.stroke = nullptr;
    return true;
}

void rip_gc_set_font_matrix(Core& core, const rip_linear& matrix) {
    set(core, &rip_gc::font_matrix, matrix);
}

void rip_gc_font_concat_matrix(Core& core, const rip_linear& m) {
    const rip_linear& old = rip_current_gc(core).font_matrix;
    const rip_matrix both =
        rip_concat({m.a, m.b, m.c, m.d, 0, 0}, {old.a, old.b, old.c, old.d, 0, 0});
    rip_gc_set_font_matrix(core, {both.a, both.b, both.c, both.d});
}
