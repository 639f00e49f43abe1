// A font at one size in pixels, with the widths and letter shapes that the font's own hints give
// there. All measures are whole pixels; y grows upwards from the baseline. Like its font it can be
// used from several threads at once.
#pragma once

#include <cstdint>
#include <memory>
#include <unordered_map>
#include <vector>

#include "platform/fonts/font.h"

typedef struct FT_SizeRec_* FT_Size;

namespace platform {

struct TextMetrics {
    int ascent = 0;
    int descent = 0; // Below the baseline, as a distance.
    int internal_leading = 0;
    int external_leading = 0;
    int average_width = 0;
    FontBox box;
    int underline_position = 0;
    int underline_width = 0;
};

// The room left of a glyph, the glyph and the room right of it. The outer two may be negative; the
// sum is its advance.
struct AbcWidths {
    int a = 0;
    int b = 0;
    int c = 0;
};

// A glyph as pixels: rows from the top down, `pitch` bytes apart. One-bit rows have the leftmost
// pixel in the highest bit, grey rows a byte of coverage for each pixel.
struct GlyphRaster {
    int left = 0; // Of the first column, from the glyph's origin.
    int top = 0;  // Of the first row's upper edge, above the baseline.
    int width = 0;
    int height = 0;
    int pitch = 0;
    std::vector<uint8_t> pixels;
};

enum class RasterKind { one_bit, grey };

// Turns a point of the glyph: (a x + c y, b x + d y).
struct GlyphTransform {
    double a = 1;
    double b = 0;
    double c = 0;
    double d = 1;
    bool operator==(const GlyphTransform&) const = default;
};

class SizedFont {
public:
    // `pixels` is the height of an em, from 1 to 8,192.
    SizedFont(std::shared_ptr<const Font> font, int pixels);
    ~SizedFont();
    SizedFont(const SizedFont&) = delete;
    SizedFont& operator=(const SizedFont&) = delete;

    const Font& font() const { return *font_; }
    int pixels() const { return pixels_; }
    const TextMetrics& metrics() const { return metrics_; }

    int Width(char32_t character) const;
    AbcWidths Abc(char32_t character) const;
    int Kerning(char32_t left, char32_t right) const;

    // Nothing when the glyph is damaged or too large to draw; a blank has no pixels.
    std::optional<GlyphRaster> Raster(char32_t character, RasterKind kind,
                                      const GlyphTransform& transform = {}) const;

private:
    struct Extent {
        int advance = 0;
        int left = 0;
        int width = 0;
    };

    bool Load(uint32_t glyph, RasterKind kind, bool hinted) const;
    Extent Measure(char32_t character) const;
    void ReadMetrics();
    int Scale(int units) const; // To the nearest pixel.

    std::shared_ptr<const Font> font_;
    int pixels_;
    FT_Size size_ = nullptr;
    TextMetrics metrics_;
    mutable std::unordered_map<char32_t, Extent> extents_; // Under the font's lock.
};

} // namespace platform
