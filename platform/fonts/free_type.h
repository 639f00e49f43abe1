// FreeType's library object, for the files of this folder. Faces are opened and closed one at a
// time; each is used under its font's lock.
#pragma once

#include <ft2build.h>
#include <mutex>

#include FT_FREETYPE_H

namespace platform {

struct FreeType {
    FT_Library library = nullptr;
    std::mutex mutex;
};

FreeType& GetFreeType();

// How far a slanted letter leans: its x grows by this part of its y (16.16 fixed point, 12
// degrees).
constexpr FT_Fixed slant = 0x366A;
constexpr double slant_degrees = 12;

// A made bold letter is thicker by this part of an em.
constexpr int bold_part_of_em = 24;

} // namespace platform
