#include "rxapi11/rip/text_layout.h"

#include "platform/base/number.h"
#include "rxapi11/fh/character.h"
#include "rxapi11/general/matrix.h"

#include <algorithm>
#include <cmath>

namespace {

using Vector = rip_double_point;

Vector operator+(Vector a, Vector b) {
    return {a.x + b.x, a.y + b.y};
}
Vector operator*(double factor, Vector v) {
    return {factor * v.x, factor * v.y};
}

constexpr int32_t tab = 9, line_feed = 10;

bool is(fh_code code, int32_t control) {
    return !code.is_glyph && code.value == control;
}

bool is_control(fh_code code) {
    return is(code, tab) || is(code, line_feed);
}

// The stops of one line, in order.
class TabStops {
public:
    explicit TabStops(std::string_view stops) : stops(stops) {}

    struct Stop {
        double place = 0;  // along the line
        double before = 0; // the part of the text after the tab that lies before the stop
    };
    // Nothing when there is no sound stop.
    std::optional<Stop> next() {
        const std::string_view rest = stops.substr(read);
        const size_t sign = rest.find_first_not_of(blanks);
        const bool relative = sign != rest.npos && (rest[sign] == '+' || rest[sign] == '-');
        size_t length = 0;
        const auto number = platform::ReadNumber(rest, &length);
        if (!number || length >= rest.size())
            return std::nullopt;
        place = (relative ? place : 0) + *number;

        const char letter = rest[length];
        // The last stop serves all further tabs.
        const size_t following = rest.find_first_not_of(blanks, length + 1);
        if (following != rest.npos)
            read += following;
        switch (letter) {
        case 'L':
        case 'T':
            return Stop{place, 0};
        case 'C':
            return Stop{place, 0.5};
        case 'R':
        case 'B':
            return Stop{place, 1};
        default:
            return std::nullopt;
        }
    }

private:
    static constexpr std::string_view blanks = " \t\n\r";
    std::string_view stops;
    size_t read = 0;
    double place = 0;
};

// The pixel nearest to a place.
int32_t pixel(double place) {
    const double limited = std::clamp(place + 0.5, -1e9, 1e9);
    const auto whole = int32_t(limited);
    return whole - (limited < whole);
}

// How characters of one kind stand on the line.
struct Placement {
    Placement(Core& core, const fh_font& font, const rip_linear& matrix, Vector offset,
              bool vertical)
        : size(core, font, matrix, vertical), offset(offset) {}

    fh_size size;
    const Vector offset;
};

// In fonts for vertical lines these stand the way they stand elsewhere.
bool is_narrow(fh_code code) {
    return !code.is_glyph && (code.value < 0x100 || (code.value >= 0xFF60 && code.value <= 0xFFDF));
}

class Layout {
public:
    Layout(Core& core, std::span<const fh_code> codes, const rip_text_options& options,
           const rip_text_setting& setting)
        : core(core), codes(codes), options(options), setting(setting),
          right(rip_map_vector(setting.matrix, setting.font_matrix.a, setting.font_matrix.b)),
          up(rip_map_vector(setting.matrix, setting.font_matrix.c, setting.font_matrix.d)) {
        if (!options.widths.empty())
            to_page = rip_inverse(setting.matrix);
        choose_placements();
    }

    Ref<const rip_text> set(Vector& point) {
        auto text = make_counted<rip_text>();
        text->characters.reserve(codes.size());
        const Vector line_step = -1 * (setting.vertical ? right : up);
        Vector pen = point, line_start = point;
        TabStops stops(options.tabs.value_or(""));
        bool sound_stops = true;
        for (size_t i = 0; i < codes.size(); i++) {
            const fh_code code = codes[i];
            if (!is_control(code)) {
                Placement& placement = placement_of(code);
                const fh_char* character = placement.size.get(code);
                if (!character)
                    return nullptr;
                text->characters.push_back(placed(*character, pen + placement.offset));
                pen = pen + advance(i, *character);
            } else if (is(code, line_feed)) {
                pen = line_start = line_start + with_given_width(i, line_step);
                stops = TabStops(options.tabs.value_or(""));
            } else if (options.tabs) {
                const Vector field = length_up_to_control(i + 1);
                if (const auto stop = stops.next())
                    pen = line_start + stop->place * tab_direction() + -stop->before * field;
                else
                    sound_stops = false;
            }
        }
        // This error comes after that of a missing character, wherever the two are.
        if (!sound_stops) {
            error_issue(core, 1301096);
            return nullptr;
        }
        point = pen;
        return text;
    }

private:
    void choose_placements() {
        const rip_linear upright = {right.x, right.y, up.x, up.y};
        if (!setting.font.vertical) {
            wide.emplace(core, setting.font, upright, Vector{}, setting.vertical);
            return;
        }
        const fh_font_information font = setting.font.typeface->information();
        const double middle = (font.ascender() + font.descender()) / 2;
        if (setting.vertical) {
            wide.emplace(core, setting.font, upright, Vector{}, true);
            narrow.emplace(core, setting.font, rip_linear{-up.x, -up.y, right.x, right.y},
                           -middle * right, false);
        } else {
            wide.emplace(core, setting.font, rip_linear{up.x, up.y, -right.x, -right.y},
                         middle * up, true);
            narrow.emplace(core, setting.font, upright, Vector{}, false);
        }
    }

