// The rest of the graphics state. Without arguments a function answers what is set.
#include "rxapi11/ici/functions.h"
#include "rxapi11/rip/state.h"
#include "rxapi11/rip/text_state.h"
#include "rxapi11/rot/kernel.h"

#include <algorithm>

namespace {

using ici::Call;
using ici::Value;

// Each list is in the order of the codes that the state keeps.
constexpr std::string_view draw_styles[] = {"odd_even", "nonzero_winding", "winding_counting",
                                            "stroked"};
static_assert(std::size(draw_styles) == size_t(rip_draw_style::count));
constexpr std::string_view caps[] = {"round", "butt", "projected"};
static_assert(std::size(caps) == size_t(rip_cap::count));
constexpr std::string_view joins[] = {"round", "miter", "bevel"};
static_assert(std::size(joins) == size_t(rip_join::count));
constexpr std::string_view directions[] = {"horizontal", "vertical"};
constexpr std::string_view image_filters[] = {"box", "triangular", "gaussian", "gaussian_2"};
static_assert(std::size(image_filters) == rot_filter_count);
constexpr std::string_view groups[] = {"all",
                                       "color",
                                       "opacity",
                                       "cspace",
                                       "image_transform_style",
                                       "draw_style",
                                       "stroke_width",
                                       "line_join_style",
                                       "line_cap_style",
                                       "miter_limit",
                                       "dash",
                                       "font",
                                       "type_direction",
                                       "font_matrix",
                                       "font_draw_style",
                                       "set_antialiasing",
                                       "choice_num"};
static_assert(std::size(groups) + 1 == size_t(rip_gc_group::end)); // They count from 1.

template <size_t Count>
Value word(Call& call, const std::string_view (&words)[Count], size_t code) {
    return code < Count ? call.ici.make_string(words[code]) : Value();
}

void expect_one(Call& call) {
    if (call.count() != 1)
        call.bad_count(1);
}

Value gc_draw_style(Call& call) {
    Core& core = core_of(call);
    if (call.count() == 0)
        return word(call, draw_styles, size_t(rip_current_gc(core).draw_style));
    expect_one(call);
    rip_gc_set_draw_style(core, rip_draw_style(word_at(call, 0, draw_styles)));
    return {};
}

Value gc_line_cap_style(Call& call) {
    Core& core = core_of(call);
    if (call.count() == 0)
        return word(call, caps, size_t(rip_current_gc(core).cap));
    expect_one(call);
    rip_gc_set_line_cap_style(core, rip_cap(word_at(call, 0, caps)));
    return {};
}

Value gc_line_join_style(Call& call) {
    Core& core = core_of(call);
    if (call.count() == 0)
        return word(call, joins, size_t(rip_current_gc(core).join));
    expect_one(call);
    rip_gc_set_line_join_style(core, rip_join(word_at(call, 0, joins)));
    return {};
}

Value gc_type_direction(Call& call) {
    Core& core = core_of(call);
    if (call.count() == 0)
        return word(call, directions, rip_current_gc(core).vertical);
    expect_one(call);
    rip_gc_set_type_direction(core, word_at(call, 0, directions) == 1);
    return {};
}

double number_from(Call& call, double least) {
    expect_one(call);
    const double number = number_at(call, 0);
    if (!(number >= least))
        call.bad_argument(0);
    return number;
}

Value gc_stroke_width(Call& call) {
    Core& core = core_of(call);
    if (call.count() == 0)
        return double(rip_current_gc(core).stroke_width);
    rip_gc_set_stroke_width(core, float(number_from(call, 0)));
    return {};
}

Value gc_miter_limit(Call& call) {
    Core& core = core_of(call);
    if (call.count() == 0)
        return double(rip_current_gc(core).miter_limit);
    rip_gc_set_miter_limit(core, float(number_from(call, 1)));
    return {};
}

Value gc_dash(Call& call) {
    Core& core = core_of(call);
    if (call.count() == 0) {
        const rip_dash& dash = rip_current_gc(core).dash;
        const Value array = call.ici.make_array({Value(double(dash.offset))});
        for (float length : dash.lengths)
            call.ici.push(array, double(length));
        return array;
    }
    std::vector<float> numbers; // the offset, then the lengths
    for (size_t i = 0; i < call.count(); i++) {
        numbers.push_back(float(number_at(call, i)));
        if (!(numbers[i] >= 0))
            call.bad_argument(i);
    }
    const std::span lengths = std::span(numbers).subspan(1);
    if (!lengths.empty() && std::ranges::all_of(lengths, [](float length) { return length == 0; }))
        rx_fail(core, 1301160);
    rip_gc_set_dash(core, numbers[0], lengths);
    return {};
}

Value gc_image_transform_style(Call& call) {
    Core& core = core_of(call);
    if (call.count() == 0) {
        const rip_image_style& style = rip_current_gc(core).image_style;
        const Value array = call.ici.make_array({word(call, image_filters, size_t(style.filter))});
        if (style.mode != 2)
            for (int32_t number : {int32_t(style.width), int32_t(style.height), style.mode})
                call.ici.push(array, number);
        return array;
    }
    rip_image_style style;
    if (call.count() != 1 && call.count() != 4)
        call.bad_count(4);
    style.filter = word_at(call, 0, image_filters);
    if (call.count() == 4) {
        int32_t width, height;
        call.take("-ii-", width, height);
        if (width <= 0 || width > INT16_MAX)
            call.bad_argument(1);
        if (height <= 0 || height > INT16_MAX)
            call.bad_argument(2);
        style = {call[3].is_true(), int16_t(width), int16_t(height), style.filter};
    }
    rip_gc_set_image_transform_style(core, style);
    return {};
}

Value gc_font(Call& call) {
    Core& core = core_of(call);
    if (call.count() == 0) {
        const Ref<const fh_font> font(need(call, rip_current_font(core)));
        return rx_make_object(call.ici, Ref<const rx_font>(make_counted<rx_font>(font)));
    }
    if (call.count() > 2)
        call.bad_count(2);
    const auto font = rx_argument<const rx_font>(call, 0);
    const double size = call.count() == 2 ? number_at(call, 1) : 0;
    rip_gc_set_font(core, need(call, rx_load_script_font(core, *font)));
    if (call.count() == 2)
        rip_gc_set_font_matrix(core, {size, 0, 0, size});
    return {};
}

Value gc_font_draw_style(Call& call) {
    Core& core = core_of(call);
    if (call.count() == 0)
        return int32_t(rip_current_gc(core).font_draw_style);
    expect_one(call);
    rip_gc_set_font_draw_style(core, rip_draw_style(call[0].is_true()));
    return {};
}

Value gc_set_antialiasing(Call& call) {
    Core& core = core_of(call);
    if (call.count() == 0)
        return int32_t(rip_current_gc(core).antialiased);
    expect_one(call);
    rip_gc_set_antialiasing(core, call[0].is_true());
    return {};
}

Value gc_choice_num(Call& call) {
    Core& core = core_of(call);
    if (call.count() == 0)
        return rip_current_gc(core).choice;
    int32_t number;
    call.take("i*", number);
    rip_gc_set_choice_num(core, number);
    return {};
}

Value gc_save(Call& call) {
    call.take("");
    rip_gc_save(core_of(call));
    return {};
}

Value gc_restore(Call& call) {
    call.take("");
    need(call, rip_gc_restore(core_of(call)));
    return {};
}

Value gc_clear(Call& call) {
    call.take("");
    rip_gc_clear(core_of(call));
    return {};
}

Value gc_default(Call& call) {
    int32_t number = 0;
    if (call.count() > 1)
        call.bad_argument(1);
    if (call.count() == 1)
        call.take("i", number);
    rip_gc_default(core_of(call), number);
    return {};
}

Value gc_load_font_defaults(Call& call) {
    call.take("");
    need(call, rip_gc_load_font_defaults(core_of(call)));
    return {};
}

enum Exchange : intptr_t { copies, swaps };

// The forms are (to), (to, from), (item, to) and (item, to, from).
Value exchange(Call& call) {
    const size_t count = call.count();
    if (count < 1 || count > 3)
        call.bad_count(3);
    const bool has_item = count == 3 || (count == 2 && !call[0].is(ici::Kind::Int));
    const int32_t group = has_item ? word_at(call, 0, groups) + 1 : int32_t(rip_gc_group::all);
    int32_t states[2] = {0, 0};
    for (size_t i = has_item; i < count; i++) {
        if (!call[i].is(ici::Kind::Int))
            call.bad_argument(i);
        states[i - has_item] = call[i].integer();
    }
    const auto operation = call.native.variant == copies ? rip_gc_copy : rip_gc_swap;
    need(call, operation(core_of(call), group, states[0], states[1]));
    return {};
}

constexpr rx_function table[] = {
    {"gc_draw_style", gc_draw_style},
    {"gc_line_cap_style", gc_line_cap_style},
    {"gc_line_join_style", gc_line_join_style},
    {"gc_type_direction", gc_type_direction},
    {"gc_stroke_width", gc_stroke_width},
    {"gc_miter_limit", gc_miter_limit},
    {"gc_dash", gc_dash},
    {"gc_image_transform_style", gc_image_transform_style},
    {"gc_font", gc_font},
    {"gc_font_draw_style", gc_font_draw_style},
    {"gc_set_antialiasing", gc_set_antialiasing},
    {"gc_choice_num", gc_choice_num},
    {"gc_save", gc_save},
    {"gc_restore", gc_restore},
    {"gc_clear", gc_clear},
    {"gc_default", gc_default},
    {"gc_load_font_defaults", gc_load_font_defaults},
    {"gc_copy", exchange, copies},
    {"gc_swap", exchange, swaps},
    {"gs", gc_save},
    {"gr", gc_restore},
};

} // namespace

constinit const std::span<const rx_function> state_functions = table;
