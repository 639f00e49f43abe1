// Points, rectangles and matrices of the album's pages, in doubles. Two measures that differ by
// less than 0.0001 are the same.
//
// Rectangles are written with the names of their sides, `UT_Rect{.xmin = 0, .xmax = 210, .ymin = 0,
// .ymax = 297}`: scripts and the composition library order the four values differently.
#pragma once

#include <array>
#include <string>
#include <vector>

#include "ici/ici.h"
#include "platform/draw/geometry.h"

struct UT_Point {
    double x = 0;
    double y = 0;

    static UT_Point FromScript(const ici::Value& structure); // {x, y}
    ici::Value ToScript() const;
    bool operator==(const UT_Point&) const = default;
};

struct UT_Matrix;

struct UT_Rect {
    double xmin = 0;
    double xmax = 0;
    double ymin = 0;
    double ymax = 0;

    static UT_Rect Around(UT_Point a, UT_Point b);          // Any two opposite corners.
    static UT_Rect FromScript(const ici::Value& structure); // {xmin, ymin, xmax, ymax}
    ici::Value ToScript() const;

    double Width() const { return xmax - xmin; }
    double Height() const { return ymax - ymin; }
    UT_Point Centre() const { return {(xmin + xmax) / 2, (ymin + ymax) / 2}; }
    bool operator==(const UT_Rect& other) const; // Nearly the same.

    UT_Rect Union(const UT_Rect& other) const;
    // Of rectangles that do not meet it is the gap between them.
    UT_Rect Intersection(const UT_Rect& other) const;
    // Moves the sides outwards. Sides that would cross meet in the middle.
    void Expand(double left, double right, double top, double bottom);
    // The same for the bounds of something drawn under a matrix, with margins in its own measures:
    // `right` reaches along the matrix's x axis, `top` along its y axis.
    void ExpandByMargins(double left, double right, double top, double bottom,
                         const UT_Matrix& matrix);
};

// Maps (x, y) to (a x + c y + tx, b x + d y + ty).
struct UT_Matrix {
    double a = 1;
    double b = 0;
    double c = 0;
    double d = 1;
    double tx = 0;
    double ty = 0;

    static UT_Matrix Scale(double sx, double sy) { return {sx, 0, 0, sy, 0, 0}; }
    static UT_Matrix Translation(double x, double y) { return {1, 0, 0, 1, x, y}; }
    static UT_Matrix Rotation(double angle);
    static UT_Matrix UnitSquareTo(const UT_Rect& rect);
    static UT_Matrix FromScript(const ici::Value& structure); // {a, b, c, d, tx, ty}
    ici::Value ToScript() const;
    std::string ToText() const; // The structure as script text.

    void SetRotation(double angle) { *this = Rotation(angle); }
    // The unit square laid from an origin along the x end, without shear: the height is the
    // distance of the y end from that line, negative on the other side.
    void SetFromCorners(UT_Point origin, UT_Point x_end, UT_Point y_end);

    UT_Matrix Multiply(const UT_Matrix& next) const; // This one first.
    UT_Matrix& operator*=(const UT_Matrix& next) { return *this = Multiply(next); }
    UT_Matrix& operator+=(UT_Point by);
    UT_Matrix Inverse() const; // Of a matrix that flattens everything, the identity.
    UT_Point Transform(UT_Point point) const;
    std::array<double, 6> GetElements() const { return {a, b, c, d, tx, ty}; }
    bool ApproxEqual(const UT_Matrix& other) const;

    struct Parts {
        double x_scale = 0;  // Negative when the matrix mirrors.
        double y_scale = 0;  // Never negative.
        double rotation = 0; // From 0 up to a full turn.
        double shear = 0;
    };
    Parts Decompose() const;

    // What becomes of the unit square: the images of (0, 0), (1, 0), (1, 1), (0, 1).
    std::array<UT_Point, 4> GetUnitSquareCorners() const;
    UT_Rect GetUnitSquareBounds() const;
    double UnitSquareWidth() const;
    double UnitSquareHeight() const;
};

// Lines of a page, as scripts list them: each an array of two points.
struct UT_Line {
    double x0 = 0;
    double y0 = 0;
    double x1 = 0;
    double y1 = 0;
};
namespace UT_RectArray {
std::vector<UT_Line> FromScript(const ici::Value& array); // NULL is an empty one.
}

inline bool UT_ApproxLessOrEqual(double a, double b) {
    return a < b || (a - b < 0.0001 && b - a < 0.0001);
}
// For a divisor.
inline double UT_NonZero(double x) {
    return x == 0 ? 0.000001 : x;
}

// Pixels. Both keep the proportions.
void UT_FitSize(platform::Size& size, platform::Size box);
// Centres a rectangle in a box, and before that makes it fill the box when `fit`. Answers whether
// it changed.
bool UT_FitRectInRect(platform::Rect& rect, const platform::Rect& box, bool fit);
