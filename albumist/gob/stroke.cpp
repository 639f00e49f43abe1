#include "albumist/gob/stroke.h"

#include <numbers>

#include "albumist/gob/call_cache.h"
#include "albumist/gob/description.h"
#include "albumist/gob/drawable_gob.h"
#include "albumist/gob/geometry/vector.h"
#include "albumist/gob/offset.h"

using namespace plane;

namespace {

constexpr std::string_view cap_names[] = {"round", "butt", "projected"};
constexpr std::string_view join_names[] = {"round", "miter", "bevel"};

RC_Ptr<O_Stroke> ReadStrokeOfItsKind(const ici::Value& structure, O_KitReader& reader) {
    using description::IsWord;
    const ici::Value kind = ICI_Fetch(structure, "stroke"_key);
    const ici::Value colours = ICI_Fetch(structure, "slabo"_key);
    reader.Spend(O_LaboColour::CountInKit(colours));
    if (IsWord(kind, "flat"))
        return RC_Make<O_FlatStroke>(O_LaboColour::FromKit(
            description::Array(structure, "slabo"_key, "Flat stroke colour array is invalid.")));
    if (IsWord(kind, "ablend"))
        return RC_Make<O_LinearBlendStroke>(
            O_ColourBlend::FromScript(colours, ICI_Fetch(structure, "points"_key)));
    if (!IsWord(kind, "eblend"))
        ThrowGobError("Uknown stroke type.\n");
    if (!colours.is(ici::Kind::Array))
        ThrowGobError("Edge blend stroke colour array is invalid.");
    return RC_Make<O_EdgeBlendStroke>(O_LaboColour::FromKit(colours, 0),
                                      O_LaboColour::FromKit(colours, 1));
}

// From a corner of an edge to the tip of its miter; nothing where the corner is cut off instead.
std::optional<UT_Point> MiterAt(const O_Edge& edge, size_t index, double half_width, double limit) {
    constexpr double same_place = 0.0001, no_length = 1e-15, parallel = 2e-11;
    const size_t count = edge.points.size();
    const O_CtrlPt& control = edge.points[index];
    const UT_Point corner = control.point.GetPosition();
    const auto towards = [&](const O_ReshapeablePoint& handle, size_t neighbour) {
        const bool has_handle = !Coincide(handle.GetPosition(), corner, same_place);
        return (has_handle ? handle : edge.points[neighbour % count].point).GetPosition() - corner;
    };
    const UT_Point back = towards(control.in, index + count - 1);
    const UT_Point onwards = towards(control.out, index + 1);
    if (Length(back) <= no_length || Length(onwards) <= no_length)
        return {};
    if (Dot(Unit(back), Unit(onwards)) > 1 - 2 / (limit * limit))
        return {};

    // The tip lies on the border of both lines.
    const UT_Point a = half_width * RightNormal(back), b = -half_width * RightNormal(onwards);
    const double determinant = Cross(a, b);
    if (std::fabs(determinant) <= parallel)
        return UT_Point();
    return half_width * half_width / determinant * UT_Point{b.y - a.y, a.x - b.x};
}

UT_Rect SquareUnder(UT_Point centre, double half_size, const UT_Matrix& matrix) {
    const UT_Point corner = {half_size, half_size};
    const UT_Rect square = UT_Rect::Around(centre - corner, centre + corner);
    return UT_Matrix::UnitSquareTo(square).Multiply(matrix).GetUnitSquareBounds();
}

} // namespace

RC_Ptr<O_Stroke> O_Stroke::FromScript(const ici::Value& structure, O_KitReader& reader) {
    RC_Ptr<O_Stroke> stroke = ReadStrokeOfItsKind(structure, reader);
    stroke->ReadLineSettings(structure, reader);
    return stroke;
}

void O_Stroke::ReadLineSettings(const ici::Value& structure, O_KitReader& reader) {
    using description::Choose;
    width_ = description::Real(structure, "swidth"_key);
    cap_ = Choose<Cap>(ICI_Fetch(structure, "scap"_key), cap_names, "Cap badness.\n");
    join_ = Choose<Join>(ICI_Fetch(structure, "sjoin"_key), join_names, "Join badness.\n");
    if (join_ == Join::miter)
        miter_limit_ = description::Real(structure, "smiter_limit"_key);
    const ici::Value dash = ICI_Fetch(structure, "sdash"_key);
    if (!dash.is(ici::Kind::Array))
        return;
    reader.Spend(dash.size());
    for (size_t i = 0; i < dash.size(); i++)
        dash_.push_back(description::RealAt(dash, i));
}

RC_Ptr<O_Stroke> O_Stroke::CloneFor(O_DrawEffect* owner) const {
    RC_Ptr<O_Stroke> copy = Clone();
    copy->SetOwner(owner);
    return copy;
}

void O_Stroke::Transform(const UT_Matrix& matrix) {
    const double scale = MeanScale(matrix);
    width_ *= scale;
    for (double& length : dash_)
        length *= scale;
}

// ---- Bounds

