// Other encodings to UTF-16. A reader takes one character off the front of a text.
#include "rxapi11/ros/tables.h"

#include <algorithm>

namespace {

constexpr char32_t unknown = 0xFFFD;
constexpr char32_t nothing = 0xFFFFFFFF; // bytes that are no character, such as a byte order mark

struct Step {
    size_t bytes = 0; // 0 when the text ends within the character
    char32_t character = unknown;
};

struct Bytes {
    const uint8_t* first;
    size_t count;
    uint8_t operator[](size_t i) const { return first[i]; }
};

Step read_utf_8(Bytes text) {
    const uint8_t lead = text[0];
    if (lead < 0x80)
        return {1, lead};
    const size_t length = lead >= 0xC0 && lead < 0xE0 ? 2 : lead >= 0xF0 && lead < 0xF8 ? 4 : 3;
    if (text.count < length)
        return {};
    char32_t character = lead & (length == 2 ? 0x1F : length == 3 ? 0x0F : 0x07);
    for (size_t i = 1; i < length; i++)
        character = character << 6 | (text[i] & 0x3F);
    return {length, character > 0x10FFFF ? unknown : character};
}

// ---- Characters that users define: codes without an entry in the tables
// --------------------------

// A stretch of lead bytes whose characters follow each other from `start` on.
struct UserArea {
    int first_lead, last_lead;
    char32_t start;
};

// The area's character, when each lead byte has `cells` of them.
char32_t in_areas(std::span<const UserArea> areas, int lead, int cell, int cells) {
    for (const UserArea& area : areas)
        if (lead >= area.first_lead && lead <= area.last_lead)
            return area.start + char32_t((lead - area.first_lead) * cells + cell);
    return unknown;
}

// As 16-bit units, all lead bytes of an area have the characters of its first one.
char32_t user_defined(int32_t code_page, uint16_t code, bool as_units) {
    const int lead = code >> 8, trail = code & 0xFF;
    const bool high_trail = trail >= 0xA1 && trail <= 0xFE;
    if (code_page == 950) {
        static constexpr UserArea areas[] = {
            {0xFA, 0xFE, 0xE000}, {0x8E, 0xA0, 0xE311}, {0x81, 0x8D, 0xEEB8}, {0xC6, 0xC8, 0xF672}};
        const bool low_trail = trail >= 0x40 && trail <= 0x7E;
        if (!high_trail && (!low_trail || lead == 0xC6))
            return unknown;
        return in_areas(areas, lead, low_trail ? trail - 0x40 : trail - 0xA1 + 63,
                        as_units ? 0 : 157);
    }
    if (!high_trail)
        return unknown;
    static constexpr UserArea chinese[] = {{0xAA, 0xAF, 0xE000}, {0xF8, 0xFE, 0xE234}};
    static constexpr UserArea korean[] = {{0xC9, 0xC9, 0xE000}, {0xFE, 0xFE, 0xE05E}};
    if (code_page == 936)
        return in_areas(chinese, lead, trail - 0xA1, as_units ? 0 : 94);
    return in_areas(korean, lead, trail - 0xA1 + (as_units && lead == 0xFE), 94);
}

// ---- Two bytes a character
// ------------------------------------------------------------------------

char32_t chinese_or_korean(int32_t code_page, uint16_t code, bool as_units) {
    const auto character = ros_double_byte_table(code_page)->character(code);
    return character ? *character : code > 0xFF ? user_defined(code_page, code, as_units) : unknown;
}

char32_t shift_jis(uint16_t code, bool macintosh) {
    if (const auto common = ros_japanese.character(code))
        return *common;
    if (const auto extra = ros_japanese_extension(macintosh).character(code))
        return *extra;
    const int lead = code >> 8, trail = code & 0xFF;
    if (lead < 0xF0 || lead > 0xF9 || trail < 0x40 || trail == 0x7F || trail > 0xFC)
        return unknown;
    return char32_t(0xE000 + (lead - 0xF0) * 188 + trail - 0x40 - (trail >= 0x80));
}

template <typename Character>
Step read_pair(Bytes text, bool is_lead, Character character) {
    if (!is_lead)
        return {1, character(text[0])};
    if (text.count < 2)
        return {};
    return {2, character(uint16_t(text[0] << 8 | text[1]))};
}

Step read_shift_jis(Bytes text, bool macintosh) {
    const uint8_t lead = text[0];
    const bool is_lead = (lead >= 0x81 && lead <= 0x9F) || (lead >= 0xE0 && lead <= 0xFC);
    return read_pair(text, is_lead, [=](uint16_t code) { return shift_jis(code, macintosh); });
}

Step read_euc(Bytes text) {
    constexpr uint8_t half_width = 0x8E, third_byte = 0x8F;
    const uint8_t lead = text[0];
    if (lead == half_width)
        return text.count < 2 ? Step() : Step{2, shift_jis(text[1], false)};
    if (lead == third_byte) {
        if (text.count < 3)
            return {};
        const Step pair = read_euc({text.first + 1, 2});
        return {3, pair.bytes == 2 ? pair.character : unknown};
    }
    if (lead < 0xA1 || lead == 0xFF)
        return {1, lead <= 0x7E ? shift_jis(lead, false) : unknown};
    if (text.count < 2)
        return {};
    const bool valid = text[1] >= 0xA1 && text[1] != 0xFF;
    return {2, valid ? shift_jis(ros_euc_to_shift_jis(lead, text[1]), false) : unknown};
}

// ---- Units of 16 bits
// ------------------------------------------------------------------------------

template <typename Character>
Step read_unit(Bytes text, Character character) {
    if (text.count < 2)
        return {};
    return {2, character(uint16_t(text[0] | text[1] << 8))};
}

// Starts with the low byte first and changes over at a mark that reads the wrong way round.
class Utf16Reader {
public:
    Step operator()(Bytes text) {
        return read_unit(text, [this](uint16_t unit) -> char32_t {
            if (high_byte_first)
                unit = uint16_t(unit >> 8 | unit << 8);
            if (unit == 0xFFFE)
                high_byte_first = !high_byte_first;
            const bool mark = unit == 0xFFFE || unit == 0xFFFF || (unit == 0xFEFF && at_start);
            at_start = false;
            return mark ? nothing : unit;
        });
    }

private:
    bool high_byte_first = false;
    bool at_start = true;
};

// ---- Whole texts
// -----------------------------------------------------------------------------------

struct Output {
    char16_t* units;
    size_t room;
    size_t most_characters;
};

template <typename Reader>
size_t read_all(std::string_view text, const Output& output, Reader read) {
    Bytes rest = {reinterpret_cast<const uint8_t*>(text.data()), text.size()};
    size_t written = 0;
    for (size_t characters = 0; rest.count > 0 && characters < output.most_characters;) {
        const Step step = read(rest);
        if (step.bytes == 0)
            break;
        if (step.character != nothing) {
            const bool pair = step.character > 0xFFFF;
            if (written + pair >= output.room)
                break;
            if (output.units && pair) {
                output.units[written] = char16_t(0xD7C0 + (step.character >> 10));
                output.units[written + 1] = char16_t(0xDC00 + (step.character & 0x3FF));
            } else if (output.units) {
                output.units[written] = char16_t(step.character);
            }
            written += pair ? 2 : 1;
            characters++;
        }
        rest = {rest.first + step.bytes, rest.count - step.bytes};
    }
    return written;
}

// Code pages that are given as 16-bit units have a number of their own.
int32_t page_of_units(int32_t code) {
    return code == 1636 ? 936 : code == 1649 ? 949 : code == 1650 ? 950 : 0;
}

size_t read_windows(std::string_view text, int32_t code, const Output& output) {
    if (const int32_t page = page_of_units(code))
        return read_all(text, output, [=](Bytes rest) {
            return read_unit(rest,
                             [=](uint16_t unit) { return chinese_or_korean(page, unit, true); });
        });
    return read_all(text, output, [=](Bytes rest) {
        const bool is_lead = rest[0] >= 0x81 && rest[0] != 0xFF;
        return read_pair(rest, is_lead,
                         [=](uint16_t unit) { return chinese_or_korean(code, unit, false); });
    });
}

} // namespace

