#include "albumist/LustraEffects/Lfx/knotwork.h"

#include "albumist/LustraEffects/Lfx/generation.h"
#include "albumist/LustraEffects/Lfx/xml.h"

namespace {

constexpr auto knotwork_errors = LFX_FillEffectErrors("General knotwork module error.",
                                                      "Outline too small for knotwork this size.");
// What a file has to hold. Nothing in them counts.
constexpr std::string_view knotwork_parts[] = {"packing", "placement", "render-order",
                                               "graphic-collection"};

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
                             {std::begin(knotwork_parts), std::end(knotwork_parts)}, [] {});
}

void LFX_KnotworkParams::Write(LFX_XmlWriter& writer, int index) const {
    writer.OpenParameters(index, "knotwork", "fill");
    writer.Open({"knotwork-effect"});
    for (const std::string_view part : knotwork_parts)
        writer.Empty({part});
    writer.Close(2);
}

constinit const LFX_EffectModule LFX_KnotworkModule = {"Knotwork",
                                                       LFX_ModuleKind::fill,
                                                       LFX_KnotworkParams::Create,
                                                       LFX_KnotworkGenerator,
                                                       {LFX_error_fill_module, knotwork_errors}};
