// Text is UTF-8 everywhere in the program. These helpers read it a whole character at a time, cut
// it at a character's edge, compare it without regard to case, and make sound text of what an older
// album or another program hands over: text that is no valid UTF-8 is read as Windows-1252.
//
// All functions accept any bytes. A byte that belongs to no valid character counts as a character
// of its own, the one that Windows-1252 gives it.
#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

namespace platform {

// The character at `at`, which is moved behind it. The text must not end there.
char32_t NextCharacter(std::string_view text, size_t& at);

// The length in bytes of the character at `at`; 0 at the end of the text.
size_t CharacterLength(std::string_view text, size_t at = 0);

// The start of the character before `at`; 0 at the start of the text.
size_t PreviousCharacter(std::string_view text, size_t at);

size_t CharacterCount(std::string_view text);
std::string_view FirstCharacters(std::string_view text, size_t count);

void AppendCharacter(std::string& text, char32_t character);

// As much of a text as fits into `bytes` bytes, cut at a character's edge.
std::string_view CutText(std::string_view text, size_t bytes);

// Without the "12: " that a message about a line of a script begins with, which tells a person
// nothing.
std::string_view WithoutLineNumber(std::string_view message);

// Copies a text into a fixed buffer of `size` bytes, cut at a character's edge and closed with a
// zero. Answers the length copied.
size_t CopyText(char* buffer, size_t size, std::string_view text);

template <size_t size>
size_t CopyText(char (&buffer)[size], std::string_view text) {
    return CopyText(buffer, size, text);
}

bool IsValidUtf8(std::string_view text);
std::string FromWindows1252(std::string_view text);

// Text from outside as valid UTF-8: as it stands when it is valid, else read as Windows-1252.
std::string SoundText(std::string text);

std::u32string CodePoints(std::string_view text);
std::u16string Utf16(std::string_view text);
std::string FromUtf16(std::u16string_view text); // A lone surrogate becomes U+FFFD.

std::string LowerCase(std::string_view text);
std::string UpperCase(std::string_view text);

// Order without regard to case: below 0, 0 or above 0.
int CompareNoCase(std::string_view a, std::string_view b);
bool EqualNoCase(std::string_view a, std::string_view b);
bool StartsWithNoCase(std::string_view text, std::string_view start);
bool EndsWithNoCase(std::string_view text, std::string_view end);

// Orders the keys of maps whose names have no case.
struct LessNoCase {
    using is_transparent = void;
    bool operator()(std::string_view a, std::string_view b) const {
        return CompareNoCase(a, b) < 0;
    }
};

} // namespace platform
