#include "rxapi11/fh/installed.h"

fh_installed_typeface::fh_installed_typeface(std::shared_ptr<const platform::Font> given)
    : fh_typeface(given->metrics().units_per_em, rip_draw_style::nonzero_winding),
      font(std::move(given)) {}

uint32_t fh_installed_typeface::glyph_of(fh_code code) const {
    if (code.is_glyph)
        return uint32_t(code.value);
    return code == fh_missing_character ? 0 : font->GlyphOf(char32_t(code.value));
}

bool fh_installed_typeface::has(fh_code code) const {
    if (code.is_glyph)
        return font->Measure(glyph_of(code)).has_value();
    return code == fh_missing_character || glyph_of(code) != 0;
}

std::optional<platform::GlyphMetrics> fh_installed_typeface::measure(fh_code code) const {
    return font->Measure(glyph_of(code));
}

static rip_point point(const platform::OutlinePoint& p) {
    return {float(p.x), float(p.y)};
}

// A point on the way from the end of a quadratic curve to its control point: where the cubic curve
// of the same shape has its own.
static rip_point cubic_control(const platform::OutlinePoint& end,
                               const platform::OutlinePoint& control) {
    return {float(end.x + (control.x - end.x) * 2 / 3), float(end.y + (control.y - end.y) * 2 / 3)};
}

static Ref<const rip_path> path_of(const platform::GlyphOutline& outline) {
    rip_path_builder builder;
    for (const platform::OutlineContour& contour : outline) {
        builder.move_to(point(contour.start));
        platform::OutlinePoint last = contour.start;
        for (const auto& [kind, points] : contour.segments) {
            using Segment = platform::OutlineSegment;
            if (kind == Segment::line)
                builder.line_to(point(points[0]));
            else if (kind == Segment::cubic)
                builder.curve_to(point(points[0]), point(points[1]), point(points[2]));
            else
                builder.curve_to(cubic_control(last, points[0]),
                                 cubic_control(points[1], points[0]), point(points[1]));
            last = points[kind == Segment::line ? 0 : kind == Segment::quadratic ? 1 : 2];
        }
        builder.end_edge(false);
    }
    return builder.take();
}

std::optional<fh_shape> fh_installed_typeface::shape(fh_code code, bool vertical) const {
    const uint32_t glyph = glyph_of(code);
    const auto metrics = font->Measure(glyph);
    const auto outline = font->Outline(glyph);
    if (!metrics || !outline)
        return std::nullopt;
    // In a column characters hang below each other by the middle of their upper edges.
    const fh_setting setting =
        vertical ? fh_setting{{metrics->advance_width / 2.0,
                               double(metrics->box.y_max) + metrics->top_side_bearing},
                              {0, -double(metrics->advance_height)}}
                 : fh_setting{{0, 0}, {double(metrics->advance_width), 0}};
    return fh_shape{path_of(*outline), setting};
}

double fh_installed_typeface::kerning(fh_code left, fh_code right) const {
    return font->Kerning(glyph_of(left), glyph_of(right));
}

int32_t fh_installed_typeface::next_code(int32_t code) const {
    return int32_t(font->NextCharacter(code));
}

std::optional<int32_t> fh_installed_typeface::code_of_glyph(int32_t glyph) const {
    if (codes.empty()) {
        for (int32_t code = next_code(-1); code >= 0; code = next_code(code))
            codes.try_emplace(font->GlyphOf(char32_t(code)), code);
    }
    const auto found = codes.find(uint32_t(glyph));
    return found == codes.end() ? std::nullopt : std::optional(found->second);
}
