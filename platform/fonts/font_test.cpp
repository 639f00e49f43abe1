#include "platform/fonts/font_cache.h"

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <iostream>
#include <thread>

#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/test_folder.h"
#include "platform/testing/source_path.h"

namespace platform {
namespace {

// The small fonts are made by fuzz/fonts/make_corpus.py, which tells what is in them.
std::string SmallFont(const char* name) {
    return ProgramPath(SourcePath("fuzz/fonts/corpus/") + name);
}

std::shared_ptr<const Font> OpenSmall(const char* name, FontChange change = {}) {
    std::error_code error;
    std::shared_ptr<const Font> font = Font::FromFile(SmallFont(name), 0, change, error);
    EXPECT_TRUE(font) << name << ": " << error.message();
    return font;
}

TEST(Font, TellsTheMeasuresOfItsTables) {
    auto font = OpenSmall("pairs.ttf");
    const FontMetrics& m = font->metrics();
    EXPECT_EQ(m.units_per_em, 1000);
    EXPECT_EQ(m.ascender, 800);
    EXPECT_EQ(m.descender, -200);
    EXPECT_EQ(m.line_gap, 300);
    EXPECT_EQ(m.windows_ascent, 900);
    EXPECT_EQ(m.windows_descent, 250);
    EXPECT_EQ(m.external_leading, 150);
    EXPECT_EQ(m.italic_angle, -12);
    EXPECT_EQ(m.underline_position, -110);
    EXPECT_EQ(m.strikeout_position, 260);

    SizedFont sized(font, 20);
    EXPECT_EQ(sized.metrics().ascent, 18);
    EXPECT_EQ(sized.metrics().descent, 5);
    EXPECT_EQ(sized.metrics().internal_leading, 3);
    EXPECT_EQ(sized.metrics().external_leading, 3);
    AbcWidths abc = sized.Abc('A');
    EXPECT_EQ(abc.a, 1);
    EXPECT_EQ(abc.b, 10);
    EXPECT_EQ(abc.c, 1);
}

TEST(Font, KernsSinglePairsAndClasses) {
    for (const char* name : {"pairs.ttf", "curves.otf"}) {
        auto font = OpenSmall(name);
        auto kerning = [&](char left, char right) {
            return font->Kerning(font->GlyphOf(left), font->GlyphOf(right));
        };
        EXPECT_EQ(kerning('A', 'V'), -80) << name;
        EXPECT_EQ(kerning('T', 'A'), -45) << name;
        EXPECT_EQ(kerning('T', 'V'), -45) << name;
        EXPECT_EQ(kerning('V', 'A'), 0) << name;
        EXPECT_EQ(SizedFont(font, 100).Kerning('A', 'V'), -8) << name;
    }
}

TEST(Font, GivesOutlinesInItsOwnUnits) {
    struct Case {
        const char* name;
        OutlineSegment::Kind curve;
    };
    for (const Case& each : {Case{"pairs.ttf", OutlineSegment::quadratic},
                             Case{"curves.otf", OutlineSegment::cubic}}) {
        auto font = OpenSmall(each.name);
        std::optional<GlyphOutline> outline = font->Outline(font->GlyphOf('V'));
        ASSERT_TRUE(outline);
        ASSERT_EQ(outline->size(), 1u);
        const OutlineContour& contour = outline->front();
        EXPECT_EQ(contour.start.x, 50);
        EXPECT_EQ(contour.segments[0].points[0].y, 700);
        EXPECT_EQ(contour.segments[2].kind, each.curve);
        std::optional<GlyphMetrics> metrics = font->Measure(font->GlyphOf('V'));
        EXPECT_EQ(metrics->advance_width, 700);
        EXPECT_EQ(metrics->box.x_max, 690);
        EXPECT_TRUE(font->Outline(font->GlyphOf(' '))->empty());
        EXPECT_FALSE(font->Outline(99));
    }
}

TEST(Font, ListsItsCharacters) {
    auto font = OpenSmall("pairs.ttf");
    std::string all;
    for (int64_t c = font->NextCharacter(-1); c >= 0; c = font->NextCharacter(c))
        all += static_cast<char>(c);
    EXPECT_EQ(all, " ATV");
    EXPECT_EQ(font->GlyphOf('x'), 0u);

    auto symbols = OpenSmall("symbols.ttf");
    EXPECT_TRUE(symbols->is_symbol_font());
    EXPECT_EQ(symbols->GlyphOf('A'), symbols->GlyphOf(0xF041));
    EXPECT_NE(symbols->GlyphOf('A'), 0u);
}

TEST(Font, MakesMissingStyles) {
    auto plain = OpenSmall("pairs.ttf");
    auto changed = OpenSmall("pairs.ttf", {true, true});
    GlyphMetrics before = *plain->Measure(plain->GlyphOf('A'));
    GlyphMetrics after = *changed->Measure(changed->GlyphOf('A'));
    EXPECT_EQ(after.advance_width, before.advance_width + 1000 / 24);
    EXPECT_NEAR(after.box.x_max, 550 + 1000 / 24 + 700 * 0.2126, 2);
}

TEST(Font, DrawsOneBitAndGreyAndTurned) {
    SizedFont font(OpenSmall("pairs.ttf"), 10);
    GlyphRaster bits = *font.Raster('A', RasterKind::one_bit);
    EXPECT_EQ(bits.height, 7);
    EXPECT_EQ(bits.top, 7);
    GlyphRaster grey = *font.Raster('A', RasterKind::grey);
    EXPECT_EQ(grey.height, 7);
    EXPECT_EQ(grey.pixels[2], 255);
    // A quarter turn against the clock: the letter lies on its back, left of the origin.
    GlyphRaster turned = *font.Raster('A', RasterKind::grey, {0, 1, -1, 0});
    EXPECT_EQ(turned.width, 7);
    EXPECT_EQ(turned.left, -7);
    EXPECT_TRUE(font.Raster(' ', RasterKind::grey)->pixels.empty());
    EXPECT_FALSE(
        SizedFont(OpenSmall("pairs.ttf"), 8192).Raster('A', RasterKind::grey, {100, 0, 0, 100}));
}

TEST(Font, RefusesWhatIsNoFont) {
    std::error_code error;
    EXPECT_FALSE(Font::FromFile("C:\\missing.ttf", 0, {}, error));
    EXPECT_EQ(error, std::errc::no_such_file_or_directory);
    std::string contents = *ReadFile(SmallFont("pairs.ttf"), error);
    for (size_t length : {size_t(0), size_t(5), size_t(100), contents.size() / 2}) {
        EXPECT_FALSE(Font::FromMemory(contents.substr(0, length), 0, {}, error)) << length;
        EXPECT_EQ(error, std::errc::illegal_byte_sequence);
    }
    EXPECT_TRUE(Font::FromMemory(contents, 0, {}, error));
}

// The list is read once, so this takes a process of its own.
TEST(FontListDeathTest, HasThemAlsoWhereOnlyOneFontIsInstalled) {
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    const auto faces_with_one_font = [] {
        const TestFolder folder;
        std::filesystem::copy(SystemPath(SmallFont("pairs.ttf")), folder.system());
        const std::string settings = folder.system() + "/fonts.conf";
        std::ofstream(settings) << "<fontconfig><dir>" << folder.system() << "</dir></fontconfig>";
        setenv("FONTCONFIG_FILE", settings.c_str(), 1);
        for (const InstalledFont& font : InstalledFonts())
            std::cerr << font.face << ",";
    };
    EXPECT_EXIT((faces_with_one_font(), std::exit(0)), testing::ExitedWithCode(0),
                "Arial,Boxes,Courier New,Times New Roman,");
}

TEST(FontList, HasTheWellKnownFacesWithTheirWidths) {
    struct Case {
        const char* face;
        int weight;
        bool italic;
        const char* full_name;
        int width_of_a; // In 2,048 units an em.
    };
    const Case cases[] = {
        {"Arial", 400, false, "Arial", 1366},
        {"arial", 700, false, "Arial Bold", 1479},
        {"@Times New Roman", 400, true, "Times New Roman Italic", 1251},
        {"Courier New", 700, true, "Courier New Bold Italic", 1229},
        {"Arial Bold Italic", 400, false, "Arial Bold Italic", 1479},
    };
    for (const Case& each : cases) {
        std::optional<FontChoice> choice = ChooseFont({each.face, each.weight, each.italic});
        ASSERT_TRUE(choice) << each.face;
        EXPECT_EQ(choice->font->full_name, each.full_name);
        EXPECT_FALSE(choice->make_bold || choice->make_italic);
        auto font = OpenFont({each.face, each.weight, each.italic});
        EXPECT_EQ(font->Measure(font->GlyphOf('A'))->advance_width, each.width_of_a) << each.face;
    }
    EXPECT_FALSE(OpenFont({"No Such Face"}));
    EXPECT_TRUE(OpenFontOrSubstitute({"No Such Face"}));
}

TEST(FontCache, ServesSeveralThreads) {
    std::vector<std::thread> threads;
    std::vector<int> sums(4);
    for (int& sum : sums) {
        threads.emplace_back([&sum] {
            for (int i = 0; i < 400; ++i) {
                auto font = OpenSizedFont({i % 2 ? "Arial" : "Courier New"}, 8 + i % 150);
                sum += font->Width('m') + font->Raster('W', RasterKind::grey)->width;
            }
        });
    }
    for (std::thread& thread : threads)
        thread.join();
    EXPECT_EQ(sums, std::vector<int>(4, sums[0]));
    CompactFonts();
}

} // namespace
} // namespace platform
