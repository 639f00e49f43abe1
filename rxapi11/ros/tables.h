// Which table serves an encoding of one byte a character, and how Shift-JIS and EUC are related.
#pragma once

#include "rxapi11/ros/charset.h"
#include "rxapi11/ros/convert.h"

// For Windows, Macintosh and PostScript encodings of one byte a character; nullptr for others.
const ros_charset* ros_single_byte_table(ros_encoding encoding);
// For the Windows code pages 936, 949 and 950.
const ros_charset* ros_double_byte_table(int32_t code_page);

// The script of the Macintosh that is written in Shift-JIS.
inline constexpr int32_t ros_macintosh_japanese = 8;

// What Shift-JIS has beside the common characters.
inline const ros_charset& ros_japanese_extension(bool macintosh) {
    return macintosh ? ros_japanese_macintosh : ros_japanese_windows;
}

// Both number the same square of characters: EUC has a row of 94 for each lead byte, Shift-JIS two
// rows, and leaves out the trail byte 0x7F.
inline uint16_t ros_euc_to_shift_jis(int lead, int trail) {
    const int shifted_lead = (lead - 0xA1) / 2 + (lead < 0xDF ? 0x81 : 0xC1);
    const int shifted_trail = lead % 2 == 0 ? trail - 2 : trail - (trail >= 0xE0 ? 0x60 : 0x61);
    return uint16_t(shifted_lead << 8 | shifted_trail);
}
inline uint16_t ros_shift_jis_to_euc(uint16_t code) {
    const int lead = code >> 8, trail = code & 0xFF;
    const int first = (lead - (lead < 0xA0 ? 0x81 : 0xC1)) * 2 + 0xA1;
    const bool second_row = trail >= 0x9F;
    const int cell = second_row ? trail + 2 : trail + (trail >= 0x80 ? 0x60 : 0x61);
    return uint16_t((first + second_row) << 8 | cell);
}
