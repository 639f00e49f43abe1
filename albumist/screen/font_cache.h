// The fonts that a context has open, for measuring text and for drawing it.
#pragma once

#include <map>
#include <memory>
#include <string>
#include <tuple>

#include "albumist/screen/vwd.h"
#include "platform/draw/screen_font.h"

struct vwd_font_cache {
    using key = std::tuple<std::string, int, int>; // Face, pixels of an em, bold and italic.
    std::map<key, std::shared_ptr<platform::ScreenFont>> fonts;
};

// A cache that holds more fonts than this starts afresh.
constexpr size_t vwd_most_fonts = 50;
constexpr int vwd_largest_font = 4096;

// The matrix's scale across the baseline: the height of an em.
double vwd_font_scale(const vwd_matrix2& matrix);
// The same in whole pixels, at least 1.
int vwd_font_pixels(double scale);

std::shared_ptr<platform::ScreenFont>
vwd_font_cache_lookup(vwd_context& context, const std::string& face, int pixels, int style);
void vwd_font_cache_get_memory_usage(const vwd_font_cache& cache, vwd_memory_usage& usage);
