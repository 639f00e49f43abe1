// The plain values that settings have. All lengths are millimetres. The numbers of the enumerations
// are stored in albums and preferences.
#pragma once

#include <array>
#include <string>
#include <vector>

enum class ASG_AlbumType {
    free_layout = 1, // Pages laid out at will; the only type that is bound into booklets.
    contact_sheet = 2,
    photo_size = 3, // As many prints of one size as fit.
    rows_and_columns = 4,
    one_photo = 5,
    fixed_layout = 6, // The places are those of a perforated paper or of a special printer.
};

// Whether the settings decide where photos lie.
constexpr bool ASG_IsFixedAlbumType(ASG_AlbumType type) {
    return type >= ASG_AlbumType::photo_size;
}

// Whether the page is divided into equal cells.
constexpr bool ASG_IsGridAlbumType(ASG_AlbumType type) {
    return type == ASG_AlbumType::rows_and_columns || type == ASG_AlbumType::one_photo;
}

enum class PP_Orientation { landscape = 0, portrait = 1 };

// Interleaved sheets are nested into one booklet; the others are folded one by one.
enum class ASG_Binding {
    none = 0,
    left = 1,
    top = 2,
    left_interleaved = 3,
    top_interleaved = 4,
    count
};

constexpr bool ASG_IsBoundLeft(ASG_Binding binding) {
    return binding == ASG_Binding::left || binding == ASG_Binding::left_interleaved;
}
constexpr bool ASG_IsBoundTop(ASG_Binding binding) {
    return binding == ASG_Binding::top || binding == ASG_Binding::top_interleaved;
}
constexpr bool ASG_IsInterleaved(ASG_Binding binding) {
    return binding >= ASG_Binding::left_interleaved;
}

// Which margins change places on every other page.
enum class ASG_SwapMode { none = 0, left_and_right = 1, top_and_bottom = 2 };

// How far a print to the edge reaches beyond the paper.
enum class PP_Overprint { none = 0, small = 1, medium = 2, large = 3, count };

enum class PP_Duplex { simplex = 1, long_edge = 2, short_edge = 3 };

// The levels of print quality, in dots per inch.
constexpr int PP_draft_quality = 100;
constexpr int PP_normal_quality = 200;
constexpr int PP_best_quality = 400;

struct ASG_Size {
    double height = 0;
    double width = 0;

    ASG_Size Turned() const { return {width, height}; }
    bool operator==(const ASG_Size&) const = default;
};

enum ASG_Side { ASG_top, ASG_bottom, ASG_left, ASG_right };
constexpr ASG_Side ASG_all_sides[] = {ASG_top, ASG_bottom, ASG_left, ASG_right};

constexpr ASG_Side OppositeSide(ASG_Side side) {
    constexpr ASG_Side opposite[] = {ASG_bottom, ASG_top, ASG_right, ASG_left};
    return opposite[side];
}

using ASG_Margins = std::array<double, 4>; // By ASG_Side.
using ASG_Names = std::vector<std::string>;

// Within 0.0001 mm.
bool IsNearlyEqual(const ASG_Size& a, const ASG_Size& b);
bool IsNearlyEqual(const ASG_Margins& a, const ASG_Margins& b);
bool IsNearlyEqualEitherWay(const ASG_Size& a, const ASG_Size& b); // As they stand, or turned.

// What is left of a page inside margins.
ASG_Size ASG_Inside(const ASG_Size& page, const ASG_Margins& margins);
// Turned, if need be, to stand or to lie.
ASG_Size ASG_Oriented(const ASG_Size& size, PP_Orientation orientation);
