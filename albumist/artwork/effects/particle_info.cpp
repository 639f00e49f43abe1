#include "albumist/artwork/effects/particle_info.h"

#include <cmath>

#include "albumist/artwork/effects/effect_file.h"
#include "albumist/artwork/orchestrator/art_orchestrator.h"
#include "albumist/foundation/colour.h"
#include "albumist/foundation/script_call.h"

namespace {

enum StoredParticleType { image_particle, clipart_particle, masked_image_particle };

RC_Ptr<AO_Artwork> FindArtwork(ArtKind kind, const std::string& path) {
    AO_ArtOrchestrator* art = AO_ArtOrchestrator::Current();
    return art && !path.empty() ? art->FindArtworkByPath(kind, path) : nullptr;
}

std::string FetchText(const ici::Value& structure, const ici::Value& key) {
    return std::string(ICI_2string(ICI_Fetch(structure, key)));
}

PAR_ClipartParInfo ReadClipart(const ici::Value& structure) {
    PAR_ClipartParInfo clipart{FetchText(structure, "artwork_file"_key)};
    if (!ICI_Fetch(structure, "L"_key).is_null())
        clipart.colour =
            UT_LabToRGB(ICI_FetchFloat(structure, "L"_key), ICI_FetchFloat(structure, "a"_key),
                        ICI_FetchFloat(structure, "b"_key));
    return clipart;
}

PAR_MaskedImageParInfo ReadMaskedImage(const ici::Value& structure) {
    const auto side = [&](const ici::Value& key) {
        return std::trunc(ICI_FetchFloat(structure, key));
    };
    return {.image_file = FetchText(structure, "image_file"_key),
            .artwork_file = FetchText(structure, "artwork_file"_key),
            .crop = {.xmin = side("xmin"_key),
                     .xmax = side("xmax"_key),
                     .ymin = side("ymin"_key),
                     .ymax = side("ymax"_key)}};
}

} // namespace

RC_Ptr<AO_Artwork> PAR_ClipartParInfo::GetArtwork() const {
    RC_Ptr<AO_Artwork> artwork = FindArtwork(ArtKind::clipart, artwork_file);
    if (artwork)
        artwork->colour = colour;
    return artwork;
}

bool PAR_MaskedImageParInfo::IsCropped() const {
    constexpr double least_crop = 0.00001;
    return crop.Width() >= least_crop || crop.Height() >= least_crop;
}

RC_Ptr<AO_Artwork> PAR_MaskedImageParInfo::FindMask(const std::string& path) {
    return FindArtwork(ArtKind::photo_frame, path);
}

std::optional<PAR_ParticleInfo> PAR_ParticleInfo::FromScript(const ici::Value& structure) {
    PAR_ParticleInfo particle;
    switch (ICI_FetchInt(structure, "type"_key)) {
    case image_particle:
        break;
    case clipart_particle:
        particle.picture = ReadClipart(structure);
        break;
    case masked_image_particle:
        particle.picture = ReadMaskedImage(structure);
        break;
    default:
        return std::nullopt;
    }
    particle.particle_index = ICI_FetchInt(structure, "particle_index"_key);
    particle.particle_file_path = FetchText(structure, "particle_file_path"_key);
    particle.tilt = ICI_FetchFloat(structure, "tilt"_key);
    particle.is_tilted = particle.tilt != 0 && ICI_FetchFlag(structure, "is_tilted"_key);
    particle.size = ICI_FetchFloat(structure, "size"_key);
    particle.size_factor = ICI_FetchFloat(structure, "size_factor"_key);
    if (particle.size == 0)
        particle.size = least_size;
    if (particle.size_factor == 0)
        particle.size_factor = least_size_factor;
    return particle;
}

ici::Value PAR_ParticleInfo::ToScript() const {
    const ici::Value structure = Scripting().make_struct();
    const auto set = [&](const ici::Value& key, const auto& value) {
        ICI_Assign(structure, key, script::ToValue(value));
    };
    set("type"_key, static_cast<int>(picture.index()));
    set("particle_index"_key, particle_index);
    set("is_tilted"_key, is_tilted);
    set("tilt"_key, tilt);
    set("particle_file_path"_key, particle_file_path);
    set("size"_key, size);
    set("size_factor"_key, size_factor);
    if (const auto* clipart = As<PAR_ClipartParInfo>()) {
        const UT_Lab lab = UT_RGBToLab(clipart->colour);
        set("artwork_file"_key, clipart->artwork_file);
        set("L"_key, lab.L);
        set("a"_key, lab.a);
        set("b"_key, lab.b);
    } else if (const auto* photo = As<PAR_MaskedImageParInfo>()) {
        set("image_file"_key, photo->image_file);
        set("artwork_file"_key, photo->artwork_file);
        set("xmin"_key, photo->crop.xmin);
        set("ymin"_key, photo->crop.ymin);
        set("xmax"_key, photo->crop.xmax);
        set("ymax"_key, photo->crop.ymax);
    }
    return structure;
}

std::string PAR_ParticleInfo::GetFullPath() const {
    const std::string& path = particle_file_path;
    if (path.empty() || path.find(':') != path.npos || path.find("\\\\") != path.npos)
        return path;
    const std::string folder = IsRendered() ? L4A_GetParticleTempPath() : L4A_GetEffectsRoot();
    return folder + (path.starts_with('\\') ? "" : "\\") + path;
}
