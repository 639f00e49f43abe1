// Texts: laying them out, measuring their characters, and reading other encodings.
#include "platform/base/number.h"
#include "rxapi11/ici/character.h"
#include "rxapi11/ici/functions.h"
#include "rxapi11/rip/text_state.h"

#include <algorithm>

namespace {

using ici::Call;
using ici::Kind;
using ici::Value;

constexpr ros_encoding utf_8 = {ros_utf_8, 0};

// Numbers with blanks between them.
std::vector<double> read_numbers(Call& call, std::string_view text) {
    std::vector<double> numbers;
    size_t used = 0;
    while (const auto number = platform::ReadNumber(text, &used)) {
        numbers.push_back(*number);
        text.remove_prefix(used);
    }
    if (text.find_first_not_of(" \t\n") != text.npos)
        rx_fail(core_of(call), 1301167);
    return numbers;
}

std::vector<fh_code> codes_in(Call& call, const Value& array, bool are_glyphs) {
    std::vector<fh_code> codes;
    for (size_t i = 0; i < array.size(); i++) {
        const auto code = rx_char_code(array.at(i));
        if (!code)
            rx_fail(core_of(call), 1301166);
        codes.push_back({code->value, are_glyphs});
    }
    return codes;
}

// The struct that glyph_id makes. A glyph that belongs to a character is taken as that character.
std::vector<fh_code> glyphs_in(Call& call, const Value& glyphs) {
    Core& core = core_of(call);
    const Value type = call.ici.fetch(glyphs, "data_type");
    const Value values = call.ici.fetch(glyphs, "data_values");
    if (type.is_null())
        rx_fail(core, 1301220);
    if (!type.is(Kind::String))
        rx_fail(core, 1301221);
    if (type.text() != "glyph_index")
        rx_fail(core, 1301222);
    if (values.is_null())
        rx_fail(core, 1301223);
    if (values.is(Kind::Array))
        return codes_in(call, values, true);
    if (!values.is(Kind::String))
        rx_fail(core, 1301125);
    const fh_font& font = *need(call, rip_current_font(core));
    std::vector<fh_code> codes;
    for (double number : read_numbers(call, values.text())) {
        const auto glyph = int32_t(std::clamp(number, -1.0, 65535.0));
        const auto code = fh_char_glyph_id(font, glyph);
        codes.push_back(code ? fh_code{*code} : fh_code{glyph, true});
    }
    return codes;
}

std::vector<fh_code> characters_of(Call& call, const Value& text) {
    switch (text.kind()) {
    case Kind::String:
        return rip_text_codes(ros_to_utf16(text.text(), utf_8));
    case Kind::Array:
        return codes_in(call, text, false);
    case Kind::Struct:
        return glyphs_in(call, text);
    default:
        call.bad_argument(0);
    }
}

std::vector<float> widths_in(Call& call, const Value& widths) {
    std::vector<float> result;
    if (widths.is(Kind::String)) {
        for (double width : read_numbers(call, widths.text()))
            result.push_back(float(width));
        return result;
    }
    for (size_t i = 0; i < widths.size(); i++) {
        if (!widths.at(i).is_number())
            rx_fail(core_of(call), 1301168);
        result.push_back(float(widths.at(i).number()));
    }
    return result;
}

// The arguments are the text and then, each of which may be left out, the widths of its characters,
// its tab stops, and whether there is kerning.
Value text(Call& call) {
    const size_t count = call.count();
    if (count < 1 || count > 4)
        call.bad_count(4);
    Core& core = core_of(call);
    const std::vector<fh_code> codes = characters_of(call, call[0]);
    std::vector<float> widths;
    rip_text_options options;
    // What is not the list that may stand here is NULL or, as the last argument, the kerning.
    const auto no_list = [&](size_t index) {
        if (index + 1 == count && !call[index].is_null())
            options.kerning = number_at(call, index) != 0;
        else if (index < count && !call[index].is_null())
            call.bad_argument(index);
    };
    if (count > 1 && (call[1].is(Kind::String) || call[1].is(Kind::Array)))
        widths = widths_in(call, call[1]);
    else
        no_list(1);
    if (count > 2 && call[2].is(Kind::String))
        options.tabs = call[2].text();
    else
        no_list(2);
    if (count > 3)
        options.kerning = number_at(call, 3) != 0;
    options.widths = widths;
    return rx_make_object(call.ici, need(call, rip_make_text(core, codes, options)));
}

Value text_path(Call& call) {
    call.take("o");
    return rx_make_object(call.ici, rip_text_to_path(*rx_argument<const rip_text>(call, 0)));
}

Value glyph_id(Call& call) {
    call.take("o");
    if (call[0].is(Kind::String) ? read_numbers(call, call[0].text()).empty()
                                 : !call[0].is(Kind::Array))
        call.bad_argument(0);
    const Value glyphs = call.ici.make_struct();
    call.ici.define(glyphs, "data_type", call.ici.make_string("glyph_index"));
    call.ici.define(glyphs, "data_values", call[0]);
    return glyphs;
}

Value char_metrics(Call& call) {
    call.take("o");
    const auto advance = rip_char_metrics(core_of(call), rx_char_code_arg(call, 0));
    const Value metrics = call.ici.make_struct();
    call.ici.define(metrics, "set_dx", double(need(call, advance)->x));
    call.ici.define(metrics, "set_dy", double(advance->y));
    return metrics;
}

Value raw_char_metrics(Call& call) {
    call.take("o");
    const auto m = need(call, rip_raw_char_metrics(core_of(call), rx_char_code_arg(call, 0)));
    const auto& [x_min, y_min, x_max, y_max] = m->box;
    const Value metrics = call.ici.make_struct();
    const std::pair<const char*, double> numbers[] = {{"advance_width", m->advance_width},
                                                      {"advance_height", m->advance_height},
                                                      {"top_side_bearing", m->top_side_bearing},
                                                      {"x_min", x_min},
                                                      {"x_max", x_max},
                                                      {"y_min", y_min},
                                                      {"y_max", y_max}};
    for (const auto& [key, number] : numbers)
        call.ici.define(metrics, key, number);
    return metrics;
}

Value kerning_adjustment(Call& call) {
    call.take("oo");
    const fh_code first = rx_char_code_arg(call, 0), second = rx_char_code_arg(call, 1);
    const auto distance = need(call, rip_kerning_adjustment(core_of(call), first, second));
    return call.ici.make_array({double(distance->x), double(distance->y)});
}

// One unit, or two for a character above U+FFFF.
std::u16string units_of(int32_t code) {
    constexpr int32_t first = 0x10000, last = 0x10FFFF;
    if (code < first || code > last)
        return {char16_t(code)};
    return {char16_t(0xD800 + ((code - first) >> 10)), char16_t(0xDC00 + (code & 0x3FF))};
}

// A text or an array of codes as bytes, two for each unit of "Unicode".
std::string bytes_of(Call& call, const Value& data, bool wide) {
    if (data.is(Kind::String))
        return std::string(data.text());
    if (!data.is(Kind::Array))
        call.bad_argument(0);
    std::string bytes;
    for (size_t i = 0; i < data.size(); i++) {
        if (!data.at(i).is(Kind::Int))
            rx_fail(core_of(call), 1301169);
        if (!wide) {
            bytes += char(data.at(i).integer());
            continue;
        }
        for (const char16_t unit : units_of(data.at(i).integer()))
            bytes += {char(unit), char(unit >> 8)};
    }
    return bytes;
}

// The units that an array gives for the bytes.
std::u16string look_up(Call& call, const std::string& bytes, const Value& units) {
    Core& core = core_of(call);
    std::u16string text;
    if (units.size() > 256)
        rx_fail(core, 1301171);
    for (char byte : bytes) {
        const size_t index = uint8_t(byte);
        if (index >= units.size())
            rx_fail(core, 1301172);
        if (!units.at(index).is(Kind::Int))
            rx_fail(core, 1301173);
        text += units_of(units.at(index).integer());
    }
    return text;
}

Value utf(Call& call) {
    call.take("oo");
    Core& core = core_of(call);
    std::u16string text;
    if (call[1].is(Kind::Array)) {
        text = look_up(call, bytes_of(call, call[0], false), call[1]);
    } else if (call[1].is(Kind::String)) {
        const auto named =
            rip_uses_symbol_font(core) ? ros_symbol_font : ros_named_encoding(call[1].text());
        if (!named)
            rx_fail(core, 1301170, call[1].text());
        const ros_encoding encoding = *named;
        text = ros_to_utf16(bytes_of(call, call[0], encoding.type == ros_utf_16), encoding);
    } else {
        call.bad_argument(1);
    }
    return call.ici.make_string(ros_from_utf16(text, utf_8));
}

constexpr rx_function table[] = {
    {"text", text},
    {"t", text},
    {"text_path", text_path},
    {"glyph_id", glyph_id},
    {"char_metrics", char_metrics},
    {"raw_char_metrics", raw_char_metrics},
    {"kerning_adjustment", kerning_adjustment},
    {"utf", utf},
};

} // namespace

constinit const std::span<const rx_function> text_functions = table;
