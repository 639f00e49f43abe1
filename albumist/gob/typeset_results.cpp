#include "albumist/gob/typeset_results.h"

#include <algorithm>

#include "albumist/foundation/exception.h"
#include "albumist/gob/geometry/vector.h"
#include "platform/fonts/font.h"

namespace {

UT_Rect ExtentsOf(const std::vector<O_TextRun>& runs) {
    constexpr double headroom = 2.5;
    UT_Rect extents;
    if (!runs.empty())
        extents.xmin = extents.xmax = runs[0].x_start;
    for (const O_TextRun& run : runs)
        extents = extents.Union(UT_Rect::Around({run.x_start, -run.baseline - run.descent},
                                                {run.x_end, run.ascent - run.baseline}));
    extents.ymax += headroom;
    return extents;
}

// In the font's own units.
O_Edge EdgeOfContour(const platform::OutlineContour& contour) {
    const auto place = [](platform::OutlinePoint point) { return UT_Point{point.x, point.y}; };
    O_Edge edge = {.points = {place(contour.start)}};
    const auto curve_to = [&](UT_Point leaving, UT_Point arriving, UT_Point end) {
        edge.points.back().out = leaving;
        edge.AddControlPoint({arriving, end, end});
    };
    for (const auto& [kind, points] : contour.segments) {
        const UT_Point from = edge.points.back().point.GetPosition();
        const UT_Point first = place(points[0]), second = place(points[1]);
        if (kind == platform::OutlineSegment::line)
            edge.AddControlPoint(first);
        else if (kind == platform::OutlineSegment::cubic)
            curve_to(first, second, place(points[2]));
        else
            curve_to(plane::Between(from, first, 2.0 / 3), plane::Between(second, first, 2.0 / 3),
                     second);
    }
    // A closed edge finds back to its start by itself.
    const O_CtrlPt last = edge.points.back();
    if (edge.points.size() > 1 && last.point.GetPosition() == place(contour.start)) {
        edge.points.front().in = last.in;
        edge.points.pop_back();
    }
    return edge;
}

void AddOutlines(const O_TextRun& run, std::vector<O_Edge>& edges) {
    const auto font = typeset::OpenDrawingFont(run.requested_face, run.bold, run.italic);
    if (!font)
        ThrowGobError("Could not create font: %s", run.requested_face.c_str());
    const double scale = run.size / font->metrics().units_per_em;
    UT_Matrix pen = {scale, 0, 0, scale, run.x_start, -run.baseline};
    for (size_t i = 0; i < run.codes.size(); i++) {
        const auto outline = font->Outline(font->GlyphOf(run.codes[i]));
        for (const platform::OutlineContour& contour : outline.value_or(platform::GlyphOutline())) {
            edges.push_back(EdgeOfContour(contour));
            edges.back().Transform(pen);
        }
        pen.tx += run.advances[i];
    }
}

// Twice the area, above 0 for an edge that runs against the clock.
double TurningOf(const O_Edge& edge) {
    double sum = 0;
    for (size_t i = 0; i < edge.points.size(); i++)
        sum += plane::Cross(edge.points[i].point.GetPosition(),
                            edge.points[(i + 1) % edge.points.size()].point.GetPosition());
    return sum;
}

} // namespace

std::array<UT_Point, 4> O_TextRule::GetQuad() const {
    const double top = y + thickness / 2, bottom = y - thickness / 2;
    return {{{x0, top}, {x0, bottom}, {x1, bottom}, {x1, top}}};
}

RC_Ptr<O_TypesetResults> O_TypesetResults::FromEngineLists(typeset::Setting setting) {
    constexpr double millimetres_in_a_half_point = 25.4 / 144;
    RC_Ptr<O_TypesetResults> results = RC_Make<O_TypesetResults>();
    results->runs_.reserve(setting.runs.size());
    for (typeset::Run& run : setting.runs)
        results->runs_.push_back({.face_in_use = std::move(run.face_in_use),
                                  .requested_face = std::move(run.requested_face),
                                  .bold = run.bold,
                                  .italic = run.italic,
                                  .is_installed = run.is_installed,
                                  .size = run.half_points * millimetres_in_a_half_point,
                                  .baseline = run.baseline,
                                  .ascent = run.ascent,
                                  .descent = run.descent,
                                  .x_start = run.x,
                                  .x_end = run.x_end,
                                  .codes = std::move(run.codes),
                                  .advances = std::move(run.advances)});
    for (const typeset::Rule& rule : setting.rules)
        results->rules_.push_back({rule.x0, rule.x1, -rule.y, rule.thickness});
    results->extents_ = ExtentsOf(results->runs_);
    results->widest_word_ = setting.widest_word;
    return results;
}

RC_Ptr<O_ShapeGob> O_TypesetResults::MakeOutlineShape() const {
    std::vector<O_Edge> edges;
    for (const O_TextRun& run : runs_)
        AddOutlines(run, edges);
    // A rule must run the way round that the letters do, or it cuts holes where it crosses them.
    double turning = 0;
    for (const O_Edge& edge : edges)
        turning += TurningOf(edge);
    for (const O_TextRule& rule : rules_) {
        const auto [a, b, c, d] = rule.GetQuad();
        edges.push_back(turning < 0 ? O_Edge{.points = {a, d, c, b}}
                                    : O_Edge{.points = {a, b, c, d}});
    }
    return O_ShapeGob::Silhouette(edges);
}
