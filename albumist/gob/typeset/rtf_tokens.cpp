#include "albumist/gob/typeset/rtf_tokens.h"

#include <algorithm>

namespace typeset {
namespace {

bool IsLetter(char c) {
    return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z');
}

bool IsDigit(char c) {
    return c >= '0' && c <= '9';
}

template <class Belongs>
size_t CountLeading(std::string_view text, Belongs belongs) {
    return size_t(std::ranges::find_if_not(text, belongs) - text.begin());
}

// 0 for what is no hexadecimal digit.
int DigitValue(char digit) {
    const size_t place = std::string_view("0123456789abcdefABCDEF").find(digit);
    return place == std::string_view::npos ? 0 : int(place < 16 ? place : place - 6);
}

} // namespace

std::string_view Tokens::Take(size_t count) {
    const std::string_view taken = rest_.substr(0, count);
    rest_.remove_prefix(taken.size());
    return taken;
}

Token Tokens::Next() {
    Take(CountLeading(rest_, [](char c) { return c == '\r' || c == '\n'; }));
    if (rest_.empty())
        return {};
    switch (rest_[0]) {
    case '{':
        return {Token::open, Take(1)};
    case '}':
        return {Token::close, Take(1)};
    case ';':
        return {Token::semicolon, Take(1)};
    case '\\':
        Take(1);
        return AfterBackslash();
    default:
        return {Token::text, Take(CountLeading(rest_, [](char c) {
                    return c != '\\' && c != '{' && c != '}' && c != ';' && c != '\r' && c != '\n';
                }))};
    }
}

Token Tokens::AfterBackslash() {
    if (rest_.empty())
        return {};
    const char first = rest_[0];
    if (first == '\\' || first == '{' || first == '}')
        return {Token::escaped, Take(1)};
    if (first == '\'') {
        Take(1);
        // An escape that is cut short gives nothing, and leaves what ends it alone.
        const std::string_view digits =
            Take(std::min(rest_.substr(0, 2).find_first_of("\\{};\r\n"), size_t(2)));
        if (digits.size() < 2)
            return {Token::text};
        byte_ = char(DigitValue(digits[0]) * 16 + DigitValue(digits[1]));
        return {Token::escaped, {&byte_, 1}};
    }
    if (!IsLetter(first))
        return {Token::control, Take(1)};

    const std::string_view word = Take(CountLeading(rest_, IsLetter));
    const std::optional<int> number = Number();
    if (number && word != "u") // What follows a character's number stands in for the character.
        Take(CountLeading(rest_, [](char c) { return IsLetter(c) || IsDigit(c); }));
    Take(rest_.starts_with(' '));
    return {Token::control, word, number};
}

std::optional<int> Tokens::Number() {
    constexpr int largest = 100'000'000;
    const bool negative = !Take(rest_.starts_with('-')).empty();
    const std::string_view digits = Take(CountLeading(rest_, IsDigit));
    if (digits.empty() && !negative)
        return {};
    int number = 0;
    for (const char digit : digits)
        number = std::min(number * 10 + (digit - '0'), largest);
    return negative ? -number : number;
}

} // namespace typeset
