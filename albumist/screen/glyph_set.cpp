#include "albumist/screen/glyph_set.h"

#include <algorithm>
#include <climits>

#include "albumist/screen/vwd_int.h"

namespace {

constexpr size_t most_sets = 50;
constexpr size_t most_glyphs = 2000;

// The number of quarter turns, with the clock, that a transform does and nothing else; or -1.
int QuarterTurns(const vwd_matrix2& m) {
    constexpr vwd_matrix2 turns[] = {{1, 0, 0, -1}, {0, 1, 1, 0}, {-1, 0, 0, 1}, {0, -1, -1, 0}};
    const auto* found = std::find(std::begin(turns), std::end(turns), m);
    return found == std::end(turns) ? -1 : static_cast<int>(found - std::begin(turns));
}

uint8_t LevelAt(const platform::GlyphRaster& raster, bool grey, int x, int y) {
    const uint8_t* row = raster.pixels.data() + static_cast<size_t>(y) * raster.pitch;
    if (!grey)
        return row[x / 8] >> (7 - x % 8) & 1 ? vwd_full_level : 0;
    return static_cast<uint8_t>((row[x] * vwd_full_level + 128) >> 8);
}

vwd_glyph MakeGlyph(const platform::GlyphRaster& raster, bool grey) {
    vwd_glyph glyph = {raster.left, -raster.top, raster.width, raster.height, {}};
    glyph.levels.reserve(static_cast<size_t>(raster.width) * static_cast<size_t>(raster.height));
    for (int y = 0; y < raster.height; ++y)
        for (int x = 0; x < raster.width; ++x)
            glyph.levels.push_back(LevelAt(raster, grey, x, y));
    return glyph;
}

// Letters are hinted for standing upright. Turning their pixels keeps that for lines that run up or
// down.
vwd_glyph TurnOnce(const vwd_glyph& glyph) {
    vwd_glyph turned = {-(glyph.top + glyph.height), glyph.left, glyph.height, glyph.width, {}};
    turned.levels.reserve(glyph.levels.size());
    for (int y = 0; y < turned.height; ++y)
        for (int x = 0; x < turned.width; ++x)
            turned.levels.push_back(
                glyph.levels[static_cast<size_t>((glyph.height - 1 - x) * glyph.width + y)]);
    return turned;
}

vwd_glyph Draw(const vwd_glyph_set& set, char32_t character) {
    const platform::SizedFont* font = set.font->SizedFontOf(character);
    if (!font || character < U' ')
        return {};
    const auto kind = set.grey ? platform::RasterKind::grey : platform::RasterKind::one_bit;
    const int turns = QuarterTurns(set.transform);
    const vwd_matrix2& m = set.transform;
    const auto raster = turns >= 0 ? font->Raster(character, kind)
                                   : font->Raster(character, kind, {m.a, -m.b, m.c, -m.d});
    if (!raster)
        return {};
    vwd_glyph glyph = MakeGlyph(*raster, set.grey);
    for (int i = 0; i < turns; ++i)
        glyph = TurnOnce(glyph);
    return glyph;
}

vwd_rect MapBox(const vwd_glyph_set& set, const platform::SizedFont& font) {
    const platform::TextMetrics& metrics = font.metrics();
    const platform::FontBox& box = metrics.box;
    const int lowest = std::min(box.y_min, metrics.underline_position - metrics.underline_width);
    vwd_real_rect mapped = {DBL_MAX, DBL_MAX, -DBL_MAX, -DBL_MAX};
    for (const int x : {box.x_min, box.x_max})
        for (const int y : {lowest, box.y_max}) {
            const vwd_point p =
                vwd_mx_apply2(set.transform, {static_cast<double>(x), static_cast<double>(y)});
            mapped = {std::min(mapped.x0, p.x), std::min(mapped.y0, p.y), std::max(mapped.x1, p.x),
                      std::max(mapped.y1, p.y)};
        }
    // Hints and made bold letters go a little further than the font says.
    const int margin = 1 + set.pixels / 24;
    return {vwd_floor_to_int(mapped.x0) - margin, vwd_floor_to_int(mapped.y0) - margin,
            vwd_ceil_to_int(mapped.x1) + margin, vwd_ceil_to_int(mapped.y1) + margin};
}

} // namespace

std::shared_ptr<vwd_glyph_set> vwd_get_glyph_set(vwd_context& context, const std::string& face,
                                                 int pixels, int style, bool grey,
                                                 const vwd_matrix2& transform) {
    auto& sets = context.glyphs->sets;
    style &= VWD_FONT_BOLD | VWD_FONT_ITALIC;
    const auto found = std::find_if(sets.begin(), sets.end(), [&](const auto& set) {
        return set->pixels == pixels && set->style == style && set->grey == grey &&
               set->transform == transform && set->face == face;
    });
    if (found != sets.end()) {
        std::rotate(found, found + 1, sets.end());
        return sets.back();
    }
    auto set = std::make_shared<vwd_glyph_set>();
    set->face = face;
    set->style = style;
    set->pixels = pixels;
    set->grey = grey;
    set->transform = transform;
    set->font = vwd_font_cache_lookup(context, face, pixels, style);
    if (sets.size() >= most_sets)
        sets.erase(sets.begin());
    sets.push_back(set);
    return set;
}

const vwd_glyph& vwd_get_glyph(vwd_glyph_set& set, char32_t character) {
    if (const auto found = set.glyphs.find(character); found != set.glyphs.end())
        return found->second;
    if (set.glyphs.size() >= most_glyphs)
        set.glyphs.clear();
    return set.glyphs[character] = Draw(set, character);
}

vwd_rect vwd_get_glyph_box(vwd_glyph_set& set, char32_t character) {
    const platform::SizedFont* font = set.font->SizedFontOf(character);
    if (!font)
        return {};
    const auto [entry, fresh] = set.boxes.try_emplace(font);
    if (fresh)
        entry->second = MapBox(set, *font);
    return entry->second;
}
