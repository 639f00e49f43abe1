#include "albumist/gob/fill_stroke_effect.h"

#include "albumist/gob/call_cache.h"
#include "albumist/gob/description.h"
#include "albumist/gob/drawable_gob.h"

namespace {

// While it is being painted, a drawable's slot holds a small array of these.
enum PaintedPart { path_part, filled_part, stroked_part, fill_mask_part, stroke_mask_part };

} // namespace

template <class Act>
void O_FillStrokeEffect::ForEachPaint(Act act) {
    if (fill_)
        act(*fill_);
    if (stroke_)
        act(*stroke_);
}

template <class Paint>
void O_FillStrokeEffect::Replace(RC_Ptr<Paint>& held, RC_Ptr<Paint> paint) {
    if (held)
        held->SetOwner(nullptr);
    held = paint && paint->owner() ? paint->Clone() : paint;
    if (held)
        held->SetOwner(this);
    GobChanged();
}

RC_Ptr<O_FillStrokeEffect> O_FillStrokeEffect::FromScript(const ici::Value& structure,
                                                          O_KitReader& reader) {
    static constexpr std::string_view modes[] = {"strokeover", "fillover", "clipstroke",
                                                 "clipfill"};
    RC_Ptr<O_FillStrokeEffect> effect = Create();
    effect->mode_ = description::FindNamed<Mode>(ICI_Fetch(structure, "sfill"_key), modes)
                        .value_or(Mode::stroke_over);
    if (!ICI_Fetch(structure, "fill"_key).is_null())
        effect->SetFill(O_Fill::FromScript(structure, reader));
    if (!ICI_Fetch(structure, "stroke"_key).is_null())
        effect->SetStroke(O_Stroke::FromScript(structure, reader));
    return effect;
}

O_FillStrokeEffect::O_FillStrokeEffect(const O_FillStrokeEffect& other)
    : O_DrawEffect(other), mode_(other.mode_) {
    if (other.fill_)
        fill_ = other.fill_->CloneFor(this);
    if (other.stroke_)
        stroke_ = other.stroke_->CloneFor(this);
}

O_FillStrokeEffect::~O_FillStrokeEffect() {
    ForEachPaint([](O_Paint& paint) { paint.SetOwner(nullptr); });
}

void O_FillStrokeEffect::SetFill(RC_Ptr<O_Fill> fill) {
    Replace(fill_, std::move(fill));
}

void O_FillStrokeEffect::SetStroke(RC_Ptr<O_Stroke> stroke) {
    Replace(stroke_, std::move(stroke));
}

void O_FillStrokeEffect::Transform(const UT_Matrix& matrix) {
    ForEachPaint([&](O_Paint& paint) { paint.Transform(matrix); });
}

void O_FillStrokeEffect::ApplyColourDiff(const O_ColourDiff& difference, bool apply) {
    ForEachPaint([&](O_Paint& paint) { paint.ApplyColourDiff(difference, apply); });
}

void O_FillStrokeEffect::PrepareReshape(const UT_Rect& rect, O_ReshapeRules rules) {
    ForEachPaint([&](O_Paint& paint) { paint.PrepareReshape(rect, rules); });
}

void O_FillStrokeEffect::Reshape(double t) {
    ForEachPaint([&](O_Paint& paint) { paint.Reshape(t); });
}

void O_FillStrokeEffect::ReportSpecialNodes(O_ArtGob& artwork, bool declare) {
    ForEachPaint([&](O_Paint& paint) { paint.ReportSpecialNodes(artwork, declare); });
}

UT_Rect O_FillStrokeEffect::GetBoundsUnder(const UT_Matrix& matrix) const {
    if (stroke_)
        return stroke_->GetBoundsUnder(matrix);
    return Drawable("Bounds: fill/stroke effect has no gob.").GetShapeBounds(matrix);
}

O_ReshapeMapFuncBounds O_FillStrokeEffect::GetReshapeMapBounds() const {
    if (stroke_)
        return stroke_->GetReshapeMapBounds();
    return Drawable("Reshape bounds: fill/stroke effect has no gob.").GetShapeReshapeBounds();
}

void O_FillStrokeEffect::EmitScript(O_GCCallCache& out, O_Slot slot) const {
    if (!fill_ && !stroke_)
        return out.Write(slot, "=ng;\n");
    out.Write(slot, "=array();\n");
    const O_DrawableGob& drawable = Drawable("Script: fill/stroke effect has no gob.");
    if (fill_)
        fill_->EmitStateForPath(out);
    const O_Slot path = slot.Part(path_part), filled = slot.Part(filled_part);
    if (!drawable.EmitPath(out, path))
        return out.Write(slot, "=ng;\n");

    if (fill_)
        fill_->EmitScript(out, {filled, path, slot.Next(), drawable});
    else
        out.Write(filled, "=ng;\n");
    if (!stroke_)
        return out.Write(slot, "=", filled, ";\n");
    stroke_->EmitScript(out, {slot.Part(stroked_part), path, slot.Next(), drawable});
    EmitCombination(out, slot);
}

void O_FillStrokeEffect::EmitCombination(O_GCCallCache& out, O_Slot slot) const {
    const O_Slot path = slot.Part(path_part);
    const O_Slot filled = slot.Part(filled_part), stroked = slot.Part(stroked_part);
    const O_Slot fill_mask = slot.Part(fill_mask_part), stroke_mask = slot.Part(stroke_mask_part);
    switch (mode_) {
    case Mode::stroke_over:
        return out.Write(slot, " = ", stroked, " over ", filled, ";\n");
    case Mode::fill_over:
        return out.Write(slot, " = ", filled, " over ", stroked, ";\n");
    case Mode::clip_stroke:
        O_Fill::EmitMask(out, fill_mask, path, fill_.get());
        return out.Write(slot, " = ", filled, " over (", stroked, " out ", fill_mask, ");\n");
    case Mode::clip_fill:
        stroke_->EmitMask(out, stroke_mask, path);
        return out.Write(slot, " = ", stroked, " over (", filled, " out ", stroke_mask, ");\n");
    case Mode::count:
        break;
    }
}
