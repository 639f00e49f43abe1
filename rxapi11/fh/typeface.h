// Typefaces: where the outlines and measures of characters come from. There are installed ones
// (installed.h) and those that a job draws itself (user_typeface.h).
//
// An em has `units_per_em` units, and y grows upwards from the baseline.
#pragma once

#include "platform/fonts/font.h"
#include "rxapi11/general/matrix.h"
#include "rxapi11/general/path.h"
#include "rxapi11/general/stroke.h"

// A character by its Unicode code or, with `is_glyph`, by its number in the typeface. The code -1
// is what the typeface shows for characters that it lacks.
struct fh_code {
    int32_t value = 0;
    bool is_glyph = false;
    friend auto operator<=>(const fh_code&, const fh_code&) = default;
};
inline constexpr fh_code fh_missing_character = {-1, false};

// The point of a character that is put on the line, and the way from there to the next character's.
struct fh_setting {
    rip_double_point origin{};
    rip_double_point advance{};
};

struct fh_shape {
    Ref<const rip_path> outline;
    fh_setting setting;
};

struct fh_font_information {
    const char* type;
    platform::FontMetrics metrics;

    // Parts of an em.
    double ascender() const { return double(metrics.ascender) / metrics.units_per_em; }
    double descender() const { return double(metrics.descender) / metrics.units_per_em; }
};

class fh_effects_typeface;

class fh_typeface : public Counted {
public:
    fh_typeface(int32_t units_per_em, rip_draw_style fill_rule)
        : units_per_em(units_per_em), fill_rule(fill_rule) {}

    virtual bool has(fh_code code) const = 0;
    // These want a character that the typeface has. Nothing when it is damaged.
    virtual std::optional<fh_shape> shape(fh_code code, bool vertical) const = 0;
    virtual std::optional<platform::GlyphMetrics> measure(fh_code code) const = 0;
    // What the advance of `left` changes by when `right` follows on the same line.
    virtual double kerning(fh_code, fh_code) const { return 0; }

    // The next character after a code, -1 after the last.
    virtual int32_t next_code(int32_t code) const = 0;
    // The character with this glyph, or nothing.
    virtual std::optional<int32_t> code_of_glyph(int32_t) const { return std::nullopt; }
    virtual bool is_symbol_font() const { return false; }
    virtual fh_font_information information() const = 0;

    const int32_t units_per_em;
    const rip_draw_style fill_rule;

    // This typeface as an effects font, if it is one. Every character that is drawn asks for it.
    const fh_effects_typeface* effects_typeface = nullptr;

    // The fonts that it is part of. Characters of a typeface without any are kept only when it will
    // be found again, by the name of an installed font.
    int32_t fonts = 0;
    bool can_return = false;
};
