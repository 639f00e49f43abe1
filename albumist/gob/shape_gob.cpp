#include "albumist/gob/shape_gob.h"

#include "albumist/gob/call_cache.h"
#include "albumist/gob/description.h"
#include "albumist/gob/fill_stroke_effect.h"

RC_Ptr<O_ShapeGob> O_ShapeGob::FromScript(const ici::Value& structure, O_KitReader& reader) {
    const ici::Value edges =
        description::Array(structure, "edges"_key, "Shape edges array is invalid.");
    RC_Ptr<O_ShapeGob> shape = Create();
    for (size_t i = 0; i < edges.size(); i++) {
        O_Edge edge = O_Edge::FromScript(edges.at(i));
        reader.Spend(1 + edge.points.size());
        shape->AddEdge(std::move(edge));
    }
    shape->ReadDrawEffect(structure, reader);
    return shape;
}

RC_Ptr<O_ShapeGob> O_ShapeGob::Silhouette(std::span<const O_Edge> edges) {
    const RC_Ptr<O_Fill> black = O_FlatFill::FromColour({});
    black->SetFillRule(O_Fill::Rule::nonzero_winding);
    const RC_Ptr<O_FillStrokeEffect> effect = O_FillStrokeEffect::Create();
    effect->SetFill(black);
    RC_Ptr<O_ShapeGob> shape = Create();
    shape->edges_->assign(edges.begin(), edges.end());
    shape->SetDrawEffect(effect);
    return shape;
}

std::vector<O_Edge>& O_ShapeGob::OwnEdges() {
    if (edges_.use_count() > 1)
        edges_ = std::make_shared<std::vector<O_Edge>>(*edges_);
    return *edges_;
}

void O_ShapeGob::AddEdge(O_Edge edge) {
    OwnEdges().push_back(std::move(edge));
    Invalidate();
}

UT_Rect O_ShapeGob::GetShapeBounds(const UT_Matrix& matrix) const {
    const std::optional<UT_Rect> bounds = O_GetEdgeBounds(*edges_, matrix);
    if (!bounds)
        ThrowGobError("No In point in the rect. \n");
    return *bounds;
}

bool O_ShapeGob::EmitPath(O_GCCallCache& out, O_Slot slot) const {
    bool written = false;
    for (const O_Edge& edge : *edges_)
        written |= edge.EmitPath(out);
    if (written)
        out.Write(slot, "= path();\n");
    return written;
}

void O_ShapeGob::Transform(const UT_Matrix& matrix) {
    for (O_Edge& edge : OwnEdges())
        edge.Transform(matrix);
    O_DrawableGob::Transform(matrix);
}

void O_ShapeGob::PrepareReshape(const UT_Rect& rect, O_ReshapeRules rules) {
    for (O_Edge& edge : OwnEdges())
        edge.PrepareReshape(rect, rules);
    O_DrawableGob::PrepareReshape(rect, rules);
}

void O_ShapeGob::Reshape(double t) {
    for (O_Edge& edge : OwnEdges())
        edge.Reshape(t);
    O_DrawableGob::Reshape(t);
}

O_ReshapeMapFuncBounds O_ShapeGob::GetReshapeBounds() const {
    O_ReshapeMapFuncBounds bounds;
    const O_ReshapeMapFuncPair* last = nullptr;
    const auto take_in = [&](const O_ReshapeablePoint& point) {
        const O_ReshapeMapFuncPair* functions = point.functions();
        if (!functions)
            ThrowGobError("Shape not prepared for reshape bounds");
        if (!last)
            bounds.SetToPoint(*functions);
        else if (functions != last) // A corner and its handles have the same.
            bounds.ExtendByPoint(*functions);
        last = functions;
    };
    for (const O_Edge& edge : *edges_) {
        for (const O_CtrlPt& control : edge.points) {
            take_in(control.in);
            take_in(control.point);
            take_in(control.out);
        }
    }
    if (!last)
        ThrowGobError("Reshape bounds: shape has no points");
    return bounds;
}

size_t O_ShapeGob::MemorySize() const {
    size_t bytes = O_DrawableGob::MemorySize();
    for (const O_Edge& edge : *edges_)
        bytes += sizeof(O_Edge) + edge.points.size() * sizeof(O_CtrlPt);
    return bytes;
}