    Placement& placement_of(fh_code code) { return narrow && is_narrow(code) ? *narrow : *wide; }

    // The way from a character to the next one.
    Vector advance(size_t i, const fh_char& character) {
        const Vector own = {character.advance.x, character.advance.y};
        if (i < options.widths.size())
            return with_given_width(i, own);
        if (!options.kerning || i + 1 == codes.size())
            return own;
        const fh_code following = codes[i + 1];
        if (is_control(following))
            return own;
        const fh_char* next = placement_of(following).size.get(following);
        if (!next) // The text ends without a result when it comes there.
            return own;
        const rip_point kerning = fh_char_kerning(character, *next);
        return own + Vector{kerning.x, kerning.y};
    }

    // What follows a tab, up to the next one or to the end of the line.
    Vector length_up_to_control(size_t i) {
        Vector length{};
        for (; i < codes.size() && !is_control(codes[i]); i++)
            if (const fh_char* character = placement_of(codes[i]).size.get(codes[i]))
                length = length + advance(i, *character);
        return length;
    }

    // The advance scaled to a length on the page. One without a length goes along the line.
    Vector with_given_width(size_t i, Vector advance) const {
        if (i >= options.widths.size() || !to_page)
            return advance;
        const double width = options.widths[i];
        const Vector on_page = rip_map_vector(*to_page, advance.x, advance.y);
        const double length = std::hypot(on_page.x, on_page.y);
        if (length >= 1e-12)
            return width / length * advance;
        const matrix_parts parts = gen_mtx_decompose(setting.font_matrix);
        const double scale = setting.vertical ? parts.y_scale : parts.x_scale;
        return scale == 0 ? Vector{} : width / scale * (setting.vertical ? up : right);
    }

    // One unit of the page along the line.
    Vector tab_direction() const {
        const rip_linear& m = setting.font_matrix;
        const Vector along = setting.vertical ? Vector{-m.c, -m.d} : Vector{m.a, m.b};
        const double length = std::hypot(along.x, along.y);
        if (length <= 1e-12)
            return {};
        return rip_map_vector(setting.matrix, along.x / length, along.y / length);
    }

    static rip_character placed(const fh_char& character, Vector at) {
        const int32_t x = pixel(at.x), y = pixel(at.y);
        const rip_box& box = character.box;
        const auto dx = float(x), dy = float(y);
        return {Ref<const Counted>(&character), x, y,
                box.empty() ? rip_box{}
                            : rip_box{box.x0 + dx, box.y0 + dy, box.x1 + dx, box.y1 + dy}};
    }

    Core& core;
    const std::span<const fh_code> codes;
    const rip_text_options& options;
    const rip_text_setting& setting;
    const Vector right, up; // an em of the font on the device
    std::optional<rip_matrix> to_page;

    std::optional<Placement> wide;   // all characters, or those of a vertical font
    std::optional<Placement> narrow; // the others
};

} // namespace

Ref<const rip_text> rip_text_layout(Core& core, std::span<const fh_code> codes,
                                    const rip_text_options& options,
                                    const rip_text_setting& setting, rip_double_point& point) {
    return Layout(core, codes, options, setting).set(point);
}

std::vector<fh_code> rip_text_codes(std::u16string_view text) {
    std::vector<fh_code> codes;
    codes.reserve(text.size());
    for (const char16_t unit : text) {
        const bool completes =
            (unit & 0xFC00) == 0xDC00 && !codes.empty() && (codes.back().value & ~0x3FF) == 0xD800;
        if (completes)
            codes.back().value = ((codes.back().value & 0x3FF) << 10) + (unit & 0x3FF) + 0x10000;
        else
            codes.push_back({unit, false});
    }
    return codes;
}
