// Reshaping fits an artwork to a rectangle of other proportions without distorting its details:
// corners keep their size, ornaments their distance from an edge, and straight runs stretch.
//
// It has two steps. Preparing gives every point a function for each coordinate
// (reshape_function.h), by the rules of its node. Reshaping to a width t moves the points to the
// functions' values and uses the functions up. In between, bounds can be had as functions too.
#pragma once

#include <array>
#include <memory>

#include "albumist/foundation/script_handle.h"
#include "albumist/gob/geometry/reshape_function.h"

struct O_ReshapeRules {
    O_ReshapeRule horizontal = O_ReshapeRule::inherit;
    O_ReshapeRule vertical = O_ReshapeRule::inherit;
};

// A node with a restriction is moved and scaled as a whole, by what becomes of its bounds. The last
// three keep its proportions too, by taking the larger, the smaller or the mean of the two scales.
enum class O_ReshapeRestriction {
    none,
    by_bounds,
    aspect_grow,
    aspect_shrink,
    aspect_average,
    count
};

struct O_ReshapeSettings {
    static constexpr int centre = 4;

    O_ReshapeRules rules;
    O_ReshapeRestriction restriction = O_ReshapeRestriction::none;
    int anchor = centre; // What stays in place when proportions are kept: 0 top left to 8.
};

struct O_ReshapeMapFuncPair {
    O_ReshapeMapFunction horizontal;
    O_ReshapeMapFunction vertical;
};

struct O_ReshapeMapFuncBounds {
    void SetToPoint(const O_ReshapeMapFuncPair& point);
    void ExtendByPoint(const O_ReshapeMapFuncPair& point);
    void Grow(double left, double bottom, double right, double top);
    O_ReshapeMapFuncBounds Union(const O_ReshapeMapFuncBounds& other) const;
    // Where the two do not meet it is the gap between them.
    O_ReshapeMapFuncBounds Intersection(const O_ReshapeMapFuncBounds& other) const;
    O_ReshapeMapFunction Width() const { return O_ReshapeMapFunction::Difference(xmax, xmin); }
    O_ReshapeMapFunction Height() const { return O_ReshapeMapFunction::Difference(ymax, ymin); }

    O_ReshapeMapFunction xmin, ymin, xmax, ymax;
};

// Bounds as scripts keep them.
class O_ReshapeFuncBoundsHandle : public ICI_Handle {
public:
    explicit O_ReshapeFuncBoundsHandle(O_ReshapeMapFuncBounds functions)
        : bounds(std::move(functions)) {}
    ici::Value DeepCopy() override;

    const O_ReshapeMapFuncBounds bounds;
};

class O_ReshapeablePoint {
public:
    O_ReshapeablePoint(UT_Point position = {}) : position_(position) {}

    UT_Point GetPosition() const { return position_; }
    void SetPosition(UT_Point position) { position_ = position; }
    void Transform(const UT_Matrix& matrix) { position_ = matrix.Transform(position_); }

    void PrepareReshape(const UT_Rect& rect, O_ReshapeRules rules);
    void Reshape(double t);
    const O_ReshapeMapFuncPair* functions() const { return functions_.get(); } // When prepared.

private:
    UT_Point position_;
    std::shared_ptr<const O_ReshapeMapFuncPair> functions_; // Copies share them.
};

// Four corners that stand in for something whose own points do not move one by one.
class O_ReshapeableBox {
public:
    void SetFromRect(const UT_Rect& rect) { SetFromMatrix(UT_Matrix::UnitSquareTo(rect)); }
    void SetFromMatrix(const UT_Matrix& unit_square);
    UT_Rect GetBounds() const;
    UT_Matrix GetMatrix() const; // Of the unit square, without shear.

    void PrepareReshape(const UT_Rect& rect, O_ReshapeRules rules);
    // Answers the matrix that takes the box from where it was to where it is now.
    UT_Matrix Reshape(double t, const O_ReshapeSettings& settings = {});
    O_ReshapeMapFuncBounds GetReshapeMapBounds(const O_ReshapeSettings& settings = {}) const;

private:
    void KeepProportions(const UT_Rect& before, const O_ReshapeSettings& settings);

    std::array<O_ReshapeablePoint, 4> corners_; // (0, 0), (1, 0), (0, 1), (1, 1).
};
