#include "albumist/gob/typeset/lines.h"

#include <algorithm>
#include <cmath>
#include <span>

namespace typeset {
namespace {

// Japanese has no spaces, and breaks lines anywhere but before and after these. Both are sorted.
// Commas and full stops, closing brackets and quotes, small kana, marks of length and repetition:
constexpr char32_t never_first[] = {
    0x00B0, 0x2010, 0x2015, 0x2019, 0x201C, 0x201D, 0x2032, 0x2033, 0x2103, 0x3001, 0x3002, 0x3005,
    0x3009, 0x300B, 0x300D, 0x3010, 0x3011, 0x3041, 0x3043, 0x3045, 0x3047, 0x3049, 0x3063, 0x3083,
    0x3085, 0x3087, 0x308E, 0x309B, 0x309C, 0x309D, 0x309E, 0x30A1, 0x30A3, 0x30A5, 0x30A7, 0x30A9,
    0x30C3, 0x30E3, 0x30E5, 0x30E7, 0x30EE, 0x30F5, 0x30F6, 0x30FC, 0x30FD, 0x30FE, 0xFF01, 0xFF05,
    0xFF09, 0xFF0C, 0xFF0E, 0xFF1A, 0xFF1B, 0xFF1F, 0xFF3D, 0xFF5D};
// Opening brackets and quotes, and signs that stand before a number:
constexpr char32_t never_last[] = {0x00A7, 0x2018, 0x201C, 0x201D, 0x3008, 0x300A, 0x300C,
                                   0x300E, 0x3010, 0x3012, 0xFF03, 0xFF04, 0xFF08, 0xFF20,
                                   0xFF3B, 0xFF5B, 0xFFE0, 0xFFE1, 0xFFE5};

bool IsAmong(char32_t code, std::span<const char32_t> codes) {
    return code >= codes.front() && std::ranges::binary_search(codes, code);
}

double TabInterval(double wanted_millimetres) {
    constexpr double usual = 15;
    const double rounded = std::floor(wanted_millimetres * 10 + 0.5) * 0.1;
    return rounded > 0 ? rounded : usual;
}

// Stops stand on tenths of a millimetre.
double MillimetresOf(const TabStop& stop) {
    constexpr double millimetres_in_a_twip = 0.017650487;
    return int(stop.place * millimetres_in_a_twip * 10 + 0.5) * 0.1;
}

// Finds the end of one line, and on the way how wide its tabs are.
class LineFiller {
public:
    LineFiller(Document& document, double room, double tab_interval, double scale)
        : document_(document), room_(room), tab_interval_(tab_interval * scale), scale_(scale) {}

    size_t FindLast(size_t first);

private:
    void StartTab(Character& tab, bool follows_tab);
    void ShrinkTab(const Character& character);
    bool Overflows(const Character& character) const;
    bool WouldBeLeftLast(const Character& character) const;

    Document& document_;
    const double room_;
    const double tab_interval_;
    const double scale_;
    double x_ = 0;

