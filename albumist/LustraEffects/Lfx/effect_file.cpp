// Reading and writing the document and its layers. What stands inside "effectparams" is each
// module's own.
#include "albumist/LustraEffects/Lfx/document.h"
#include "albumist/LustraEffects/Lfx/library.h"
#include "albumist/LustraEffects/Lfx/xml.h"
#include "platform/base/file.h"

namespace {

LFX_Element RootElement(LFX_EffectInfo& info) {
    return {"lustra-effect",
            {{"ver", &info.version, LFX_Notation::one_decimal}, {"name", &info.name}}};
}

LFX_Element InfoElement(LFX_EffectInfo& info) {
    return {
        "info",
        {{"isfont", &info.isfont}, {"animation", &info.animation}, {"duration", &info.duration}}};
}

LFX_Element LayerElement(std::string& name, int& position) {
    return {"layer", {{"name", &name}, {"position", &position}}};
}

double InSinglePrecision(double value) {
    constexpr double most = std::numeric_limits<float>::max();
    return static_cast<float>(std::clamp(value, -most, most));
}

std::optional<LFX_LineSource> OpenEffectFile(const std::string& path) {
    std::error_code error;
    if (const auto text = platform::ReadFile(path, error))
        return LFX_LineSource::FromText(*text);
    return {};
}

} // namespace

bool LFX_Layer::Read(LFX_XmlReader& reader, std::string_view folder) {
    name = "Unnamed";
    int position = -1;
    reader.Read(LayerElement(name, position));
    bool sound = reader.Has("name") && position != -1;
    bool last_complete = false;
    bool any_module = false;
    const int depth = reader.tag_depth();
    while (reader.NextIn(depth)) {
        std::string effect;
        if (!reader.Read({"effectparams", {{"effect", &effect}}}) ||
            reader.tag_depth() != depth + 1)
            continue;
        last_complete = reader.Has("index") && reader.Has("effect") && reader.Has("type");
        if (!last_complete) {
            LFX_Errors().Set(LFX_error_loading, "Effect Parameters");
            continue;
        }
        auto params = LFX_Modules().CreateEffectParameters(LFX_Modules().FindModule(effect));
        if (!params) {
            LFX_Errors().Set(LFX_error_loading, effect + " layer");
            continue;
        }
        any_module = true;
        sound &= params->Read(reader, folder);
        AddEffectParams(std::move(params));
    }
    return sound && last_complete && any_module && reader.depth() < depth;
}

void LFX_Layer::Write(LFX_XmlWriter& writer, int position) const {
    std::string written_name = name;
    writer.Open(LayerElement(written_name, position));
    for (int index = 0; index < GetEffectParamsCount(); index++)
        if (params_[index])
            params_[index]->Write(writer, index);
    writer.Close();
}

bool LFX_EffectDocument::ReadFile(const std::string& file, std::string_view folder) {
    auto source = OpenEffectFile(file);
    if (!source)
        return false;
    path = file;
    return Read(std::move(*source), folder, "file " + file);
}

bool LFX_EffectDocument::ReadStream(std::span<const std::string> lines, std::string_view folder) {
    return Read(LFX_LineSource(lines), folder, "string array ");
}

bool LFX_EffectDocument::Read(LFX_LineSource source, std::string_view folder,
                              const std::string& source_name) {
    if (!layers_)
        return false;
    if (folder.empty())
        folder = LFX_Library::Instance()->folders().graphics;
    ResetInfo();
    const int layers_before = GetLayerCount();
    LFX_XmlReader reader(std::move(source));
    for (bool in_root = false; reader.NextIn(0);) {
        in_root |= reader.Read(RootElement(info));
        if (!in_root || reader.Read(InfoElement(info)))
            continue;
        if (reader.Is("thumbnail")) {
            ReadThumbnail(reader);
        } else if (reader.Is("layer")) {
            auto layer = std::make_unique<LFX_Layer>();
            if (layer->Read(reader, folder) && layer->SelectParams(-1))
                layers_->AddLayer(std::move(layer));
        }
    }
    info.version = InSinglePrecision(info.version);
    info.duration = InSinglePrecision(info.duration);
    if (!reader.failed() && GetLayerCount() > layers_before)
        return true;
    LFX_Errors().Set(LFX_error_loading, "layers");
    LFX_Errors().SetAround(LFX_error_loading, source_name);
    return false;
}

bool LFX_EffectDocument::ReadThumbnail(LFX_XmlReader& reader) {
    LFX_ImageData thumbnail;
    if (!thumbnail.ReadThumbnail(reader))
        return false;
    SetPicture(std::move(thumbnail));
    return true;
}

bool LFX_EffectDocument::ReadOwnFile() {
    auto source = OpenEffectFile(path);
    return source && ReadOnlyThumbnail(std::move(*source));
}

bool LFX_EffectDocument::ReadStreamNoFolder(std::span<const std::string> lines) {
    return ReadOnlyThumbnail(LFX_LineSource(lines));
}

bool LFX_EffectDocument::ReadOnlyThumbnail(LFX_LineSource source) {
    LFX_XmlReader reader(std::move(source));
    bool read = false;
    for (bool in_root = false; reader.NextIn(0);) {
        in_root |= reader.Is("lustra-effect");
        if (in_root && reader.Is("thumbnail")) {
            SetPicture({});
            read = ReadThumbnail(reader);
            break;
        }
    }
    if (GetPicture())
        GetPicture()->SetFileName(path);
    return read;
}

std::string LFX_EffectDocument::FileText() const {
    LFX_XmlWriter writer;
    LFX_EffectInfo written_info = info;
    writer.Open(RootElement(written_info));
    if (GetPicture()) {
        writer.ShiftIndent(-1);
        GetPicture()->WriteThumbnail(writer);
        writer.ShiftIndent(1);
    }
    for (int index = 0; index < GetLayerCount(); index++)
        layers_->GetLayer(index)->Write(writer, index);
    writer.Close();
    std::string text = writer.text();
    text.pop_back(); // The last line has no line break.
    return text;
}

bool LFX_EffectDocument::WriteFile(const std::string& file) const {
    if (!layers_)
        return false;
    std::error_code error;
    if (platform::WriteFile(file, FileText(), error))
        return true;
    LFX_Errors().Set(LFX_error_writing, file);
    return false;
}
