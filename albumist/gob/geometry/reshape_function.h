// Where one coordinate of an artwork goes when the artwork takes another shape.
//
// All shapes that an artwork is given have the area A of the rectangle it was drawn for, so one
// number says which is meant: the width t. The height is then A / t. Whatever a point keeps (its
// share of the width, its distance from an edge), its coordinate is, piece by piece, a t + b + c /
// t. So are sums, minima and maxima of coordinates, which is why the bounds of a whole artwork can
// be worked out for every t at once, and the t found at which they have a wanted shape.
#pragma once

#include <array>
#include <optional>
#include <span>
#include <vector>

#include "albumist/foundation/geometry.h"

enum class O_ReshapeRule {
    inherit,         // The parent's rule; at the root, stretch.
    stretch,         // Keeps its share of the whole.
    outer,           // Keeps its distance from the nearer edge, and never passes the centre.
    inner,           // Keeps its distance from the centre, and never passes an edge.
    left_or_top,     // These two keep the distance from one edge,
    right_or_bottom, // and never pass the opposite one.
    count
};

struct O_ReshapeMapPiece {
    double At(double t) const { return a * t + b + c / t; }
    bool operator==(const O_ReshapeMapPiece&) const = default;

    double a = 0;
    double b = 0;
    double c = 0;
};

class O_ReshapeMapFunction {
public:
    // A piece holds from the end of the one before it up to its own end. The last has none.
    struct Interval {
        O_ReshapeMapPiece piece;
        double end;
    };
    struct Solution {
        double t;
        bool exact;
    };

    O_ReshapeMapFunction(O_ReshapeMapPiece only = {});
    O_ReshapeMapFunction(O_ReshapeMapPiece below, double breakpoint, O_ReshapeMapPiece above);

    // The values count from the left and the bottom edge of the reshaped rectangle.
    void SetHorizontalRule(O_ReshapeRule rule, double x, const UT_Rect& rect);
    void SetVerticalRule(O_ReshapeRule rule, double y, const UT_Rect& rect);

    double Evaluate(double t) const; // For t above 0.
    std::span<const Interval> intervals() const;

    void Shift(double distance);
    void Scale(double factor);
    O_ReshapeMapFunction Multiplied(double factor) const;
    O_ReshapeMapFunction Divided(double divisor) const { return Multiplied(1 / divisor); }

    using Function = O_ReshapeMapFunction;
    static Function Sum(const Function& f, const Function& g);
    static Function Difference(const Function& f, const Function& g);
    static Function Minimum(const Function& f, const Function& g);
    static Function Maximum(const Function& f, const Function& g);
    // A t at which f(t) = ratio × g(t), or else the nearest that there is.
    static std::optional<Solution> SolveRatio(const Function& f, const Function& g, double ratio);

private:
    static Function WithoutPieces();
    static Function Envelope(const Function& f, const Function& g, bool lower);
    void Append(const O_ReshapeMapPiece& piece, double end);
    std::span<Interval> Pieces();

    // The function of a point has two pieces at most, and needs no memory of its own.
    std::array<Interval, 2> few_{};
    size_t count_ = 0;
    std::vector<Interval> many_; // All of them, when they are more.
};
