#include "albumist/gob/geometry/reshape.h"

#include <algorithm>

#include "albumist/foundation/exception.h"
#include "albumist/foundation/script_value.h"

namespace {

using Coordinate = O_ReshapeMapFunction;

bool KeepsProportions(const O_ReshapeSettings& settings) {
    return settings.restriction > O_ReshapeRestriction::by_bounds;
}

// The shares of a change of size that go to the left side and to the top, so that the anchor stays.
struct Shares {
    explicit Shares(int anchor) : left(anchor % 3 * 0.5), top(anchor / 3 * 0.5) {}
    double left, top;
};

double CommonScale(double x, double y, O_ReshapeRestriction restriction) {
    if (restriction == O_ReshapeRestriction::aspect_average)
        return (x + y) / 2;
    return restriction == O_ReshapeRestriction::aspect_grow ? std::max(x, y) : std::min(x, y);
}

Coordinate CommonScale(const Coordinate& x, const Coordinate& y, O_ReshapeRestriction restriction) {
    if (restriction == O_ReshapeRestriction::aspect_average)
        return Coordinate::Sum(x, y).Divided(2);
    return restriction == O_ReshapeRestriction::aspect_grow ? Coordinate::Maximum(x, y)
                                                            : Coordinate::Minimum(x, y);
}

// Adds to the distance between two sides; the lower one takes `low_share` of it.
void Widen(Coordinate& low, Coordinate& high, const Coordinate& excess, double low_share) {
    if (low_share > 0)
        low = Coordinate::Difference(low, excess.Multiplied(low_share));
    if (low_share < 1)
        high = Coordinate::Sum(high, excess.Multiplied(1 - low_share));
}

} // namespace

// ---- Bounds

void O_ReshapeMapFuncBounds::SetToPoint(const O_ReshapeMapFuncPair& point) {
    xmin = xmax = point.horizontal;
    ymin = ymax = point.vertical;
}

void O_ReshapeMapFuncBounds::ExtendByPoint(const O_ReshapeMapFuncPair& point) {
    *this = Union({point.horizontal, point.vertical, point.horizontal, point.vertical});
}

void O_ReshapeMapFuncBounds::Grow(double left, double bottom, double right, double top) {
    xmin.Shift(-left);
    ymin.Shift(-bottom);
    xmax.Shift(right);
    ymax.Shift(top);
}

O_ReshapeMapFuncBounds O_ReshapeMapFuncBounds::Union(const O_ReshapeMapFuncBounds& other) const {
    return {Coordinate::Minimum(xmin, other.xmin), Coordinate::Minimum(ymin, other.ymin),
            Coordinate::Maximum(xmax, other.xmax), Coordinate::Maximum(ymax, other.ymax)};
}

O_ReshapeMapFuncBounds
O_ReshapeMapFuncBounds::Intersection(const O_ReshapeMapFuncBounds& other) const {
    const Coordinate left = Coordinate::Maximum(xmin, other.xmin);
    const Coordinate bottom = Coordinate::Maximum(ymin, other.ymin);
    const Coordinate right = Coordinate::Minimum(xmax, other.xmax);
    const Coordinate top = Coordinate::Minimum(ymax, other.ymax);
    return {Coordinate::Minimum(left, right), Coordinate::Minimum(bottom, top),
            Coordinate::Maximum(left, right), Coordinate::Maximum(bottom, top)};
}

ici::Value O_ReshapeFuncBoundsHandle::DeepCopy() {
    return RC_Make<O_ReshapeFuncBoundsHandle>(bounds)->GetScriptObject();
}

// ---- Points

void O_ReshapeablePoint::PrepareReshape(const UT_Rect& rect, O_ReshapeRules rules) {
    auto functions = std::make_shared<O_ReshapeMapFuncPair>();
    functions->horizontal.SetHorizontalRule(rules.horizontal, position_.x, rect);
    functions->vertical.SetVerticalRule(rules.vertical, position_.y, rect);
    functions_ = std::move(functions);
}

void O_ReshapeablePoint::Reshape(double t) {
    if (!functions_)
        ThrowGobError("No funcs, no reshapes");
    position_ = {functions_->horizontal.Evaluate(t), functions_->vertical.Evaluate(t)};
    functions_.reset();
}

// ---- Boxes

void O_ReshapeableBox::SetFromMatrix(const UT_Matrix& unit_square) {
    const std::array<UT_Point, 4> around = unit_square.GetUnitSquareCorners();
    corners_ = {around[0], around[1], around[3], around[2]};
}

UT_Rect O_ReshapeableBox::GetBounds() const {
    return UT_Rect::Around(corners_[0].GetPosition(), corners_[3].GetPosition())
        .Union(UT_Rect::Around(corners_[1].GetPosition(), corners_[2].GetPosition()));
}

UT_Matrix O_ReshapeableBox::GetMatrix() const {
    UT_Matrix matrix;
    matrix.SetFromCorners(corners_[0].GetPosition(), corners_[1].GetPosition(),
                          corners_[2].GetPosition());
    return matrix;
}

void O_ReshapeableBox::PrepareReshape(const UT_Rect& rect, O_ReshapeRules rules) {
    for (O_ReshapeablePoint& corner : corners_)
        corner.PrepareReshape(rect, rules);
}

UT_Matrix O_ReshapeableBox::Reshape(double t, const O_ReshapeSettings& settings) {
    const UT_Matrix before = GetMatrix();
    const UT_Rect bounds_before = GetBounds();
    for (O_ReshapeablePoint& corner : corners_)
        corner.Reshape(t);
    if (KeepsProportions(settings))
        KeepProportions(bounds_before, settings);
    return before.Inverse().Multiply(GetMatrix());
}

void O_ReshapeableBox::KeepProportions(const UT_Rect& before, const O_ReshapeSettings& settings) {
    UT_Rect now = GetBounds();
    const double x_scale = now.Width() / before.Width(), y_scale = now.Height() / before.Height();
    if (IsNearlyEqual(x_scale, y_scale))
        return;
    const double scale = CommonScale(x_scale, y_scale, settings.restriction);
    const double wider = before.Width() * (scale - x_scale);
    const double higher = before.Height() * (scale - y_scale);
    const Shares shares(settings.anchor);
    now.Expand(wider * shares.left, wider * (1 - shares.left), higher * shares.top,
               higher * (1 - shares.top));
    SetFromRect(now);
}

O_ReshapeMapFuncBounds
O_ReshapeableBox::GetReshapeMapBounds(const O_ReshapeSettings& settings) const {
    if (!std::ranges::all_of(corners_, &O_ReshapeablePoint::functions))
        ThrowGobError("Box not prepared for reshape bounds.");
    O_ReshapeMapFuncBounds bounds;
    bounds.SetToPoint(*corners_[0].functions());
    for (const O_ReshapeablePoint& corner : std::span(corners_).subspan(1))
        bounds.ExtendByPoint(*corner.functions());
    if (!KeepsProportions(settings))
        return bounds;

    const UT_Rect now = GetBounds();
    const Coordinate width = bounds.Width(), height = bounds.Height();
    const Coordinate scale =
        CommonScale(width.Divided(now.Width()), height.Divided(now.Height()), settings.restriction);
    const Coordinate wider = Coordinate::Difference(scale.Multiplied(now.Width()), width);
    const Coordinate higher = Coordinate::Difference(scale.Multiplied(now.Height()), height);
    const Shares shares(settings.anchor);
    Widen(bounds.xmin, bounds.xmax, wider, shares.left);
    Widen(bounds.ymin, bounds.ymax, higher, 1 - shares.top);
    return bounds;
}
