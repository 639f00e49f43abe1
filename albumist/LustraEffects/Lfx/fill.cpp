#include "albumist/LustraEffects/Lfx/fill.h"

#include "albumist/LustraEffects/Lfx/blend_figures.h"
#include "albumist/LustraEffects/Lfx/generation.h"
#include "albumist/LustraEffects/Lfx/xml.h"

namespace {

constexpr std::string_view fill_errors[] = {"General fill module error.",
                                            "NULL parameter set for fill."};
constexpr const char* colour_space_names[] = {"XYZ", "Lab", "RGB", "Undefined"};
static_assert(std::size(colour_space_names) == LFX_Colour::space_count);
constexpr size_t vertices_between_reports = 1024;

// Grows faster than the parameter, which so has fine steps for thin lines.
double StrokeWidth(const LFX_FillStyle& style) {
    constexpr double widest = 1000;
    return std::pow(std::clamp(style.stroke_width, 0.0, widest) / 100, 2.25) * 75;
}

LFX_Components ComponentsOf(const LFX_Colour& colour) {
    const auto [a, b, c] = colour.components;
    return {a / 255, b / 255, c / 255};
}

bool IsStroked(const LFX_FillParams& params) {
    return params.fill_style.style == LFX_FillStyle::stroked;
}

bool BlendsColour(const LFX_FillParams& params) {
    return !IsStroked(params) && params.colour.style != 0;
}

bool BlendsOpacity(const LFX_FillParams& params) {
    return !IsStroked(params) && params.opacity.style != 0;
}

void SetPaint(LFX_RendrixGeneration& out, const LFX_FillParams& params) {
    out.GcDrawStyle(params.fill_style.style);
    if (IsStroked(params))
        out.GcStrokeWidth(StrokeWidth(params.fill_style));

    const LFX_Colour& colour = params.colour.first;
    if (BlendsColour(params))
        out.GcColorEdgeBlend(ComponentsOf(colour), ComponentsOf(params.colour.second));
    else
        out.GcColor(ComponentsOf(colour));
    const bool known = colour.space >= 0 && colour.space < LFX_Colour::undefined;
    out.GcCspace(colour_space_names[known ? colour.space : LFX_Colour::undefined]);

    if (BlendsOpacity(params))
        out.GcOpacityEdgeBlend(params.opacity.first / 100, params.opacity.second / 100);
    else
        out.GcOpacity(params.opacity.first / 100);
}

// False when cancelled.
bool AddEdge(LFX_RendrixGeneration& out, const LFX_Edge_s& edge, const LFX_Progress& progress) {
    if (edge.vertices.empty())
        return true;
    out.Move(edge.vertices[0].anchor);
    for (size_t i = 0; i < edge.GetCurveCount(); i++) {
        if (i % vertices_between_reports == 0 && !progress(0, {}))
            return false;
        out.Curve(edge.vertices[i].out, edge.Next(i).in, edge.Next(i).anchor);
    }
    out.EndEdge(edge.open);
    return true;
}

void AddLines(LFX_RendrixGeneration& out, std::span<const LFX_Point> points, bool open) {
    out.Move(points[0]);
    for (const LFX_Point point : points.subspan(1))
        out.Line(point);
    out.EndEdge(open);
}

// The paint where the blend has ended.
LFX_FillParams InnerPaint(const LFX_FillParams& params) {
    LFX_FillParams inner = params;
    inner.fill_style.style = LFX_FillStyle::nonzero_winding;
    if (std::exchange(inner.colour.style, 0))
        inner.colour.first = params.colour.second;
    if (std::exchange(inner.opacity.style, 0))
        inner.opacity.first = params.opacity.second;
    return inner;
}

// The composition library takes the edges of a path in pairs, and blends from the first to the
// second of each. Nothing when cancelled.
LFX_Value DrawBlended(LFX_RendrixGeneration& out, const LFX_FillParams& params,
                      const LFX_LayerWork& work) {
    const LFX_FillParams inner = InnerPaint(params);
    // What is opaque may go on under the end of the blend, and then no seam shows.
    constexpr double under_the_end = 0.9;
    const auto blends = LFX_FindBlends(
        work.shape, inner.opacity.first >= 100 ? under_the_end : LFX_strip_reach, work.progress);
    if (!blends)
        return {};
    LFX_Value drawn;
    if (!blends->core.empty()) {
        SetPaint(out, inner);
        for (const std::vector<LFX_Point>& core : blends->core)
            AddLines(out, core, false);
        drawn = out.Draw(out.Path());
    }
    SetPaint(out, params);
    for (const LFX_BlendFigure& figure : blends->figures) {
        if (figure.ring && !(AddEdge(out, figure.ring->boundary, work.progress) &&
                             AddEdge(out, figure.ring->hole, work.progress)))
            return {};
        for (const LFX_BlendStrip& strip : figure.strips) {
            AddLines(out, strip.edge, true);
            AddLines(out, strip.ridge, true);
        }
        const LFX_Value blended = out.Draw(out.Path());
        drawn = drawn ? out.Composite(blended, RX_OP_OVER, drawn) : blended;
    }
    return drawn ? drawn : out.Draw(out.Path());
}

LFX_Value DrawPlain(LFX_RendrixGeneration& out, const LFX_FillParams& params,
                    const LFX_LayerWork& work) {
    SetPaint(out, params);
    for (const LFX_Edge_s& edge : work.shape.edges())
        if (!AddEdge(out, edge, work.progress))
            return {};
    return out.Draw(out.Path());
}

LFX_State LFX_FillGenerator(const LFX_EffectParams& given, LFX_LayerWork& work) {
    const auto& params = static_cast<const LFX_FillParams&>(given);
    LFX_RendrixGeneration out;
    out.BeginMemory();
    work.shape.Scale(LFX_page_units, LFX_page_units);
    const bool blends = BlendsColour(params) || BlendsOpacity(params);
    const LFX_Value drawn = blends ? DrawBlended(out, params, work) : DrawPlain(out, params, work);
    if (!drawn && !out.HasError())
        return LFX_State::cancelled;
    out.Render(drawn);
    if (IsStroked(params))
        work.box->Enlarge(StrokeWidth(params.fill_style) / 2 / LFX_page_units);
    return work.TakeText(out);
}

} // namespace

