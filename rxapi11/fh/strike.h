// The characters of one typeface at one size, as far as they were needed.
#pragma once

#include "rxapi11/fh/typeface.h"

#include <array>
#include <unordered_map>

struct fh_raster;

struct fh_char final : Counted {
    ~fh_char() override;

    Ref<const fh_typeface> typeface;
    rip_linear matrix; // an em to pixels
    fh_code code;
    bool vertical = false;

    // In pixels, from the character's origin.
    Ref<const rip_path> outline;
    rip_point advance{};
    rip_box box{}; // empty for blanks

    mutable Ref<fh_raster> rasters; // see raster.h
};

struct fh_strike final : Counted {
    struct Place {
        Ref<const fh_char> character;
        bool lacking = false; // the typeface does not have it
    };

    // Most texts need no others than the first.
    static bool is_first(fh_code code) { return !code.is_glyph && uint32_t(code.value) < 256; }
    Place& place(fh_code code) {
        return is_first(code) ? first[size_t(code.value)]
                              : others[uint64_t(uint32_t(code.value)) << 1 | code.is_glyph];
    }

    Ref<const fh_typeface> typeface;
    rip_linear matrix;
    bool vertical = false;
    size_t count = 0; // of characters made
    std::array<Place, 256> first;

private:
    std::unordered_map<uint64_t, Place> others;
};
