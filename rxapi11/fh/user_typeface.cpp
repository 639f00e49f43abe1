#include "rxapi11/fh/user_typeface.h"

#include <algorithm>
#include <cmath>

std::optional<fh_shape> fh_user_typeface::shape(fh_code code, bool vertical) const {
    const fh_user_character& character = characters.at(code);
    return fh_shape{character.outline, vertical ? character.vertical : character.horizontal};
}

static int whole(double value) {
    return int(std::lrint(std::clamp(value, -1e9, 1e9)));
}

std::optional<platform::GlyphMetrics> fh_user_typeface::measure(fh_code code) const {
    const fh_user_character& character = characters.at(code);
    platform::GlyphMetrics metrics;
    metrics.advance_width = whole(character.horizontal.advance.x);
    metrics.advance_height = whole(-character.vertical.advance.y);
    if (!character.outline->edges.empty()) {
        const rip_box box = rip_path_bbox(*character.outline);
        metrics.box = {whole(std::floor(box.x0)), whole(std::floor(box.y0)),
                       whole(std::ceil(box.x1)), whole(std::ceil(box.y1))};
    }
    metrics.top_side_bearing = whole(character.vertical.origin.y) - metrics.box.y_max;
    return metrics;
}

int32_t fh_user_typeface::next_code(int32_t code) const {
    const auto next = characters.upper_bound({code, true});
    for (auto i = next; i != characters.end(); ++i)
        if (!i->first.is_glyph)
            return i->first.value;
    return -1;
}

// Such a typeface tells nothing of itself, so lines are set as in the usual text font.
fh_font_information fh_user_typeface::information() const {
    platform::FontMetrics metrics;
    metrics.units_per_em = units_per_em;
    metrics.ascender = metrics.windows_ascent = 1825;
    metrics.descender = -442;
    metrics.windows_descent = 442;
    metrics.line_gap = 87;
    metrics.underline_position = -223;
    metrics.underline_width = 100;
    metrics.strikeout_position = 530;
    metrics.strikeout_width = 102;
    return {"Rendrix", metrics};
}
