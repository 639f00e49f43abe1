#include "albumist/LustraEffects/Lfx/knotwork.h"

#include "albumist/LustraEffects/Lfx/generation.h"
#include "albumist/LustraEffects/Lfx/xml.h"

namespace {

constexpr auto knotwork_errors = LFX_FillEffectErrors("General knotwork module error.",
                                                      "Outline too small for knotwork this size.");

LFX_State LFX_KnotworkGenerator(const LFX_EffectParams&, LFX_LayerWork& work) {
    LFX_RendrixGeneration out;
    out.BeginMemory();
    out.GcCspace("RGB");
    out.Render(out.Draw(out.Path()));
    return work.TakeText(out);
}

} // namespace

bool LFX_KnotworkParams::Read(LFX_XmlReader& reader, std::string_view) {
    return reader.ReadEffect("knotwork-effect",
                             {"packing", "placement", "render-order", "graphic-collection"}, [] {});
}

void LFX_KnotworkParams::Write(LFX_XmlWriter& writer, int index) const {
    writer.OpenParameters(index, "knotwork", "fill");
    writer.Open({"knotwork-effect"});
    writer.Open({"graphic-collection"});
    writer.Close(3);
}

constinit const LFX_EffectModule LFX_KnotworkModule = {"Knotwork",
                                                       LFX_ModuleKind::fill,
                                                       LFX_KnotworkParams::Create,
                                                       LFX_KnotworkGenerator,
                                                       {LFX_error_fill_module, knotwork_errors}};
