// Texts, fonts and encodings through the public functions.
#include "rxapi11/rxapi11.h"

#include <gtest/gtest.h>

#include <vector>

namespace {

constexpr int sans_serif = 4;

class TextApi : public testing::Test {
protected:
    TextApi() {
        RX_init(0);
        RX_clear_error();
    }
    ~TextApi() override {
        EXPECT_EQ(RX_error_num(), 0) << RX_error();
        RX_exit();
    }
    static int count_edges(RX_Gob* path) {
        int edges = 0;
        EXPECT_TRUE(RX_edges(path, &edges, nullptr, nullptr, nullptr));
        return edges;
    }
    static int taken_error() {
        const int number = RX_error_num();
        RX_clear_error();
        return number;
    }
};

TEST_F(TextApi, ConvertsBetweenEncodings) {
    char bytes[10];
    int count = sizeof bytes;
    EXPECT_TRUE(RX_from_utf(-1, "é", 4, &count, bytes));
    EXPECT_EQ(count, 2);
    EXPECT_STREQ(bytes, "\xE9");
    char utf[10];
    count = sizeof utf;
    EXPECT_TRUE(RX_to_utf(1, bytes, 4, &count, utf));
    EXPECT_EQ(count, 2);
    EXPECT_STREQ(utf, "é");

    EXPECT_TRUE(RX_unicode_from_utf(-1, "a😀", &count, nullptr));
    EXPECT_EQ(count, 3);
    EXPECT_STREQ(RX_string_encoding(RX_local_encoding()), RX_string_local_encoding());
}

TEST_F(TextApi, SetsTextFromTheCurrentPoint) {
    EXPECT_EQ(RX_local_text("A"), nullptr);
    EXPECT_EQ(taken_error(), 1202009);

    RX_gc_std_font(sans_serif, 10);
    double dx = 0, dy = 0;
    EXPECT_TRUE(RX_char_metrics('A', &dx, &dy));
    EXPECT_NEAR(dx, 10 * 1366 / 2048.0, 1e-4);
    RX_move(100, 20);
    RX_Gob* text = RX_local_text("AA");
    float x = 0, y = 0;
    EXPECT_TRUE(RX_current_point(&x, &y));
    EXPECT_NEAR(x, 100 + 2 * dx, 1e-3);
    EXPECT_EQ(y, 20);

    RX_Gob* path = RX_text_path(text);
    EXPECT_EQ(count_edges(path), 4); // each letter has a hole
    RX_Gob* more = RX_concat_gobs(RX_inc_ref_gob(text), RX_inc_ref_gob(text));
    more = RX_concat_gobs(more, RX_inc_ref_gob(path));
    EXPECT_EQ(count_edges(more), 12);
    RX_dec_ref_gob(more);
    EXPECT_EQ(RX_text_path(path), nullptr);
    EXPECT_EQ(taken_error(), 1201020);
    RX_dec_ref_gob(path);
    RX_dec_ref_gob(text);
}

TEST_F(TextApi, TellsOfFonts) {
    EXPECT_EQ(RX_get_std_font(12), nullptr);
    fh_font* font = RX_get_std_font(0);
    RX_FontInfo info;
    EXPECT_TRUE(RX_font_info(font, &info));
    EXPECT_STREQ(info.type, "TrueType");
    EXPECT_EQ(info.raw.units_per_em, 2048);
    EXPECT_NEAR(info.ascender, 0.891, 0.001);
    EXPECT_NEAR(info.descender, -0.216, 0.001);
    RX_RawFontInfo raw;
    EXPECT_TRUE(RX_raw_font_info(font, &raw));
    EXPECT_EQ(raw.win_ascent, info.raw.win_ascent);
    EXPECT_EQ(RX_next_char(font, 'A'), 'B');
    EXPECT_EQ(RX_next_char(font, 0x10000), 0);
    EXPECT_EQ(taken_error(), 1301028);

    RX_gc_font(font, 1);
    int metrics[7];
    EXPECT_TRUE(RX_raw_char_metrics('A', metrics));
    EXPECT_EQ(metrics[0], 1479);
    double dx = 0, dy = 0;
    EXPECT_TRUE(RX_kerning_adjustment('A', 'V', &dx, &dy));
    EXPECT_LT(dx, 0);
    RX_close_font(font);

    EXPECT_EQ(RX_load_font("[font]No Such Face", nullptr), nullptr);
    EXPECT_EQ(taken_error(), 601019);
}

TEST_F(TextApi, TakesCharactersOfItsOwn) {
    fh_font* base = RX_get_std_font(0);
    fh_font* font = RX_make_font(RX_ODD_EVEN, base);
    const double triangle[] = {0, 0, 0, 0, 1000, 2048, 1000, 2048, 1000, 2048, 2048, 0, 2048, 0};
    const double* outlines[] = {triangle};
    const int segments[] = {2};
    RX_CharacterMetrics metrics = {};
    EXPECT_FALSE(RX_add_char_to_font(font, 'A', 1, segments, outlines, &metrics));
    EXPECT_EQ(taken_error(), 1201019);
    metrics.has_vertical = 1;
    metrics.vertical_dx = 4096;
    EXPECT_TRUE(RX_add_char_to_font(font, 'A', 1, segments, outlines, &metrics));
    EXPECT_FALSE(RX_add_char_to_font(base, 'A', 1, segments, outlines, &metrics));
    EXPECT_EQ(taken_error(), 1301083);

    RX_gc_font(font, 10);
    double dx = 0, dy = 0;
    EXPECT_TRUE(RX_char_metrics('A', &dx, &dy));
    EXPECT_EQ(dx, 20);
    EXPECT_EQ(RX_next_char(font, 'A' - 1), 'A');
    // Without its own character the font shows that of the base.
    EXPECT_TRUE(RX_delete_char_from_font(font, 'A'));
    EXPECT_FALSE(RX_delete_char_from_font(font, 'A'));
    EXPECT_TRUE(RX_char_metrics('A', &dx, &dy));
    EXPECT_NEAR(dx, 10 * 1479 / 2048.0, 1e-4);
    RX_close_font(font);
    RX_close_font(base);
}

} // namespace
