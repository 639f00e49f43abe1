#include "rxapi11/ros/charset.h"

#include <algorithm>

constexpr char16_t missing = 0xFFFD;

std::optional<char16_t> ros_charset::character(uint16_t code) const {
    auto row = std::ranges::upper_bound(rows, code, {}, &ros_row::first);
    if (row == rows.begin())
        return std::nullopt;
    --row;
    const auto place = size_t(code - row->first);
    if (place >= row->characters.size() || row->characters[place] == missing)
        return std::nullopt;
    return row->characters[place];
}

std::optional<uint16_t> ros_charset::code(char16_t character) const {
    std::call_once(indexed, [this] { index_characters(); });
    const auto found = std::ranges::lower_bound(by_character, character, {}, &Pair::character);
    if (found == by_character.end() || found->character != character)
        return std::nullopt;
    return found->code;
}

void ros_charset::index_characters() const {
    for (const ros_row& row : rows) {
        for (size_t i = 0; i < row.characters.size(); i++) {
            const auto code = uint16_t(row.first + i);
            if (row.characters[i] != missing && !std::ranges::binary_search(read_only, code))
                by_character.push_back({row.characters[i], code});
        }
    }
    // Codes of one character stay in their order, so that the search finds the lowest.
    std::ranges::stable_sort(by_character, {}, &Pair::character);
}
