#include "rxapi11/fh/character.h"

#include "rxapi11/fh/cache.h"
#include "rxapi11/fh/raster.h"

fh_char::~fh_char() = default;

static Ref<const fh_char> make_char(const fh_strike& strike, fh_code code) {
    const fh_typeface& typeface = *strike.typeface;
    const auto shape = typeface.shape(code, strike.vertical);
    if (!shape)
        return nullptr;
    const rip_linear& m = strike.matrix;
    const double unit = 1.0 / typeface.units_per_em;
    const rip_matrix to_pixels = {m.a * unit, m.b * unit, m.c * unit, m.d * unit, 0, 0};
    const auto& [origin, advance] = shape->setting;
    const rip_matrix from_origin = rip_concat(rip_translation(-origin.x, -origin.y), to_pixels);

    auto made = make_counted<fh_char>();
    made->typeface = strike.typeface;
    made->matrix = m;
    made->code = code;
    made->vertical = strike.vertical;
    made->outline = rip_path_transform(*shape->outline, from_origin);
    const rip_double_point way = rip_map_vector(to_pixels, advance.x, advance.y);
    made->advance = {float(way.x), float(way.y)};
    if (!made->outline->edges.empty())
        made->box = rip_path_bbox(*made->outline);
    return made;
}

fh_size::fh_size(Core& core, const fh_font& font, const rip_linear& matrix, bool vertical)
    : core(core), font(&font), matrix(matrix), vertical(vertical) {
    strike(0);
}

// `link` is at most the number of strikes that there are.
fh_strike& fh_size::strike(size_t link) {
    if (link == strikes.size()) {
        const fh_font* one = font.get();
        for (size_t i = 0; i < link; i++)
            one = one->next.get();
        strikes.push_back(fh_find_strike(core, one->typeface, matrix, vertical));
    }
    return *strikes[link];
}

std::optional<const fh_char*> fh_size::find(fh_code code) {
    size_t number = 0;
    for (const fh_font* link = font.get(); link; link = link->next.get(), number++) {
        fh_strike& typeface = strike(number);
        fh_strike::Place& place = typeface.place(code);
        if (place.character)
            return place.character.get();
        if (place.lacking || !link->typeface->has(code)) {
            place.lacking = true;
            continue;
        }
        place.character = make_char(typeface, code);
        if (!place.character)
            return std::nullopt;
        typeface.count++;
        return place.character.get();
    }
    return nullptr;
}

const fh_char* fh_size::get_slowly(fh_code code) {
    std::optional<const fh_char*> character;
    if (code.value >= -1 && code.value <= 0x10FFFF)
        character = find(code);
    if (character && !*character)
        character = find(fh_missing_character);
    if (character && *character)
        return *character;
    error_issue(core, 1301028, code.value);
    return nullptr;
}

Ref<const fh_char> fh_get_char(Core& core, const fh_font& font, fh_code code,
                               const rip_linear& matrix, bool vertical) {
    return Ref<const fh_char>(fh_size(core, font, matrix, vertical).get(code));
}

rip_point fh_char_kerning(const fh_char& left, const fh_char& right) {
    if (left.typeface.get() != right.typeface.get() || left.matrix != right.matrix ||
        left.vertical || right.vertical)
        return {};
    const double part_of_em =
        left.typeface->kerning(left.code, right.code) / left.typeface->units_per_em;
    return {float(part_of_em * left.matrix.a), float(part_of_em * left.matrix.b)};
}
