#include "rxapi11/ros/encodings.h"

#include <gtest/gtest.h>

namespace {

using namespace std::string_view_literals;

struct Case {
    ros_encoding encoding;
    std::string_view bytes;
    std::u16string_view text;
};

// Texts that come back as the same bytes.
TEST(CharacterSets, ReadAndWrite) {
    const Case cases[] = {
        {{ros_utf_8, 0}, "a\xC3\xA9\xE2\x82\xAC\xF0\x9F\x98\x80", u"aé€😀"},
        {{ros_utf_16, 0}, "\xFF\xFE\x41\0\xAC\x20"sv, u"A€"},
        {{ros_utf_16, 2}, "\xFE\xFF\0\x41\x20\xAC"sv, u"A€"},
        {{ros_windows, 874}, "\xA1\x80", u"ก€"},
        {{ros_windows, 1252}, "\xE9\x80\x81", u"é€\u0081"},
        {{ros_windows, 936}, "a\xB0\xA1\xE9\x46", u"a啊镕"},
        {{ros_windows, 949}, "a\xB0\xA1", u"a가"},
        {{ros_windows, 950}, "a\xA4\x40", u"a一"},
        {ros_symbol_font, "\nJ\xFC", u"\n\uF04A\uF0FC"},
        {{ros_shift_jis, 0}, "A\xB1\x88\x9F\x87\x40\xFA\x40", u"Aｱ亜①ⅰ"},
        {{ros_macintosh, 8}, "\x88\x9F\x85\x40", u"亜①"},
        {{ros_euc, 0}, "A\x8E\xB1\xB0\xA1\xA4\xE0", u"Aｱ亜む"},
        {{ros_macintosh, 9}, "\x8E\xDB", u"é€"},
        {{ros_macintosh, 14}, "\xA2\xB6", u"Ґґ"},
        {{ros_postscript, 15}, "\xAE\x27", u"ﬁ’"},
        {{ros_postscript, 16}, "ab", u"αβ"},
        {{ros_postscript, 17}, "!", u"✁"},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(testing::Message() << c.encoding.type << " " << c.encoding.code);
        EXPECT_EQ(ros_to_utf16(c.bytes, c.encoding), c.text);
        EXPECT_EQ(ros_from_utf16(c.text, c.encoding), c.bytes);
    }
}

TEST(CharacterSets, ReadWhatTheyDoNotWrite) {
    const Case cases[] = {
        {{ros_utf_8, 0}, "a\xC3", u"a"}, // cut off
        {{ros_ascii, 0}, "a\xE9", u"a\uFFFD"},
        {{ros_shift_jis, 0}, "\xF0\x40\xF0\x80\xED\x40", u"\uE000\uE03F纊"},
        {{ros_shift_jis_units, 0}, "\x40\xF0\xB1\0"sv, u"\uE000ｱ"},
        {{ros_windows, 936}, "\xAA\xA1\xAB\xA1\xF8\xA1", u"\uE000\uE05E\uE234"},
        {{ros_windows, 1636}, "\xA1\xAA\xA1\xAB\x41\0"sv, u"\uE000\uE000A"},
        {{ros_windows, 949}, "\xC9\xA1\xFE\xA1", u"\uE000\uE05E"},
        {{ros_windows, 1649}, "\xA1\xFE", u"\uE05F"},
        {{ros_windows, 950}, "\xFA\x40\xFA\xA1\xC6\xFE\xC7\x40", u"\uE000\uE03F\uF70E\uF70F"},
        {{ros_euc, 0}, "\x8F\xB0\xA1\x80", u"亜\uFFFD"},
        {{ros_windows, 1234}, "a", u""},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(testing::Message() << c.encoding.type << " " << c.encoding.code);
        EXPECT_EQ(ros_to_utf16(c.bytes, c.encoding), c.text);
    }
}

TEST(CharacterSets, ReplaceWhatTheyLack) {
    struct Lacking {
        ros_encoding encoding;
        ros_unmappable unmappable;
        std::string_view bytes;
    };
    const Lacking cases[] = {
        {{ros_windows, 1252}, ros_unmappable::substitute, "a\x1A"},
        {{ros_windows, 1252}, ros_unmappable::skip, "a"},
        {{ros_windows, 1252}, ros_unmappable::spell, "aU+4E00"},
        {{ros_ascii, 0}, ros_unmappable::substitute, "a\x1A"},
        {{ros_macintosh, 9}, ros_unmappable::substitute, "a?"},
        {{ros_macintosh, 4}, ros_unmappable::substitute, "nn"},
    };
    for (const Lacking& c : cases)
        EXPECT_EQ(ros_from_utf16(u"a一", c.encoding, c.unmappable), c.bytes);
    EXPECT_EQ(ros_from_utf16(u"é", {ros_windows, 949}), "\x81\xA1");
}

TEST(CharacterSets, StopWhereTheRoomEnds) {
    char16_t units[3] = {};
    EXPECT_EQ(ros_to_utf16("ab😀", {ros_utf_8, 0}, units, 3), 2u);
    EXPECT_EQ(ros_to_utf16("ab😀", {ros_utf_8, 0}, nullptr, 4), 4u);
    EXPECT_EQ(ros_to_utf16("ab😀", {ros_utf_8, 0}, nullptr, 4, 1), 1u);
    char bytes[4] = {};
    EXPECT_EQ(ros_from_utf16(u"a€€", {ros_utf_8, 0}, ros_unmappable::skip, bytes, 4), 4u);
    EXPECT_EQ(ros_from_utf16(u"a€", {ros_utf_8, 0}, ros_unmappable::skip, bytes, 3), 1u);
    EXPECT_EQ(ros_from_utf16(u"一", {ros_windows, 1252}, ros_unmappable::spell, bytes, 4), 0u);
}

TEST(CharacterSets, HaveNumbersAndNames) {
    EXPECT_STREQ(ros_encoding_name(4), "win_1252");
    EXPECT_EQ(ros_encoding_name(0), nullptr);
    EXPECT_EQ(ros_encoding_name(35), nullptr);
    EXPECT_EQ(ros_named_encoding("win_1252")->code, 1252);
    EXPECT_EQ(ros_to_utf16("A\0\xAC\x20"sv, *ros_named_encoding("Unicode")), u"A€");
    EXPECT_FALSE(ros_named_encoding("win_1299"));
    for (int32_t number = 0; number < ros_encoding_count; number++)
        EXPECT_TRUE(ros_can_write(ros_numbered_encoding(number))) << number;
}

} // namespace
