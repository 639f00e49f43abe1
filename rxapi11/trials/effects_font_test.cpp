#include "rxapi11/trials/canvas_test.h"

#include <gmock/gmock.h>

namespace trials {
namespace {

class EffectsFont : public Canvas {
protected:
    std::string draw_with(std::string_view font, const std::string& settings) {
        return run_job("#[unstructured 0 0 20 20\ngc_font(load_font(\"" + write("a.font", font) +
                           "\"), 20);\n" + settings +
                           "move(0, 0);\nrender(text(\"A\"));\n#]unstructured\n",
                       20, 20);
    }
    uint32_t colour_at(int x) const { return pixels[size_t(15 * 20 + x)] & 0xFFFFFF; }
};

TEST_F(EffectsFont, PartsAreDrawnWithTheirStatesAndChoices) {
    const char* font = "effects-font 1\nstate 1 color 100 0 0 state 2 color 0 0 0\nchar 65 2048\n"
                       "part 1 0 m 0 0 l 2048 0 l 2048 2048 l 0 2048 z\n"
                       "part 2 0 m 0 0 l 700 0 l 700 2048 l 0 2048 z\n"
                       "part 2 5 m 1400 0 l 2048 0 l 2048 2048 l 1400 2048 z\n";
    const std::string defaults = "gc_load_font_defaults();\n";
    ASSERT_EQ(draw_with(font, defaults), "");
    EXPECT_LT(colour_at(3) & 255, 20u);
    EXPECT_GT(colour_at(17) & 255, 235u);
    ASSERT_EQ(draw_with(font, defaults + "gc_choice_num(5);\n"), "");
    EXPECT_GT(colour_at(10) & 255, 235u);
    EXPECT_LT(colour_at(17) & 255, 20u);
    ASSERT_EQ(draw_with(font, "gc_cspace(\"RGB\");\ngc_color(1, 0, 0);\n"), "");
    EXPECT_EQ(colour_at(10), 0x0000FFu);
}

TEST_F(EffectsFont, DamagedFilesAreRefused) {
    for (const char* font : {"effects-font 2", "effects-font 1 state 999", "effects-font 1 char 65",
                             "effects-font 1 char 65 9 part 0 0 l 1 1"})
        EXPECT_THAT(draw_with(font, ""), testing::HasSubstr("a.font")) << font;
}

} // namespace
} // namespace trials
