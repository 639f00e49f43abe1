// The installed fonts, and the choice of one for {face, weight, italic, character set}.
//
// A face matches by its exact name without regard to case, or it is not there; nothing is put in
// its place unasked. "Arial", "Times New Roman" and "Courier New" are the exception, because the
// composition library cannot do without them: when they are not installed, fonts of the same widths
// are listed under these names too, or else any others. And the usual Japanese and Chinese faces
// ("MS Gothic", "SimSun" and their kin) are not listed, but a request for one gets an installed
// font that has those characters.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace platform {

// Character sets as font descriptions number them.
enum CharacterSet {
    ansi_charset = 0,
    default_charset = 1,
    symbol_charset = 2,
    shift_jis_charset = 128,
    hangul_charset = 129,
    chinese_simplified_charset = 134,
    chinese_traditional_charset = 136,
    greek_charset = 161,
    turkish_charset = 162,
    vietnamese_charset = 163,
    hebrew_charset = 177,
    arabic_charset = 178,
    baltic_charset = 186,
    russian_charset = 204,
    thai_charset = 222,
    east_europe_charset = 238,
};

struct InstalledFont {
    std::string face;      // "Arial"
    std::string full_name; // "Arial Bold"
    int weight = 400;      // 100 thin to 900 black.
    bool italic = false;
    bool fixed_pitch = false;
    std::vector<int> character_sets;
    std::string path; // In the program's form.
    long index = 0;   // Of the font within its file.
};

// All scalable fonts in order of their faces, weights and slants. Read once, on first use.
const std::vector<InstalledFont>& InstalledFonts();

struct FontRequest {
    std::string face; // A leading @ (a font for vertical lines) does not count.
    int weight = 400;
    bool italic = false;
    int character_set = default_charset;
};

struct FontChoice {
    const InstalledFont* font = nullptr;
    bool make_bold = false;   // The face has no such style, so it is drawn thicker
    bool make_italic = false; // or slanted.
};

// The installed font for a request; its face may also be a full name such as "Arial Bold".
std::optional<FontChoice> ChooseFont(const FontRequest& request);

// The face that shows a text whose own font is not installed: one that has the character set.
std::string SubstituteFace(int character_set);

} // namespace platform
