// The fonts of the typesetter, with all that was ever measured in them.
//
// Measures are taken in whole pixels at a large size, and then scaled to the size of the text.
// Widths come out 11 percent wider than the font has them; the scale from these "engine points" to
// millimetres takes about as much away again, from widths and heights alike.
#pragma once

#include <array>
#include <map>
#include <memory>
#include <string>
#include <tuple>
#include <unordered_map>

#include "platform/fonts/font.h"

namespace typeset {

constexpr const char* default_face = "Times New Roman";

// A face in one style, as it will be drawn.
class Typeface {
public:
    static constexpr int lacking = -1;

    Typeface(const std::string& face, bool bold, bool italic);

    // In the font's own units; `lacking` when it has no such character.
    int Advance(char32_t character);

    std::string requested_face; // Spelled the way the font does.
    std::string face_in_use;
    bool is_installed = false;
    std::shared_ptr<const platform::Font> font;
    int box_advance = 0; // Of what it draws for a character that it lacks.

private:
    static constexpr int unknown = -2;
    int Measure(char32_t character) const;

    std::array<int, 256> first_advances_;
    std::unordered_map<char32_t, int> other_advances_;
};

class FontList {
public:
    Typeface& Find(const std::string& face, bool bold, bool italic);
    // A typeface that has the character; none when nothing installed has.
    Typeface* FindWith(char32_t character, bool bold, bool italic);
    // Engine points in a millimetre; 0 on a machine without fonts.
    double UnitScale();
    // Texts can name any number of faces. Typefaces that were handed out end here.
    void ForgetIfCrowded();

private:
    std::map<std::tuple<std::string, bool, bool>, Typeface, std::less<>> typefaces_;
    std::unordered_map<char32_t, std::string> faces_with_;
    double unit_scale_ = 0;
};

// A typeface at one size, in engine points.
struct Sized {
    Sized(Typeface& face, int half_points, bool is_script);
    double Width(int advance) const; // Of so many of the font's units.

    Typeface* typeface;
    double em; // What tracking is a share of.
    double ascent, descent;
    double underline_position, underline_thickness; // Upwards from the baseline.

private:
    double Pixels(int units) const;

    int height_;         // Of the measured font, in pixels.
    double width_scale_; // Raised and lowered letters are narrower, but keep their line's height.
};

} // namespace typeset
