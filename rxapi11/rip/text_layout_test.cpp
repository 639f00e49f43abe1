#include "rxapi11/rip/text_layout.h"

#include "platform/base/path.h"
#include "platform/testing/source_path.h"
#include "rxapi11/fh/character.h"
#include "rxapi11/rip/pen.h"
#include "rxapi11/rip/state.h"
#include "rxapi11/rip/text_state.h"

#include <filesystem>
#include <gtest/gtest.h>

namespace {

// Letters whose advances are A 600, V 700, T 400 and blank 250 of 1,000 units an em.
class TextLayout : public testing::Test {
protected:
    Core& core = current_core();
    Ref<fh_font> font = fh_load_font(core, font_file());
    const rip_linear ten = {10, 0, 0, 10};
    const rip_matrix page = {1, 0, 0, -1, 0, 0}; // the device counts its rows downwards
    rip_double_point end{};

    ~TextLayout() override { EXPECT_EQ(core.errors.number, 0) << error_text(core); }

    static std::string font_file() {
        return platform::ProgramPath(platform::SourcePath("fuzz/fonts/corpus/pairs.ttf"));
    }

    // Lays out from `end` on.
    Ref<const rip_text> set(std::u16string_view text, const rip_text_options& options = {},
                            bool vertical = false) {
        return rip_text_layout(core, rip_text_codes(text), options, {*font, ten, vertical, page},
                               end);
    }
    std::vector<std::pair<int, int>>
    places(std::u16string_view text, const rip_text_options& options = {}, bool vertical = false) {
        std::vector<std::pair<int, int>> result;
        if (const auto made = set(text, options, vertical))
            for (const rip_character& character : made->characters)
                result.emplace_back(character.x, character.y);
        return result;
    }
};

using Places = std::vector<std::pair<int, int>>;

TEST_F(TextLayout, PutsCharactersOnWholePixels) {
    end = {10.5, 2.49};
    const auto text = set(u"AV");
    EXPECT_EQ(text->characters[0].x, 11);
    EXPECT_EQ(text->characters[0].y, 2);
    EXPECT_EQ(text->characters[0].box, (rip_box{11.5f, -5, 16.5f, 2}));
    EXPECT_EQ(text->characters[1].x, 17); // from 16.5
    EXPECT_EQ(end, (rip_double_point{23.5, 2.49}));
}

TEST_F(TextLayout, TakesGivenWidths) {
    const float widths[] = {10, 0, 3};
    EXPECT_EQ(places(u"A VA", {.widths = widths}), (Places{{0, 0}, {10, 0}, {10, 0}, {13, 0}}));
    end = {};
    EXPECT_EQ(places(u"AV", {.kerning = true}), (Places{{0, 0}, {5, 0}}));
    end = {};
    const float first[] = {6};
    EXPECT_EQ(places(u"AV", {.widths = first, .kerning = true}), (Places{{0, 0}, {6, 0}}));
}

TEST_F(TextLayout, BeginsLinesBelowEachOther) {
    EXPECT_EQ(places(u"A\nT"), (Places{{0, 0}, {0, 10}}));
    end = {};
    EXPECT_EQ(places(u"\n\t\n"), Places());
    EXPECT_EQ(end, (rip_double_point{0, 20}));
    end = {};
    const auto columns = places(u"T\nT", {}, true);
    EXPECT_EQ(columns, (Places{{0, 0}, {-10, 0}}));
}

TEST_F(TextLayout, StopsAtTabs) {
    struct Case {
        const char* tabs;
        const char16_t* text;
        Places places;
    };
    const Case cases[] = {
        {"100R", u"A\tTT", {{0, 0}, {92, 0}, {96, 0}}},
        {"100C", u"A\tTT", {{0, 0}, {96, 0}, {100, 0}}},
        {"20L +30L", u"A\tT\tT\tT", {{0, 0}, {20, 0}, {50, 0}, {80, 0}}},
        {"20T50B", u"\tT\tT\n\tT", {{20, 0}, {46, 0}, {20, 10}}},
        {" 20L ", u"\tT\tT", {{20, 0}, {20, 0}}},
    };
    for (const Case& c : cases) {
        end = {};
        EXPECT_EQ(places(c.text, {.tabs = c.tabs}), c.places) << c.tabs;
    }
    end = {};
    EXPECT_EQ(places(u"A\tT"), (Places{{0, 0}, {6, 0}}));
    for (const char* wrong : {"", "R", "20", "20x"}) {
        EXPECT_FALSE(set(u"\tA", {.tabs = wrong})) << wrong;
        EXPECT_EQ(core.errors.number, 1301096);
        error_clear(core);
    }
}

TEST_F(TextLayout, MovesTheCurrentPoint) {
    EXPECT_FALSE(rip_make_text(core, rip_text_codes(u"A")));
    EXPECT_EQ(core.errors.number, 1202009);
    error_clear(core);
    rip_gc_set_font(core, font);
    rip_gc_set_font_matrix(core, ten);
    rip_move(core, 10, 5);
    const auto text = rip_make_text(core, rip_text_codes(u"A\nV\tTT"), {.tabs = "100R"});
    EXPECT_EQ(text->characters.size(), 4u);
    EXPECT_NEAR(rip_current_pen(core).point.x, 110, 1e-6);
    EXPECT_NEAR(rip_current_pen(core).point.y, -5, 1e-6);
}

TEST_F(TextLayout, TurnsCharactersOfVerticalFonts) {
    font = make_counted<fh_font>(font->typeface, nullptr, true);
    // Glyph 1 is the letter A; as a glyph number it counts as a wide character.
    const fh_code codes[] = {{'A', false}, {1, true}};
    const auto letters = [&](bool vertical) {
        end = {};
        const auto text = rip_text_layout(core, codes, {}, {*font, ten, vertical, page}, end);
        std::vector<bool> upright;
        for (const rip_character& character : text->characters)
            upright.push_back(fh_char_of(*character.glyph).matrix.a > 0);
        return upright;
    };
    EXPECT_EQ(letters(false), (std::vector<bool>{true, false}));
    EXPECT_GT(end.x, 6);
    EXPECT_NEAR(end.y, 0, 1e-6);
    EXPECT_EQ(letters(true), (std::vector<bool>{false, true}));
    EXPECT_NEAR(end.x, 0, 1e-6);
    EXPECT_GT(end.y, 6);
}

TEST_F(TextLayout, JoinsUnitsThatBelongTogether) {
    const std::vector<fh_code> codes = rip_text_codes(u"a😀\xDC00");
    ASSERT_EQ(codes.size(), 3u);
    EXPECT_EQ(codes[1].value, 0x1F600);
    EXPECT_EQ(codes[2].value, 0xDC00);
}

} // namespace
