// The Particle effect draws a picture on each circle that the packer lays into the outline.
#include "albumist/LustraEffects/Lfx/generation.h"
#include "albumist/LustraEffects/Lfx/packer.h"

namespace {

constexpr auto particle_errors = LFX_FillEffectErrors("General particle module error.",
                                                      "Outline too small for particles this size.");
constexpr size_t particles_between_reports = 256;

struct ParticlePicture {
    LFX_Value image; // Nothing when it cannot be drawn.
    double scale_per_radius = 0;
    LFX_Vector to_anchor = {};
    LFX_Vector size = {};
};

ParticlePicture PreparePicture(const LFX_ParticleGraphic& graphic, LFX_ImageInfoInterface* images,
                               LFX_RendrixGeneration& out) {
    const LFX_ImageData* data = graphic.image.GetPicture();
    if (!data || data->file_name().empty() || std::abs(graphic.scale) < LFX_tolerance)
        return {};
    const auto size = LFX_PictureSize(data->file_name(), images);
    if (!size)
        return {};
    return {out.Image(data->file_name()), 2 / size->y / graphic.scale,
            (*size + graphic.anchor * size->y) / -2, *size};
}

// Answers the particle over those before it.
LFX_Value DrawParticle(const LFX_Particle& particle, const ParticlePicture& picture,
                       LFX_Value drawn, LFX_RendrixGeneration& out) {
    // Less is 0 in the text, and a matrix of zeros fails the whole page.
    constexpr double smallest_scale = 1e-6;
    const double scale = particle.radius * picture.scale_per_radius;
    out.SaveMatrix();
    if (picture.image && std::abs(scale) >= smallest_scale) {
        out.Translate(particle.centre);
        out.Scale(scale, scale);
        out.Rotate(particle.rotation);
        out.Translate(picture.to_anchor);
        drawn = drawn ? out.Composite(picture.image, RX_OP_OVER, drawn) : out.Draw(picture.image);
    }
    out.RestoreMatrix();
    return drawn;
}

void WidenBox(LFX_Box& box, const LFX_Particle& particle, const ParticlePicture& picture) {
    const double scale = particle.radius * picture.scale_per_radius / LFX_page_units;
    const LFX_Vector along = LFX_Vector::FromAngle(particle.rotation) * scale;
    for (const double x : {0.0, picture.size.x})
        for (const double y : {0.0, picture.size.y}) {
            const LFX_Vector corner = picture.to_anchor + LFX_Vector{x, y};
            box.Widen(particle.centre / LFX_page_units + along * corner.x +
                      along.TurnLeft() * corner.y);
        }
}

LFX_State LFX_ParticleGenerator(const LFX_EffectParams& given, LFX_LayerWork& work) {
    const auto& params = static_cast<const LFX_ParticleParams&>(given);
    if (params.graphics.empty()) {
        LFX_Errors().Set(LFX_error_no_graphics);
        return LFX_State::failed;
    }
    LFX_RendrixGeneration out;
    out.BeginMemory();
    out.GcCspace("RGB");
    out.GcColor({1, 1, 1});
    out.GcOpacity(0);
    const LFX_Value ground = out.PageFill();
    std::vector<ParticlePicture> pictures;
    for (const LFX_ParticleGraphic& graphic : params.graphics) {
        if (!work.progress(0, {}))
            return LFX_State::cancelled;
        pictures.push_back(PreparePicture(graphic, work.images, out));
    }

    work.shape.Scale(LFX_page_units, LFX_page_units);
    LFX_Packer packer(work.progress);
    const LFX_State packed = packer.Pack(work.shape, params);
    if (packed == LFX_State::failed)
        LFX_Errors().Set(LFX_error_packing);
    if (packed != LFX_State::done)
        return packed;
    if (!work.HasHeight())
        return LFX_State::failed;

    LFX_Value drawn;
    for (size_t count = 0; const LFX_Particle& particle : packer.particles()) {
        if (++count % particles_between_reports == 0 && !work.progress(100, {}))
            return LFX_State::cancelled;
        const ParticlePicture& picture = pictures[particle.graphic];
        drawn = DrawParticle(particle, picture, drawn, out);
        WidenBox(*work.box, particle, picture);
    }
    out.Render(drawn ? out.Composite(drawn, RX_OP_OVER, ground) : ground);
    return work.TakeText(out);
}

} // namespace

constinit const LFX_EffectModule LFX_ParticleModule = {"Particle",
                                                       LFX_ModuleKind::fill,
                                                       LFX_ParticleParams::Create,
                                                       LFX_ParticleGenerator,
                                                       {LFX_error_fill_module, particle_errors}};
