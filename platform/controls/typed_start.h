// What a person types to find an item of a list, letter by letter: the start of its text.
#pragma once

#include <cstdint>
#include <string>

namespace platform {

class TypedStart {
public:
    // After a pause a new start begins, and the same letter again asks for the next such item.
    // False for a character that begins no text.
    bool Add(char32_t character);

    const std::string& text() const { return text_; }
    // The search begins behind this item: a longer start may be that of the current one, too.
    int SearchBehind(int current) const;

private:
    std::string text_;
    char32_t first_ = 0;
    uint32_t time_ = 0; // Of the last letter.
    bool is_longer_ = false;
};

} // namespace platform
