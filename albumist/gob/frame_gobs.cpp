#include "albumist/gob/frame_gobs.h"

#include <cmath>

#include "albumist/gob/attempt.h"
#include "albumist/gob/description.h"
#include "albumist/gob/fill_stroke_effect.h"

void O_ReshapeableArtGob::PrepareForUse() {
    O_ArtGob::PrepareForUse();
    PrepareReshapeToTarget();
}

void O_ReshapeableArtGob::PrepareReshapeToTarget() {
    reshape_rect_ = GetReshapeNode().GetBounds();
    PrepareReshapeWithSettings(*reshape_rect_, {O_ReshapeRule::stretch, O_ReshapeRule::stretch});
}

void O_ReshapeableArtGob::ReshapeToTarget(const UT_Matrix& target) {
    if (!reshape_rect_)
        ThrowGobError("Reshape: art gob not prepared for reshaping\n");
    const double width = target.UnitSquareWidth(), height = target.UnitSquareHeight();
    const double area = reshape_rect_->Width() * reshape_rect_->Height();
    const double t = description::Finite(std::sqrt(area * width / height));
    ReshapeWithSettings(t);

    // The reshaped rectangle is t wide and has its corner at the origin. Only the turn counts as a
    // transform of the artwork; the rest makes the shape that it has when it stands upright.
    const UT_Point corner = target.Transform({0, 0});
    const UT_Matrix to_corner = UT_Matrix::Translation(corner.x, corner.y);
    O_CompositeGob::Transform(UT_Matrix::Scale(width / t, width / t).Multiply(to_corner));
    Transform(UT_Matrix::Translation(-corner.x, -corner.y)
                  .Multiply(UT_Matrix::Rotation(target.Decompose().rotation))
                  .Multiply(to_corner));
    Invalidate();
}

double O_ReshapeableArtGob::CalcTargetAspect(const O_ReshapeMapFuncBounds& bounds,
                                             double wanted_aspect) const {
    if (!reshape_rect_)
        ThrowGobError("Reverse reshape: art gob not prepared for reshaping.");
    const auto solution =
        O_ReshapeMapFunction::SolveRatio(bounds.Width(), bounds.Height(), wanted_aspect);
    if (!solution || IsNearlyEqual(solution->t, 0))
        return 1;
    return description::Finite(solution->t * solution->t /
                               (reshape_rect_->Width() * reshape_rect_->Height()));
}

// ---- Page borders

UT_Rect O_PageBorderGob::GetAutolayoutRect() const {
    return autolayout_area_.Or(*this).GetBoundsUnder({});
}

void O_PageBorderGob::DeclareAutolayoutArea(O_Gob& node, bool declare) {
    autolayout_area_.Declare(*this, node, declare, "Invalid autolayout area declared. \n");
}

void O_PageBorderGob::CheckSpecialNodes() const {
    if (!autolayout_area_.get())
        ThrowGobError("Bad autolayout area node. \n");
}

// ---- Photo frames

void O_PhotoFrameGob::DeclareUserPhoto(O_Gob& node, bool declare) {
    user_photo_.Declare(*this, node, declare, "Invalid user photo node declared.\n");
}

void O_PhotoFrameGob::CheckSpecialNodes() const {
    if (!user_photo_.get())
        ThrowGobError("Bad nodes for user photo.\n");
}

O_Gob& O_PhotoFrameGob::GetReshapeNode() {
    if (!user_photo_.get())
        ThrowGobError("Bad parameters for re-shaping.\n");
    return *user_photo_.get();
}

// ---- Text frames

namespace {

// Black for everything that is not filled with one colour.
O_LabColour FlatColourOf(const O_Gob& gob) {
    const auto* drawable = dynamic_cast<const O_DrawableGob*>(&gob);
    const auto* effect =
        dynamic_cast<const O_FillStrokeEffect*>(drawable ? drawable->GetDrawEffect() : nullptr);
    const auto* fill = dynamic_cast<const O_FlatFill*>(effect ? effect->fill() : nullptr);
    return fill ? fill->colour() : O_LaboColour();
}

} // namespace

void O_TextFrameGob::DeclareUserText(O_Gob& node, bool declare) {
    user_text_.Declare(*this, node, declare, "Invalid text node declared.\n");
}

void O_TextFrameGob::CheckSpecialNodes() const {
    if (!user_text_.get())
        ThrowGobError("Invalid node for test frame.\n");
}

O_Gob& O_TextFrameGob::GetReshapeNode() {
    if (!user_text_.get())
        ThrowGobError("This is not an easter egg.\n");
    return *user_text_.get();
}

void O_TextFrameGob::CollectSpecialNodes() {
    O_ArtGob::CollectSpecialNodes();
    const O_Gob& text = *user_text_.get();
    default_text_colour_ = FlatColourOf(text);
    default_typeset_width_ = 2 * O_Attempt([&] { return text.GetBounds().Width(); }).value_or(0);
}

void O_TextFrameGob::ApplyColourDiffToParts(const O_ColourDiff& difference, bool apply) {
    if (apply)
        default_text_colour_ = difference.Apply(default_text_colour_);
    O_ArtGob::ApplyColourDiffToParts(difference, apply);
}
