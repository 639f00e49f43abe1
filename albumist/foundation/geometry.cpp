#include "albumist/foundation/geometry.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <numbers>
#include <utility>

#include "albumist/foundation/script_value.h"
#include "platform/base/number.h"

namespace {

constexpr double full_turn = 2 * std::numbers::pi;
constexpr double flat = 1e-14; // A determinant below this is none.

double Member(const ici::Value& structure, const ici::Value& key) {
    return ICI_2float(ICI_Fetch(structure, key));
}

ici::Value MakeStruct(std::initializer_list<std::pair<const ici::Value&, double>> members) {
    const ici::Value structure = Scripting().make_struct();
    for (const auto& [key, value] : members)
        ICI_Assign(structure, key, value);
    return structure;
}

void MeetInTheMiddle(double& low, double& high) {
    if (low > high)
        low = high = (low + high) / 2;
}

// a × b ÷ c, rounded to the nearest.
int MultiplyDivide(int a, int b, int c) {
    const int64_t product = static_cast<int64_t>(a) * b;
    return static_cast<int>((product + (product < 0 ? -c : c) / 2) / c);
}

} // namespace

// ---- Points

UT_Point UT_Point::FromScript(const ici::Value& structure) {
    return {Member(structure, "x"_key), Member(structure, "y"_key)};
}

ici::Value UT_Point::ToScript() const {
    return MakeStruct({{"x"_key, x}, {"y"_key, y}});
}

// ---- Rectangles

UT_Rect UT_Rect::Around(UT_Point a, UT_Point b) {
    return {.xmin = std::min(a.x, b.x),
            .xmax = std::max(a.x, b.x),
            .ymin = std::min(a.y, b.y),
            .ymax = std::max(a.y, b.y)};
}

UT_Rect UT_Rect::FromScript(const ici::Value& structure) {
    return {.xmin = Member(structure, "xmin"_key),
            .xmax = Member(structure, "xmax"_key),
            .ymin = Member(structure, "ymin"_key),
            .ymax = Member(structure, "ymax"_key)};
}

ici::Value UT_Rect::ToScript() const {
    return MakeStruct(
        {{"xmin"_key, xmin}, {"ymin"_key, ymin}, {"xmax"_key, xmax}, {"ymax"_key, ymax}});
}

bool UT_Rect::operator==(const UT_Rect& other) const {
    return IsNearlyEqual(xmin, other.xmin) && IsNearlyEqual(xmax, other.xmax) &&
           IsNearlyEqual(ymin, other.ymin) && IsNearlyEqual(ymax, other.ymax);
}

UT_Rect UT_Rect::Union(const UT_Rect& other) const {
    return {.xmin = std::min(xmin, other.xmin),
            .xmax = std::max(xmax, other.xmax),
            .ymin = std::min(ymin, other.ymin),
            .ymax = std::max(ymax, other.ymax)};
}

UT_Rect UT_Rect::Intersection(const UT_Rect& other) const {
    return Around({std::max(xmin, other.xmin), std::max(ymin, other.ymin)},
                  {std::min(xmax, other.xmax), std::min(ymax, other.ymax)});
}

void UT_Rect::Expand(double left, double right, double top, double bottom) {
    xmin -= left;
    xmax += right;
    ymax += top;
    ymin -= bottom;
    MeetInTheMiddle(xmin, xmax);
    MeetInTheMiddle(ymin, ymax);
}

void UT_Rect::ExpandByMargins(double left, double right, double top, double bottom,
                              const UT_Matrix& matrix) {
    // How far an axis of the matrix moves the lower and the upper side of the bounds.
    struct Reach {
        double low, high;
    };
    const auto reach = [](double axis, double backwards, double forwards) {
        return axis >= 0 ? Reach{axis * backwards, axis * forwards}
                         : Reach{-axis * forwards, -axis * backwards};
    };
    const Reach x_by_x = reach(matrix.a, left, right), x_by_y = reach(matrix.c, bottom, top);
    const Reach y_by_x = reach(matrix.b, left, right), y_by_y = reach(matrix.d, bottom, top);
    Expand(x_by_x.low + x_by_y.low, x_by_x.high + x_by_y.high, y_by_x.high + y_by_y.high,
           y_by_x.low + y_by_y.low);
}

// ---- Matrices

UT_Matrix UT_Matrix::Rotation(double angle) {
    const double cos = std::cos(angle), sin = std::sin(angle);
    return {cos, sin, -sin, cos, 0, 0};
}

UT_Matrix UT_Matrix::UnitSquareTo(const UT_Rect& rect) {
    return {rect.Width(), 0, 0, rect.Height(), rect.xmin, rect.ymin};
}

UT_Matrix UT_Matrix::FromScript(const ici::Value& structure) {
    return {Member(structure, "a"_key), Member(structure, "b"_key),  Member(structure, "c"_key),
            Member(structure, "d"_key), Member(structure, "tx"_key), Member(structure, "ty"_key)};
}

ici::Value UT_Matrix::ToScript() const {
    return MakeStruct(
        {{"a"_key, a}, {"b"_key, b}, {"c"_key, c}, {"d"_key, d}, {"tx"_key, tx}, {"ty"_key, ty}});
}

