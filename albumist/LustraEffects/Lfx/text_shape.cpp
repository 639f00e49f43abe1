#include "albumist/LustraEffects/Lfx/geometry/polygon.h"
#include "albumist/LustraEffects/Lfx/outline.h"
#include "platform/base/text.h"

namespace {

LFX_Edge_s ContourEdge(const platform::OutlineContour& contour, double pen) {
    const auto place = [&](platform::OutlinePoint p) { return LFX_Point{p.x + pen, p.y}; };
    LFX_Edge_s edge;
    const auto curve = [&](LFX_Point out, LFX_Point in, LFX_Point end) {
        edge.vertices.back().out = out;
        edge.AppendVertex({in, end, end});
    };
    const LFX_Point start = place(contour.start);
    edge.AppendVertex({start, start, start});
    for (const platform::OutlineSegment& segment : contour.segments) {
        const LFX_Point from = edge.vertices.back().anchor;
        const LFX_Point first = place(segment.points[0]);
        const LFX_Point second = place(segment.points[1]);
        if (segment.kind == platform::OutlineSegment::line)
            curve(from, first, first);
        else if (segment.kind == platform::OutlineSegment::quadratic)
            curve(LFX_Geometry::Lerp(from, first, 2. / 3),
                  LFX_Geometry::Lerp(first, second, 1. / 3), second);
        else
            curve(first, second, place(segment.points[2]));
    }
    return edge;
}

// Fonts agree that holes run against their boundaries, but not on which way those run.
LFX_EdgeShape GlyphShape(const platform::GlyphOutline& outline, double pen) {
    LFX_EdgeShape glyph;
    for (const platform::OutlineContour& contour : outline)
        glyph.AddEdge(ContourEdge(contour, pen));
    glyph.MergeClosingVertices();
    LFX_PolygonSet flat;
    flat.Build(glyph, glyph.GetBounds().extent() / 100);
    double area = 0;
    for (const LFX_Polygon& polygon : flat.polygons())
        area += polygon.GetArea();
    if (area < 0)
        glyph.ReverseAllEdges();
    return glyph;
}

} // namespace

std::optional<LFX_EdgeShape> LFX_TextShape(const platform::Font& font, std::string_view text) {
    LFX_EdgeShape shape;
    double pen = 0;
    int line_key = 0;
    int glyph_key = 0;
    for (const char32_t character : platform::CodePoints(text)) {
        if (character == '\n' || character == '\r') {
            line_key++;
            continue;
        }
        const uint32_t glyph = font.GlyphOf(character);
        const auto metrics = font.Measure(glyph);
        const auto outline = font.Outline(glyph);
        if (!metrics || !outline)
            return {};
        const LFX_EdgeShape letter = GlyphShape(*outline, pen);
        for (const LFX_Edge_s& edge : letter.edges())
            shape.AddEdge({line_key, glyph_key, false, edge.vertices});
        pen += metrics->advance_width;
        glyph_key++;
    }
    shape.UpdateSize();
    return shape;
}
