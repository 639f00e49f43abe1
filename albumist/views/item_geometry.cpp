#include "albumist/views/item_geometry.h"

#include <cmath>

#include "albumist/foundation/script_value.h"

using platform::Point;
using platform::Size;

namespace {

constexpr int fade_width = 1;

double DeterminantOf(const UT_Matrix& m) {
    return m.a * m.d - m.b * m.c;
}

double DistanceOf(UT_Point a, UT_Point b) {
    return std::hypot(a.x - b.x, a.y - b.y);
}

// Turns what stands upright so that it leans like the item's left edge.
UT_Matrix LeanOf(const UT_Matrix& item) {
    return UT_Matrix::Rotation(-std::atan2(item.c, item.d));
}

UT_Matrix AboutPoint(UT_Point centre, const UT_Matrix& matrix) {
    return UT_Matrix::Translation(-centre.x, -centre.y)
        .Multiply(matrix)
        .Multiply(UT_Matrix::Translation(centre.x, centre.y));
}

double LargestFactor(const UT_Matrix& item, const AV_SizeLimits& limits) {
    const UT_Rect bounds = item.GetUnitSquareBounds();
    return std::min(limits.widest / UT_NonZero(bounds.Width()),
                    limits.tallest / UT_NonZero(bounds.Height()));
}

Size SizeOfHandle(const AV_HandleSizes& sizes, AV_Handle handle) {
    return sizes[static_cast<size_t>(handle)];
}

} // namespace

UT_Matrix AV_PhotoFrame(const UT_Matrix& photo, std::span<const UT_Matrix> attached) {
    if (attached.empty())
        return photo;
    const UT_Matrix lean = LeanOf(photo);
    const UT_Matrix upright = lean.Inverse();
    UT_Rect bounds = photo.Multiply(upright).GetUnitSquareBounds();
    for (const UT_Matrix& item : attached)
        bounds = bounds.Union(item.Multiply(upright).GetUnitSquareBounds());
    return UT_Matrix::UnitSquareTo(bounds).Multiply(lean);
}

// ---- Drags

UT_Matrix AV_MoveMatrix(Point pixels, double view_scale) {
    return UT_Matrix::Translation(pixels.x / view_scale, -pixels.y / view_scale);
}

double AV_DragFactor(UT_Point centre, UT_Point start, UT_Point now) {
    return DistanceOf(now, centre) / UT_NonZero(DistanceOf(start, centre));
}

UT_Matrix AV_ScaleMatrix(const UT_Matrix& item, UT_Point centre, double factor,
                         const AV_SizeLimits& limits) {
    const double shorter = std::min(item.UnitSquareWidth(), item.UnitSquareHeight());
    const double smallest = std::min(limits.shortest_side / UT_NonZero(shorter), 1.0);
    factor = std::max(std::min(factor, LargestFactor(item, limits)), smallest);
    return AboutPoint(centre, UT_Matrix::Scale(factor, factor));
}

double AV_DragAngle(UT_Point centre, UT_Point start, UT_Point now) {
    return std::atan2(start.x - centre.x, start.y - centre.y) -
           std::atan2(now.x - centre.x, now.y - centre.y);
}

UT_Matrix AV_RotateMatrix(const UT_Matrix& item, UT_Point centre, double angle,
                          const AV_SizeLimits& limits) {
    const UT_Matrix turn = AboutPoint(centre, UT_Matrix::Rotation(angle));
    return turn.Multiply(AV_ScaleMatrix(item.Multiply(turn), centre, 1, limits));
}

bool AV_IsInvertible(const UT_Matrix& matrix) {
    return std::fabs(DeterminantOf(matrix)) > 1e-14;
}

bool AV_ScalesUniformly(const UT_Matrix& matrix) {
    return IsNearlyEqual(matrix.UnitSquareWidth(), matrix.UnitSquareHeight());
}

bool AV_KeepsShape(const UT_Matrix& matrix) {
    return IsNearlyEqual(matrix.a, matrix.d) && IsNearlyEqual(matrix.b, -matrix.c);
}

// ---- Handles

AV_HandleFrame AV_FrameOfHandles(const UT_Matrix& item, const UT_Matrix& view_matrix) {
    const bool mirrored = DeterminantOf(item) < 0;
    const UT_Point corner = item.Multiply(view_matrix).Transform({mirrored ? 1.0 : 0.0, 1});
    UT_Matrix to_scene = LeanOf(item).Inverse(); // The scene counts downwards.
    // On whole pixels the handles of an upright item are sharp.
    to_scene += UT_Point{std::round(corner.x), std::round(corner.y)};
    return {to_scene,
            {static_cast<int>(item.UnitSquareWidth() * view_matrix.a),
             static_cast<int>(item.UnitSquareHeight() * view_matrix.a)}};
}

Point AV_HandlePosition(AV_Handle handle, Size item, const AV_HandleSizes& sizes) {
    const Size own = SizeOfHandle(sizes, handle);
    const auto centred_on = [&](int x, int y) {
        return Point{x - own.width / 2, y - own.height / 2};
    };
    // On the lower left corner. Of a narrow item it would cover much, so there it stands beside it.
    const auto button_beside = [&](AV_Handle neighbour, double x) {
        const double half = own.width / 2.0;
        const double middle = std::min(x - SizeOfHandle(sizes, neighbour).width / 2.0 - half,
                                       item.width < 3 * own.width ? -half : 0.0);
        return Point{static_cast<int>(middle - half),
                     static_cast<int>(item.height - own.height / 2.0)};
    };
    switch (handle) {
    case AV_Handle::bottom_edge:
        return centred_on(item.width / 2, item.height);
    case AV_Handle::right_edge:
        return centred_on(item.width, item.height / 2);
    case AV_Handle::corner:
        return centred_on(item.width, item.height);
    case AV_Handle::switch_to_scaling:
        return button_beside(AV_Handle::corner, item.width);
    case AV_Handle::switch_to_rotating:
        return button_beside(AV_Handle::bottom_edge, item.width / 2.0);
    case AV_Handle::count:
        break;
    }
    return {};
}

bool AV_IsInTheWay(AV_Handle handle, Size item, const AV_HandleSizes& sizes, Point aim) {
    constexpr int free_around = 4; // Pixels.
    const platform::Rect covered = platform::Inflate(
        platform::MakeRect(AV_HandlePosition(handle, item, sizes), SizeOfHandle(sizes, handle)),
        free_around, free_around);
    return covered.Contains(aim);
}

bool AV_CoversMiddle(AV_Handle handle, Size item, const AV_HandleSizes& sizes) {
    return AV_IsInTheWay(handle, item, sizes, {item.width / 2, item.height / 2});
}

bool AV_IsNarrow(Size item, const AV_HandleSizes& sizes) {
    return SizeOfHandle(sizes, AV_Handle::bottom_edge).width / 2 +
               SizeOfHandle(sizes, AV_Handle::switch_to_rotating).width >=
           item.width / 2;
}

platform::Rect AV_FadeRect(Size item, int margin) {
    return platform::Inflate(platform::MakeRect({}, item), margin + fade_width,
                             margin + fade_width);
}

int GetFadeAlpha(UT_Point mouse, Size item, int margin) {
    const platform::Rect rect = AV_FadeRect(item, margin);
    const double inside = std::min(
        {mouse.x - rect.left, rect.right - mouse.x, mouse.y - rect.top, rect.bottom - mouse.y});
    return static_cast<int>(std::clamp<double>(inside, 0, fade_width)) * 255 / fade_width;
}
