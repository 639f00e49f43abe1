#include "albumist/gob/typeset/typeset.h"

#include <gmock/gmock.h>
#include <thread>

#include "platform/base/text.h"
#include "platform/fonts/coverage.h"

namespace {

using typeset::Setting;

// In Courier New of 12 points every character is this wide, and lines are this far apart.
constexpr double letter = 2.546258, line_height = 4.33;

std::string InCourier(const std::string& body) {
    return "{\\rtf1\\ansicpg65001{\\fonttbl{\\f0\\fmodern Courier New;}}\\f0\\fs24 " + body + "}";
}

Setting Set(const std::string& body, double letters = 100) {
    return Typeset_TypesetRTF(InCourier(body), letters * letter).value();
}

std::string Characters(const typeset::Run& run) {
    std::string text;
    for (const char32_t code : run.codes)
        platform::AppendCharacter(text, code);
    return text;
}

// With a bar after each line.
std::string Lines(const Setting& setting) {
    std::string text;
    for (const typeset::Run& run : setting.runs)
        text += Characters(run) + (run.ends_line ? "|" : "");
    return text;
}

// Where a character is, in letters from the left.
double Place(const Setting& setting, char32_t code) {
    for (const typeset::Run& run : setting.runs) {
        double x = run.x;
        for (size_t i = 0; i < run.codes.size(); x += run.advances[i++])
            if (run.codes[i] == code)
                return x / letter;
    }
    return -1;
}

TEST(ReadingRtf, Characters) {
    const std::pair<std::string, std::string> cases[] = {
        {"{\\rtf1 a;\r\nb\\{\\}\\\\\\'41\\'0d\\'4}", "a;b{}\\A|"},
        {"{\\rtf1{\\*\\x{y}z}{\\info{\\title t}}{\\colortbl;\\red1;}\\other12 a\\-b\\par c}",
         "ab|c|"},
        {"{\\rtf1\\ansicpg65001{\\fonttbl{\\f0\\fcharset204 Arial;}}\\f0 \\'c3\r\n\\'a4ö}", "äö|"},
        {"{\\rtf1{\\fonttbl{\\f0\\fcharset204 Arial;}}\\'c6{\\f0 \\'c6}}", "ÆЖ|"},
        {"{\\rtf1\\ansicpg1253 \\'e1}", "α|"},
        {"{\\rtf1\\ansicpg932 \\'82\\'a0}", "あ|"},
        {"{\\rtf1\\u233e\\u8364\\'80{\\uc0\\u-10179\\u-8704 }\\u1046?x\\u55357?}", "é€😀Жx|"},
        {"{\\rtf1 a\\'01\\'00b}rest", "ab|"},
    };
    for (const auto& [rtf, text] : cases)
        EXPECT_EQ(Lines(Typeset_TypesetRTF(rtf, 200).value()), text) << rtf;
}

TEST(ReadingRtf, DamagedTextsFail) {
    const std::string cases[] = {"",
                                 " {\\rtf1 a}",
                                 "{\\rtfx a}",
                                 "{\\rtf1 a",
                                 "{\\rtf1{\\*\\x",
                                 "{\\rtf1 a\\",
                                 std::string("{\\rtf1 a\0}", 10),
                                 "{\\rtf1\\info}",
                                 "{\\rtf1{\\fonttbl{\\fswiss Arial;}}}",
                                 "{\\rtf1{\\fonttbl{\\f0 Arial}}}",
                                 "{\\rtf1 " + std::string(300'000, 'a') + "}"};
    for (const std::string& rtf : cases)
        EXPECT_FALSE(Typeset_TypesetRTF(rtf, 100)) << rtf.substr(0, 50);
    EXPECT_FALSE(Typeset_TypesetRTF("{\\rtf1 a}", std::nan("")));
}

TEST(ReadingRtf, FormatsEndWithTheirGroup) {
    const Setting setting =
        Typeset_TypesetRTF(
            "{\\rtf1{\\fonttbl\\f3\\fswiss\\fcharset0\\fprq2{\\*\\panose 02}arial;\\f4 Gone;}"
            "a{\\f3\\fs40\\b\\i b\\b0 c}d\\f4\\fs999999 e\\f9\\b\\plain f}",
            0)
            .value();
    std::vector<std::string> runs;
    for (const typeset::Run& run : setting.runs)
        runs.push_back(Characters(run) + " " + run.requested_face + " " +
                       std::to_string(run.half_points) + (run.bold ? "b" : "") +
                       (run.italic ? "i" : "") + (run.is_installed ? "" : "?"));
    EXPECT_THAT(runs, testing::ElementsAre("a Times New Roman 48", "b Arial 40bi", "c Arial 40i",
                                           "d Times New Roman 48", "ef Gone 3276?"));
    EXPECT_EQ(setting.runs[1].pitch_and_family, 0x22);
}

TEST(Typesetting, LinesBreak) {
    const std::pair<std::string, std::string> cases[] = {
        {"aa bb cc", "aa bb |cc|"},
        {"aaa    bbb", "aaa    |bbb|"},
        {"aaaaaaaaaaaa", "aaaaa|aaaaa|aa|"},
        {"a\\par\\par b", "a|b|"},
        {"aaaaa°a", "aaaaa°|a|"},
        {"aaaa§a", "aaaa|§a|"},
        {"a aa§a", "a |aa§a|"},
    };
    for (const auto& [body, lines] : cases)
        EXPECT_EQ(Lines(Set(body, 5.5)), lines);
    EXPECT_EQ(Lines(Set("ab", 0.1)), "a|b|");
    EXPECT_EQ(Set("aaaaaa", 5.5).runs.size(), 3u); // The last of a broken line is a run of its own.

    if (platform::FaceWithCharacter(U'あ').empty())
        return;
    EXPECT_EQ(Lines(Set("あああ。あ", 5.5)), "あああ。|あ|");
    EXPECT_EQ(Lines(Set("ああ「あ」", 5.5)), "ああ|「あ」|");
}

TEST(Typesetting, AlignmentAndTabs) {
    const double at_1440 = 25.4 / letter;
    const std::pair<std::string, double> cases[] = {
        {"\\qr aX  ", 19},
        {"\\qc aX", 10},
        {"\\qr a\\par\\pard aX", 1},
        {"{\\qr a}X", 19},
        {"\\qj aaaaaa bb X cccccccccccc", 19},
        {"\\qj aaaaaa bb X", 10},
        {"\\track50 aX", 1 + 0.5 / 0.6 / 1.11},
        {"a\\tab X", 15 / letter},
        {"\\'09\\tab X", 30 / letter},
        {"\\tx1440\\tx720\\tb100 \\tab\\tab X", at_1440},
        {"\\tx1440 \\tab\\tab X", 30 / letter},
        {"\\tqr\\tx1440 \\tab aaX", at_1440 - 1},
        {"\\tqc\\tx1440 \\tab aaXa", at_1440},
        {"\\tqdec\\tx1440 \\tab 123.X5", at_1440 + 0.5},
        {"\\tqr\\tx1440 \\tab aaaaaaaaaaaaX", 12},
        {"\\tqr\\tx720\\tx1440 \\tab a\\tab X", at_1440 - 1},
    };
    for (const auto& [body, place] : cases)
        EXPECT_NEAR(Place(Set(body, 20), 'X'), place, 0.001) << body;
}

TEST(Typesetting, TextBehindATabCanEndOnTheEdge) {
    for (int tenths = 200; tenths < 1000; tenths += 7) {
        const std::string stop = std::to_string(std::lround(tenths * 0.1 / 0.017650487));
        const auto setting =
            Typeset_TypesetRTF(InCourier("\\tqr\\tx" + stop + " a\\tab 1.5"), tenths * 0.1);
        EXPECT_EQ(Lines(setting.value()), "a 1.5|") << stop;
    }
}

TEST(Typesetting, Heights) {
    const auto second_top = [](const std::string& spacing, double multiple) {
        return Typeset_TypesetRTF(InCourier(spacing + " a\\par b"), 0, 0, multiple)
            ->runs[1]
            .line_top;
    };
    EXPECT_NEAR(second_top("\\sl1000", 1), line_height, 0.01);
    EXPECT_NEAR(second_top("\\sl", 2), 2 * line_height, 0.02);
    EXPECT_NEAR(second_top("\\sl20", 2), 20 / 3.137, 0.01);
    EXPECT_EQ(second_top("\\sl0", 1), 0);

    const Setting mixed = Set("a{\\super b}{\\sub c}{\\ul\\strike dd}\\fs96");
    const typeset::Run &plain = mixed.runs[0], &raised = mixed.runs[1];
    EXPECT_NEAR(plain.ascent + plain.descent, line_height, 0.01);
    EXPECT_EQ(raised.half_points, 16);
    EXPECT_NEAR(raised.advances[0], letter * 2 / 3, 0.0001);
    EXPECT_NEAR(raised.baseline, plain.baseline / 2, 1e-9);
    EXPECT_NEAR(mixed.runs[2].baseline, plain.baseline * 1.25, 1e-9);
    ASSERT_EQ(mixed.rules.size(), 2u);
    EXPECT_NEAR(mixed.rules[0].x1 - mixed.rules[0].x0, 2 * letter, 0.0001);
    EXPECT_GT(mixed.rules[0].y, plain.baseline);
    EXPECT_NEAR(mixed.rules[1].y, plain.baseline * 2 / 3, 0.0001);
}

TEST(Typesetting, BoxesAndLineWidths) {
    typeset::Layout layout;
    layout.boxes = {{3.5 * letter, 1.5 * line_height}, {2.5 * letter, 1}};
    Setting setting = typeset::SetRichText(InCourier("abcdefgh"), layout).value();
    EXPECT_EQ(Lines(setting), "abc|de|fg|h|");
    EXPECT_EQ(setting.runs[2].box, 1);
    EXPECT_EQ(setting.runs[2].line_top, 0);

    layout.boxes.pop_back();
    layout.line_widths = {1.5 * letter, 2.5 * letter};
    layout.one_character_per_run = true;
    setting = typeset::SetRichText(InCourier("abcdefgh"), layout).value();
    EXPECT_EQ(Lines(setting), "a|bc|de|fg|h|");
    EXPECT_EQ(setting.runs.size(), 8u);
}

TEST(Typesetting, PlainText) {
    const auto setting = Typeset_TypesetSimpleText("{\\b ä}\rx\ny", {.bold = true}, -1);
    EXPECT_EQ(Lines(*setting), "{\\b ä}|x y|");
    EXPECT_TRUE(setting->runs[0].bold);
    for (const char* face : {"Arial", "Times New Roman", "Courier New"})
        EXPECT_TRUE(Typeset_FontExists(face, true)) << face;
    EXPECT_FALSE(Typeset_FontExists("No such face", false));
}

TEST(Typesetting, ThreadsTakeTurns) {
    const auto work = [] {
        for (int i = 0; i < 300; i++) {
            const std::string face = "Face " + std::to_string(i);
            EXPECT_EQ(Lines(*Typeset_TypesetSimpleText("ab", {.face = face}, -1)), "ab|");
        }
        Typeset_Term();
    };
    const std::jthread one(work), other(work);
}

} // namespace
