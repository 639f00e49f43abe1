// The page that shows a document: the layers, each over the one before, scaled so that all they
// draw fits the area. The ground is white, and transparent in a file.
#include "albumist/LustraEffects/Lfx/document.h"
#include "albumist/LustraEffects/Lfx/render_job.h"
#include "platform/base/number.h"

namespace {

using Pieces = std::vector<RC_Ptr<LFX_TextBuffer>>;

void AddPiece(Pieces& pieces, std::string text) {
    pieces.push_back(RC_Make<LFX_TextBuffer>(std::move(text)));
}

std::string Listed(std::initializer_list<double> numbers, std::string_view separator = ", ") {
    std::string text;
    for (const double number : numbers)
        text.append(text.empty() ? "" : separator).append(platform::NumberF(number, 3));
    return text;
}

std::string SectionStart(const LFX_Bounds& area) {
    return "#[unstructured " + Listed({area.min.x, area.min.y, area.max.x, area.max.y}, " ") + "\n";
}

// Outlines come in all sizes, and a picture of them lies in the middle of its area.
std::string FitIntoArea(const LFX_Bounds& drawn, const LFX_Bounds& area) {
    if (drawn.extent() < LFX_tolerance)
        return {};
    const double scale =
        std::min(area.width() / drawn.width(), area.height() / drawn.height()) / LFX_page_units;
    const LFX_Vector room = LFX_Vector{area.width(), area.height()} / scale;
    const LFX_Vector offset =
        room / 2 - (drawn.min + drawn.max) * (LFX_page_units / 2) + LFX_Vector{}; // No "-0".
    const std::string factor = platform::NumberG(scale);
    return "scale(" + factor + ", " + factor + ");\ntranslate(" + Listed({offset.x, offset.y}) +
           ");\n";
}

// Sets all that fills a page, as the layer before may have left a blend, which cannot.
std::string FilledPage(std::string_view variable, bool transparent) {
    return std::string("gc_cspace(\"RGB\");\ngc_color(1.000000,1.000000,1.000000);\ngc_opacity(") +
           (transparent ? "0.000000" : "1.000000") + ");\n" + std::string(variable) +
           "=page_fill();\n";
}

std::string OutlineText(LFX_EdgeShape shape) {
    shape.Scale(LFX_page_units, LFX_page_units);
    std::string text =
        "gc_opacity(1.000000);\ngc_draw_style(\"stroked\");\ngc_stroke_width(0.500000);\n";
    for (const LFX_Edge_s& edge : shape.edges()) {
        if (edge.vertices.empty())
            continue;
        const LFX_Point start = edge.vertices[0].anchor;
        text += "move(" + Listed({start.x, start.y}) + ");\n";
        for (size_t i = 0; i < edge.GetCurveCount(); i++) {
            const LFX_Point out = edge.vertices[i].out;
            const LFX_Vertex& to = edge.Next(i);
            text += "curve(" + Listed({out.x, out.y, to.in.x, to.in.y, to.anchor.x, to.anchor.y}) +
                    ");\n";
        }
        text += edge.open ? "finish_edge();\n" : "close_edge();\n";
        text += edge.IsPositive() ? "gc_color(1.000000, 0.000000, 0.000000);\n"
                                  : "gc_color(0.000000, 0.000000, 1.000000);\n";
        text += "back=composite(draw(path()), \"over\", back);\n";
    }
    return text;
}

void AddLayers(Pieces& pieces, const LFX_LayerSet& layers, int first, int last) {
    for (int index = first; index <= last; index++) {
        const LFX_Layer& layer = *layers.GetLayer(index);
        if (layer.text && layer.enabled)
            pieces.push_back(layer.text);
        else
            AddPiece(pieces, FilledPage(LFX_layer_result, true));
        AddPiece(pieces, LFX_LayerResult(index) + "=objs[\"layer\"];\n");
    }
    std::string top = LFX_LayerResult(first);
    for (int index = first + 1; index <= last; index++) {
        top = LFX_Over(LFX_LayerResult(index), LFX_LayerResult(index - 1));
        if (index < last)
            AddPiece(pieces, LFX_LayerResult(index) + "=" + top + ";\n");
    }
    AddPiece(pieces, "render(" + LFX_Over(top, "back") + ");\n");
}

Pieces DocumentText(const LFX_RenderJob& job) {
    const LFX_LayerSet* layers = job.document->GetLayerSet();
    const bool all = job.layer == LFX_all_layers;
    const int first = all ? 0 : job.layer;
    if (!layers || !layers->GetLayer(first) || !layers->GetLayerShape(0))
        return {};
    const int last = all ? layers->GetLayerCount() - 1 : job.layer;
    const LFX_EdgeShape& shape = *layers->GetLayerShape(0);
    LFX_Bounds drawn = shape.GetBounds();
    for (int index = first; index <= last; index++)
        if (const RC_Ptr<LFX_Box>& box = layers->GetLayer(index)->box)
            drawn.Widen(*box);

    Pieces pieces;
    const LFX_Bounds& area = job.parameters.area;
    AddPiece(pieces, SectionStart(area) + FitIntoArea(drawn, area) + "auto objs=struct();\n");
    AddPiece(pieces, FilledPage("auto back", job.kind == LFX_JobKind::file));
    if (job.draw_outline)
        AddPiece(pieces, OutlineText(shape));
    AddLayers(pieces, *layers, first, last);
    return pieces;
}

} // namespace

std::vector<RC_Ptr<LFX_TextBuffer>> LFX_JobText(const LFX_RenderJob& job) {
    Pieces pieces;
    if (job.kind == LFX_JobKind::script && job.script) {
        AddPiece(pieces, SectionStart(job.parameters.area) + "auto objs=struct();\n");
        pieces.push_back(job.script);
        AddPiece(pieces, "render(objs[\"layer\"]);\n");
    } else if (job.document) {
        pieces = DocumentText(job);
    }
    if (!pieces.empty())
        AddPiece(pieces, "#]unstructured\n");
    return pieces;
}
