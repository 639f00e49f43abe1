#include "albumist/views/picture_geometry.h"

#include <cmath>
#include <numbers>

#include "albumist/views/item_geometry.h"

namespace {

// An edge that lies on a pixel's stays there, whatever the last digit of its arithmetic says.
constexpr double rounding_noise = 1e-6;
constexpr double longest_side = 1 << 20;

// The turn after which only a scale along the axes is left to do, with or without mirroring.
double TurnOf(const UT_Matrix& placement) {
    const double angle = std::atan2(placement.b, placement.d);
    if (std::fabs(angle) < rounding_noise)
        return 0;
    return angle < 0 ? angle + 2 * std::numbers::pi : angle;
}

UT_Matrix TurnAround(UT_Point centre, double angle) {
    UT_Matrix turn =
        UT_Matrix::Translation(-centre.x, -centre.y).Multiply(UT_Matrix::Rotation(angle));
    return turn += centre;
}

UT_Rect MappedBounds(const UT_Rect& rect, const UT_Matrix& matrix) {
    return UT_Matrix::UnitSquareTo(rect).Multiply(matrix).GetUnitSquareBounds();
}

} // namespace

std::optional<AV_PictureShape> AV_ExactPicture(const UT_Rect& bounds, const UT_Matrix& placement,
                                               const UT_Matrix& view_matrix, int density) {
    const UT_Matrix to_scene = placement.Multiply(view_matrix);
    const UT_Rect covered = MappedBounds(bounds, to_scene);
    const UT_Rect pixels = {.xmin = std::floor(covered.xmin + rounding_noise),
                            .xmax = std::ceil(covered.xmax - rounding_noise),
                            .ymin = std::floor(covered.ymin + rounding_noise),
                            .ymax = std::ceil(covered.ymax - rounding_noise)};
    const auto is_length = [](double side) { return side >= 1 && side <= longest_side; };
    if (!(bounds.Width() > 0 && bounds.Height() > 0) || !AV_IsInvertible(to_scene) ||
        !is_length(pixels.Width()) || !is_length(pixels.Height()))
        return {};

    const UT_Matrix to_object = to_scene.Inverse();
    const double rotation = TurnOf(placement);
    const UT_Matrix turn = TurnAround(to_object.Transform(pixels.Centre()), rotation);
    return AV_PictureShape{
        MappedBounds(pixels, to_object.Multiply(turn)),
        {static_cast<int>(pixels.Width()) * density, static_cast<int>(pixels.Height()) * density},
        rotation};
}

UT_Matrix AV_PlacePicture(const AV_PictureShape& picture, const UT_Matrix& placement,
                          const UT_Matrix& view_matrix, int density) {
    const UT_Rect& rect = picture.rect;
    const double width = picture.pixels.width, height = picture.pixels.height;
    const UT_Matrix to_page =
        UT_Matrix{rect.Width() / width, 0, 0, -rect.Height() / height, rect.xmin, rect.ymax}
            .Multiply(TurnAround(rect.Centre(), -picture.rotation))
            .Multiply(placement);

    const UT_Matrix to_screen = view_matrix.Multiply(UT_Matrix::Scale(density, density));
    const UT_Matrix m = to_page.Multiply(to_screen);
    const double off = std::max({std::fabs(std::fabs(m.a) - 1) * width, std::fabs(m.b) * width,
                                 std::fabs(std::fabs(m.d) - 1) * height, std::fabs(m.c) * height});
    if (!(off < 1))
        return to_page;
    const UT_Matrix on_grid = {
        std::copysign(1.0, m.a), 0, 0, std::copysign(1.0, m.d), std::round(m.tx), std::round(m.ty)};
    return on_grid.Multiply(to_screen.Inverse());
}
