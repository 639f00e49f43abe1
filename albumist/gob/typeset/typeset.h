// Sets text into lines. In goes rich text, or plain text with one font; out come runs, stretches of
// one font with the place of each character, and rules, the lines under and through them.
//
//     auto setting = Typeset_TypesetRTF(R"({\rtf1\qc Hello})", /*width=*/80);
//
// Lengths are millimetres from the top left corner of the box, and y grows downwards. Text is
// measured with the fonts that the composition library will draw it with. Any thread may call;
// the calls take turns.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace platform {
class Font;
struct TextFormat;
} // namespace platform

namespace typeset {

// The last character of a line that was broken is a run of its own, and so are tabs, which come as
// spaces.
struct Run {
    int box = 0;
    std::string face_in_use;
    std::string requested_face; // For characters that it lacks, the face that has them.
    bool bold = false;
    bool italic = false;
    bool is_installed = false;
    int character_set = 0;
    int pitch_and_family = 0;
    int half_points = 0;
    double x = 0;
    double baseline = 0;
    double x_end = 0;
    double line_top = 0;
    double ascent = 0; // Of the line.
    double descent = 0;
    bool ends_line = false;
    std::u32string codes;
    std::vector<double> advances; // From each character to the next.
    std::vector<double> glyph_widths;
};

struct Rule {
    int box = 0;
    double x0 = 0;
    double x1 = 0;
    double y = 0; // Of its middle.
    double thickness = 0;
    int half_points = 0;
};

struct Setting {
    std::vector<Run> runs;
    std::vector<Rule> rules;
    double widest_word = 0; // A shorter line would end within it.
};

struct Box {
    double width = 0;  // Without one above 0, only paragraphs end lines.
    double height = 0; // The last box takes all that is left, however high it is.
};

struct Layout {
    std::vector<Box> boxes;
    double tab_interval = 0;         // For where a paragraph has no stops; 15 unless above 0.
    double line_spacing = 1;         // Times the height of a line.
    std::vector<double> line_widths; // In place of the box's; the last serves for the rest.
    bool one_character_per_run = false;
};

struct PlainFont {
    std::string face = "Arial";
    int half_points = 40;
    bool bold = false;
    bool italic = false;
    int pitch_and_family = 0;
    int character_set = 1;
};

platform::TextFormat DefaultFormat(); // Of a text that names no font.

constexpr size_t most_characters = 200'000; // No page holds anything near that.

// Nothing when the text is damaged or too long, or the machine has no font.
std::optional<Setting> SetRichText(std::string_view rtf, const Layout& layout);

// The font that the composition library draws a face with; none only on a machine without fonts.
std::shared_ptr<const platform::Font> OpenDrawingFont(const std::string& face, bool bold,
                                                      bool italic);

} // namespace typeset

// For people, when a text could not be set because of its length.
std::optional<std::string> Typeset_TellTooLong(std::string_view rtf);

// Both set one box. In plain text a carriage return ends a paragraph.
std::optional<typeset::Setting> Typeset_TypesetRTF(std::string_view rtf, double width,
                                                   double tab_interval = 0,
                                                   double line_spacing = 1);
std::optional<typeset::Setting> Typeset_TypesetSimpleText(std::string_view text,
                                                          const typeset::PlainFont& font,
                                                          double width, double line_spacing = 1);

// Whether a font, or a bold one, is installed whose name contains these letters.
bool Typeset_FontExists(std::string_view name, bool need_bold);

// Fonts are opened when a text first needs them. Both of these let them go.
void Typeset_Init();
void Typeset_Term();
