#include "platform/base/number.h"

#include <algorithm>
#include <charconv>
#include <clocale>
#include <cstdlib>
#include <limits>

namespace platform {
namespace {

std::string Write(double value, std::chars_format format, int precision) {
    precision = std::clamp(precision, 0, 1100); // No double has more digits than that.
    char small[64];
    auto end = std::to_chars(small, small + sizeof small, value, format, precision);
    if (end.ec == std::errc())
        return std::string(small, end.ptr);
    // "%f" writes all the digits before the point, up to 309 of them.
    std::string large(std::numeric_limits<double>::max_exponent10 + 8 + precision, '\0');
    end = std::to_chars(large.data(), large.data() + large.size(), value, format, precision);
    large.resize(static_cast<size_t>(end.ptr - large.data()));
    return large;
}

// Skips white space and a plus sign, which the library's readers refuse. Answers where the number
// starts, or the text's length when nothing can follow.
size_t NumberStart(std::string_view text) {
    size_t at = std::min(text.find_first_not_of(" \t\n\v\f\r"), text.size());
    if (at < text.size() && text[at] == '+') {
        ++at;
        if (at < text.size() && text[at] == '-')
            return text.size();
    }
    return at;
}

} // namespace

std::string NumberG(double value, int precision) {
    return Write(value, std::chars_format::general, precision);
}

std::string NumberF(double value, int precision) {
    return Write(value, std::chars_format::fixed, precision);
}

std::string NumberExact(double value) {
    char buffer[64];
    return std::string(buffer, std::to_chars(buffer, buffer + sizeof buffer, value).ptr);
}

std::optional<double> ReadNumber(std::string_view text, size_t* used) {
    const char* start = text.data() + NumberStart(text);
    const char* end = text.data() + text.size();
    double value = 0;
    auto read = std::from_chars(start, end, value);
    if (used) {
        *used = read.ec == std::errc::invalid_argument
                    ? 0
                    : static_cast<size_t>(read.ptr - text.data());
    }
    if (read.ec == std::errc::invalid_argument)
        return std::nullopt;
    if (read.ec == std::errc::result_out_of_range) {
        // The library does not say on which side the number left the range; the C library does.
        static const locale_t plain = newlocale(LC_NUMERIC_MASK, "C", nullptr);
        value = strtod_l(std::string(start, read.ptr).c_str(), nullptr, plain);
    }
    return value;
}

std::optional<long long> ReadInteger(std::string_view text, int base, size_t* used) {
    const char* start = text.data() + NumberStart(text);
    long long value = 0;
    auto read = std::from_chars(start, text.data() + text.size(), value, base);
    if (used)
        *used = read.ec == std::errc() ? static_cast<size_t>(read.ptr - text.data()) : 0;
    return read.ec == std::errc() ? std::optional(value) : std::nullopt;
}

} // namespace platform
