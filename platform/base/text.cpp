#include "platform/base/text.h"

#include <algorithm>
#include <clocale>
#include <cstring>
#include <cwctype>

namespace platform {
namespace {

// What Windows-1252 has in place of the control characters 0x80 to 0x9F. Its five unused bytes keep
// their value.
constexpr char16_t windows_1252[32] = {
    0x20AC, 0x0081, 0x201A, 0x0192, 0x201E, 0x2026, 0x2020, 0x2021, 0x02C6, 0x2030, 0x0160,
    0x2039, 0x0152, 0x008D, 0x017D, 0x008F, 0x0090, 0x2018, 0x2019, 0x201C, 0x201D, 0x2022,
    0x2013, 0x2014, 0x02DC, 0x2122, 0x0161, 0x203A, 0x0153, 0x009D, 0x017E, 0x0178};

char32_t Windows1252Character(unsigned char byte) {
    return byte >= 0x80 && byte < 0xA0 ? windows_1252[byte - 0x80] : byte;
}

struct Decoded {
    char32_t character;
    size_t length; // 0 when the bytes are no valid character.
};

Decoded Decode(const char* text, size_t left) {
    auto byte = [text](size_t i) { return static_cast<unsigned char>(text[i]); };
    unsigned char first = byte(0);
    if (first < 0x80)
        return {first, 1};
    size_t length = first >= 0xF0 ? 4 : first >= 0xE0 ? 3 : 2;
    if (first < 0xC2 || first > 0xF4 || length > left)
        return {0, 0};
    char32_t character = first & (0x7Fu >> length);
    for (size_t i = 1; i < length; ++i) {
        if ((byte(i) & 0xC0) != 0x80)
            return {0, 0};
        character = character << 6 | (byte(i) & 0x3F);
    }
    constexpr char32_t smallest[5] = {0, 0, 0x80, 0x800, 0x10000};
    bool surrogate = character >= 0xD800 && character < 0xE000;
    if (character < smallest[length] || character > 0x10FFFF || surrogate)
        return {0, 0};
    return {character, length};
}

// The process keeps the "C" locale for numbers, and a user's locale may not know all characters, so
// letters are turned with a locale of their own.
locale_t LetterLocale() {
    static const locale_t locale = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
    return locale;
}

char32_t Lower(char32_t character) {
    if (character < 0x80)
        return character >= 'A' && character <= 'Z' ? character + 32 : character;
    locale_t locale = LetterLocale();
    return locale ? static_cast<char32_t>(towlower_l(static_cast<wint_t>(character), locale))
                  : character;
}

char32_t Upper(char32_t character) {
    if (character < 0x80)
        return character >= 'a' && character <= 'z' ? character - 32 : character;
    locale_t locale = LetterLocale();
    return locale ? static_cast<char32_t>(towupper_l(static_cast<wint_t>(character), locale))
                  : character;
}

template <typename Turn>
std::string TurnLetters(std::string_view text, Turn turn) {
    std::string result;
    result.reserve(text.size());
    for (size_t at = 0; at < text.size();)
        AppendCharacter(result, turn(NextCharacter(text, at)));
    return result;
}

} // namespace

char32_t NextCharacter(std::string_view text, size_t& at) {
    Decoded decoded = Decode(text.data() + at, text.size() - at);
    if (decoded.length == 0)
        return Windows1252Character(static_cast<unsigned char>(text[at++]));
    at += decoded.length;
    return decoded.character;
}

size_t CharacterLength(std::string_view text, size_t at) {
    if (at >= text.size())
        return 0;
    return std::max<size_t>(Decode(text.data() + at, text.size() - at).length, 1);
}

size_t PreviousCharacter(std::string_view text, size_t at) {
    at = std::min(at, text.size());
    for (size_t length = 2; length <= 4 && length <= at; ++length)
        if (Decode(text.data() + at - length, length).length == length)
            return at - length;
    return at > 0 ? at - 1 : 0;
}

size_t CharacterCount(std::string_view text) {
    size_t count = 0;
    for (size_t at = 0; at < text.size(); ++count)
        at += CharacterLength(text, at);
    return count;
}

std::string_view FirstCharacters(std::string_view text, size_t count) {
    size_t at = 0;
    while (count-- > 0 && at < text.size())
        at += CharacterLength(text, at);
    return text.substr(0, at);
}

void AppendCharacter(std::string& text, char32_t c) {
    auto add = [&text](char32_t byte) { text += static_cast<char>(byte); };
    if (c > 0x10FFFF || (c >= 0xD800 && c < 0xE000))
        c = 0xFFFD;
    if (c < 0x80) {
        add(c);
    } else if (c < 0x800) {
        add(0xC0 | c >> 6);
        add(0x80 | (c & 0x3F));
    } else if (c < 0x10000) {
        add(0xE0 | c >> 12);
        add(0x80 | (c >> 6 & 0x3F));
        add(0x80 | (c & 0x3F));
    } else {
        add(0xF0 | c >> 18);
        add(0x80 | (c >> 12 & 0x3F));
        add(0x80 | (c >> 6 & 0x3F));
        add(0x80 | (c & 0x3F));
    }
}

std::string_view CutText(std::string_view text, size_t bytes) {
    if (text.size() <= bytes)
        return text;
    // The cut may fall into a character that starts up to three bytes earlier.
    for (size_t back = 1; back <= 3 && back <= bytes; ++back)
        if (CharacterLength(text, bytes - back) > back)
            return text.substr(0, bytes - back);
    return text.substr(0, bytes);
}

std::string_view WithoutLineNumber(std::string_view message) {
    const size_t end = message.find_first_not_of("0123456789");
    const bool is_numbered =
        end != 0 && end != message.npos && message.substr(end).starts_with(": ");
    return is_numbered ? message.substr(end + 2) : message;
}

size_t CopyText(char* buffer, size_t size, std::string_view text) {
    if (size == 0)
        return 0;
    text = CutText(text, size - 1);
    std::memcpy(buffer, text.data(), text.size());
    buffer[text.size()] = '\0';
    return text.size();
}

bool IsValidUtf8(std::string_view text) {
    for (size_t at = 0; at < text.size();) {
        size_t length = Decode(text.data() + at, text.size() - at).length;
        if (length == 0)
            return false;
        at += length;
    }
    return true;
}

std::string FromWindows1252(std::string_view text) {
    std::string result;
    result.reserve(text.size() + text.size() / 8);
    for (char c : text)
        AppendCharacter(result, Windows1252Character(static_cast<unsigned char>(c)));
    return result;
}

std::string SoundText(std::string text) {
    return IsValidUtf8(text) ? std::move(text) : FromWindows1252(text);
}

std::u32string CodePoints(std::string_view text) {
    std::u32string result;
    result.reserve(text.size());
    for (size_t at = 0; at < text.size();)
        result += NextCharacter(text, at);
    return result;
}

std::u16string Utf16(std::string_view text) {
    std::u16string result;
    result.reserve(text.size());
    for (size_t at = 0; at < text.size();) {
        char32_t c = NextCharacter(text, at);
        if (c >= 0x10000) {
            result += static_cast<char16_t>(0xD7C0 + (c >> 10));
            c = 0xDC00 + (c & 0x3FF);
        }
        result += static_cast<char16_t>(c);
    }
    return result;
}

std::string FromUtf16(std::u16string_view text) {
    std::string result;
    result.reserve(text.size());
    for (size_t i = 0; i < text.size(); ++i) {
        char32_t c = text[i];
        bool pair =
            (c & 0xFC00) == 0xD800 && i + 1 < text.size() && (text[i + 1] & 0xFC00) == 0xDC00;
        if (pair)
            c = 0x10000 + ((c & 0x3FF) << 10) + (text[++i] & 0x3FF);
        AppendCharacter(result, c);
    }
    return result;
}

std::string LowerCase(std::string_view text) {
    return TurnLetters(text, Lower);
}

std::string UpperCase(std::string_view text) {
    return TurnLetters(text, Upper);
}

int CompareNoCase(std::string_view a, std::string_view b) {
    size_t i = 0, j = 0;
    while (i < a.size() && j < b.size()) {
        char32_t x = Lower(NextCharacter(a, i));
        char32_t y = Lower(NextCharacter(b, j));
        if (x != y)
            return x < y ? -1 : 1;
    }
    return i < a.size() ? 1 : j < b.size() ? -1 : 0;
}

bool EqualNoCase(std::string_view a, std::string_view b) {
    return CompareNoCase(a, b) == 0;
}

bool StartsWithNoCase(std::string_view text, std::string_view start) {
    return EqualNoCase(FirstCharacters(text, CharacterCount(start)), start);
}

bool EndsWithNoCase(std::string_view text, std::string_view end) {
    size_t at = text.size();
    for (size_t count = CharacterCount(end); count > 0 && at > 0; --count)
        at = PreviousCharacter(text, at);
    return EqualNoCase(text.substr(at), end);
}

} // namespace platform