const O_DrawableGob& O_Stroke::Drawable(const char* question) const {
    if (!owner() || !owner()->gob())
        ThrowGobError("%s: stroke has no gob.", question);
    return *owner()->gob();
}

// How far the line and its caps go beyond the path.
double O_Stroke::Reach() const {
    return (cap_ == Cap::projected ? width_ * std::numbers::sqrt2 : width_) / 2;
}

// The bounds of the path and the tips of its corners; nothing when it has no such corners.
std::optional<UT_Rect> O_Stroke::GetMiteredBounds(const O_DrawableGob& drawable,
                                                  const UT_Matrix& matrix) const {
    if (join_ != Join::miter)
        return {};
    const std::span<const O_Edge> edges = drawable.GetEdgesOrNone();
    std::optional<UT_Rect> bounds = O_GetEdgeBounds(edges, matrix);
    const double half_width = width_ / 2;
    if (!bounds || half_width <= 0)
        return bounds;
    for (const O_Edge& edge : edges) {
        const size_t ends = edge.open ? 1 : 0;
        for (size_t i = ends; i + ends < edge.points.size(); i++) {
            if (const std::optional<UT_Point> miter = MiterAt(edge, i, half_width, miter_limit_)) {
                const UT_Point corner = edge.points[i].point.GetPosition();
                bounds = bounds->Union(SquareUnder(corner + *miter, half_width, matrix))
                             .Union(SquareUnder(corner - *miter, half_width, matrix));
            }
        }
    }
    return bounds;
}

UT_Rect O_Stroke::GetBoundsUnder(const UT_Matrix& matrix) const {
    const O_DrawableGob& drawable = Drawable("Bounds");
    const std::optional<UT_Rect> mitered = GetMiteredBounds(drawable, matrix);
    UT_Rect bounds = mitered ? *mitered : drawable.GetShapeBounds(matrix);
    bounds.ExpandByMargins(Reach(), Reach(), Reach(), Reach(), matrix);
    return bounds;
}

O_ReshapeMapFuncBounds O_Stroke::GetReshapeMapBounds() const {
    const O_DrawableGob& drawable = Drawable("Reshape bounds");
    O_ReshapeMapFuncBounds bounds = drawable.GetShapeReshapeBounds();
    // Miters change with the shape of their corners. They are taken to stay as they are now.
    const UT_Rect path = drawable.GetShapeBounds({}), line = GetBoundsUnder({});
    bounds.Grow(path.xmin - line.xmin, path.ymin - line.ymin, line.xmax - path.xmax,
                line.ymax - path.ymax);
    return bounds;
}

// ---- Page text

void O_Stroke::EmitLineSettings(O_GCCallCache& out, bool dashed) const {
    out.SetDrawStyle("stroked");
    out.SetFontDrawStyle(false);
    out.SetLineJoinStyle(join_names[static_cast<size_t>(join_)]);
    if (join_ == Join::miter)
        out.SetMiterLimit(miter_limit_);
    out.SetLineCapStyle(cap_names[static_cast<size_t>(cap_)]);
    out.SetStrokeWidth(width_);
    out.SetDashArray(dashed ? dash_ : std::span<const double>());
}

void O_Stroke::EmitMask(O_GCCallCache& out, O_Slot result, O_Slot path) const {
    EmitLineSettings(out, /*dashed=*/false);
    out.SetPaint({});
    out.Write(result, " = draw(", path, ");\n");
}

void O_FlatStroke::ApplyColourDiff(const O_ColourDiff& difference, bool apply) {
    if (apply)
        colour_ = difference.Apply(colour_);
}

void O_FlatStroke::EmitScript(O_GCCallCache& out, const O_Painting& painting) const {
    EmitLineSettings(out);
    out.SetPaint(colour_);
    out.Write(painting.result, " = draw(", painting.path, ");\n");
}

void O_LinearBlendStroke::EmitScript(O_GCCallCache& out, const O_Painting& painting) const {
    EmitLineSettings(out);
    blend().EmitScript(out, painting);
}

void O_EdgeBlendStroke::ApplyColourDiff(const O_ColourDiff& difference, bool apply) {
    if (!apply)
        return;
    middle_ = difference.Apply(middle_);
    border_ = difference.Apply(border_);
}

// The page language blends between the edges of a path two by two, so each piece of the line is
// followed by the piece of a border beside it.
void O_EdgeBlendStroke::EmitScript(O_GCCallCache& out, const O_Painting& painting) const {
    bool written = false;
    for (const O_Edge& edge : painting.drawable.GetEdgesOrNone())
        for (const double distance : {width() / 2, -width() / 2})
            for (const O_Edge& piece : OffsetEdge(edge, distance))
                written |= piece.EmitPath(out);
    if (!written)
        return out.Write(painting.result, " = ng;\n");
    out.Write(painting.scratch, " = path();\n");
    out.SetDrawStyle("odd_even");
    out.SetPaintPair(middle_, border_);
    out.Write(painting.result, " =  draw(", painting.scratch, ");\n");
}
