#include "albumist/gob/lustra_effect.h"

#include <set>

#include "albumist/foundation/script_call.h"
#include "albumist/gob/image_gob.h"
#include "albumist/gob/shape_gob.h"

namespace {

bool in_a_hurry = false;
bool with_whole_bounds = false;
std::set<const O_LustraEffect*> effects_that_lack_files;

} // namespace

ici::Root L4A_MakeLustraFileStruct(const std::string& file) {
    return script::call<ici::Root>("struct", "lustra_file", file);
}

std::string L4A_ReadLustraFile(const ici::Value& structure) {
    return std::string(ICI_2string(ICI_Fetch(structure, "lustra_file"_key)));
}

platform::ScopedValue<bool> O_LustraEffect::InAHurry() {
    return {in_a_hurry, true};
}

platform::ScopedValue<bool> O_LustraEffect::WithWholeBounds() {
    return {with_whole_bounds, true};
}

bool O_LustraEffect::FileHasCome(const std::string& file) {
    const auto renew = [&](const O_LustraEffect* effect) {
        if (std::ranges::count(effect->lacking_files_, file) == 0)
            return false;
        effect->lacking_files_.clear();
        effect->generated_ = nullptr;
        if (effect->gob())
            effect->gob()->EdgesChanged();
        return true;
    };
    return std::erase_if(effects_that_lack_files, renew) > 0;
}

RC_Ptr<O_LustraEffect> O_LustraEffect::Create(std::string file) {
    return RC_Make<O_LustraEffect>(std::move(file));
}

O_LustraEffect::O_LustraEffect(const O_LustraEffect& other)
    : O_DrawEffect(other), file_(other.file_), layers_(other.layers_), is_whole_(other.is_whole_),
      lacking_files_(other.lacking_files_) {
    if (other.generated_)
        generated_ = other.generated_->Clone();
    if (!lacking_files_.empty())
        effects_that_lack_files.insert(this);
}

O_LustraEffect::~O_LustraEffect() {
    effects_that_lack_files.erase(this);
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
    const UT_Rect shape = Drawable("Bounds: lustra effect has no gob.").GetShapeBounds(matrix);
    return with_whole_bounds && generated_ ? shape.Union(generated_->GetBoundsUnder(matrix))
                                           : shape;
}

RC_Ptr<O_Gob> O_LustraEffect::Generate() const {
    const O_DrawableGob& drawable = Drawable("Script: lustra effect has no gob.");
    O_EffectGenerator* generator = O_GetServices().effects;
    if (!generator)
        return O_ShapeGob::Silhouette(drawable.GetEdges());

    // A text looks the same at any angle, so it is decorated before it is turned. Its effect is
    // laid on the letters themselves, whatever room the typeset lines have around them.
    const UT_Matrix turn = UT_Matrix::Rotation(drawable.GetTurn());
    const std::span<const O_Edge> path = drawable.GetEdges();
    std::vector<O_Edge> edges(path.begin(), path.end());
    for (O_Edge& edge : edges)
        edge.Transform(turn.Inverse());
    const UT_Rect bounds =
        O_GetEdgeBounds(edges, {}).value_or(drawable.GetShapeBounds(turn.Inverse()));
    O_GeneratedEffect effect =
        generator->GenerateEffect({file_, edges, drawable.CountLines(), layers_.get(), bounds,
                                   in_a_hurry, drawable.GetBaselineSpan()});
    is_whole_ = effect.lacking_files.empty();
    if (!is_whole_) {
        lacking_files_ = std::move(effect.lacking_files);
        effects_that_lack_files.insert(this);
    }
    RC_Ptr<O_Gob> segment = O_ScriptSegmentGob::Create(std::move(effect.text),
                                                       std::move(effect.result_name), effect.rect);
    segment->TransformAndNotify(UT_Matrix::Scale(effect.scale, effect.scale).Multiply(turn));
    return segment;
}

void O_LustraEffect::EmitScript(O_GCCallCache& out, O_Slot slot) const {
    if (!generated_ || !(is_whole_ || in_a_hurry))
        generated_ = Generate();
    generated_->EmitScript(out, slot);
}
