// A text between reading and setting: a row of measured characters that ends with a paragraph mark.
// A reader sets the two current formats and adds characters; the layout then fills in their places.
// Lengths are engine points (fonts.h).
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "albumist/gob/typeset/fonts.h"
#include "platform/controls/rich_text.h"

namespace typeset {

// Ends the setting of a text that is damaged, too long, or has no font to be measured in.
struct Failure {};

struct FontEntry {
    std::string face;
    int character_set = 1;
    int pitch_and_family = 0;
    bool operator==(const FontEntry&) const = default;
};

enum Style : uint8_t {
    bold = 1,
    italic = 2,
    underline = 4,
    strike_through = 8,
    superscript = 16,
    subscript = 32,
};

struct CharacterFormat {
    bool Has(int styles) const { return (style & styles) != 0; }
    bool operator==(const CharacterFormat&) const = default;

    int font = 0; // Of the document's.
    int half_points = 48;
    int style = 0;
    int tracking = 0; // Hundredths of the size, added to each advance.
};

using platform::ParagraphFormat;
using platform::TabStop;

// What a stretch of characters has in common.
struct Look {
    CharacterFormat format;
    Sized size;
};

struct Character {
    enum Kind : uint8_t { letter, space, tab, paragraph_mark };

    char32_t code;
    Kind kind;
    uint32_t look;
    uint32_t paragraph;
    double advance;
    double glyph_width; // The advance without tracking.
    double x = 0;
};

class Document {
public:
    explicit Document(FontList& font_list) : font_list_(font_list) {}

    int AddFont(const FontEntry& font); // Answers its number.
    void Add(char32_t code);
    void EndParagraph();
    void Finish(); // With the last paragraph mark.

    const Look& LookOf(const Character& character) const { return looks_[character.look]; }
    const FontEntry& FontOf(const CharacterFormat& of) const { return fonts_[size_t(of.font)]; }
    const ParagraphFormat& ParagraphOf(const Character& character) const {
        return paragraphs_[character.paragraph];
    }
    double FullStopAdvance(const Character& like) const;

    CharacterFormat format;
    ParagraphFormat paragraph;
    std::vector<Character> characters;

private:
    void Append(char32_t code, Character::Kind kind, char32_t measured_as);
    Typeface& OwnTypeface();
    uint32_t LookIn(Typeface& typeface);

    FontList& font_list_;
    std::vector<FontEntry> fonts_ = {{default_face}};
    std::vector<Look> looks_;
    std::vector<ParagraphFormat> paragraphs_;
    size_t paragraph_start_ = 0;
    CharacterFormat own_format_; // What `own_typeface_` was found for.
    Typeface* own_typeface_ = nullptr;
};

} // namespace typeset
