#include "albumist/artwork/effects/particle_info.h"

#include <cmath>

#include "albumist/artwork/effects/effect_file.h"
#include "albumist/foundation/colour.h"
#include "albumist/foundation/script_call.h"

std::optional<PAR_ParticleInfo> PAR_ParticleInfo::FromScript(const ici::Value& structure) {
    const auto text = [&](const ici::Value& key) {
        return std::string(ICI_2string(ICI_Fetch(structure, key)));
    };
    const auto real = [&](const ici::Value& key) { return ICI_FetchFloat(structure, key); };
    const int stored_type = ICI_FetchInt(structure, "type"_key);
    if (stored_type < image || stored_type > masked_image)
        return std::nullopt;

    PAR_ParticleInfo particle;
    particle.type = static_cast<Type>(stored_type);
    particle.particle_index = ICI_FetchInt(structure, "particle_index"_key);
    particle.particle_file_path = text("particle_file_path"_key);
    particle.tilt = real("tilt"_key);
    particle.is_tilted = particle.tilt != 0 && ICI_FetchFlag(structure, "is_tilted"_key);
    particle.size = real("size"_key);
    particle.size_factor = real("size_factor"_key);
    if (particle.size == 0)
        particle.size = least_size;
    if (particle.size_factor == 0)
        particle.size_factor = least_size_factor;

    if (particle.type != image)
        particle.artwork_file = text("artwork_file"_key);
    if (particle.type == clipart && !ICI_Fetch(structure, "L"_key).is_null())
        particle.colour = UT_LabToRGB(real("L"_key), real("a"_key), real("b"_key));
    if (particle.type == masked_image) {
        particle.image_file = text("image_file"_key);
        particle.crop = {.xmin = std::trunc(real("xmin"_key)),
                         .xmax = std::trunc(real("xmax"_key)),
                         .ymin = std::trunc(real("ymin"_key)),
                         .ymax = std::trunc(real("ymax"_key))};
    }
    return particle;
}

ici::Value PAR_ParticleInfo::ToScript() const {
    const ici::Value structure = Scripting().make_struct();
    const auto set = [&](const ici::Value& key, const auto& value) {
        ICI_Assign(structure, key, script::ToValue(value));
    };
    set("type"_key, type);
    set("particle_index"_key, particle_index);
    set("is_tilted"_key, is_tilted);
    set("tilt"_key, tilt);
    set("particle_file_path"_key, particle_file_path);
    set("size"_key, size);
    set("size_factor"_key, size_factor);
    if (type != image)
        set("artwork_file"_key, artwork_file);
    if (type == clipart) {
        const UT_Lab lab = UT_RGBToLab(colour);
        set("L"_key, lab.L);
        set("a"_key, lab.a);
        set("b"_key, lab.b);
    }
    if (type == masked_image) {
        set("image_file"_key, image_file);
        set("xmin"_key, crop.xmin);
        set("ymin"_key, crop.ymin);
        set("xmax"_key, crop.xmax);
        set("ymax"_key, crop.ymax);
    }
    return structure;
}

std::string PAR_ParticleInfo::GetFullPath() const {
    const std::string& path = particle_file_path;
    if (path.empty() || path.find(':') != path.npos || path.find("\\\\") != path.npos)
        return path;
    const std::string folder = type == image ? L4A_GetEffectsRoot() : L4A_GetParticleTempPath();
    return folder + (path.starts_with('\\') ? "" : "\\") + path;
}
