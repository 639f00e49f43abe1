#include "rxapi11/scr/dither.h"
#include "rxapi11/scr/screen.h"

#include <gmock/gmock.h>

#include <cstring>

namespace {

// A set whose first screen has the given cell and whose others follow from it.
std::string set_text(const std::string& cell, const std::string& data, const char* more = "") {
    std::string text = "##ss\n# a remark\nscreens 20\nscreen def 1 4\n" + std::string(more) + cell +
                       "\nsep rel 0 m\nsep rel 0 r\nsep rel 1 1\n";
    for (int factor = 2; factor <= 20; factor++)
        text += "screen rel 0 " + std::to_string(factor) + "\n";
    return text + "endheader\n\f" + data;
}

class Screens : public testing::Test {
protected:
    ~Screens() override { error_clear(core); }

    // The thresholds that a row meets, found by raising the samples until each dot appears.
    static std::string thresholds(scr_screen& screen, int separation, int x, int y) {
        std::string found(8, '?');
        for (char level = '9'; level >= '0'; level--) {
            const std::vector<uint8_t> samples(8, uint8_t(level + 1));
            uint8_t bits;
            scr_halftone_scanline(screen, separation, x, y, {samples.data(), 8}, &bits);
            for (size_t i = 0; i < 8; i++)
                found[i] = bits >> (7 - i) & 1 ? level : found[i];
        }
        return found;
    }

    Core& core = current_core();
};

TEST_F(Screens, LieLikeBricks) {
    const struct {
        const char* cell;
        double size;
        int separation, x, y;
        const char* expected;
    } cases[] = {
        {"sep def 3 2 0 x0", 1, 0, 0, 0, "01201201"},
        {"sep def 3 2 0 x0", 1, 0, 1, 3, "45345345"},
        {"sep def 3 2 0 x1 c", 1, 0, 0, 2, "20120120"},
        {"sep def 3 2 0 x-2", 1, 0, 0, 2, "20120120"},
        {"sep def 3 2 0 y1", 1, 0, 1, 0, "12345012"},
        {"sep def 3 2 0 x0", 2, 0, 1, 2, "34455334"},
        {"sep def 3 2 0 x0", 1, 1, 0, 0, "21021021"},
        {"sep def 3 2 0 x0", 1, 2, 0, 0, "30303030"},
        {"sep def 3 2 0 x0", 1, 4, 0, 0, "20120120"},
    };
    for (const auto& c : cases) {
        const auto set = scr_parse(core, "a", set_text(c.cell, "012345", "screentransform 1\n"));
        ASSERT_TRUE(set) << c.cell;
        const auto screen = scr_screen_new(core, *set, 360 / c.size, 360, 6);
        EXPECT_EQ(thresholds(*screen, c.separation, c.x, c.y), c.expected)
            << c.cell << c.separation;
    }
}

TEST_F(Screens, ComeNearTheFrequency) {
    const auto set = scr_parse(core, "a", set_text("sep def 1 1 0 x0", "0"));
    for (const auto& [size, replication] :
         {std::pair{0.1, 1}, {2, 2}, {7.2, 7}, {38, 38}, {1e9, 8960}})
        EXPECT_EQ(scr_screen_new(core, *set, 360 / size, 360, 4)->replication, replication) << size;
}

TEST_F(Screens, AreRefusedWhenTheirFileIsWrong) {
    const std::string sound = set_text("sep def 3 2 0 x0", "012345");
    const struct {
        const char *from, *to;
        int error;
    } cases[] = {
        {"##ss\n", "# first\n##ss\n", 605085},
        {"x0", "x0 ", 605085},
        {"sep rel 0 m", "sep rel 3 m", 605085},
        {"sep rel 0 m", "sep rel 4 m", 605085},
        {"screen rel 0 2\n", "screen rel 1 2\n", 605085},
        {"sep def 3 2", "sep def 99999 99999", 605085},
        {"screen rel 0 2\n", "screen rel 0 3\n", 605084},
        {"screen def 1 ", "screen def 1.5 ", 605084},
        {"2 0 x0", "2 1 x0", 604012},
    };
    for (const auto& c : cases) {
        std::string text = sound;
        text.replace(text.find(c.from), std::strlen(c.from), c.to);
        const auto set = scr_parse(core, "a", text);
        EXPECT_FALSE(set && scr_screen_new(core, *set, 1, 1, 4));
        EXPECT_EQ(core.errors.number, c.error) << c.to;
        error_clear(core);
    }
}

TEST(Dithers, KeepTheColourOnAverage) {
    std::array<int, 255> uses{};
    for (int i = 0; i < 1024; i++)
        uses.at(size_t(scr_threshold(i % 32, i / 32)))++;
    EXPECT_THAT(uses, testing::Each(testing::AnyOf(4, 5)));

    for (const uint32_t colour :
         {0x000000u, 0x7F7F7Fu, 0x808080u, 0xC84010u, 0x2060F0u, 0xFFFFFFu}) {
        const uint8_t pixel[] = {uint8_t(colour >> 16), uint8_t(colour >> 8), uint8_t(colour), 255};
        for (int channel = 0; channel < 3; channel++) {
            double with_palette = 0, with_sixteen = 0;
            for (int i = 0; i < 1024; i++) {
                uint8_t place;
                scr_dither_rgb_palette(pixel, 1, i % 32, i / 32, &place, 1);
                with_palette += scr_palette.at(place) >> (16 - 8 * channel) & 255;
                scr_dither_rgb_16(pixel, 1, i % 32, i / 32, &place);
                EXPECT_NE(place >> 4, 7);
                with_sixteen += scr_sixteen_colours[place >> 4] >> (16 - 8 * channel) & 255;
            }
            EXPECT_NEAR(with_palette / 1024, pixel[channel], 1) << std::hex << colour;
            EXPECT_NEAR(with_sixteen / 1024, pixel[channel], 6) << std::hex << colour;
        }
    }
}

} // namespace
