// One of the small pictures that a particle effect scatters: a picture file as it is, a piece of
// clip art in some colour, or a part of a photo cut out by a mask. The last two are rendered into
// files in the particle folder, which is emptied at each start, so the description holds all that
// is needed to render them again.
#pragma once

#include <optional>
#include <string>

#include "albumist/foundation/geometry.h"
#include "albumist/foundation/script_value.h"

struct PAR_ParticleInfo {
    enum Type { image, clipart, masked_image };
    // What stands in for 0, which would make a particle endlessly large.
    static constexpr double least_size = 0.1;
    static constexpr double least_size_factor = 0.005;

    // Nothing for a type that is not known. Throws at a value of the wrong type.
    static std::optional<PAR_ParticleInfo> FromScript(const ici::Value& structure);
    ici::Value ToScript() const;

    bool HasFile() const { return !particle_file_path.empty(); }
    std::string GetFullPath() const;

    Type type = image;
    int particle_index = -1; // Its place in the layer.
    double tilt = 0;
    bool is_tilted = false;
    std::string particle_file_path = {}; // Empty for a place that shows nothing.
    double size = 1;
    double size_factor = 0.5;

    std::string artwork_file = {}; // The kit of the clip art or of the mask.
    uint32_t colour = 0;           // Of the clip art.
    std::string image_file = {};   // The photo,
    UT_Rect crop = {};             // and its part in millimetres from its centre; empty for all.
};
