// One of the small pictures that a particle effect scatters: a picture file as it is, a piece of
// clip art in some colour, or a part of a photo cut out by a mask. The last two are rendered into
// files in the particle folder, which is emptied at each start, so the description holds all that
// is needed to render them again. It names artwork by its path, and so keeps what is not on this
// computer.
#pragma once

#include <optional>
#include <string>
#include <variant>

#include "albumist/artwork/orchestrator/artwork.h"
#include "albumist/foundation/geometry.h"
#include "albumist/foundation/script_value.h"

struct PAR_ImageParInfo {};

struct PAR_ClipartParInfo {
    RC_Ptr<AO_Artwork> GetArtwork() const; // In this colour; null when it is missing.

    std::string artwork_file;
    uint32_t colour = 0;
};

struct PAR_MaskedImageParInfo {
    bool IsCropped() const;
    // Both are null when there is none or it is missing.
    static RC_Ptr<AO_Artwork> FindMask(const std::string& path);
    RC_Ptr<AO_Artwork> GetMask() const { return FindMask(artwork_file); }

    std::string image_file = {};
    std::string artwork_file = {}; // A photo frame.
    UT_Rect crop = {};             // In millimetres from the photo's centre.
};

// Albums store the place in this list as a particle's `type`.
using PAR_Picture = std::variant<PAR_ImageParInfo, PAR_ClipartParInfo, PAR_MaskedImageParInfo>;

struct PAR_ParticleInfo {
    // What stands in for 0, which would make a particle endlessly large.
    static constexpr double least_size = 0.1;
    static constexpr double least_size_factor = 0.005;

    // Nothing for a type that is not known. Throws at a value of the wrong type.
    static std::optional<PAR_ParticleInfo> FromScript(const ici::Value& structure);
    ici::Value ToScript() const;

    template <class Kind>
    const Kind* As() const {
        return std::get_if<Kind>(&picture);
    }
    bool IsRendered() const { return !As<PAR_ImageParInfo>(); } // Into the particle folder.
    bool HasFile() const { return !particle_file_path.empty(); }
    bool CanTilt() const { return HasFile() && tilt > 0; }
    double GetScale() const { return 2 * size * size_factor; } // Its picture is divided by this.
    std::string GetFullPath() const;

    PAR_Picture picture = {};
    int particle_index = -1; // Its place in the layer.
    double tilt = 0;
    bool is_tilted = false;
    std::string particle_file_path = {}; // Empty for a place that shows nothing.
    double size = 1;
    double size_factor = 0.5;
};
