// Character sets as tables: which character stands behind each code of one or two bytes.
#pragma once

#include <cstdint>
#include <mutex>
#include <optional>
#include <span>
#include <string_view>
#include <vector>

// Characters of following codes; U+FFFD where a code has none.
struct ros_row {
    // The text may hold the character 0.
    template <size_t size>
    constexpr ros_row(uint16_t first, const char16_t (&text)[size])
        : first(first), characters(text, size - 1) {}

    uint16_t first;
    std::u16string_view characters;
};

class ros_charset {
public:
    // Rows are in the order of their codes. A character that has several codes is written with the
    // lowest one that is not in `read_only`.
    constexpr explicit ros_charset(std::span<const ros_row> rows,
                                   std::span<const uint16_t> read_only = {})
        : rows(rows), read_only(read_only) {}

    std::optional<char16_t> character(uint16_t code) const;
    std::optional<uint16_t> code(char16_t character) const;

private:
    struct Pair {
        char16_t character;
        uint16_t code;
    };
    void index_characters() const;

    const std::span<const ros_row> rows;
    const std::span<const uint16_t> read_only;
    mutable std::once_flag indexed;
    mutable std::vector<Pair> by_character; // made when the first text is written
};

extern const ros_charset ros_windows_874, ros_windows_1250, ros_windows_1251, ros_windows_1252,
    ros_windows_1253, ros_windows_1254, ros_windows_1255, ros_windows_1256, ros_windows_1257;
extern const ros_charset ros_macintosh_arabic, ros_macintosh_croatian, ros_macintosh_cyrillic,
    ros_macintosh_dingbats, ros_macintosh_european, ros_macintosh_greek, ros_macintosh_hebrew,
    ros_macintosh_icelandic, ros_macintosh_roman, ros_macintosh_romanian, ros_macintosh_symbol,
    ros_macintosh_thai, ros_macintosh_turkish, ros_macintosh_ukrainian;
extern const ros_charset ros_postscript_standard, ros_postscript_symbol, ros_postscript_dingbats;
extern const ros_charset ros_chinese_simplified, ros_chinese_traditional, ros_korean;
// Shift-JIS as all have it, and what Windows and the Macintosh have beside that.
extern const ros_charset ros_japanese, ros_japanese_windows, ros_japanese_macintosh;
