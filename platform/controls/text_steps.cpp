#include "platform/controls/text_steps.h"

#include <algorithm>
#include <iterator>

#include "platform/base/text.h"

namespace platform {
namespace {

struct Span {
    char32_t first;
    char32_t last;
};

// Marks that stand on or under the letter before them, and joiners.
constexpr Span marks[] = {
    {0x0300, 0x036F}, {0x0483, 0x0489}, {0x0591, 0x05BD},   {0x064B, 0x065F},
    {0x0E31, 0x0E31}, {0x0E34, 0x0E3A}, {0x0E47, 0x0E4E},   {0x1AB0, 0x1AFF},
    {0x1DC0, 0x1DFF}, {0x200D, 0x200D}, {0x20D0, 0x20FF},   {0x3099, 0x309A},
    {0xFE00, 0xFE0F}, {0xFE20, 0xFE2F}, {0x1F3FB, 0x1F3FF}, {0xE0100, 0xE01EF}};

constexpr char32_t joiner = 0x200D;

bool IsMark(char32_t c) {
    const Span* found =
        std::lower_bound(std::begin(marks), std::end(marks), c,
                         [](const Span& span, char32_t one) { return span.last < one; });
    return found != std::end(marks) && found->first <= c;
}

enum class Kind { blank, line_end, letter, kana, ideograph, sign };

Kind KindOf(char32_t c) {
    if (c == '\n')
        return Kind::line_end;
    if (c == ' ' || c == '\t' || c == 0xA0 || c == 0x3000 || (c >= 0x2000 && c <= 0x200B))
        return Kind::blank;
    if (c >= 0x3040 && c <= 0x30FF)
        return Kind::kana;
    if ((c >= 0x3400 && c <= 0x9FFF) || (c >= 0x20000 && c <= 0x3FFFF))
        return Kind::ideograph;
    const bool ascii_letter =
        (c >= '0' && c <= '9') || (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z') || c == '_';
    const bool sign = c < 0xC0 || c == 0xD7 || c == 0xF7 || (c >= 0x2010 && c <= 0x206F) ||
                      (c >= 0x3001 && c <= 0x303F) || (c >= 0xFF01 && c <= 0xFF0F);
    return ascii_letter || !sign ? Kind::letter : Kind::sign;
}

char32_t CharacterAt(std::string_view text, size_t at) {
    return NextCharacter(text, at);
}

bool IsDigitAt(std::string_view text, size_t at) {
    return at < text.size() && text[at] >= '0' && text[at] <= '9';
}

Kind KindAt(std::string_view text, size_t at) {
    const char32_t c = CharacterAt(text, at);
    if ((c == '.' || c == ',') && at > 0 && IsDigitAt(text, at - 1) && IsDigitAt(text, at + 1))
        return Kind::letter; // Of one number.
    return KindOf(c);
}

} // namespace

size_t CharacterStart(std::string_view text, size_t at) {
    if (at >= text.size())
        return text.size();
    size_t start = at;
    while (start > 0 && at - start < 3 && (text[start] & 0xC0) == 0x80)
        start--;
    return start + CharacterLength(text, start) > at ? start : at;
}

size_t NextStop(std::string_view text, size_t at) {
    if (at >= text.size())
        return text.size();
    char32_t before = NextCharacter(text, at);
    while (at < text.size()) {
        const char32_t c = CharacterAt(text, at);
        if (!IsMark(c) && before != joiner)
            break;
        before = NextCharacter(text, at);
    }
    return at;
}

size_t PreviousStop(std::string_view text, size_t at) {
    while (at > 0) {
        at = PreviousCharacter(text, at);
        const bool joined = at > 0 && CharacterAt(text, PreviousCharacter(text, at)) == joiner;
        if (!IsMark(CharacterAt(text, at)) && !joined)
            break;
    }
    return at;
}

size_t NextWord(std::string_view text, size_t at) {
    if (at >= text.size())
        return text.size();
    const Kind kind = KindAt(text, at);
    do
        at = NextStop(text, at);
    while (kind != Kind::line_end && at < text.size() && KindAt(text, at) == kind);
    while (kind != Kind::line_end && at < text.size() && KindAt(text, at) == Kind::blank)
        at = NextStop(text, at);
    return at;
}

size_t PreviousWord(std::string_view text, size_t at) {
    if (at == 0)
        return 0;
    at = PreviousStop(text, at);
    while (at > 0 && KindAt(text, at) == Kind::blank)
        at = PreviousStop(text, at);
    const Kind kind = KindAt(text, at);
    while (at > 0 && kind != Kind::line_end && KindAt(text, PreviousStop(text, at)) == kind)
        at = PreviousStop(text, at);
    return at;
}

std::pair<size_t, size_t> WordAt(std::string_view text, size_t at) {
    if (text.empty())
        return {0, 0};
    if (at >= text.size() || KindAt(text, at) == Kind::line_end) {
        if (at == 0 || KindAt(text, PreviousStop(text, at)) == Kind::line_end)
            return {at, at};
        at = PreviousStop(text, at);
    }
    const Kind kind = KindAt(text, at);
    size_t start = at;
    while (start > 0 && KindAt(text, PreviousStop(text, start)) == kind)
        start = PreviousStop(text, start);
    size_t end = NextStop(text, at);
    while (end < text.size() && KindAt(text, end) == kind)
        end = NextStop(text, end);
    return {start, end};
}

} // namespace platform
