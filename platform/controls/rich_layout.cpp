#include "platform/controls/rich_layout.h"

#include <algorithm>

#include "platform/base/text.h"
#include "platform/controls/text_steps.h"
#include "platform/draw/screen_font.h"

namespace platform {
namespace {

constexpr int usual_tab = 48;

int PixelsOfTwips(int twips) {
    return twips / 15;
}

int NextTab(const ParagraphFormat& format, int x) {
    for (const TabStop& tab : format.tabs)
        if (tab.kind != TabStop::bar && PixelsOfTwips(tab.place) > x)
            return PixelsOfTwips(tab.place);
    return (x / usual_tab + 1) * usual_tab;
}

bool IsBlank(char32_t c) {
    return c == ' ' || c == '\t' || c == 0x3000 || (c >= 0x2000 && c <= 0x200B && c != 0x2007);
}

bool IsIdeograph(char32_t c) {
    return (c >= 0x3040 && c <= 0x30FF) || (c >= 0x3400 && c <= 0x9FFF) ||
           (c >= 0x20000 && c <= 0x3FFFF);
}

// Whether a line may end between two letters.
bool CanBreak(char32_t before, char32_t behind) {
    return IsBlank(before) || before == '-' || before == 0x2010 || before == 0x2013 ||
           IsIdeograph(before) || (IsIdeograph(behind) && before > 0x2000);
}

} // namespace

FontHandle ScreenFontOf(const TextFormat& format) {
    const int size = format.script == TextFormat::on_line ? format.size : format.size * 2 / 3;
    const int pixels = std::max((size * 96 + 72) / 144, 1);
    return CreateFontIndirect({.face = format.face,
                               .height = -pixels,
                               .weight = format.bold ? 700 : 400,
                               .italic = format.italic,
                               .underline = format.underline,
                               .strike_out = format.strike_through,
                               .character_set = format.character_set});
}

void RichLayout::Set(const RichText& text, int width) {
    width_ = std::max(width, 1);
    lines_.clear();
    x_.assign(text.all().size(), 0);
    styles_.clear();
    size_t end = 0;
    for (const RichText::Run& run : text.runs())
        styles_.push_back({end += run.length, ScreenFont::Of(ScreenFontOf(run.format))});

    size_t paragraph = 0;
    size_t style = 0;
    int top = 0;
    for (size_t start = 0; start < text.all().size();) {
        const ParagraphFormat& format = text.paragraphs()[paragraph];
        Line line = SetLine(text.all(), start, format, style);
        line.top = top;
        top += line.height;
        if (line.next > line.end)
            paragraph++;
        start = line.next;
        lines_.push_back(line);
    }
}

// Fills one line; `style` is the run that it starts in and becomes that of the next.
RichLayout::Line RichLayout::SetLine(std::string_view all, size_t start,
                                     const ParagraphFormat& format, size_t& style) {
    while (styles_[style].end <= start)
        style++;
    Line line = {.start = start};
    size_t run = style;
    size_t at = start;
    int x = 0;
    int inked = 0; // Without blanks at the end, which may hang over.
    size_t break_at = start;
    int break_x = 0;
    int break_inked = 0;
    while (all[at] != '\n') {
        while (styles_[run].end <= at)
            run++;
        const size_t stop = NextStop(all, at);
        size_t next = at;
        char32_t c = NextCharacter(all, next);
        const bool blank = IsBlank(c);
        int width = c == '\t' ? NextTab(format, x) - x : styles_[run].font->Width(c);
        while (next < stop)
            width += styles_[run].font->Width(c = NextCharacter(all, next));
        if (x + width > width_ && at > start && !blank) {
            if (break_at > start) {
                at = break_at;
                x = break_x;
                inked = break_inked;
            }
            break;
        }
        std::fill(x_.begin() + static_cast<ptrdiff_t>(at),
                  x_.begin() + static_cast<ptrdiff_t>(stop), x);
        x += width;
        inked = blank ? inked : x;
        at = stop;
        size_t behind = at;
        if (CanBreak(c, NextCharacter(all, behind))) {
            break_at = at;
            break_x = x;
            break_inked = inked;
        }
    }
    line.end = at;
    line.next = all[at] == '\n' ? at + 1 : at;
    line.width = x;
    const int spare = std::max(width_ - inked, 0);
    line.left = format.alignment == ParagraphFormat::right    ? spare
                : format.alignment == ParagraphFormat::centre ? spare / 2
                                                              : 0;
    Measure(line, style);
    return line;
}

void RichLayout::Measure(Line& line, size_t style) const {
    int descent = 0;
    const size_t end = std::max(line.end, line.start + 1);
    for (size_t i = style; i < styles_.size(); i++) {
        line.ascent = std::max(line.ascent, styles_[i].font->metrics().ascent);
        descent = std::max(descent, styles_[i].font->metrics().descent);
        if (styles_[i].end >= end)
            break;
    }
    line.height = line.ascent + descent;
}

size_t RichLayout::LineOf(size_t place, bool at_end) const {
    auto found = std::upper_bound(lines_.begin(), lines_.end(), place,
                                  [](size_t one, const Line& line) { return one < line.start; });
    if (found != lines_.begin())
        --found;
    if (at_end && found != lines_.begin() && found->start == place && (found - 1)->end == place)
        --found;
    return static_cast<size_t>(found - lines_.begin());
}

int RichLayout::XOf(const Line& line, size_t place) const {
    return line.left + (place >= line.end ? line.width : x_[std::max(place, line.start)]);
}

size_t RichLayout::PlaceAt(const Line& line, int x, std::string_view text) const {
    size_t at = line.start;
    while (at < line.end) {
        const size_t next = NextStop(text, at);
        if (x < (XOf(line, at) + XOf(line, next) + 1) / 2)
            break;
        at = next;
    }
    return at;
}

size_t RichLayout::LineAtY(int y) const {
    const auto found = std::upper_bound(lines_.begin(), lines_.end(), y,
                                        [](int one, const Line& line) { return one < line.top; });
    return found == lines_.begin() ? 0 : static_cast<size_t>(found - lines_.begin()) - 1;
}

} // namespace platform
