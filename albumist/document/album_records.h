// Plain records that travel between the album's document and those who work with it.
#pragma once

#include <cstdint>
#include <string>

#include "ici/ici.h"

// As a coordinate: the album chooses the place.
constexpr double no_position = -1.0;

struct AB_PhotoToAdd {
    std::string path;
    std::string caption = {};
    bool has_details = false; // The caption, the time and the rotation were given.
    double time_stamp = 0;
    double rotation = 0; // Degrees.
};

struct PhotoAdjustments {
    double colour = 0;
    double brightness = 0;
    double contrast = 0;
    bool optimise = false; // The two automatic corrections.
    bool correct_tone = false;
};

enum class ArtKind { page_border, photo_frame, text_frame, clipart, count };

// A piece of artwork, in its own colours or in another.
struct ArtChoice {
    std::string path; // From the art folder; empty for none.
    bool recoloured = false;
    uint32_t colour = 0;
};

// What the text editor starts with.
struct AlbumTextInfo {
    std::string rtf;
    uint32_t colour = 0;
    uint32_t default_colour = 0; // The one that the text's frame suggests.
    double width = 0;
    bool user_colour = false;
    bool is_empty = false;
    bool is_placeholder = false; // Words of the program's that wait for the person's own.
    ici::Root effect;
};

// What it ends with.
struct AlbumTextEdit {
    std::string rtf;
    std::string text;
    uint32_t colour = 0;
    double width = 0;
    bool was_resized = false;
    bool user_colour = false;
    std::string family; // As rich text names it: "swiss", "roman"...
    int charset = 0;
    std::string face;
    double point_size = 0;
    bool bold = false;
    bool italic = false;
    bool underline = false;
    ici::Root effect;
    bool is_placeholder = false; // The words are still the program's.
};
