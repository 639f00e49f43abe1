// Numbers as text, always with a decimal point, whatever the locale.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace ici {

inline int hex_digit(int c) {
    return c >= '0' && c <= '9'   ? c - '0'
           : c >= 'a' && c <= 'f' ? c - 'a' + 10
           : c >= 'A' && c <= 'F' ? c - 'A' + 10
                                  : -1;
}

// All of the text is a number: digits only, hexadecimal behind 0x, octal behind a leading 0. Values
// beyond 32 bits stop at the end of the range.
bool whole_integer(std::string_view text, int32_t& value);
bool whole_real(std::string_view text, double& value);

// The number that a text begins with, behind blanks and a sign; answers how many characters it
// takes, 0 when there is none.
size_t leading_integer(std::string_view text, int32_t& value);
size_t leading_real(std::string_view text, double& value);

std::string real_text(double value); // as "%g" gives it

// Cuts towards zero. What no int can hold keeps its low 32 bits; what 64 bits cannot hold either
// becomes the least int.
int32_t truncate(double value);

} // namespace ici
