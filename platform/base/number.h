// Numbers in text have a decimal point in every locale. These are the program's only way to write a
// floating-point number into a file, a script or a message, and to read one back.
#pragma once

#include <cstddef>
#include <optional>
#include <string>
#include <string_view>

namespace platform {

// The texts that "%.{precision}g" and "%.{precision}f" give.
std::string NumberG(double value, int precision = 6);
std::string NumberF(double value, int precision = 6);

// The shortest text that reads back as exactly this value.
std::string NumberExact(double value);

// The number at the start of a text, after white space and a sign, or nothing when there is none.
// `used` tells how many bytes belong to it. Too large a number is infinite, too small a one is 0.
std::optional<double> ReadNumber(std::string_view text, size_t* used = nullptr);

// The whole number at the start of a text, likewise; a number that does not fit is none.
std::optional<long long> ReadInteger(std::string_view text, int base = 10, size_t* used = nullptr);

} // namespace platform
