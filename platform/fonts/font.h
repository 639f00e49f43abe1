// An open font and what it says in its own units, of which an em has `units_per_em`: y grows
// upwards from the baseline. For whole pixels see sized_font.h.
//
// A font can be used from several threads at once. A character that it lacks has glyph 0, the empty
// box that the font draws in its place.
#pragma once

#include <cstdint>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>
#include <system_error>
#include <vector>

// FreeType's own types, so that its headers stay out of this one.
typedef struct FT_FaceRec_* FT_Face;

namespace platform {

class PairKerning;

struct FontBox {
    int x_min = 0;
    int y_min = 0;
    int x_max = 0;
    int y_max = 0;
};

struct FontMetrics {
    int units_per_em = 0;
    int ascender = 0;  // For setting lines, as the font's designer meant it
    int descender = 0; // (below the baseline, so usually negative)
    int line_gap = 0;
    int windows_ascent = 0;  // The room that a line takes on the screen,
    int windows_descent = 0; // both as distances from the baseline.
    int external_leading = 0;
    FontBox box;             // Holds every glyph.
    double italic_angle = 0; // In degrees, counted against the clock.
    int underline_position = 0;
    int underline_width = 0;
    int strikeout_position = 0;
    int strikeout_width = 0;
};

struct GlyphMetrics {
    int advance_width = 0;
    int advance_height = 0;
    int top_side_bearing = 0;
    FontBox box;
};

struct OutlinePoint {
    double x = 0;
    double y = 0;
};

// A line has its end in points[0]; curves have their control points first.
struct OutlineSegment {
    enum Kind { line, quadratic, cubic } kind = line;
    OutlinePoint points[3];
};

// Closed: after the last segment it goes back to its start.
struct OutlineContour {
    OutlinePoint start;
    std::vector<OutlineSegment> segments;
};
using GlyphOutline = std::vector<OutlineContour>;

// What is done to a font that lacks a style.
struct FontChange {
    bool make_bold = false;
    bool make_italic = false;
};

class Font {
public:
    // None, with an error, when the file is missing or no font that can be drawn at any size.
    static std::shared_ptr<Font> FromFile(std::string_view path, long index, FontChange change,
                                          std::error_code& error);
    static std::shared_ptr<Font> FromMemory(std::string contents, long index, FontChange change,
                                            std::error_code& error);
    ~Font();

    const FontMetrics& metrics() const { return metrics_; }
    // Such a font has pictures instead of letters; the byte b is its character 0xF000 + b.
    bool is_symbol_font() const { return symbol_; }

    uint32_t GlyphOf(char32_t character) const;
    // The next character that the font has after `character`; -1 before the first and after the
    // last.
    int64_t NextCharacter(int64_t character) const;

    std::optional<GlyphMetrics> Measure(uint32_t glyph) const;
    // What the advance of `left` changes by when `right` follows.
    int Kerning(uint32_t left, uint32_t right) const;
    // Nothing when the glyph is damaged; a blank has no contours.
    std::optional<GlyphOutline> Outline(uint32_t glyph) const;

private:
    friend class SizedFont;

    Font(FT_Face face, std::string contents, FontChange change);
    static std::shared_ptr<Font> Accept(FT_Face face, std::string contents, FontChange change,
                                        std::error_code& error);
    void ChooseCharacterMap();
    void ReadMetrics();
    // These two must be called under the lock.
    uint32_t FindGlyph(char32_t character) const;
    bool LoadUnscaled(uint32_t glyph) const;

    mutable std::mutex mutex_; // FreeType lets one thread at a time use a face.
    std::string contents_;     // Of a font from memory; the face reads it all its life.
    FT_Face face_;
    FontChange change_;
    bool symbol_ = false;
    FontMetrics metrics_;
    std::unique_ptr<PairKerning> pairs_;
};

} // namespace platform