bool ros_can_read(ros_encoding encoding) {
    switch (encoding.type) {
    case ros_windows:
        if (encoding.code == ros_symbol_font.code || ros_double_byte_table(encoding.code) ||
            page_of_units(encoding.code))
            return true;
        break;
    case ros_macintosh:
        if (encoding.code == ros_macintosh_japanese)
            return true;
        break;
    case ros_postscript:
        break;
    default:
        return encoding.type >= ros_utf_16 && encoding.type <= ros_euc;
    }
    return ros_single_byte_table(encoding) != nullptr;
}

size_t ros_to_utf16(std::string_view text, ros_encoding encoding, char16_t* units, size_t room,
                    size_t most_characters) {
    const Output output = {units, room, most_characters};
    const bool macintosh = encoding.code == ros_macintosh_japanese;
    if (!ros_can_read(encoding))
        return 0;
    if (const ros_charset* table = ros_single_byte_table(encoding))
        return read_all(text, output, [=](Bytes rest) {
            return Step{1, table->character(rest[0]).value_or(char16_t(unknown))};
        });
    switch (encoding.type) {
    case ros_utf_16:
        return read_all(text, output, Utf16Reader());
    case ros_utf_8:
        return read_all(text, output, [](Bytes rest) { return read_utf_8(rest); });
    case ros_ascii:
        return read_all(text, output, [](Bytes rest) {
            return Step{1, rest[0] < 0x80 ? rest[0] : unknown};
        });
    case ros_windows:
        if (encoding.code != ros_symbol_font.code)
            return read_windows(text, encoding.code, output);
        // Control characters keep their meaning for the layout of text.
        return read_all(text, output, [](Bytes rest) {
            return Step{1, rest[0] < 0x20 ? rest[0] : char32_t(0xF000 + rest[0])};
        });
    case ros_shift_jis_units:
        return read_all(text, output, [=](Bytes rest) {
            return read_unit(rest, [=](uint16_t unit) { return shift_jis(unit, macintosh); });
        });
    case ros_euc:
        return read_all(text, output, read_euc);
    default:
        return read_all(text, output, [=](Bytes rest) {
            return read_shift_jis(rest, encoding.type == ros_macintosh);
        });
    }
}

std::u16string ros_to_utf16(std::string_view text, ros_encoding encoding) {
    // No encoding has more characters than bytes, and pairs of units come from four bytes.
    std::u16string units(text.size(), 0);
    units.resize(ros_to_utf16(text, encoding, units.data(), units.size()));
    return units;
}
