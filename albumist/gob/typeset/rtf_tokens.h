// Cuts rich text into its tokens. Line breaks between and within them mean nothing.
#pragma once

#include <optional>
#include <string_view>

namespace typeset {

struct Token {
    enum Kind {
        end,
        open,    // {
        close,   // }
        text,    // Bytes as they stand, up to the next of the others.
        escaped, // One byte that was written with a backslash.
        semicolon,
        control, // A word, or one sign such as "*".
    };

    bool Is(std::string_view word) const { return kind == control && bytes == word; }

    Kind kind = end;
    std::string_view bytes = {};
    std::optional<int> number = {};
};

class Tokens {
public:
    // A zero byte ends the text.
    explicit Tokens(std::string_view rtf) : rest_(rtf.substr(0, rtf.find('\0'))) {}

    Token Next(); // Its bytes last until the next one.

private:
    std::string_view Take(size_t count);
    Token AfterBackslash();
    std::optional<int> Number();

    std::string_view rest_;
    char byte_ = 0;
};

} // namespace typeset
