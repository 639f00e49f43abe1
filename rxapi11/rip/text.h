// Texts: characters with their places on the page.
#pragma once

#include "rxapi11/general/counted.h"
#include "rxapi11/general/geometry.h"

struct rip_path;

struct rip_character {
    Ref<const Counted> glyph; // an fh_char, see rxapi11/fh/character.h
    int32_t x = 0;            // of its origin, in whole pixels
    int32_t y = 0;
    rip_box box{}; // what it may cover, in pixels; empty for blanks
};

struct rip_text final : Counted {
    pool_vector<rip_character> characters;
};

// Texts made from others.
Ref<const rip_text> rip_text_range(const rip_text& text, size_t first, size_t count);
Ref<const rip_text> rip_text_concat(const rip_text& first, const rip_text& second);
// The outlines of all characters.
Ref<const rip_path> rip_text_to_path(const rip_text& text);
