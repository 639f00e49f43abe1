#include "albumist/LustraEffects/Lfx/transform.h"

#include "albumist/LustraEffects/Lfx/xml.h"

namespace {

LFX_State LFX_TransformGenerator(const LFX_EffectParams& params, LFX_LayerWork& work) {
    if (!work.progress(0, "Transforming outline..."))
        return LFX_State::cancelled;
    const LFX_TransformSettings& settings =
        static_cast<const LFX_TransformParams&>(params).settings;
    const LFX_Vector shear = {std::tan(LFX_Radians(settings.shx)),
                              std::tan(LFX_Radians(settings.shy))};
    const LFX_Vector turn = LFX_Vector::FromAngle(LFX_Radians(-settings.rot));
    const auto distort = [&](LFX_Vector v) {
        v = {v.x * settings.sx, v.y * settings.sy};
        v = {v.x + v.y * shear.x, v.y + v.x * shear.y};
        return turn * v.x + turn.TurnLeft() * v.y;
    };
    const LFX_Point centre = work.shape.GetCentroid();
    const double height = work.shape.GetBounds().height() * work.shape.line_share();
    const LFX_Vector move = LFX_Vector{settings.tx, settings.ty} * height / 100;

    const LFX_Vector x_axis = distort({1, 0});
    const LFX_Vector y_axis = distort({0, 1});
    const LFX_Point origin = centre - distort(centre) + move;
    work.shape.Transform(
        {{{x_axis.x, x_axis.y, 0}, {y_axis.x, y_axis.y, 0}, {origin.x, origin.y, 1}}});
    return work.progress(LFX_progress_end, {}) ? LFX_State::done : LFX_State::cancelled;
}

} // namespace

LFX_Element LFX_TransformSettings::Element() {
    return {"settings",
            {{"tx", &tx},
             {"ty", &ty},
             {"sx", &sx},
             {"sy", &sy},
             {"rot", &rot},
             {"shx", &shx},
             {"shy", &shy}}};
}

bool LFX_TransformParams::Read(LFX_XmlReader& reader, std::string_view) {
    return reader.ReadEffect("transform-effect", {}, [&] { reader.ReadAnew(settings); });
}

void LFX_TransformParams::Write(LFX_XmlWriter& writer, int index) const {
    writer.OpenParameters(index, "transform", "outline");
    writer.Open({"transform-effect"});
    writer.Write(settings);
    writer.Close(2);
}

constinit const LFX_EffectModule LFX_TransformModule = {
    "Transform", LFX_ModuleKind::outline, LFX_TransformParams::Create, LFX_TransformGenerator};
