#include "rxapi11/fh/effects_typeface.h"

#include "platform/base/number.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr std::string_view signature = "effects-font";
constexpr double largest_number = 1e6;
constexpr int32_t last_state = 255;
constexpr int32_t most_dashes = 64;
constexpr size_t most_parts = 64; // of one character

class EffectsFontReader {
public:
    explicit EffectsFontReader(std::string_view contents) : rest(contents) { next_word(); }

    Ref<fh_effects_typeface> read() {
        damaged = !take(signature) || !take("1");
        while (!damaged && !word.empty()) {
            if (take("state"))
                read_state();
            else if (take("char"))
                read_character();
            else
                damaged = true;
        }
        return damaged ? nullptr : typeface;
    }

private:
    void next_word() {
        constexpr std::string_view blanks = " \t\r\n";
        rest.remove_prefix(std::min(rest.find_first_not_of(blanks), rest.size()));
        word = rest.substr(0, rest.find_first_of(blanks));
        rest.remove_prefix(word.size());
    }
    bool take(std::string_view expected) {
        if (damaged || word != expected)
            return false;
        next_word();
        return true;
    }
    float number(double low = -largest_number, double high = largest_number) {
        size_t used = 0;
        const auto value = platform::ReadNumber(word, &used);
        damaged |= !value || used != word.size() || !(*value >= low && *value <= high);
        next_word();
        return damaged ? 0 : float(*value);
    }
    int32_t integer(double high = largest_number) { return int32_t(number(0, high)); }
    template <class Enumeration>
    Enumeration choice() {
        return Enumeration(integer(int(Enumeration::count) - 1));
    }
    rip_point point() { return {number(), number()}; }

    void read_state() {
        const auto index = size_t(integer(last_state));
        if (typeface->defaults.size() <= index)
            typeface->defaults.resize(index + 1);
        while (read_setting(typeface->defaults[index])) {
        }
    }

    bool read_setting(fh_state_defaults& state) {
        if (take("color"))
            state.colour = std::array{number(0, 100), number(-128, 128), number(-128, 128)};
        else if (take("opacity"))
            state.opacity = number(0, 1);
        else if (take("style"))
            state.draw_style = choice<rip_draw_style>();
        else if (take("width"))
            state.stroke_width = number(0);
        else if (take("join"))
            state.join = choice<rip_join>();
        else if (take("cap"))
            state.cap = choice<rip_cap>();
        else if (take("miter"))
            state.miter_limit = number(1);
        else if (take("dash"))
            state.dash = read_dash();
        else if (take("choice"))
            state.choice = integer();
        else if (take("antialias"))
            state.antialiased = integer(1) != 0;
        else
            return false;
        return true;
    }

    fh_default_dash read_dash() {
        fh_default_dash dash;
        dash.offset = number(0);
        dash.lengths.resize(size_t(integer(most_dashes)));
        for (float& length : dash.lengths)
            length = number(0);
        return dash;
    }

    void read_character() {
        constexpr int32_t last_code = 0x10FFFF;
        const fh_code code = {int32_t(number(-1, last_code))};
        const double advance = number();
        std::vector<fh_effects_part> parts;
        Ref<const rip_path> whole = rip_path_builder().take();
        while (take("part")) {
            parts.push_back({integer(last_state), integer(), read_outline()});
            whole = rip_path_concat(*whole, *parts.back().outline);
            damaged |= parts.size() > most_parts;
        }
        const double ascender = typeface->information().metrics.ascender;
        const fh_setting across = {{0, 0}, {advance, 0}};
        const fh_setting down = {{advance / 2, ascender}, {0, -double(typeface->units_per_em)}};
        typeface->whole.characters.insert_or_assign(code, fh_user_character{whole, across, down});
        typeface->parts.insert_or_assign(code, std::move(parts));
    }

    Ref<const rip_path> read_outline() {
        rip_path_builder builder;
        while (take("m")) {
            builder.move_to(point());
            for (;;) {
                if (take("l")) {
                    builder.line_to(point());
                } else if (take("c")) {
                    const rip_point points[] = {point(), point(), point()};
                    builder.curve_to(points[0], points[1], points[2]);
                } else {
                    break;
                }
            }
            builder.end_edge(!take("z"));
        }
        return builder.take();
    }

    const Ref<fh_effects_typeface> typeface = make_counted<fh_effects_typeface>();
    std::string_view rest;
    std::string_view word; // the next one to be read
    bool damaged = false;
};

} // namespace

bool fh_is_effects_font_file(std::string_view contents) {
    return contents.starts_with(signature);
}

Ref<fh_effects_typeface> fh_read_effects_font(std::string_view contents) {
    return EffectsFontReader(contents).read();
}

std::span<const fh_state_defaults> fh_font_load_defaults(const fh_font& font) {
    if (const fh_effects_typeface* typeface = font.typeface->effects_typeface)
        return typeface->defaults;
    return {};
}

std::vector<fh_effects_part> fh_char_parts(const fh_char& character, double x, double y) {
    const fh_effects_typeface& typeface = *character.typeface->effects_typeface;
    const auto origin = typeface.shape(character.code, character.vertical)->setting.origin;
    const rip_linear& m = character.matrix;
    const double unit = 1.0 / typeface.units_per_em;
    const rip_matrix to_page = rip_concat(rip_translation(-origin.x, -origin.y),
                                          {m.a * unit, m.b * unit, m.c * unit, m.d * unit, x, y});
    std::vector<fh_effects_part> parts = typeface.parts.at(character.code);
    for (fh_effects_part& part : parts)
        part.outline = rip_path_transform(*part.outline, to_page);
    return parts;
}