std::string UT_Matrix::ToText() const {
    using platform::NumberG;
    return "[struct a=" + NumberG(a) + ", b=" + NumberG(b) + ", c=" + NumberG(c) +
           ", d=" + NumberG(d) + ", tx=" + NumberG(tx) + ", ty=" + NumberG(ty) + "]";
}

void UT_Matrix::SetFromCorners(UT_Point origin, UT_Point x_end, UT_Point y_end) {
    a = x_end.x - origin.x;
    b = x_end.y - origin.y;
    const double width = std::hypot(a, b);
    const double height =
        width == 0 ? 0 : (a * (y_end.y - origin.y) - b * (y_end.x - origin.x)) / width;
    c = width == 0 ? 0 : -b / width * height;
    d = width == 0 ? 0 : a / width * height;
    tx = origin.x;
    ty = origin.y;
}

UT_Matrix UT_Matrix::Multiply(const UT_Matrix& next) const {
    return {a * next.a + b * next.c,
            a * next.b + b * next.d,
            c * next.a + d * next.c,
            c * next.b + d * next.d,
            tx * next.a + ty * next.c + next.tx,
            tx * next.b + ty * next.d + next.ty};
}

UT_Matrix& UT_Matrix::operator+=(UT_Point by) {
    tx += by.x;
    ty += by.y;
    return *this;
}

UT_Matrix UT_Matrix::Inverse() const {
    const double determinant = a * d - b * c;
    if (determinant == 0)
        return {};
    return {d / determinant,
            -b / determinant,
            -c / determinant,
            a / determinant,
            (c * ty - d * tx) / determinant,
            (b * tx - a * ty) / determinant};
}

UT_Point UT_Matrix::Transform(UT_Point point) const {
    return {a * point.x + c * point.y + tx, b * point.x + d * point.y + ty};
}

bool UT_Matrix::ApproxEqual(const UT_Matrix& other) const {
    const std::array<double, 6> mine = GetElements(), theirs = other.GetElements();
    return std::equal(mine.begin(), mine.end(), theirs.begin(), IsNearlyEqual);
}

UT_Matrix::Parts UT_Matrix::Decompose() const {
    Parts parts;
    const double determinant = a * d - b * c;
    if (std::fabs(determinant) >= flat) {
        parts.x_scale = std::hypot(a, b);
        parts.y_scale = determinant / parts.x_scale;
        parts.shear = (b * d + a * c) / determinant;
        parts.rotation = std::atan2(b, a);
        if (parts.y_scale < 0) {
            parts.x_scale = -parts.x_scale;
            parts.y_scale = -parts.y_scale;
            parts.rotation += std::numbers::pi;
        }
    } else if (std::fabs(a) < flat && std::fabs(b) < flat) {
        parts.y_scale = std::hypot(c, d);
        parts.rotation = parts.y_scale == 0 ? 0 : std::atan2(-c, d);
    } else {
        parts.x_scale = std::hypot(a, b);
        parts.rotation = std::atan2(b, a);
    }
    if (parts.rotation < 0)
        parts.rotation += full_turn;
    else if (parts.rotation >= full_turn)
        parts.rotation -= full_turn;
    return parts;
}

std::array<UT_Point, 4> UT_Matrix::GetUnitSquareCorners() const {
    return {Transform({0, 0}), Transform({1, 0}), Transform({1, 1}), Transform({0, 1})};
}

UT_Rect UT_Matrix::GetUnitSquareBounds() const {
    const std::array<UT_Point, 4> corners = GetUnitSquareCorners();
    return UT_Rect::Around(corners[0], corners[2]).Union(UT_Rect::Around(corners[1], corners[3]));
}

double UT_Matrix::UnitSquareWidth() const {
    return std::hypot(a, b);
}
double UT_Matrix::UnitSquareHeight() const {
    return std::hypot(c, d);
}

std::vector<UT_Line> UT_RectArray::FromScript(const ici::Value& array) {
    std::vector<UT_Line> lines;
    if (array.is_null())
        return lines;
    for (int i = 0; i < static_cast<int>(array.size()); i++) {
        const ici::Value line = ICI_Fetch(array, i);
        const UT_Point from = UT_Point::FromScript(ICI_Fetch(line, 0));
        const UT_Point to = UT_Point::FromScript(ICI_Fetch(line, 1));
        lines.push_back({from.x, from.y, to.x, to.y});
    }
    return lines;
}

// ---- Pixels

void UT_FitSize(platform::Size& size, platform::Size box) {
    if (size.width <= 0 || size.height <= 0) {
        size = box;
        return;
    }
    if (static_cast<int64_t>(size.width) * box.height >
        static_cast<int64_t>(size.height) * box.width)
        size = {box.width, MultiplyDivide(size.height, box.width, size.width)};
    else
        size = {MultiplyDivide(size.width, box.height, size.height), box.height};
}

bool UT_FitRectInRect(platform::Rect& rect, const platform::Rect& box, bool fit) {
    platform::Size size = rect.size();
    if (fit)
        UT_FitSize(size, box.size());
    const platform::Point corner = {box.left + (box.width() - size.width) / 2,
                                    box.top + (box.height() - size.height) / 2};
    const platform::Rect placed = platform::MakeRect(corner, size);
    return std::exchange(rect, placed) != placed;
}
