#include "albumist/gob/typeset/document.h"

#include <algorithm>

#include "albumist/gob/typeset/typeset.h"

namespace typeset {
namespace {

constexpr size_t most_fonts = 1'000; // No page holds anything near that.

double AdvanceOf(const Look& look, double glyph_width) {
    return glyph_width + look.format.tracking * 0.01 * look.size.em;
}

bool IsControl(char32_t code) {
    return code < 0x20 || (code >= 0x7F && code < 0xA0);
}

} // namespace

int Document::AddFont(const FontEntry& font) {
    const size_t number = size_t(std::ranges::find(fonts_, font) - fonts_.begin());
    if (number == most_fonts)
        throw Failure();
    if (number == fonts_.size())
        fonts_.push_back(font);
    return int(number);
}

void Document::Add(char32_t code) {
    if (code == '\t')
        Append(' ', Character::tab, ' ');
    else if (IsControl(code)) // It has no picture, and the page language would obey it.
        Append(' ', Character::letter, ' ');
    else
        Append(code, code == ' ' ? Character::space : Character::letter, code);
}

void Document::EndParagraph() {
    Append('\r', Character::paragraph_mark, U'¶');
    if (paragraphs_.empty() || paragraphs_.back() != paragraph)
        paragraphs_.push_back(paragraph);
    for (; paragraph_start_ < characters.size(); paragraph_start_++)
        characters[paragraph_start_].paragraph = uint32_t(paragraphs_.size() - 1);
}

void Document::Finish() {
    // Nobody typed the last mark, so it must not make its line any higher.
    if (!characters.empty())
        format = LookOf(characters.back()).format;
    EndParagraph();
}

Typeface& Document::OwnTypeface() {
    if (!own_typeface_ || own_format_ != format) {
        own_typeface_ = &font_list_.Find(FontOf(format).face, format.Has(bold), format.Has(italic));
        own_format_ = format;
    }
    if (!own_typeface_->font)
        throw Failure();
    return *own_typeface_;
}

uint32_t Document::LookIn(Typeface& typeface) {
    if (looks_.empty() || looks_.back().size.typeface != &typeface ||
        looks_.back().format != format)
        looks_.push_back(
            {format, Sized(typeface, format.half_points, format.Has(superscript | subscript))});
    return uint32_t(looks_.size() - 1);
}

void Document::Append(char32_t code, Character::Kind kind, char32_t measured_as) {
    if (characters.size() == most_characters)
        throw Failure();
    Typeface* typeface = &OwnTypeface();
    int units = typeface->Advance(measured_as);
    if (units == Typeface::lacking && kind != Character::paragraph_mark) {
        if (Typeface* other = font_list_.FindWith(code, format.Has(bold), format.Has(italic))) {
            typeface = other;
            units = other->Advance(code);
        }
    }
    const uint32_t look = LookIn(*typeface);
    const double width =
        looks_[look].size.Width(units == Typeface::lacking ? typeface->box_advance : units);
    characters.push_back({code, kind, look, 0, AdvanceOf(looks_[look], width), width});
}

double Document::FullStopAdvance(const Character& like) const {
    const Look& look = LookOf(like);
    const int units = look.size.typeface->Advance('.');
    return units == Typeface::lacking ? 0 : AdvanceOf(look, look.size.Width(units));
}

} // namespace typeset
