#include "albumist/gob/drawable_gob.h"

#include "albumist/gob/attempt.h"
#include "albumist/gob/call_cache.h"
#include "albumist/gob/description.h"
#include "albumist/gob/fill_stroke_effect.h"
#include "albumist/gob/lustra_effect.h"

O_DrawableGob::O_DrawableGob(const O_DrawableGob& other) : O_Gob(other) {
    if (other.effect_)
        effect_ = other.effect_->CloneFor(this);
}

O_DrawableGob::~O_DrawableGob() {
    if (effect_)
        effect_->SetGob(nullptr); // A script may still hold it.
}

void O_DrawableGob::SetDrawEffect(RC_Ptr<O_DrawEffect> effect) {
    if (effect_)
        effect_->SetGob(nullptr);
    effect_ = effect && effect->gob() ? effect->Clone() : effect;
    if (effect_)
        effect_->SetGob(this);
    Invalidate();
}

void O_DrawableGob::ReadDrawEffect(const ici::Value& structure, O_KitReader& reader) {
    const ici::Value settings = ICI_Fetch(structure, "ab_art"_key);
    const ici::Value file = settings.is_null() ? settings : ICI_Fetch(settings, "lustra_file"_key);
    if (!file.is_null() && !ICI_2string(file).empty())
        SetLustraEffect(reader.MovedPath(file));
    else if (!ICI_Fetch(structure, "fill"_key).is_null() ||
             !ICI_Fetch(structure, "stroke"_key).is_null())
        SetDrawEffect(O_FillStrokeEffect::FromScript(structure, reader));
}

std::span<const O_Edge> O_DrawableGob::GetEdgesOrNone() const {
    return O_Attempt([&] { return GetEdges(); }).value_or(std::span<const O_Edge>());
}

// ---- Decorative effects

void O_DrawableGob::SetLustraEffect(std::string file) {
    SetDrawEffect(O_LustraEffect::Create(std::move(file)));
}

O_LustraEffect& O_DrawableGob::LustraEffect() const {
    auto* effect = dynamic_cast<O_LustraEffect*>(effect_.get());
    if (!effect)
        ThrowGobError("Lustra information cannot be set for a non lustra node.\n");
    return *effect;
}

void O_DrawableGob::SetLustraParameters(RC_Ptr<const O_EffectLayers> layers) {
    LustraEffect().SetParameters(std::move(layers));
}

RC_Ptr<const O_EffectLayers> O_DrawableGob::GetLustraParameters() const {
    return LustraEffect().parameters();
}

// ---- What goes to the effect

UT_Rect O_DrawableGob::GetBoundsUnder(const UT_Matrix& matrix) const {
    return effect_ ? effect_->GetBoundsUnder(matrix) : GetShapeBounds(matrix);
}

O_ReshapeMapFuncBounds O_DrawableGob::GetReshapeMapBounds() const {
    return effect_ ? effect_->GetReshapeMapBounds() : GetShapeReshapeBounds();
}

void O_DrawableGob::ReportSpecialNodes(O_ArtGob& artwork, bool declare) {
    if (effect_)
        effect_->ReportSpecialNodes(artwork, declare);
    O_Gob::ReportSpecialNodes(artwork, declare);
}

void O_DrawableGob::Invalidate() {
    if (effect_)
        effect_->Invalidate();
    O_Gob::Invalidate();
}

void O_DrawableGob::EmitScript(O_GCCallCache& out, O_Slot slot) const {
    if (effect_)
        effect_->EmitScript(out, slot);
    else
        out.Write(slot, "=ng;\n");
}

void O_DrawableGob::Transform(const UT_Matrix& matrix) {
    if (effect_)
        effect_->Transform(matrix);
}

void O_DrawableGob::ApplyColourDiffToParts(const O_ColourDiff& difference, bool apply) {
    if (effect_)
        effect_->ApplyColourDiff(difference, apply);
}

void O_DrawableGob::PrepareReshape(const UT_Rect& rect, O_ReshapeRules rules) {
    if (effect_)
        effect_->PrepareReshape(rect, rules);
}

void O_DrawableGob::Reshape(double t) {
    if (effect_)
        effect_->Reshape(t);
}

size_t O_DrawableGob::MemorySize() const {
    return O_Gob::MemorySize() + (effect_ ? effect_->MemorySize() : 0);
}
