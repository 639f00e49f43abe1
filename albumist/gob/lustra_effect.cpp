#include "albumist/gob/lustra_effect.h"

#include "albumist/gob/image_gob.h"
#include "albumist/gob/shape_gob.h"

RC_Ptr<O_LustraEffect> O_LustraEffect::Create(std::string file) {
    return RC_Make<O_LustraEffect>(std::move(file));
}

O_LustraEffect::O_LustraEffect(const O_LustraEffect& other)
    : O_DrawEffect(other), file_(other.file_), layers_(other.layers_) {
    if (other.generated_)
        generated_ = other.generated_->Clone();
}

void O_LustraEffect::SetParameters(RC_Ptr<const O_EffectLayers> layers) {
    generated_ = nullptr;
    layers_ = std::move(layers);
    GobChanged();
}

void O_LustraEffect::Transform(const UT_Matrix& matrix) {
    if (generated_)
        generated_->TransformAndNotify(matrix);
}

UT_Rect O_LustraEffect::GetBoundsUnder(const UT_Matrix& matrix) const {
    return Drawable("Bounds: lustra effect has no gob.").GetShapeBounds(matrix);
}

RC_Ptr<O_Gob> O_LustraEffect::Generate() const {
    const O_DrawableGob& drawable = Drawable("Script: lustra effect has no gob.");
    const UT_Rect bounds = drawable.GetShapeBounds({});
    O_EffectGenerator* generator = O_GetServices().effects;
    if (!generator)
        return O_ShapeGob::Silhouette(drawable.GetEdges());

    O_GeneratedEffect effect = generator->GenerateEffect(
        {file_, drawable.GetEdges(), drawable.CountLines(), layers_.get(), bounds});
    RC_Ptr<O_Gob> segment = O_ScriptSegmentGob::Create(std::move(effect.text),
                                                       std::move(effect.result_name), effect.rect);
    segment->TransformAndNotify(UT_Matrix::Scale(effect.scale, effect.scale));
    return segment;
}

void O_LustraEffect::EmitScript(O_GCCallCache& out, O_Slot slot) const {
    if (!generated_)
        generated_ = Generate();
    generated_->EmitScript(out, slot);
}
