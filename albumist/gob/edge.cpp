#include "albumist/gob/edge.h"

#include "albumist/gob/call_cache.h"
#include "albumist/gob/description.h"

O_CtrlPt O_CtrlPt::FromScript(const ici::Value& structure) {
    const UT_Point point = {description::Real(structure, "mx"_key),
                            description::Real(structure, "my"_key)};
    const auto handle = [&](const ici::Value& key, double otherwise) {
        const ici::Value value = ICI_Fetch(structure, key);
        return value.is(ici::Kind::Float) ? description::Real(value) : otherwise;
    };
    return {{handle("ix"_key, point.x), handle("iy"_key, point.y)},
            point,
            {handle("ox"_key, point.x), handle("oy"_key, point.y)}};
}

void O_CtrlPt::Transform(const UT_Matrix& matrix) {
    in.Transform(matrix);
    point.Transform(matrix);
    out.Transform(matrix);
}

O_Edge O_Edge::FromScript(const ici::Value& structure) {
    const ici::Value points =
        description::Array(structure, "points"_key, "Edge points array is invalid.");
    O_Edge edge;
    edge.points.reserve(points.size());
    for (size_t i = 0; i < points.size(); i++)
        edge.AddControlPoint(O_CtrlPt::FromScript(points.at(i)));
    edge.open = ICI_Fetch(structure, "open"_key).is_true();
    return edge;
}

void O_Edge::Transform(const UT_Matrix& matrix) {
    for (O_CtrlPt& control : points)
        control.Transform(matrix);
}

void O_Edge::PrepareReshape(const UT_Rect& rect, O_ReshapeRules rules) {
    for (O_CtrlPt& control : points) {
        control.point.PrepareReshape(rect, rules);
        for (O_ReshapeablePoint* handle : {&control.in, &control.out}) {
            if (handle->GetPosition() == control.point.GetPosition())
                *handle = control.point; // With its functions.
            else
                handle->PrepareReshape(rect, rules);
        }
    }
}

void O_Edge::Reshape(double t) {
    for (O_CtrlPt& control : points) {
        control.in.Reshape(t);
        control.point.Reshape(t);
        control.out.Reshape(t);
    }
}

bool O_Edge::EmitPath(O_GCCallCache& out) const {
    if (points.empty())
        return false;
    out.Write("m(", points[0].point.GetPosition(), ");\n");
    const size_t segments = open ? points.size() - 1 : points.size();
    for (size_t i = 0; i < segments; i++) {
        const O_CtrlPt& from = points[i];
        const O_CtrlPt& to = points[i + 1 < points.size() ? i + 1 : 0];
        const UT_Point leaving = from.out.GetPosition(), arriving = to.in.GetPosition();
        const UT_Point end = to.point.GetPosition();
        if (leaving == from.point.GetPosition() && arriving == end)
            out.Write("l(", end, ");\n");
        else
            out.Write("c(", leaving, ", ", arriving, ", ", end, ");\n");
    }
    out.Write(open ? "finish_edge();\n" : "close_edge();\n");
    return true;
}

std::optional<UT_Rect> O_GetEdgeBounds(std::span<const O_Edge> edges, const UT_Matrix& matrix) {
    std::optional<UT_Rect> bounds;
    for (const O_Edge& edge : edges) {
        for (const O_CtrlPt& control : edge.points) {
            for (const O_ReshapeablePoint* point : {&control.in, &control.point, &control.out}) {
                const auto [x, y] = matrix.Transform(point->GetPosition());
                const UT_Rect spot = {.xmin = x, .xmax = x, .ymin = y, .ymax = y};
                bounds = bounds ? bounds->Union(spot) : spot;
            }
        }
    }
    return bounds;
}