    // A tab that aligns anything but the start of its text gives way to each character after it.
    Character* yielding_tab_ = nullptr;
    TabStop::Kind tab_kind_ = TabStop::left;
    double half_full_stop_ = 0; // A decimal tab aligns the middle of one.
    bool met_full_stop_ = false;
};

size_t LineFiller::FindLast(size_t first) {
    std::vector<Character>& characters = document_.characters;
    std::optional<size_t> last_blank;
    bool has_spaces = false;
    for (size_t at = first;; at++) {
        Character& character = characters[at];
        if (character.kind == Character::paragraph_mark)
            return at;
        if (character.kind != Character::letter)
            last_blank = at;
        has_spaces |= character.kind == Character::space;
        if (character.kind == Character::tab)
            StartTab(character, at > 0 && characters[at - 1].kind == Character::tab);
        else if (yielding_tab_)
            ShrinkTab(character);

        if (x_ > 0 && room_ > 0) {
            if (Overflows(character))
                return last_blank.value_or(at - 1);
            if (WouldBeLeftLast(character))
                return has_spaces ? *last_blank : at - 1;
        }
        x_ += character.advance;
    }
}

void LineFiller::StartTab(Character& tab, bool follows_tab) {
    // Text that ends at a stop must not find the same one again.
    const double from = follows_tab || yielding_tab_ ? x_ + half_full_stop_ + 1 : x_;
    const std::vector<TabStop>& stops = document_.ParagraphOf(tab).tabs;
    const auto stop = std::ranges::find_if(stops, [&](const TabStop& each) {
        return MillimetresOf(each) * scale_ > from && each.kind != TabStop::bar;
    });
    const double place = stop != stops.end()
                             ? MillimetresOf(*stop) * scale_
                             : tab_interval_ * (std::floor(from / tab_interval_) + 1);
    tab_kind_ = stop != stops.end() ? stop->kind : TabStop::left;
    yielding_tab_ = tab_kind_ == TabStop::left ? nullptr : &tab;
    half_full_stop_ = tab_kind_ == TabStop::decimal ? document_.FullStopAdvance(tab) / 2 : 0;
    met_full_stop_ = false;
    tab.advance = place - x_ - half_full_stop_;
}

void LineFiller::ShrinkTab(const Character& character) {
    met_full_stop_ |= tab_kind_ == TabStop::decimal && character.code == '.';
    const double left = yielding_tab_->advance;
    if (left <= 0 || met_full_stop_)
        return;
    double taken = std::min(left, character.advance / (tab_kind_ == TabStop::centre ? 2 : 1));
    if (tab_kind_ == TabStop::decimal) {
        const double half_in_this_font = document_.FullStopAdvance(character) / 2;
        taken += half_in_this_font - half_full_stop_;
        half_full_stop_ = half_in_this_font;
    }
    if (taken > 0) {
        yielding_tab_->advance -= taken;
        x_ -= taken;
    }
}

bool LineFiller::Overflows(const Character& character) const {
    constexpr double rounding = 1e-6; // Text at an aligned tab ends on the edge itself.
    if (x_ + character.advance <= room_ + rounding || character.kind == Character::space ||
        IsAmong(character.code, never_first))
        return false;
    return !yielding_tab_ || character.kind == Character::tab ||
           character.advance > yielding_tab_->advance;
}

bool LineFiller::WouldBeLeftLast(const Character& character) const {
    return x_ + 2 * character.advance >= room_ && IsAmong(character.code, never_last);
}

std::span<Character> CharactersOf(const Line& line, Document& document) {
    return std::span(document.characters).subspan(line.first, line.last + 1 - line.first);
}

// Puts the characters side by side and takes the line's height. Answers its width.
double PlaceCharacters(Line& line, Document& document) {
    double x = 0;
    for (Character& character : CharactersOf(line, document)) {
        character.x = x;
        x += character.advance;
        const Sized& size = document.LookOf(character).size;
        line.ascent = std::max(line.ascent, size.ascent);
        line.descent = std::max(line.descent, size.descent);
    }
    return x;
}

// ---- Alignment

// Only a line that was broken at a space is stretched.
void Justify(std::span<Character> line, double width) {
    size_t length = line.size();
    while (length > 0 && line[length - 1].kind == Character::space)
        length--;
    const auto gaps = std::ranges::count(line.first(length), Character::space, &Character::kind);
    if (length == line.size() || gaps == 0)
        return;
    const double extra = (width - line[length].x) / double(gaps);
    double shift = 0;
    for (size_t i = 0; i < line.size(); i++) {
        line[i].x += shift;
        if (i < length && line[i].kind == Character::space)
            shift += extra;
    }
}

// Blanks at the end of a line hang over.
void MoveRight(std::span<Character> line, double width, double share) {
    const auto last = std::find_if(line.rbegin(), line.rend(), [](const Character& character) {
        return character.kind == Character::letter;
    });
    if (last == line.rend())
        return;
    const double shift = (width - (last->x + last->advance)) * share;
    for (Character& character : line)
        character.x += shift;
}

void Align(const Line& line, Document& document, double width) {
    const std::span<Character> characters = CharactersOf(line, document);
    switch (document.ParagraphOf(characters.back()).alignment) {
    case ParagraphFormat::left:
        return;
    case ParagraphFormat::right:
        return MoveRight(characters, width, 1);
    case ParagraphFormat::centre:
        return MoveRight(characters, width, 0.5);
    case ParagraphFormat::justified:
        return Justify(characters, width);
    }
}

double DistanceToNext(const Line& line, const Document& document, const Layout& layout) {
    const int spacing = document.ParagraphOf(document.characters[line.last]).line_spacing;
    if (spacing != ParagraphFormat::automatic_spacing)
        return spacing;
    return layout.line_spacing * (line.ascent + line.descent);
}

} // namespace

std::vector<Line> LayOutLines(Document& document, const Layout& layout, double scale) {
    const double tab_interval = TabInterval(layout.tab_interval);
    std::vector<Line> lines;
    double widest = 0;
    double given_width = 0; // Of the line, in place of its box's.
    for (Line line; line.first < document.characters.size();) {
        const Box& box = layout.boxes[line.box];
        if (lines.size() < layout.line_widths.size())
            given_width = layout.line_widths[lines.size()] * scale;
        const double room = given_width > 0 ? given_width : box.width * scale;
        line.last = LineFiller(document, room, tab_interval, scale).FindLast(line.first);
        const double natural_width = PlaceCharacters(line, document);

        const bool fits =
            line.top == 0 || line.top + line.ascent + line.descent <= box.height * scale;
        if (!fits && line.box + 1 < layout.boxes.size()) {
            line = {.first = line.first, .box = line.box + 1};
            continue;
        }
        const double width = room != 0 ? room : natural_width;
        widest = std::max(widest, width);
        given_width = layout.line_widths.empty() ? 0 : width;
        lines.push_back(line);
        line = {.first = line.last + 1,
                .box = line.box,
                .top = line.top + DistanceToNext(line, document, layout)};
    }
    if (widest > 0)
        for (const Line& line : lines)
            Align(line, document, widest);
    return lines;
}

} // namespace typeset
