// One piece of artwork as it is handed between the lists, the effect dialogs and the album.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "albumist/document/album_records.h"
#include "albumist/foundation/reference.h"

struct AO_Artwork : RC_Base {
    ArtKind kind = ArtKind::page_border;
    std::string group; // In the person's language.
    std::string name;
    std::string kit_path;       // From the art folder; empty for "no border" and "no frame".
    std::string effect_file;    // Empty without a decorative effect.
    std::string thumbnail_path; // A JPEG file, which need not exist.
    // Packed RGB.
    std::vector<uint32_t> recommended_colours;
    uint32_t base_colour = 0;
    uint32_t colour = 0; // The one to apply.

    bool IsRecolourable() const { return !recommended_colours.empty(); }
    ArtChoice GetChoice() const { return {kit_path, IsRecolourable(), colour}; }
    RC_Ptr<AO_Artwork> Clone() const { return RC_Make<AO_Artwork>(*this); }
};
