#include "albumist/LustraEffects/Lfx/image.h"

#include "albumist/LustraEffects/Lfx/generation.h"
#include "albumist/LustraEffects/Lfx/picture.h"
#include "albumist/LustraEffects/Lfx/xml.h"

namespace {

constexpr auto image_errors =
    LFX_FillEffectErrors("General Image module error.", "Outline too small for Image this size.");

LFX_Element PathElement(std::string& path) {
    return {"image-path", {{"path", &path}}};
}

LFX_State LFX_ImageGenerator(const LFX_EffectParams& given, LFX_LayerWork& work) {
    const auto& params = static_cast<const LFX_ImageParams&>(given);
    if (params.path.find(LFX_ImageParams::no_picture) != params.path.npos)
        return LFX_State::done;
    if (!work.HasHeight())
        return LFX_State::failed;
    std::string path = LFX_FindImageFile(params.path, params.folder);
    if (path.empty())
        path = params.path; // The render will say that it is missing.
    const auto size = LFX_PictureSize(path, nullptr);

    LFX_RendrixGeneration out;
    out.BeginMemory();
    out.GcCspace("RGB");
    out.SaveMatrix();
    out.Scale(size ? LFX_page_units / size->x : 0, size ? LFX_page_units / size->y : 0);
    const LFX_Value drawn = out.Draw(out.Image(path));
    out.RestoreMatrix();
    out.Render(drawn);
    work.box->SetFromPoints({0, 0}, {1, 1});
    return work.TakeText(out);
}

} // namespace

LFX_Element LFX_ImageMargins::Element() {
    constexpr auto short_form = LFX_Notation::six_digits;
    return {"image-placement",
            {{"top", &top, short_form},
             {"left", &left, short_form},
             {"bottom", &bottom, short_form},
             {"right", &right, short_form}}};
}

bool LFX_ImageParams::Read(LFX_XmlReader& reader, std::string_view picture_folder) {
    folder = picture_folder;
    bool has_path = false;
    bool has_margins = false;
    for (const int depth = reader.tag_depth(); reader.NextIn(depth);) {
        has_path |= reader.Read(PathElement(path));
        has_margins |= reader.Read(margins.Element());
    }
    return has_path && has_margins;
}

void LFX_ImageParams::Write(LFX_XmlWriter& writer, int index) const {
    LFX_ImageParams written = *this;
    writer.OpenParameters(index, "Image", "fill");
    writer.Empty(PathElement(written.path), " />");
    writer.Empty(written.margins.Element(), " />");
    writer.Close();
}

constinit const LFX_EffectModule LFX_ImageModule = {"Image",
                                                    LFX_ModuleKind::fill,
                                                    LFX_ImageParams::Create,
                                                    LFX_ImageGenerator,
                                                    {LFX_error_fill_module, image_errors}};
