#include <gmock/gmock.h>

#include "albumist/screen/glyph_run_record.h"
#include "albumist/screen/recording_backend_test.h"

namespace {

class Text : public testing::Test {
protected:
    vwd_font Font(double size, int style = 0, uint8_t red = 0) {
        vwd_font font;
        font.face = "Arial";
        font.matrix = {size, 0, 0, -size};
        font.style = style;
        font.paint.red = red;
        return font;
    }

    // A text as its leaf holds it.
    vwd_node* Make(std::string_view letters, const std::vector<vwd_font>& fonts) {
        std::vector<vwd_char> characters;
        for (size_t i = 0; i < letters.size(); ++i)
            characters.push_back({letters[i], {}, {}, &fonts[i % fonts.size()]});
        vwd_layout_chars(context, static_cast<int>(characters.size()), characters.data(), true);
        vwd_point pen;
        for (vwd_char& each : characters) {
            each.position = pen;
            pen = {pen.x + each.advance.x, pen.y + each.advance.y};
        }
        return vwd_create_text_node(context, static_cast<int>(characters.size()),
                                    characters.data());
    }

    TestContext context;
};

TEST_F(Text, MeasuresInTheFontsMatrix) {
    vwd_font font = Font(20);
    vwd_char upright[] = {{'A', {}, {}, &font}, {'V', {}, {}, nullptr}};
    ASSERT_TRUE(vwd_layout_chars(context, 2, upright, false));
    const double width = upright[0].advance.x;
    EXPECT_EQ(width, 13);
    ASSERT_TRUE(vwd_layout_chars(context, 2, upright, true));
    EXPECT_LT(upright[0].advance.x, width); // The V leans over the A.
    EXPECT_EQ(upright[1].advance.x, 13);

    vwd_font turned = font;
    turned.matrix = {0, 20, 20, 0};
    vwd_char up = {'A', {}, {}, &turned};
    ASSERT_TRUE(vwd_layout_chars(context, 1, &up, false));
    EXPECT_EQ(up.advance, (vwd_point{0, width}));

    vwd_glyph_metrics glyph;
    ASSERT_TRUE(vwd_get_glyph_metrics(context, &upright[0], nullptr, &glyph));
    EXPECT_EQ(glyph.abcA.x + glyph.abcB.x + glyph.abcC.x, width);
    EXPECT_EQ(glyph.top.y, -14); // A capital letter, standing on the baseline.
    EXPECT_EQ(glyph.bottom.y, 0);
    vwd_font_metrics metrics;
    for (const vwd_font* each : {&font, &turned}) {
        ASSERT_TRUE(vwd_get_font_metrics(context, each, &metrics));
        EXPECT_EQ(vwd_hypot(metrics.ascent.x, metrics.ascent.y), 18);
        EXPECT_EQ(vwd_hypot(metrics.descent.x, metrics.descent.y), 4);
    }
    vwd_char orphan = {'A', {}, {}, nullptr};
    EXPECT_FALSE(vwd_layout_chars(context, 1, &orphan, false));
}

TEST_F(Text, LettersKeepEqualDistances) {
    const vwd_font font = Font(20);
    const vwd_char characters[] = {
        {'i', {0.2, 0}, {}, &font}, {'i', {10.6, 0}, {}, &font}, {'i', {20.8, 0}, {}, &font}};
    vwd_node* leaf = vwd_create_text_node(context, 3, characters);
    vwd_area coverage;
    bool as_rows = false;
    const auto run = vwd_text_build_glyph_run(*context.context, std::get<vwd_text>(leaf->content),
                                              {}, false, coverage, as_rows);
    EXPECT_TRUE(as_rows);
    EXPECT_EQ(run->places[1].x, 10);
    EXPECT_EQ(run->places[2].x, 20);
    vwd_destroy_node(context, leaf);
}

// Pixels and rows of runs must show the same, and nothing may lie outside of the coverage.
TEST_F(Text, BothKindsOfSurfacesShowTheSame) {
    const std::vector<vwd_font> plain = {Font(17)};
    const std::vector<vwd_font> mixed = {Font(17, VWD_FONT_UNDERLINE),
                                         Font(25, VWD_FONT_BOLD | VWD_FONT_ITALIC, 200)};
    const vwd_matrix matrices[] = {
        {1, 0, 0, 1, 30, 30},        {0, 1, -1, 0, 30.4, 30.7}, {-1, 0, 0, -1, 90, 90},
        {0.9, 0.4, -0.4, 0.9, 5, 5}, {3, 0, 0.5, 1, -20, 0},
    };
    for (const auto* fonts : {&plain, &mixed})
        for (const vwd_matrix& matrix : matrices)
            for (const bool antialias : {false, true}) {
                vwd_node* leaf = Make("Hamburg, gjp", *fonts);
                const auto& text = std::get<vwd_text>(leaf->content);
                vwd_area coverage;
                bool as_rows = false;
                vwd_context& c = *context.context;
                const auto run =
                    vwd_text_build_glyph_run(c, text, matrix, antialias, coverage, as_rows);
                const vwd_rect box = vwd_area_get_bounds(coverage);
                const int width = box.x1 - box.x0;
                const int height = box.y1 - box.y0;
                ASSERT_GT(width, 0);
                const auto image = vwd_surface_create(c, box.x0, box.y0, width, height, false);
                const vwd_surface_guard guard(*image);
                vwd_text_draw_glyph_run(c, *run, text, box.x0, box.x1, *image);
                const auto rows = vwd_surface_create_commands(box.y0, height, 1000, 1000);
                vwd_text_draw_glyph_run(c, *run, text, box.x0, box.x1, *rows);
                std::vector<uint32_t> row(static_cast<size_t>(width));
                int touched = 0;
                for (int y = box.y0; y < box.y1; ++y) {
                    vwd_get_surface_pixels(rows.get(), box.x0, y, width, row.data());
                    for (int x = box.x0; x < box.x1; ++x) {
                        const uint32_t pixel = *image->at(x, y);
                        ASSERT_EQ(row[static_cast<size_t>(x - box.x0)], pixel);
                        ASSERT_TRUE(pixel == 0 || vwd_area_contains_point(coverage, x, y));
                        touched += pixel != 0;
                    }
                }
                EXPECT_GT(touched, 200);
                vwd_destroy_node(context, leaf);
            }
}

TEST_F(Text, NothingToSee) {
    vwd_node* leaf = Make("abc", {Font(17)});
    vwd_area coverage;
    bool as_rows = false;
    const auto run = vwd_text_build_glyph_run(*context.context, std::get<vwd_text>(leaf->content),
                                              {9e-6, 0, 0, 9e-6, 0, 0}, true, coverage, as_rows);
    EXPECT_TRUE(run);
    EXPECT_TRUE(coverage.empty());
    vwd_destroy_node(context, leaf);
}

} // namespace
