#include "albumist/gob/typeset/runs.h"

namespace typeset {
namespace {

// Characters of one line that look alike, from `first` up to but without `end`.
struct Stretch {
    const Line& line;
    size_t first;
    size_t end;
};

class Gatherer {
public:
    Gatherer(const Document& document, double scale)
        : document_(document), characters_(document.characters), scale_(scale) {}

    Stretch StretchFrom(const Line& line, size_t first) const;
    Run MakeRun(const Stretch& stretch) const;
    void AddRules(const Stretch& stretch, std::vector<Rule>& rules) const;

private:
    bool BelongTogether(const Character& a, const Character& b) const;

    const Document& document_;
    const std::vector<Character>& characters_;
    const double scale_;
};

// Tracking may differ within a run: it is in the advances.
bool Gatherer::BelongTogether(const Character& a, const Character& b) const {
    if ((a.kind == Character::tab) != (b.kind == Character::tab))
        return false;
    const Look &one = document_.LookOf(a), &other = document_.LookOf(b);
    return a.look == b.look ||
           (one.size.typeface == other.size.typeface && one.format.font == other.format.font &&
            one.format.half_points == other.format.half_points &&
            one.format.style == other.format.style);
}

Stretch Gatherer::StretchFrom(const Line& line, size_t first) const {
    size_t end = first + 1;
    while (end < line.last && BelongTogether(characters_[first], characters_[end]))
        end++;
    return {line, first, end};
}

// How far down its line a character stands, as a share of the line's ascent.
double BaselineShare(const CharacterFormat& format) {
    if (format.Has(superscript))
        return 0.5;
    return format.Has(subscript) ? 1.25 : 1;
}

Run Gatherer::MakeRun(const Stretch& stretch) const {
    const auto& [line, first, end] = stretch;
    const auto& [format, size] = document_.LookOf(characters_[first]);
    const FontEntry& font = document_.FontOf(format);
    Run run;
    run.box = int(line.box);
    run.face_in_use = size.typeface->face_in_use;
    run.requested_face = size.typeface->requested_face;
    run.bold = format.Has(bold);
    run.italic = format.Has(italic);
    run.is_installed = size.typeface->is_installed;
    run.character_set = font.character_set;
    run.pitch_and_family = font.pitch_and_family;
    run.half_points =
        format.Has(superscript | subscript) ? format.half_points * 2 / 3 : format.half_points;
    run.x = characters_[first].x / scale_;
    run.baseline = (line.top + line.ascent * BaselineShare(format)) / scale_;
    run.line_top = line.top / scale_;
    run.ascent = line.ascent / scale_;
    run.descent = line.descent / scale_;
    run.ends_line = end > line.last || characters_[end].kind == Character::paragraph_mark;

    run.codes.reserve(end - first);
    run.advances.reserve(end - first);
    run.glyph_widths.reserve(end - first);
    for (size_t at = first; at < end; at++) {
        const Character& character = characters_[at];
        const double next_x =
            at < line.last ? characters_[at + 1].x : character.x + character.advance;
        run.codes.push_back(character.code);
        run.advances.push_back((next_x - character.x) / scale_);
        run.glyph_widths.push_back(character.glyph_width / scale_);
        run.x_end = next_x / scale_;
    }
    return run;
}

void Gatherer::AddRules(const Stretch& stretch, std::vector<Rule>& rules) const {
    const Character &first = characters_[stretch.first], &last = characters_[stretch.end - 1];
    const Look& look = document_.LookOf(first);
    const auto add = [&](double above_baseline) {
        rules.push_back({.box = int(stretch.line.box),
                         .x0 = first.x / scale_,
                         .x1 = (last.x + last.advance) / scale_,
                         .y = (stretch.line.top + stretch.line.ascent - above_baseline) / scale_,
                         .thickness = look.size.underline_thickness / scale_,
                         .half_points = look.format.half_points});
    };
    if (look.format.Has(underline))
        add(look.size.underline_position);
    if (look.format.Has(strike_through))
        add(look.size.ascent * 0.33333334);
}

} // namespace

Setting GatherRunsAndRules(const Document& document, std::span<const Line> lines, double scale,
                           bool one_character_per_run) {
    const Gatherer gatherer(document, scale);
    Setting setting;
    for (const Line& line : lines) {
        const bool ends_with_mark =
            document.characters[line.last].kind == Character::paragraph_mark;
        const size_t end = ends_with_mark ? line.last : line.last + 1;
        for (size_t at = line.first; at < end;) {
            const Stretch stretch = gatherer.StretchFrom(line, at);
            gatherer.AddRules(stretch, setting.rules);
            const size_t length = one_character_per_run ? 1 : stretch.end - at;
            for (; at < stretch.end; at += length)
                setting.runs.push_back(gatherer.MakeRun({line, at, at + length}));
        }
    }
    return setting;
}

} // namespace typeset
