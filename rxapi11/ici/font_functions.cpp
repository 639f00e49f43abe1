// Fonts: loading them, making them character by character, and asking what they are like.
#include "rxapi11/ici/character.h"
#include "rxapi11/ici/functions.h"

namespace {

using ici::Call;
using ici::Kind;
using ici::Value;

constexpr std::string_view fill_rules[] = {"odd_even", "nonzero_winding", "winding_counting"};
static_assert(std::size(fill_rules) == size_t(rip_draw_style::stroked)); // The styles before it.
constexpr int where_fonts_are_made = in_document | where_pages_are_drawn;

Ref<const fh_font> font_at(Call& call, size_t index) {
    return need(call, rx_load_script_font(core_of(call), *rx_argument<const rx_font>(call, index)));
}

Value font(Call& call, Ref<const fh_font> made) {
    return rx_make_object(call.ici, Ref<const rx_font>(make_counted<rx_font>(std::move(made))));
}

// Characters that users drew themselves stand beside an installed font, under the same name.
Ref<const fh_font> with_user_characters(Core& core, std::string_view name,
                                        Ref<const fh_font> base) {
    constexpr std::string_view installed = "[font]";
    if (!name.starts_with(installed))
        return base;
    ErrorsAside aside(core);
    const std::string theirs = "[eudc]" + std::string(name.substr(installed.size()));
    const Ref<const fh_font> loaded = fh_load_font(core, theirs, base);
    return loaded ? loaded : base;
}

Value load_font(Call& call) {
    if (call.count() < 1 || call.count() > 2)
        call.bad_count(2);
    std::string_view name;
    call.take("s*", name);
    Core& core = core_of(call);
    const Ref<const fh_font> base = call.count() == 2 ? font_at(call, 1) : nullptr;
    return font(call, need(call, fh_load_font(core, name, with_user_characters(core, name, base))));
}

Value make_font(Call& call) {
    if (call.count() > 2)
        call.bad_count(2);
    const bool has_rule = call.count() > 0 && (call.count() == 2 || call[0].is(Kind::String));
    const int32_t rule =
        has_rule ? word_at(call, 0, fill_rules) : int32_t(rip_draw_style::nonzero_winding);
    const Ref<const fh_font> base =
        call.count() > size_t(has_rule) ? font_at(call, has_rule) : nullptr;
    return font(call, fh_make_font(rip_draw_style(rule), base));
}

// Each part of the outline is a struct whose "coords" are a start point and, for every curve, two
// control points and its end.
Ref<const rip_path> outline(Call& call, const Value& parts) {
    Core& core = core_of(call);
    rip_path_builder builder;
    for (size_t i = 0; i < parts.size(); i++) {
        if (!parts.at(i).is(Kind::Struct))
            rx_fail(core, 1301162, i);
        const Value numbers = call.ici.fetch(parts.at(i), "coords");
        if (!numbers.is(Kind::Array))
            rx_fail(core, 1301163, i);
        if (numbers.size() % 6 != 2)
            rx_fail(core, 1301164, i);
        const auto point = [&](size_t at) {
            for (size_t j : {at, at + 1})
                if (!numbers.at(j).is_number())
                    rx_fail(core, 1301165, i, j);
            return rip_point{float(numbers.at(at).number()), float(numbers.at(at + 1).number())};
        };
        builder.move_to(point(0));
        for (size_t at = 2; at < numbers.size(); at += 6)
            builder.curve_to(point(at), point(at + 2), point(at + 4));
        builder.end_edge(false);
    }
    return builder.take();
}

// Where a character sits on its line and how far it moves on: four numbers whose names begin like
// the line's. Nothing when there is none of them.
std::optional<fh_setting> setting(Call& call, const Value& metrics, const std::string& line) {
    const std::string keys[] = {line + "_set_x", line + "_set_y", line + "_set_dx",
                                line + "_set_dy"};
    double numbers[4];
    size_t found = 0;
    std::string missing;
    for (size_t i = 0; i < 4; i++) {
        const Value value = call.ici.fetch(metrics, keys[i]);
        if (value.is_null()) {
            if (missing.empty())
                missing = keys[i];
            continue;
        }
        if (!value.is_number())
            rx_fail(core_of(call), 1301176, keys[i], call.ici.type_name(value));
        numbers[i] = float(value.number());
        found++;
    }
    if (found == 0)
        return std::nullopt;
    if (found < 4)
        rx_fail(core_of(call), 1301175, missing, "NULL");
    return fh_setting{{numbers[0], numbers[1]}, {numbers[2], numbers[3]}};
}

Value add_char_to_font(Call& call) {
    Value parts, metrics;
    call.take("--ad", parts, metrics);
    Core& core = core_of(call);
    const Ref<const fh_font> into = font_at(call, 0);
    const fh_code code = rx_char_code_arg(call, 1);
    const auto horizontal = setting(call, metrics, "horz"),
               vertical = setting(call, metrics, "vert");
    if (!horizontal && !vertical)
        rx_fail(core, 1302009);
    need(call,
         fh_add_char(core, const_cast<fh_font&>(*into), code, outline(call, parts),
                     horizontal ? *horizontal : *vertical, vertical ? *vertical : *horizontal));
    return {};
}

Value delete_char_from_font(Call& call) {
    call.take("oo");
    Core& core = core_of(call);
    const Ref<const fh_font> from = font_at(call, 0);
    // A character that is not there needs no deleting.
    if (!fh_delete_char(core, const_cast<fh_font&>(*from), rx_char_code_arg(call, 1)) &&
        error_pending(core))
        rx_fail(core);
    return {};
}

Value font_fill_rule(Call& call) {
    call.take("o");
    const size_t rule = size_t(font_at(call, 0)->typeface->fill_rule);
    return rule < std::size(fill_rules) ? call.ici.make_string(fill_rules[rule]) : Value();
}

Value font_info(Call& call) {
    call.take("o");
    const fh_font_information information = font_at(call, 0)->typeface->information();
    const Value info = call.ici.make_struct();
    call.ici.define(info, "type", call.ici.make_string(information.type));
    call.ici.define(info, "ascender", information.ascender());
    call.ici.define(info, "descender", information.descender());
    return info;
}

Value raw_font_info(Call& call) {
    call.take("o");
    const fh_font_information information = font_at(call, 0)->typeface->information();
    const platform::FontMetrics& m = information.metrics;
    const Value info = call.ici.make_struct();
    call.ici.define(info, "type", call.ici.make_string(information.type));
    const std::pair<const char*, double> numbers[] = {{"ascender", m.ascender},
                                                      {"descender", m.descender},
                                                      {"win_ascent", m.windows_ascent},
                                                      {"win_descent", m.windows_descent},
                                                      {"line_gap", m.line_gap},
                                                      {"units_per_em", m.units_per_em},
                                                      {"italic_angle", m.italic_angle},
                                                      {"underline_pos", m.underline_position},
                                                      {"underline_width", m.underline_width},
                                                      {"strikeout_pos", m.strikeout_position},
                                                      {"strikeout_width", m.strikeout_width}};
    for (const auto& [key, number] : numbers)
        call.ici.define(info, key, number);
    return info;
}

Value next_char(Call& call) {
    call.take("oo");
    const Ref<const fh_font> in = font_at(call, 0);
    int32_t code = -1;
    if (call[1].is(Kind::Int))
        code = call[1].integer();
    else if (!call[1].is_null())
        code = rx_char_code_arg(call, 1).value;
    const auto next = fh_next_char(core_of(call), *in, code);
    if (!next)
        rx_fail(core_of(call));
    return *next;
}

constexpr rx_function table[] = {
    {"load_font", load_font, 0, where_fonts_are_made},
    {"make_font", make_font, 0, where_fonts_are_made},
    {"add_char_to_font", add_char_to_font, 0, where_fonts_are_made},
    {"delete_char_from_font", delete_char_from_font, 0, where_fonts_are_made},
    {"font_fill_rule", font_fill_rule},
    {"font_info", font_info},
    {"raw_font_info", raw_font_info},
    {"next_char", next_char},
};

} // namespace

constinit const std::span<const rx_function> font_functions = table;
