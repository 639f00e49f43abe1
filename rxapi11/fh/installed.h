// Typefaces that are font files.
#pragma once

#include "rxapi11/fh/typeface.h"

#include <memory>
#include <unordered_map>

class fh_installed_typeface final : public fh_typeface {
public:
    explicit fh_installed_typeface(std::shared_ptr<const platform::Font> font);

    bool has(fh_code code) const override;
    std::optional<fh_shape> shape(fh_code code, bool vertical) const override;
    std::optional<platform::GlyphMetrics> measure(fh_code code) const override;
    double kerning(fh_code left, fh_code right) const override;
    int32_t next_code(int32_t code) const override;
    std::optional<int32_t> code_of_glyph(int32_t glyph) const override;
    bool is_symbol_font() const override { return font->is_symbol_font(); }
    fh_font_information information() const override { return {"TrueType", font->metrics()}; }

    const std::shared_ptr<const platform::Font> font;

private:
    uint32_t glyph_of(fh_code code) const;

    mutable std::unordered_map<uint32_t, int32_t> codes; // by glyph, made when first asked for
};
