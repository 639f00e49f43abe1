#include "rxapi11/fh/character.h"
#include "rxapi11/fh/font_name.h"

#include "platform/base/path.h"
#include "platform/testing/source_path.h"

#include <filesystem>
#include <gtest/gtest.h>

namespace {

// Boxes for the letters A, V and T, in 1,000 units an em.
std::string small_font(const char* name) {
    return platform::ProgramPath(platform::SourcePath("fuzz/fonts/corpus/") + name);
}

Ref<const rip_path> square(float size) {
    rip_path_builder builder;
    builder.move_to({0, 0});
    builder.line_to({0, size});
    builder.line_to({size, size});
    builder.line_to({size, 0});
    builder.end_edge(false);
    return builder.take();
}

class Fonts : public testing::Test {
protected:
    Core& core = current_core();
    const rip_linear ten_pixels = {10, 0, 0, -10};

    ~Fonts() override { EXPECT_EQ(core.errors.number, 0) << error_text(core); }
    int32_t taken_error() {
        const int32_t number = core.errors.number;
        error_clear(core);
        return number;
    }
    Ref<const fh_char> get(const Ref<fh_font>& font, int32_t code, bool vertical = false) {
        return fh_get_char(core, *font, {code, false}, ten_pixels, vertical);
    }
};

TEST_F(Fonts, HaveNamesWithSettings) {
    struct Case {
        const char* name;
        const char* face;
        int weight;
        bool italic;
    };
    const Case cases[] = {
        {"[font]Arial Bold", "Arial Bold", 400, false},
        {"[font]family=Arial; weight=700; italic=1", "Arial", 700, true},
        {"[font] family = @MS Mincho", "@MS Mincho", 400, false},
    };
    for (const Case& c : cases) {
        const auto request = fh_font_request(c.name);
        ASSERT_TRUE(request);
        EXPECT_EQ(request->face, c.face);
        EXPECT_EQ(request->weight, c.weight);
        EXPECT_EQ(request->italic, c.italic);
    }
    EXPECT_FALSE(fh_font_request("[eudc]Arial"));
}

TEST_F(Fonts, LoadFromFiles) {
    const auto font = fh_load_font(core, small_font("pairs.ttf"));
    ASSERT_TRUE(font);
    const auto a = get(font, 'A');
    EXPECT_EQ(a->advance, (rip_point{6, 0}));
    EXPECT_EQ(a->box, (rip_box{0.5f, -7, 5.5f, 0}));
    EXPECT_EQ(a.get(), get(font, 'A').get());
    EXPECT_FLOAT_EQ(fh_char_kerning(*a, *get(font, 'V')).x, -0.8f);
    // What the font lacks is a box as wide as its missing character.
    EXPECT_EQ(get(font, 'x')->advance, (rip_point{5, 0}));
    EXPECT_EQ(get(font, -1).get(), get(font, 'x').get());
    EXPECT_EQ(fh_char_glyph_id(*font, 2), 'V');
    EXPECT_FALSE(fh_char_glyph_id(*font, 77));
    EXPECT_FALSE(fh_get_char(core, *font, {0x110000, false}, ten_pixels, false));
    EXPECT_EQ(taken_error(), 1301028);

    // Below each other, characters hang by the middle of their upper edges.
    const auto below = get(font, 'A', true);
    EXPECT_EQ(below->advance.x, 0);
    EXPECT_GT(below->advance.y, 7);
    EXPECT_FLOAT_EQ(below->box.x0, -2.5f);
}

TEST_F(Fonts, ReadPicturesByTheirBytes) {
    const auto font = fh_load_font(core, small_font("symbols.ttf"));
    ASSERT_TRUE(font);
    EXPECT_TRUE(font->typeface->is_symbol_font());
    EXPECT_EQ(get(font, 0xF041)->advance, (rip_point{6, 0}));
    EXPECT_EQ(get(font, 'A')->advance, (rip_point{6, 0}));
}

TEST_F(Fonts, RefuseWhatIsNoFont) {
    EXPECT_FALSE(fh_load_font(core, "C:\\missing.ttf"));
    EXPECT_EQ(taken_error(), 601019);
    EXPECT_FALSE(fh_load_font(core, platform::ProgramPath(platform::SourcePath("README.md"))));
    EXPECT_EQ(taken_error(), 1301046);
    EXPECT_FALSE(fh_load_font(core, "[font]No Such Face"));
    EXPECT_EQ(taken_error(), 601019);
}

TEST_F(Fonts, TakeCharactersInFrontOfOthers) {
    const auto base = fh_load_font(core, small_font("pairs.ttf"));
    const auto font = fh_make_font(rip_draw_style::odd_even, base);
    const auto old = get(font, 'A');
    EXPECT_EQ(old->advance, (rip_point{6, 0}));

    const fh_setting wide = {{0, 0}, {4096, 0}}, down = {{1024, 2048}, {0, -2048}};
    EXPECT_TRUE(fh_add_char(core, *font, {'A', false}, square(2048), wide, down));
    EXPECT_EQ(get(font, 'A')->advance, (rip_point{20, 0}));
    EXPECT_EQ(get(font, 'A')->box, (rip_box{0, -10, 10, 0}));
    EXPECT_EQ(get(font, 'A', true)->box, (rip_box{-5, 0, 5, 10}));
    EXPECT_EQ(get(font, 'A')->typeface->fill_rule, rip_draw_style::odd_even);
    EXPECT_EQ(get(font, 'V')->advance, (rip_point{7, 0}));
    EXPECT_EQ(fh_next_char(core, *font, ' '), 'A');
    EXPECT_EQ(fh_next_char(core, *font, 'V'), -1);

    EXPECT_TRUE(fh_delete_char(core, *font, {'A', false}));
    EXPECT_EQ(get(font, 'A')->advance, (rip_point{6, 0}));
    EXPECT_FALSE(fh_delete_char(core, *base, {'A', false}));
    EXPECT_EQ(taken_error(), 1301083);

    const auto empty = fh_make_font(rip_draw_style::odd_even, nullptr);
    EXPECT_FALSE(get(empty, 'A'));
    EXPECT_EQ(taken_error(), 1301028);
}

TEST_F(Fonts, ShareWhatWasMadeBefore) {
    const auto load = [&] { return fh_load_font(core, "[font]family=Arial"); };
    const Ref<const fh_char> character = get(load(), 'A');
    EXPECT_EQ(get(load(), 'A').get(), character.get());
    fh_compact(core);
    EXPECT_NE(get(load(), 'A').get(), character.get());
}

} // namespace
