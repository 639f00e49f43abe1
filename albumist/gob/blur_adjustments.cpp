#include "albumist/gob/blur_adjustments.h"

#include "albumist/gob/call_cache.h"
#include "albumist/gob/description.h"
#include "albumist/gob/geometry/vector.h"

namespace {

// The weights of a bell curve along one line through the pixel. (ax, ay) and (bx, by) are the axes
// of the pixel grid. A blur in all directions is one along each, which costs far less.
constexpr std::string_view gaussian_functions = R"(static gaussian_blur_a(x,y,ax,ay,bx,by,area,arg)
{
    auto r;
    r = float(arg[0]);
    if (x * x + y * y < r * r && abs(ax * y - ay * x) < 0.00001)
        return area * 4.5 / ($pi * r * r) * exp((-4.5 / (r * r)) * (x * x + y * y));
    return 0.0;
}
static gaussian_blur_b(x,y,ax,ay,bx,by,area,arg)
{
    auto r;
    r = float(arg[0]);
    if (x * x + y * y < r * r && abs(bx * y - by * x) < 0.00001)
        return area * 4.5 / ($pi * r * r) * exp((-4.5 / (r * r)) * (x * x + y * y));
    return 0.0;
}
)";

constexpr std::string_view panning_function =
    R"(    static gaussian_blur_pan(x,y,ax,ay,bx,by,area,arg)
    {
        auto r, pan, along_a, along_b;
        r = float(arg[0]);
        pan = arg[1];
        along_a = y == 0 && abs(ax * y - ay * x) < 0.00001;
        along_b = x == 0 && abs(bx * y - by * x) < 0.0001;
        if ((pan == "right" && along_a && x >= 0 && x < r) ||
            (pan == "left" && along_a && x > -r && x < 0) ||
            (pan == "up" && along_b && y >= 0 && y < r) ||
            (pan == "down" && along_b && y > -r && y < 0))
            return area * 4.5 / ($pi * r * r) * exp((-4.5 / (r * r)) * (x * x + y * y));
        return 0.0;
    }
)";

constexpr std::string_view of_all_channels = ", 1.0, [set 0, 1, 2, 3], 1);\n";

void EmitGaussianFunctions(O_GCCallCache& out) {
    if (out.IsNewFunction("gaussian_blur_a"))
        out.Write(gaussian_functions);
}

} // namespace

RC_Ptr<O_AdjustmentGob> O_BlurAdjustmentGob::FromScript(const ici::Value& structure) {
    enum class Kind { simple, motion, panning, count };
    static constexpr std::string_view kinds[] = {"simple_blur", "motion_blur", "panning_blur"};
    const Kind kind = description::Choose<Kind>(ICI_Fetch(structure, "blur_type"_key), kinds,
                                                "Unknown blur type\n");
    const int angle = kind == Kind::simple ? 0 : ICI_2int(ICI_Fetch(structure, "angle"_key));
    const double radius = description::Real(structure, "radius"_key);
    if (kind == Kind::motion)
        return RC_Make<O_MotionBlurAdjustmentGob>(radius, angle == 0 || angle == 180);
    if (kind == Kind::panning)
        return RC_Make<O_PanningBlurAdjustmentGob>(radius, angle / 90);
    return RC_Make<O_SimpleBlurAdjustmentGob>(radius);
}

UT_Rect O_BlurAdjustmentGob::GetBoundsUnder(const UT_Matrix& matrix) const {
    UT_Rect bounds = FirstChild("Bounds: blur has no child.").GetBoundsUnder(matrix);
    bounds.ExpandByMargins(radius_, radius_, radius_, radius_, matrix);
    return bounds;
}

O_ReshapeMapFuncBounds O_BlurAdjustmentGob::GetReshapeBounds() const {
    O_ReshapeMapFuncBounds bounds = O_AdjustmentGob::GetReshapeBounds();
    bounds.Grow(radius_, radius_, radius_, radius_);
    return bounds;
}

void O_BlurAdjustmentGob::Transform(const UT_Matrix& matrix) {
    O_AdjustmentGob::Transform(matrix);
    radius_ *= plane::MeanScale(matrix);
}

void O_SimpleBlurAdjustmentGob::EmitFilterFunction(O_GCCallCache& out, O_Slot slot) const {
    EmitGaussianFunctions(out);
    for (const std::string_view function : {"gaussian_blur_a", "gaussian_blur_b"})
        out.Write(slot, " = convolve(", slot, ", ", function, ",\n[array ", radius(),
                  "], \"sample_integral\", ", radius(), of_all_channels);
}

void O_MotionBlurAdjustmentGob::EmitFilterFunction(O_GCCallCache& out, O_Slot slot) const {
    EmitGaussianFunctions(out);
    out.Write(slot, " = convolve(", slot, ",\n",
              horizontal_ ? "gaussian_blur_a" : "gaussian_blur_b", ", [array ", radius(),
              "], \n\"sample_integral\", ", radius(), of_all_channels);
}

void O_PanningBlurAdjustmentGob::EmitFilterFunction(O_GCCallCache& out, O_Slot slot) const {
    static constexpr std::string_view directions[] = {"right", "up", "left", "down"};
    if (out.IsNewFunction("gaussian_blur_pan"))
        out.Write(panning_function);
    const bool known = direction_ >= 0 && direction_ < std::ssize(directions);
    out.Write(slot, " = convolve(", slot, ",\ngaussian_blur_pan, [array ", radius(), ", ",
              O_Quoted{known ? directions[direction_] : ""}, "], \"sample_integral\",", radius(),
              of_all_channels);
}

// ---- Sharpening

RC_Ptr<O_AdjustmentGob> O_SharpenAdjustmentGob::FromScript(const ici::Value& structure) {
    const RC_Ptr<O_SharpenAdjustmentGob> sharpen = RC_Make<O_SharpenAdjustmentGob>();
    sharpen->radius_ = description::Real(structure, "radius"_key);
    sharpen->strength_ = description::Real(structure, "strength"_key);
    sharpen->low_tolerance_ = description::Real(structure, "tol1"_key);
    sharpen->high_tolerance_ = description::Real(structure, "tol2"_key);
    return sharpen;
}

void O_SharpenAdjustmentGob::Transform(const UT_Matrix& matrix) {
    O_AdjustmentGob::Transform(matrix);
    radius_ *= plane::MeanScale(matrix);
}

void O_SharpenAdjustmentGob::EmitFilterFunction(O_GCCallCache& out, O_Slot slot) const {
    out.Write(slot, " = unsharp_mask(", slot, ", 1, ", radius_, ", ", strength_, ", ",
              low_tolerance_, ", ", high_tolerance_, ", [set 0], 1);");
}
