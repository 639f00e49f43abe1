// The graphics state: how the next thing is drawn, and where on the device it lands.
//
// An open device has a stack of levels, each with numbered states. State 0 of the top level is the
// current one; the others are places to keep settings in. Saving pushes a level that shares its
// states with the one below, and a state is copied when it is first changed.
//
// Scripts and clients set the state through the functions below, which answer false only with an
// error pending.
#pragma once

#include "rxapi11/csc/map.h"
#include "rxapi11/general/matrix.h"
#include "rxapi11/rip/node.h"

#include <memory>

// A colour as it was given: values of `rip_gc::space`. Four values are cyan, magenta, yellow and
// black.
struct rip_colour {
    std::array<float, 4> values{};
    int32_t count = 3;
    friend bool operator==(const rip_colour&, const rip_colour&) = default;
};

// What a colour or an opacity is made of, in the page's own coordinates.
template <typename Value>
struct rip_source {
    rip_paint_kind kind = rip_paint_kind::flat;
    Value first{};    // flat, or where a blend starts: at `from` or at the edge
    Value last{};     // where a blend ends
    rip_point from{}; // also the origin of a tile
    rip_point to{};
    Ref<tile_image> tile{};
};
using rip_colour_source = rip_source<rip_colour>;
using rip_opacity_source = rip_source<float>;

struct rip_colour_space {
    int32_t space = csc_rgb; // number of a standard space
    Ref<csc_map> map;        // applied with it
};

struct rip_dash {
    float offset = 0;
    pool_vector<float> lengths;
};

struct rip_gc final : Counted {
    rip_colour_source colour;
    rip_opacity_source opacity{.first = 1, .last = 1};
    rip_colour_space space;
    rip_image_style image_style;

    rip_draw_style draw_style = rip_draw_style::nonzero_winding;
    float stroke_width = 0.2f;
    float miter_limit = 10;
    rip_join join = rip_join::miter;
    rip_cap cap = rip_cap::butt;
    rip_dash dash;

    Ref<const Counted> font; // of rxapi11/fh
    rip_linear font_matrix;
    rip_draw_style font_draw_style = rip_draw_style::nonzero_winding;
    bool vertical = false; // the direction of text
    bool antialiased = true;
    int32_t choice = 0; // selects alternatives in the glyphs of vector fonts
};

// What can be copied and swapped between numbered states.
enum class rip_gc_group : int32_t {
    all = 1,
    colour = 2,
    opacity = 3,
    colour_space = 4,
    image_transform_style = 5,
    draw_style = 6,
    stroke_width = 7,
    line_join_style = 8,
    line_cap_style = 9,
    miter_limit = 10,
    dash = 11,
    font = 12,
    type_direction = 13,
    font_matrix = 14,
    font_draw_style = 15,
    antialiasing = 16,
    choice_number = 17,
    end
};

// Starts anew: one level with one state of defaults, and the device's matrix. `font` is the one
// that states have by default.
void rip_render_info_init(Core& core, const rip_matrix& device_matrix, Ref<const Counted> font);
// Ends the state of a device or page and tells whether every save had its restore.
struct rip_saves_matched {
    bool states, matrices;
};
rip_saves_matched rip_render_info_free(Core& core);

// Puts the states and matrices back as they were, however many saves and restores a foreign script
// did in between.
struct rip_render_info;
class rip_own_state {
public:
    explicit rip_own_state(Core& core);
    ~rip_own_state();
    rip_own_state(const rip_own_state&) = delete;

private:
    Core& core;
    const std::unique_ptr<const rip_render_info> before;
};

// The current state, to look at.
const rip_gc& rip_current_gc(Core& core);
const rip_matrix& rip_current_matrix(Core& core);

// Numbered states.
void rip_gc_save(Core& core);
bool rip_gc_restore(Core& core);
void rip_gc_default(Core& core, int32_t number);
void rip_gc_clear(Core& core);
bool rip_gc_copy(Core& core, int32_t group, int32_t to, int32_t from);
bool rip_gc_swap(Core& core, int32_t group, int32_t a, int32_t b);

// Settings of the current state. A tile is colour and opacity at once, whichever is set to it.
void rip_gc_set_color(Core& core, rip_colour_source colour);
void rip_gc_set_opacity(Core& core, rip_opacity_source opacity);
void rip_gc_set_cspace(Core& core, int32_t space, Ref<csc_map> map);
void rip_gc_set_image_transform_style(Core& core, const rip_image_style& style);
void rip_gc_set_draw_style(Core& core, rip_draw_style style);
void rip_gc_set_stroke_width(Core& core, float width);
void rip_gc_set_miter_limit(Core& core, float limit);
void rip_gc_set_line_join_style(Core& core, rip_join join);
void rip_gc_set_line_cap_style(Core& core, rip_cap cap);
void rip_gc_set_dash(Core& core, float offset, std::span<const float> lengths);
void rip_gc_set_font(Core& core, Ref<const Counted> font);
void rip_gc_set_type_direction(Core& core, bool vertical);
void rip_gc_set_font_draw_style(Core& core, rip_draw_style style);
void rip_gc_set_antialiasing(Core& core, bool antialiased);
void rip_gc_set_choice_num(Core& core, int32_t number);

// Matrices. Each new transformation applies to points before the ones that were there.
void rip_set_matrix(Core& core, const rip_matrix& matrix);
void rip_concat_matrix(Core& core, const rip_matrix& matrix);
void rip_save_matrix(Core& core);
bool rip_restore_matrix(Core& core);
void rip_gc_set_font_matrix(Core& core, const rip_linear& matrix);
void rip_gc_font_concat_matrix(Core& core, const rip_linear& matrix);

// What the next shape is painted with, in the device's pixels and the colours of rendering. Empty
// with an error pending.
Ref<const rip_paint> rip_current_paint(Core& core);
Ref<const rip_stroke_style> rip_current_stroke_style(Core& core);
