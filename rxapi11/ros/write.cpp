// UTF-16 to other encodings. A writer finds the bytes of one character.
#include "rxapi11/ros/tables.h"

#include <cstdio>
#include <cstring>

namespace {

struct Coded {
    uint8_t bytes[12] = {};
    size_t count = 0; // 0 for a character that the encoding lacks

    Coded() = default;
    explicit Coded(uint8_t byte) : bytes{byte}, count(1) {}
    // One byte when the high one is 0.
    static Coded pair(uint16_t code) {
        Coded coded;
        if (code > 0xFF)
            coded.add(uint8_t(code >> 8));
        coded.add(uint8_t(code));
        return coded;
    }
    void add(uint8_t byte) { bytes[count++] = byte; }
};

Coded write_utf_8(char32_t character) {
    if (character < 0x80)
        return Coded(uint8_t(character));
    Coded coded;
    const int following = character < 0x800 ? 1 : character < 0x10000 ? 2 : 3;
    constexpr uint8_t lead_marks[] = {0, 0xC0, 0xE0, 0xF0};
    coded.add(uint8_t(lead_marks[following] | character >> (6 * following)));
    for (int i = following - 1; i >= 0; i--)
        coded.add(uint8_t(0x80 | (character >> (6 * i) & 0x3F)));
    return coded;
}

std::optional<uint16_t> shift_jis_code(char32_t character, bool macintosh) {
    const auto common = ros_japanese.code(char16_t(character));
    return common ? common : ros_japanese_extension(macintosh).code(char16_t(character));
}

constexpr uint16_t double_byte_substitute = 0x81A1;

Coded euc_form(uint16_t code) {
    if (code <= 0x7E)
        return Coded(uint8_t(code));
    if (code > 0xFF)
        return Coded::pair(ros_shift_jis_to_euc(code));
    Coded half_width(0x8E);
    half_width.add(uint8_t(code));
    return half_width;
}

Coded write_euc(char32_t character) {
    const auto code = shift_jis_code(character, false);
    // EUC has no room for the rows that Shift-JIS adds from 0xF0 on.
    return code && *code < 0xF000 ? euc_form(*code) : Coded();
}

Coded from_table(std::optional<uint16_t> code) {
    return code ? Coded::pair(*code) : Coded();
}

Coded write_symbol_font(char32_t character) {
    const bool control = character < 0x20;
    return control || (character >= 0xF020 && character <= 0xF0FF) ? Coded(uint8_t(character))
                                                                   : Coded();
}

Coded substitute_of(ros_encoding encoding) {
    switch (encoding.type) {
    case ros_macintosh:
        if (encoding.code == ros_macintosh_japanese)
            return Coded::pair(double_byte_substitute);
        return Coded(encoding.code == 4 ? 'n' : '?');
    case ros_postscript:
        return Coded(encoding.code == 17 ? 'n' : '?');
    case ros_shift_jis:
        return Coded::pair(double_byte_substitute);
    case ros_euc:
        return euc_form(double_byte_substitute);
    default:
        return ros_double_byte_table(encoding.code) ? Coded::pair(double_byte_substitute)
                                                    : Coded(0x1A);
    }
}

Coded spelled(char32_t character) {
    Coded coded;
    coded.count = size_t(std::snprintf(reinterpret_cast<char*>(coded.bytes), sizeof coded.bytes,
                                       "U+%04X", unsigned(character)));
    return coded;
}

// Bytes up to a limit, or their number alone.
class Output {
public:
    Output(char* bytes, size_t room) : bytes(bytes), room(room) {}

    bool add(const Coded& coded) {
        if (coded.count > room - written)
            return false;
        if (bytes)
            std::memcpy(bytes + written, coded.bytes, coded.count);
        written += coded.count;
        return true;
    }
    size_t count() const { return written; }

private:
    char* const bytes;
    const size_t room;
    size_t written = 0;
};

bool is_pair(std::u16string_view text, size_t i) {
    return (text[i] & 0xFC00) == 0xD800 && i + 1 < text.size() && (text[i + 1] & 0xFC00) == 0xDC00;
}

template <typename Writer>
void write_all(std::u16string_view text, ros_encoding encoding, ros_unmappable unmappable,
               Output& output, Writer write) {
    for (size_t i = 0; i < text.size(); i++) {
        char32_t character = text[i];
        if (is_pair(text, i))
            character = ((character & 0x3FF) << 10) + (text[++i] & 0x3FF) + 0x10000;
        Coded coded = write(character);
        if (coded.count == 0 && unmappable == ros_unmappable::skip)
            continue;
        if (coded.count == 0)
            coded =
                unmappable == ros_unmappable::spell ? spelled(character) : substitute_of(encoding);
        if (!output.add(coded))
            return;
    }
}

void write_utf_16(std::u16string_view text, int32_t code, Output& output) {
    const bool high_byte_first = code == 2 || code == 6;
    const auto add = [&](char16_t unit) {
        Coded coded(uint8_t(high_byte_first ? unit >> 8 : unit));
        coded.add(uint8_t(high_byte_first ? unit : unit >> 8));
        return output.add(coded);
    };
    if (code >= 0 && code <= 3 && !add(0xFEFF))
        return;
    for (const char16_t unit : text)
        if (!add(unit))
            return;
}

} // namespace

bool ros_can_write(ros_encoding encoding) {
    const bool only_read = encoding.type == ros_shift_jis_units ||
                           (encoding.type == ros_windows && encoding.code >= 1636);
    return !only_read && ros_can_read(encoding);
}

size_t ros_from_utf16(std::u16string_view text, ros_encoding encoding, ros_unmappable unmappable,
                      char* bytes, size_t room) {
    Output output(bytes, room);
    const auto write = [&](auto writer) {
        write_all(text, encoding, unmappable, output, writer);
        return output.count();
    };
    // Tables know characters of 16 bits; none of them has one beyond.
    const auto write_table = [&](auto find_code) {
        return write([&](char32_t character) {
            return character > 0xFFFF ? Coded() : from_table(find_code(char16_t(character)));
        });
    };

    if (!ros_can_write(encoding))
        return 0;
    if (const ros_charset* table = ros_single_byte_table(encoding))
        return write_table([=](char16_t character) { return table->code(character); });
    switch (encoding.type) {
    case ros_utf_16:
        write_utf_16(text, encoding.code, output);
        return output.count();
    case ros_utf_8:
        return write(write_utf_8);
    case ros_ascii:
        return write([](char32_t c) { return c < 0x100 ? Coded(uint8_t(c)) : Coded(); });
    case ros_euc:
        return write([](char32_t c) { return c > 0xFFFF ? Coded() : write_euc(c); });
    case ros_windows:
        if (encoding.code == ros_symbol_font.code)
            return write(write_symbol_font);
        return write_table([table = ros_double_byte_table(encoding.code)](char16_t character) {
            return table->code(character);
        });
    default:
        return write_table([macintosh = encoding.type == ros_macintosh](char16_t character) {
            return shift_jis_code(character, macintosh);
        });
    }
}

std::string ros_from_utf16(std::u16string_view text, ros_encoding encoding,
                           ros_unmappable unmappable) {
    std::string bytes(ros_from_utf16(text, encoding, unmappable, nullptr, ros_no_limit), 0);
    ros_from_utf16(text, encoding, unmappable, bytes.data(), bytes.size());
    return bytes;
}
