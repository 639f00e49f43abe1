// Glyphs as they appear on the screen, for one font at one size and in one direction. Texts that
// look alike share a set, and the context keeps the newest ones.
#pragma once

#include <memory>
#include <unordered_map>
#include <vector>

#include "albumist/screen/font_cache.h"
#include "albumist/screen/vwd.h"

// Rows from the top down, one byte a pixel: 0 to 4 quarters of it are covered.
struct vwd_glyph {
    int left = 0; // Of the upper left pixel, from the glyph's origin on the baseline.
    int top = 0;
    int width = 0;
    int height = 0;
    std::vector<uint8_t> levels;
};
constexpr int vwd_full_level = 4;

struct vwd_glyph_set {
    std::string face;
    int style = 0;
    int pixels = 0;
    bool grey = false;
    // From the font at its size, y upwards, to the screen, y downwards.
    vwd_matrix2 transform;

    std::shared_ptr<platform::ScreenFont> font;
    std::unordered_map<char32_t, vwd_glyph> glyphs;
    std::unordered_map<const platform::SizedFont*, vwd_rect> boxes;
};

struct vwd_glyph_cache {
    std::vector<std::shared_ptr<vwd_glyph_set>> sets; // The newest last.
};

std::shared_ptr<vwd_glyph_set> vwd_get_glyph_set(vwd_context& context, const std::string& face,
                                                 int pixels, int style, bool grey,
                                                 const vwd_matrix2& transform);
const vwd_glyph& vwd_get_glyph(vwd_glyph_set& set, char32_t character);
// Pixels around every glyph that comes from the same font as this one.
vwd_rect vwd_get_glyph_box(vwd_glyph_set& set, char32_t character);
