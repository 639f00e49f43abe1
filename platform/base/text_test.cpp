#include "platform/base/text.h"

#include <cmath>
#include <gtest/gtest.h>
#include <limits>

#include "platform/base/message.h"
#include "platform/base/number.h"

namespace platform {
namespace {

TEST(Text, CutsAtACharactersEdge) {
    const std::string text = "aé€😀"; // Characters of 1, 2, 3 and 4 bytes.
    const size_t lengths[] = {0, 1, 1, 3, 3, 3, 6, 6, 6, 6, 10, 10};
    for (size_t bytes = 0; bytes < std::size(lengths); ++bytes)
        EXPECT_EQ(CutText(text, bytes).size(), lengths[bytes]) << bytes;
    char buffer[6];
    EXPECT_EQ(CopyText(buffer, text), 3u);
    EXPECT_STREQ(buffer, "aé");
    EXPECT_EQ(CharacterCount(text), 4u);
    EXPECT_EQ(PreviousCharacter(text, text.size()), 6u);
    EXPECT_EQ(FromUtf16(Utf16(text)), text);
}

TEST(Text, TellsAPersonNoLineOfAScript) {
    EXPECT_EQ(WithoutLineNumber("163: File a: b not found"), "File a: b not found");
    for (const char* other : {"", "163", "File 1: gone", ": 1", "2026:1"})
        EXPECT_EQ(WithoutLineNumber(other), other);
}

TEST(Text, ReadsInvalidBytesAsWindows1252) {
    EXPECT_EQ(SoundText("caf\xE9 \x80"), "café €");
    EXPECT_EQ(SoundText("café"), "café");
    const char* invalid[] = {"\xC0\xAF", "\xED\xA0\x80", "\xF4\x90\x80\x80", "\xE2\x82", "\x80"};
    for (const char* text : invalid) {
        EXPECT_FALSE(IsValidUtf8(text));
        EXPECT_EQ(CharacterCount(text), std::string_view(text).size());
    }
}

TEST(Text, ComparesWithoutCase) {
    EXPECT_TRUE(EqualNoCase("ÀÉÎ straße.JPG", "àéî STRAßE.jpg"));
    EXPECT_LT(CompareNoCase("a", "B"), 0);
    EXPECT_GT(CompareNoCase("ab", "A"), 0);
    EXPECT_TRUE(StartsWithNoCase("ÉTÉ.jpg", "ét"));
    EXPECT_TRUE(EndsWithNoCase("a.JPG", ".jpg"));
    EXPECT_FALSE(EndsWithNoCase("pg", ".jpg"));
}

TEST(Number, WritesWhatPrintfWrites) {
    for (double value : {0.0, -0.0, 1.0, 0.1, 1e6, 123456789.0, 1e-5, 1e300, -2.5, 1.0 / 3}) {
        char buffer[400];
        for (int precision : {0, 2, 6, 17}) {
            snprintf(buffer, sizeof buffer, "%.*g", precision, value);
            EXPECT_EQ(NumberG(value, precision), buffer);
            snprintf(buffer, sizeof buffer, "%.*f", precision, value);
            EXPECT_EQ(NumberF(value, precision), buffer);
        }
    }
    EXPECT_EQ(NumberF(-std::numeric_limits<double>::max(), 60).size(), 1u + 309 + 1 + 60);
}

TEST(Number, ReadsTheStartOfAText) {
    struct Case {
        const char* text;
        double value;
        size_t used;
    };
    const Case cases[] = {{"  -12.5e2x", -1250, 9}, {"+.5", 0.5, 3},          {"1,5", 1, 1},
                          {"1e999", INFINITY, 5},   {"-1e999", -INFINITY, 6}, {"1e-999", 0, 6}};
    for (const Case& each : cases) {
        size_t used = 0;
        EXPECT_EQ(ReadNumber(each.text, &used), each.value) << each.text;
        EXPECT_EQ(used, each.used) << each.text;
    }
    for (const char* text : {"", "+", "abc", "+-1", " "})
        EXPECT_FALSE(ReadNumber(text)) << text;
    EXPECT_EQ(ReadInteger("40C", 16), 0x40C);
    EXPECT_FALSE(ReadInteger("99999999999999999999"));
}

TEST(Message, ReplacesInserts) {
    MessageValue values[] = {int64_t(7), "Été", int64_t(-3)};
    const char* cases[][2] = {
        {"%2 has %1 pages", "Été has 7 pages"},
        {"%1!u!.%1!03u!|%3!4d!|%2!-5s!|%2!.1s!", "7.007|  -3|Été  |É"},
        {"100%% of%n%4%9!u!", "100% of\n%4%9!u!"},
        {"end%0 unseen", "end"},
        {"%", "%"},
    };
    for (auto& [text, result] : cases)
        EXPECT_EQ(FormatMessage(text, values), result);
}

} // namespace
} // namespace platform