LFX_Element LFX_FillStyle::Element() {
    return {"fill-style", {{"style", &style}, {"strokewidth", &stroke_width}}};
}

LFX_Element LFX_ColourPair::Element() {
    return {"colour",
            {{"style", &style},
             {"a1", &first.components[0]},
             {"b1", &first.components[1]},
             {"c1", &first.components[2]},
             {"cs1", &first.space},
             {"a2", &second.components[0]},
             {"b2", &second.components[1]},
             {"c2", &second.components[2]},
             {"cs2", &second.space}}};
}

LFX_Element LFX_Opacity::Element() {
    return {"opacity", {{"style", &style}, {"opacity1", &first}, {"opacity2", &second}}};
}

bool LFX_FillParams::Read(LFX_XmlReader& reader, std::string_view) {
    return reader.ReadEffect("fill-effect", {"fill-style", "colour", "opacity"}, [&] {
        reader.ReadAnew(fill_style);
        reader.ReadAnew(colour);
        reader.ReadAnew(opacity);
    });
}

void LFX_FillParams::Write(LFX_XmlWriter& writer, int index) const {
    writer.OpenParameters(index, "fill", "fill");
    writer.Open({"fill-effect"});
    writer.Write(fill_style);
    writer.Write(colour);
    writer.Write(opacity);
    writer.Close(2);
}

constinit const LFX_EffectModule LFX_FillModule = {"Fill",
                                                   LFX_ModuleKind::fill,
                                                   LFX_FillParams::Create,
                                                   LFX_FillGenerator,
                                                   {LFX_error_fill, fill_errors}};
