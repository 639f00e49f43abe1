#include "ici/numbers.h"

#include <algorithm>
#include <charconv>
#include <cmath>

namespace ici {

bool whole_integer(std::string_view text, int32_t& value) {
    int64_t number = 0;
    int base = 10;
    if (text.size() > 1 && text[0] == '0') {
        bool hexadecimal = (text[1] | 0x20) == 'x';
        base = hexadecimal ? 16 : 8;
        text.remove_prefix(hexadecimal ? 2 : 1);
    }
    if (text.empty())
        return false;
    for (char c : text) {
        int digit = hex_digit(c);
        if (digit < 0 || digit >= base)
            return false;
        number = std::min<int64_t>(number * base + digit, INT32_MAX);
    }
    value = int32_t(number);
    return true;
}

bool whole_real(std::string_view text, double& value) {
    // The usual short number: its digits and a power of ten are both exact, so is their quotient.
    constexpr double powers[] = {1,   1e1, 1e2,  1e3,  1e4,  1e5,  1e6,  1e7,
                                 1e8, 1e9, 1e10, 1e11, 1e12, 1e13, 1e14, 1e15};
    if (text.size() <= 16) {
        int64_t digits = 0;
        size_t point = text.size(), i = 0;
        for (; i < text.size(); i++)
            if (text[i] >= '0' && text[i] <= '9')
                digits = digits * 10 + (text[i] - '0');
            else if (text[i] == '.' && point == text.size())
                point = i;
            else
                break;
        if (i == text.size() && text.size() > 1) {
            value = double(digits) / powers[point == text.size() ? 0 : text.size() - point - 1];
            return true;
        }
    }
    return !text.empty() && leading_real(text, value) == text.size();
}

static size_t skip_blanks_and_sign(std::string_view text, bool& negative) {
    size_t at = 0;
    while (at < text.size() && (text[at] == ' ' || (text[at] >= '\t' && text[at] <= '\r')))
        at++;
    negative = at < text.size() && text[at] == '-';
    return at < text.size() && (text[at] == '-' || text[at] == '+') ? at + 1 : at;
}

size_t leading_integer(std::string_view text, int32_t& value) {
    bool negative;
    size_t at = skip_blanks_and_sign(text, negative);
    size_t start = at;
    int base = 10;
    if (at < text.size() && text[at] == '0') {
        base = 8;
        if (at + 2 < text.size() && (text[at + 1] | 0x20) == 'x' && hex_digit(text[at + 2]) >= 0) {
            base = 16;
            at += 2;
        }
    }
    int64_t number = 0;
    for (; at < text.size(); at++) {
        int digit = hex_digit(text[at]);
        if (digit < 0 || digit >= base)
            break;
        number = std::min<int64_t>(number * base + digit, int64_t(INT32_MAX) + 1);
    }
    value = negative ? int32_t(-number) : int32_t(std::min<int64_t>(number, INT32_MAX));
    return at == start ? 0 : at;
}

size_t leading_real(std::string_view text, double& value) {
    bool negative;
    size_t at = skip_blanks_and_sign(text, negative);
    value = 0;
    // from_chars also takes words such as "inf"; the language doesn't.
    bool digit = at < text.size() && text[at] >= '0' && text[at] <= '9';
    bool point =
        at + 1 < text.size() && text[at] == '.' && text[at + 1] >= '0' && text[at + 1] <= '9';
    if (!digit && !point)
        return 0;
    std::string_view number = text.substr(at);
    size_t mantissa = std::min(number.find_first_not_of("0123456789."), number.size());
    // Only the first point counts: 1.2.3 is 1.23.
    std::string one_point;
    size_t further_points = 0;
    if (size_t first = number.find('.'); first < mantissa) {
        std::string_view fraction = number.substr(first + 1, mantissa - first - 1);
        further_points = size_t(std::ranges::count(fraction, '.'));
    }
    if (further_points > 0) {
        one_point = number;
        std::erase(one_point, '.');
        one_point.insert(number.find('.'), 1, '.');
        number = one_point;
        mantissa -= further_points;
    }
    auto result = std::from_chars(number.data(), number.data() + number.size(), value);
    size_t taken = size_t(result.ptr - number.data());
    if (result.ec == std::errc::result_out_of_range) {
        // Too large or too small: the exponent tells which.
        number = number.substr(0, taken);
        size_t e = number.find_first_of("eE");
        bool tiny = e != number.npos ? e + 1 < number.size() && number[e + 1] == '-'
                                     : number[0] == '0' || number[0] == '.';
        value = tiny ? 0 : HUGE_VAL;
    }
    if (negative)
        value = -value;
    // The exponent behind an e may be missing.
    if (taken == mantissa && taken < number.size() && (number[taken] | 0x20) == 'e') {
        taken++;
        taken += taken < number.size() && (number[taken] == '+' || number[taken] == '-');
    }
    return at + taken + further_points;
}

std::string real_text(double value) {
    char text[40];
    auto end = std::to_chars(text, text + sizeof text, value, std::chars_format::general, 6).ptr;
    return std::string(text, end);
}

int32_t truncate(double value) {
    if (!(std::fabs(value) < 9.2e18))
        return INT32_MIN;
    return int32_t(uint32_t(int64_t(value)));
}

} // namespace ici
