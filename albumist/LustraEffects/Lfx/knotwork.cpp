// The Knotwork effect. Its layers are read and generated like all others, and draw nothing.
#include "albumist/LustraEffects/Lfx/generation.h"
#include "albumist/LustraEffects/Lfx/module.h"
#include "albumist/LustraEffects/Lfx/xml.h"

namespace {

constexpr auto knotwork_errors = LFX_FillEffectErrors("General knotwork module error.",
                                                      "Outline too small for knotwork this size.");

class LFX_KnotworkParams : public LFX_CopyableParams<LFX_KnotworkParams> {
public:
    bool Read(LFX_XmlReader& reader, std::string_view) override {
        return reader.ReadEffect("knotwork-effect",
                                 {"packing", "placement", "render-order", "graphic-collection"},
                                 [] {});
    }

    void Write(LFX_XmlWriter& writer, int index) const override {
        writer.OpenParameters(index, "knotwork", "fill");
        writer.Open({"knotwork-effect"});
        writer.Open({"graphic-collection"});
        writer.Close(3);
    }
};

LFX_State LFX_KnotworkGenerator(const LFX_EffectParams&, LFX_LayerWork& work) {
    LFX_RendrixGeneration out;
    out.BeginMemory();
    out.GcCspace("RGB");
    out.Render(out.Draw(out.Path()));
    return work.TakeText(out);
}

} // namespace

constinit const LFX_EffectModule LFX_KnotworkModule = {"Knotwork",
                                                       LFX_ModuleKind::fill,
                                                       LFX_KnotworkParams::Create,
                                                       LFX_KnotworkGenerator,
                                                       {LFX_error_fill_module, knotwork_errors}};
