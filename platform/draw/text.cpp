// Text in device contexts: one line as it stands, and DrawText with lines, alignment, mnemonics and
// ellipses.

#include <algorithm>

#include "platform/base/text.h"
#include "platform/draw/painter.h"
#include "platform/draw/screen_font.h"

namespace platform {
namespace {

constexpr std::string_view ellipsis = "...";

struct Letter {
    char32_t character = 0;
    int advance = 0;
    size_t at = 0; // In the text, in bytes.
    bool underlined = false;
};
using Letters = std::vector<Letter>;

struct Line {
    size_t first = 0;
    size_t last = 0; // Behind the line.
    int width = 0;
};

Letters ReadLetters(ScreenFont& font, std::string_view text, uint32_t flags) {
    Letters letters;
    letters.reserve(text.size());
    bool mnemonic = false;
    for (size_t at = 0; at < text.size();) {
        const size_t start = at;
        const char32_t c = NextCharacter(text, at);
        if (c == '&' && !(flags & DT_NOPREFIX) && !mnemonic) {
            mnemonic = true;
            continue;
        }
        if (c == '\r' && at < text.size() && text[at] == '\n')
            continue;
        Letter letter = {c, c == '\t' ? font.Width(' ') : font.Width(c), start, false};
        letter.underlined = mnemonic && c != '&' && !(flags & DT_HIDEPREFIX);
        mnemonic = false;
        letters.push_back(letter);
    }
    return letters;
}

// As it is read: without the marks of mnemonics.
std::string ReadOut(std::string_view text, const Letters& letters) {
    std::string plain;
    for (const Letter& letter : letters)
        plain += text.substr(letter.at, CharacterLength(text.substr(letter.at)));
    return plain;
}

bool IsLineEnd(char32_t c) {
    return c == '\n' || c == '\r';
}

// Whether a line may end between two letters: after a blank, and around ideographs.
bool MayBreak(char32_t left, char32_t right) {
    constexpr char32_t first_ideograph = 0x2E80;
    return left == ' ' || left == '\t' ||
           (right != ' ' && (left >= first_ideograph || right >= first_ideograph));
}

int WidthOf(const Letters& letters, size_t first, size_t last) {
    int width = 0;
    for (size_t i = first; i < last; i++)
        width += letters[i].advance;
    return width;
}

std::vector<Line> BreakLines(Letters& letters, uint32_t flags, int available, int tab) {
    std::vector<Line> lines;
    const auto add = [&](size_t first, size_t last) {
        while (flags & DT_WORDBREAK && last > first && letters[last - 1].character == ' ')
            last--;
        lines.push_back({first, last, WidthOf(letters, first, last)});
    };
    size_t first = 0;
    size_t break_at = 0; // The newest place where the line may end.
    int width = 0;
    for (size_t i = 0; i < letters.size(); i++) {
        Letter& letter = letters[i];
        if (IsLineEnd(letter.character) && !(flags & DT_SINGLELINE)) {
            add(first, i);
            first = break_at = i + 1;
            width = 0;
            continue;
        }
        if (letter.character == '\t' && flags & DT_EXPANDTABS)
            letter.advance = tab - width % tab;
        if (i > first && MayBreak(letters[i - 1].character, letter.character))
            break_at = i;
        width += letter.advance;
        if (flags & DT_WORDBREAK && !(flags & DT_SINGLELINE) && width > available &&
            break_at > first && letter.character != ' ') {
            add(first, break_at);
            first = break_at;
            width = WidthOf(letters, first, i + 1);
        }
    }
    if (first < letters.size() || lines.empty())
        add(first, letters.size());
    return lines;
}

// Shortens the last line of a text to a width, with an ellipsis.
std::string Shorten(ScreenFont& font, const std::string& text, const Letters& letters,
                    const Line& line, int available, uint32_t flags) {
    const int dots = 3 * font.Width('.');
    size_t kept = line.last;
    size_t tail = text.size(); // Where the text goes on behind the ellipsis.
    int width = line.width + dots;
    if (flags & DT_PATH_ELLIPSIS) {
        const size_t separator = text.find_last_of("\\/");
        if (separator != std::string::npos) {
            tail = separator;
            while (kept > line.first && letters[kept - 1].at >= separator)
                kept--;
        }
    }
    while (kept > line.first && width > available)
        width -= letters[--kept].advance;
    const size_t end = kept < letters.size() ? letters[kept].at : text.size();
    return text.substr(0, end) + std::string(ellipsis) + text.substr(std::max(tail, end));
}

void DrawLine(Painter& painter, ScreenFont& font, const LogFont& style, Colour colour,
              std::span<const Letter> letters, Point start) {
    const TextMetrics& metrics = font.metrics();
    const int baseline = start.y + metrics.ascent;
    const std::shared_ptr<ScreenFont> dense_font = ScreenFont::Of(&style, painter.density());
    int x = start.x;
    for (const Letter& letter : letters) {
        const auto glyph = dense_font->Glyph(letter.character);
        const GlyphRaster& raster = glyph->raster;
        const Point pen = Scale(Point{x, baseline}, painter.density());
        if (raster.width > 0)
            painter.Blend(
                MakeRect(pen + Point{raster.left, -raster.top}, {raster.width, raster.height}),
                raster.pixels.data(), raster.pitch, colour);
        const int thickness = std::max(metrics.underline_width, 1);
        const auto draw_bar = [&](int top) {
            painter.ForEachPart({x, top, x + letter.advance, top + thickness},
                                [&](const Rect& part) {
                                    for (int y = part.top; y < part.bottom; y++)
                                        std::fill_n(painter.surface().row(y) + part.left,
                                                    part.width(), PixelOf(colour));
                                });
        };
        if (letter.underlined || style.underline)
            draw_bar(baseline + std::max(1, -metrics.underline_position));
        if (style.strike_out)
            draw_bar(baseline - metrics.ascent * 3 / 10);
        x += letter.advance;
    }
}

} // namespace

void DeviceContext::ReportText(std::string text, const Rect& place) {
    const Rect there = MoveSafely(place, Painter::OriginOf(*this));
    if (state_.clip.Overlaps(there))
        Wrote(std::move(text), there);
}

int DeviceContext::DrawText(std::string_view text, const Rect& rect, uint32_t flags) {
    std::string copy(text);
    Rect place = rect;
    return DrawText(copy, place, flags);
}

int DeviceContext::DrawText(std::string& text, Rect& rect, uint32_t flags) {
    const std::shared_ptr<ScreenFont> font = ScreenFont::Of(state_.font);
    const int line_height = font->line_height();
    const int tab = std::max(8 * font->metrics().average_width, 1);
    Letters letters = ReadLetters(*font, text, flags);
    std::vector<Line> lines = BreakLines(letters, flags, rect.width(), tab);
    std::string whole = flags & (DT_CALCRECT | DT_SIGN) ? "" : ReadOut(text, letters);
    if (flags & (DT_END_ELLIPSIS | DT_PATH_ELLIPSIS) && lines.back().width > rect.width()) {
        std::string shorter = Shorten(*font, text, letters, lines.back(), rect.width(), flags);
        letters = ReadLetters(*font, shorter, flags);
        lines = BreakLines(letters, flags, rect.width(), tab);
        if (flags & DT_MODIFYSTRING)
            text = std::move(shorter);
    }

    const int height = line_height * static_cast<int>(lines.size());
    int top = rect.top;
    if (flags & DT_SINGLELINE && flags & DT_VCENTER)
        top += (rect.height() - height) / 2;
    else if (flags & DT_SINGLELINE && flags & DT_BOTTOM)
        top = rect.bottom - height;
    if (flags & DT_CALCRECT) {
        int width = 0;
        for (const Line& line : lines)
            width = std::max(width, line.width);
        rect.right = rect.left + width;
        rect.bottom = rect.top + height;
        return height;
    }

    const int saved = SaveDC();
    if (!(flags & DT_NOCLIP))
        IntersectClipRect(rect);
    Rect written;
    for (const Line& line : lines) {
        int left = rect.left;
        if (flags & DT_CENTER)
            left += (rect.width() - line.width) / 2;
        else if (flags & DT_RIGHT)
            left = rect.right - line.width;
        if (!state_.transparent)
            FillRect({left, top, left + line.width, top + line_height}, state_.background_colour);
        Painter painter(*this);
        DrawLine(painter, *font, *state_.font, state_.text_colour,
                 std::span(letters).subspan(line.first, line.last - line.first),
                 Point{left, top} + painter.origin());
        written = Unite(written, {left, top, left + line.width, top + line_height});
        top += line_height;
    }
    if (!whole.empty())
        ReportText(std::move(whole), written);
    RestoreDC(saved);
    return top - rect.top;
}

void DeviceContext::TextOut(Point corner, std::string_view text) {
    const std::shared_ptr<ScreenFont> font = ScreenFont::Of(state_.font);
    const Letters letters = ReadLetters(*font, text, DT_NOPREFIX);
    const Rect place = MakeRect(corner, {WidthOf(letters, 0, letters.size()), font->line_height()});
    if (!state_.transparent)
        FillRect(place, state_.background_colour);
    ReportText(std::string(text), place);
    Painter painter(*this);
    DrawLine(painter, *font, *state_.font, state_.text_colour, letters, corner + painter.origin());
}

Size DeviceContext::GetTextExtentPoint32(std::string_view text) const {
    const std::shared_ptr<ScreenFont> font = ScreenFont::Of(state_.font);
    Size size = {0, font->line_height()};
    for (size_t at = 0; at < text.size();)
        size.width += font->Width(NextCharacter(text, at));
    return size;
}

size_t DeviceContext::GetTextExtentFit(std::string_view text, int width) const {
    const std::shared_ptr<ScreenFont> font = ScreenFont::Of(state_.font);
    size_t at = 0;
    while (at < text.size()) {
        size_t next = at;
        width -= font->Width(NextCharacter(text, next));
        if (width < 0)
            break;
        at = next;
    }
    return at;
}

} // namespace platform
