// The outlines of shapes. An edge is a chain of points, open or closed, each with a handle towards
// the point before it and one towards the next. Between two points runs a cubic curve, or a
// straight line where both handles lie on their points.
#pragma once

#include <optional>
#include <span>
#include <vector>

#include "albumist/gob/geometry/reshape.h"

class O_GCCallCache;

struct O_CtrlPt {
    O_CtrlPt(UT_Point corner) : in(corner), point(corner), out(corner) {}
    O_CtrlPt(UT_Point incoming, UT_Point anchor, UT_Point outgoing)
        : in(incoming), point(anchor), out(outgoing) {}
    // {mx, my}, and for handles {ix, iy} and {ox, oy}.
    static O_CtrlPt FromScript(const ici::Value& structure);

    void Transform(const UT_Matrix& matrix);

    O_ReshapeablePoint in, point, out;
};

struct O_Edge {
    static O_Edge FromScript(const ici::Value& structure); // {points, open}

    void AddControlPoint(const O_CtrlPt& point) { points.push_back(point); }
    void Transform(const UT_Matrix& matrix);
    void PrepareReshape(const UT_Rect& rect, O_ReshapeRules rules);
    void Reshape(double t);
    // Adds the edge to the path that the page text is building. False when it has no points.
    bool EmitPath(O_GCCallCache& out) const;

    std::vector<O_CtrlPt> points;
    bool open = false;
};

// What holds all points and handles under a matrix; nothing when there are none.
std::optional<UT_Rect> O_GetEdgeBounds(std::span<const O_Edge> edges, const UT_Matrix& matrix);
