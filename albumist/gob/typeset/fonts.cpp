#include "albumist/gob/typeset/fonts.h"

#include <algorithm>
#include <cmath>

#include "albumist/gob/typeset/typeset.h"
#include "platform/base/text.h"
#include "platform/fonts/coverage.h"
#include "platform/fonts/font_cache.h"

namespace typeset {
namespace {

platform::FontRequest RequestFor(const std::string& face, bool bold, bool italic) {
    return {face, bold ? 700 : 400, italic};
}

} // namespace

std::shared_ptr<const platform::Font> OpenDrawingFont(const std::string& face, bool bold,
                                                      bool italic) {
    // The substitute is Arial, and so is the "SanSerif" that page text falls back to.
    return platform::OpenFontOrSubstitute(RequestFor(face, bold, italic));
}

Typeface::Typeface(const std::string& face, bool bold, bool italic)
    : requested_face(face), face_in_use(face), font(OpenDrawingFont(face, bold, italic)) {
    first_advances_.fill(unknown);
    if (const auto choice = platform::ChooseFont(RequestFor(face, bold, italic))) {
        is_installed = true;
        face_in_use = choice->font->face;
        if (platform::EqualNoCase(face, face_in_use))
            requested_face = face_in_use;
    }
    if (font)
        box_advance = font->Measure(0).value_or(platform::GlyphMetrics()).advance_width;
}

int Typeface::Measure(char32_t character) const {
    const uint32_t glyph = font ? font->GlyphOf(character) : 0;
    const auto metrics = glyph != 0 ? font->Measure(glyph) : std::nullopt;
    return metrics ? std::max(metrics->advance_width, 0) : lacking;
}

int Typeface::Advance(char32_t character) {
    int& advance = character < first_advances_.size()
                       ? first_advances_[character]
                       : other_advances_.try_emplace(character, unknown).first->second;
    if (advance == unknown)
        advance = Measure(character);
    return advance;
}

Typeface& FontList::Find(const std::string& face, bool bold, bool italic) {
    const auto found = typefaces_.find(std::tie(face, bold, italic));
    if (found != typefaces_.end())
        return found->second;
    return typefaces_.try_emplace({face, bold, italic}, face, bold, italic).first->second;
}

Typeface* FontList::FindWith(char32_t character, bool bold, bool italic) {
    const auto [entry, is_new] = faces_with_.try_emplace(character);
    if (is_new)
        entry->second = platform::FaceWithCharacter(character);
    if (entry->second.empty())
        return nullptr;
    Typeface& typeface = Find(entry->second, bold, italic);
    return typeface.Advance(character) != Typeface::lacking ? &typeface : nullptr;
}

// A line of the default font is made as high as its size says.
double FontList::UnitScale() {
    constexpr int points = 24;
    constexpr double millimetres = points * 0.013888889 * 25.4167;
    if (unit_scale_ != 0)
        return unit_scale_;
    Typeface& typeface = Find(default_face, false, false);
    if (typeface.font) {
        const Sized sized(typeface, 2 * points, false);
        unit_scale_ = (sized.ascent + sized.descent) / millimetres;
    }
    return unit_scale_;
}

void FontList::ForgetIfCrowded() {
    constexpr size_t most_typefaces = 200, most_substitutes = 100'000;
    if (typefaces_.size() > most_typefaces || faces_with_.size() > most_substitutes) {
        typefaces_.clear();
        faces_with_.clear();
    }
}

// ---- Sizes

Sized::Sized(Typeface& face, int half_points, bool is_script) : typeface(&face) {
    constexpr int least_height = 250;
    height_ = std::max(least_height, half_points / 2);
    const double scale = half_points * 0.5 / height_;
    width_scale_ = is_script ? half_points * 0.33333334 / height_ : scale;
    em = height_ * width_scale_;
    const platform::FontMetrics& metrics = face.font->metrics();
    ascent = Pixels(metrics.windows_ascent) * scale;
    descent = Pixels(metrics.windows_descent) * scale;
    underline_position = Pixels(metrics.underline_position) * scale;
    underline_thickness = std::max(Pixels(metrics.underline_width), 1.0) * scale;
}

double Sized::Pixels(int units) const {
    return std::floor(double(units) * height_ / typeface->font->metrics().units_per_em + 0.5);
}

double Sized::Width(int advance) const {
    constexpr double widening = 1.11;
    return Pixels(advance) * width_scale_ * widening;
}

} // namespace typeset
