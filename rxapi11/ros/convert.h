// Text between UTF-16 and all other encodings.
//
// An encoding is a type and a code, whose meaning depends on the type. A character that an encoding
// lacks is read as U+FFFD; how it is written, the caller says. Characters beyond 16 bits take two
// units of UTF-16 and four bytes of UTF-8.
#pragma once

#include <cstdint>
#include <limits>
#include <string>
#include <string_view>

enum ros_type : int32_t {
    ros_utf_16 = 0, // written with a mark of the byte order for codes 0 to 3, high byte first for 2
                    // and 6
    ros_utf_8 = 1,
    ros_ascii = 2,           // written as ISO 8859-1
    ros_windows = 3,         // the code page
    ros_macintosh = 4,       // the number of the script
    ros_shift_jis = 5,       // with the characters of Windows
    ros_shift_jis_units = 6, // the same as 16-bit units, only read; code 8 for the Macintosh
    ros_postscript = 7,      // 15 Standard, 16 Symbol, 17 ZapfDingbats
    ros_euc = 8,             // Japanese
};

struct ros_encoding {
    int32_t type = ros_utf_8;
    int32_t code = 0;
};

// The bytes of fonts that have pictures instead of letters.
inline constexpr ros_encoding ros_symbol_font = {ros_windows, 1299};

enum class ros_unmappable { substitute, skip, spell };

// How much is converted. Without an output nothing is written, but counted all the same.
inline constexpr size_t ros_no_limit = std::numeric_limits<size_t>::max();

bool ros_can_read(ros_encoding encoding);
bool ros_can_write(ros_encoding encoding);

// Both answer how much they wrote into `output`, and stop before a character that does not fit. A
// character whose bytes are cut off by the end of the text is left out.
size_t ros_to_utf16(std::string_view text, ros_encoding encoding, char16_t* output, size_t room,
                    size_t most_characters = ros_no_limit);
size_t ros_from_utf16(std::u16string_view text, ros_encoding encoding, ros_unmappable unmappable,
                      char* output, size_t room);

std::u16string ros_to_utf16(std::string_view text, ros_encoding encoding);
std::string ros_from_utf16(std::u16string_view text, ros_encoding encoding,
                           ros_unmappable unmappable = ros_unmappable::substitute);
