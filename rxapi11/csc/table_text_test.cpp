#include "rxapi11/csc/table_text.h"

#include "rxapi11/general/core.h"

#include <algorithm>
#include <gtest/gtest.h>

namespace {

std::string identity_curve() {
    std::string line = "0";
    for (int i = 1; i < 256; i++)
        line += " " + std::to_string(i);
    return line + "\n";
}

using Levels = std::array<int, 3>;

// What the automatic photo correction writes: 18 nodes to a side, here with every colour passed
// through a function.
template <typename Change>
std::string correction(Change change) {
    std::string text = "#csc\ninput-dimensions 3\noutput-dimensions 3\nnodes-per-side 18\n"
                       "input-space RGB\noutput-space RGB\nendheader\n"
                       "input-bounds 0:255 0:255 0:255\noutput-bounds 0:255 0:255 0:255\n"
                       "distribution\n";
    text += identity_curve() + identity_curve() + identity_curve() + "cc-table\n";
    for (int node = 0; node < 18 * 18 * 18; node++) {
        const Levels levels = change(Levels{node / 324 * 15, node / 18 % 18 * 15, node % 18 * 15});
        for (size_t c = 0; c < 3; c++)
            text += std::to_string(levels[c]) + (c < 2 ? ":" : "\n");
    }
    return text;
}

struct TableText : testing::Test {
    Core core;

    Ref<csc_map> read(std::string_view text) { return csc_read_csc(core, "table.csc", text); }
    // The number of the error and its last argument, which is the line.
    std::string problem(std::string_view text) {
        EXPECT_FALSE(read(text));
        const auto& error = core.errors;
        std::string result = std::to_string(error.number);
        for (size_t i = 1; i < error.arguments.size(); i++)
            result += ":" + error.arguments[i];
        error_clear(core);
        return result;
    }
    std::vector<uint8_t> greys(csc_map& map) {
        std::vector<uint8_t> pixels;
        for (int i = 0; i < 256; i++)
            pixels.insert(pixels.end(), 3, uint8_t(i));
        const uint8_t* inputs[] = {&pixels[0], &pixels[1], &pixels[2]};
        uint8_t* outputs[] = {&pixels[0], &pixels[1], &pixels[2]};
        EXPECT_TRUE(csc_convert_8bit_runs(core, map, 256, inputs, outputs, 3, 3));
        return pixels;
    }
};

TEST_F(TableText, corrections_hit_every_grey) {
    auto same = read(correction([](Levels rgb) { return rgb; }));
    ASSERT_TRUE(same);
    auto negative = read(correction([](Levels rgb) {
        return Levels{255 - rgb[0], 255 - rgb[1], 255 - rgb[2]};
    }));
    ASSERT_TRUE(negative);
    // What it does to colours leaves no tint in the greys between the nodes.
    auto greener = read(correction([](Levels rgb) {
        return Levels{rgb[0], std::max(rgb[0], rgb[1]), rgb[2]};
    }));
    ASSERT_TRUE(greener);
    const auto plain = greys(*same), inverted = greys(*negative), untinted = greys(*greener);
    for (size_t i = 0; i < plain.size(); i++) {
        EXPECT_EQ(plain[i], i / 3);
        EXPECT_EQ(untinted[i], i / 3);
        EXPECT_EQ(inverted[i], 255 - i / 3);
    }
    EXPECT_EQ(csc_map_input_space(*same), csc_rgb);
}

TEST_F(TableText, names_the_faulty_line) {
    std::string text = correction([](Levels rgb) { return rgb; });
    EXPECT_TRUE(read(text.substr(0, text.size() - 1)));
    text.insert(text.find("\nnodes"), " ");
    EXPECT_EQ(problem(text), "605028:3");

    const std::string header = "input-dimensions 1\noutput-dimensions 1\nnodes-per-side 2\n"
                               "input-space grey\noutput-space ink\n";
    const auto after = [&](const std::string& body) { return header + "endheader\n" + body; };
    const auto curve = [](const std::string& from, const std::string& to) {
        std::string line = identity_curve();
        return "distribution\n" + line.replace(line.find(from), from.size(), to);
    };
    const struct {
        std::string text, problem;
    } cases[] = {
        {"", "605027:1"},
        {header, "605027:6"},
        {"endheader\n", "605021:1"},
        {"input-dimensions 4\n", "605021:1"},
        {"#\r\noutput-dimensions 9\r\n", "605021:2"},
        {"nodes-per-side 1\r", "605022:1"},
        {"nodes-per-side 99999999999\n", "605022:1"},
        {"input-dimensions  1\noutput-dimensions 1\nendheader\n", "605028:3"},
        {after("#\n"), "605028:7"},
        {after("error 1\n"), "605028:7"},
        {after("input-bounds 0:1"), "605027:7"},
        {after("input-bounds 0:1 2:3\n"), "605028:7"},
        {after("input-bounds nan:1\n"), "605028:7"},
        {after("pre-LUT-conversion-in Nowhere\n"), "605028:7"},
        {after("pre-LUT-conversion-in Lab\n"), "605206"},
        {after("post-LUT-conversion-out Lab\n"), "605208"},
        {after(curve("254 255", "254 254")), "605025:8"},
        {after(curve("100 101", "101 100")), "605025:8"},
        {after(curve("255", "255 ")), "605028:8"},
        {after("cc-table\n0\n"), "605028:8"},
        {after("cc-table\n0\n1:2\n"), "605028:9"},
        {after(std::string(4096, 'x') + "\n"), "605027:7"},
    };
    for (const auto& [faulty, expected] : cases)
        EXPECT_EQ(problem(faulty), expected) << faulty.substr(0, 300);
}

TEST_F(TableText, reads_curves_bounds_and_conversions) {
    // An unknown line ends the body; values beyond 16 bits are limited.
    csc_table_text table;
    ASSERT_TRUE(csc_parse_csc(core, "",
                              "input-dimensions 1\noutput-dimensions 2\nnodes-per-side 2\n"
                              "input-space a\noutput-space b\nendheader\n"
                              "cc-table\n-0.1 : 300\n99999:-99999\n\nrubbish",
                              table));
    EXPECT_EQ(table.grid, (std::vector<int16_t>{-1, 4800, 32767, -32768}));

    auto map = read("input-dimensions 3\noutput-dimensions 3\ninput-space sRGB\noutput-space mine\n"
                    "endheader\npre-LUT-conversion-out Lab\npost-LUT-conversion-in Lab\n"
                    "post-LUT-conversion-out sRGB\n");
    ASSERT_TRUE(map);
    const float color[] = {0.2f, 0.5f, 0.7f};
    float result[3];
    ASSERT_TRUE(csc_convert_color(core, *map, color, result));
    for (int c = 0; c < 3; c++)
        EXPECT_NEAR(result[c], color[c], 0.002);
    EXPECT_EQ(csc_map_output_name(*map), "mine");

    map = read("input-dimensions 3\noutput-dimensions 3\ninput-space sRGB\noutput-space mine\n"
               "endheader\npre-LUT-conversion-out Lab\n");
    const float white[] = {1, 1, 1};
    ASSERT_TRUE(map && csc_convert_color(core, *map, white, result));
    EXPECT_NEAR(result[0], 100, 0.1);
}

// Tables from Lab whose neutral point lies between two nodes still print pure black and white.
TEST_F(TableText, pins_the_neutral_colours_of_lab_tables) {
    std::string text = "input-dimensions 3\noutput-dimensions 3\nnodes-per-side 16\n"
                       "input-space Lab\noutput-space printer\nendheader\ndistribution\n" +
                       identity_curve() + identity_curve() + identity_curve() + "cc-table\n";
    for (int node = 0; node < 16 * 16 * 16; node++)
        text += "99:99:99\n";
    auto map = read(text);
    ASSERT_TRUE(map);
    const float black[] = {0, 0, 0}, white[] = {100, 0, 0}, green[] = {50, -128, -128};
    float result[3];
    ASSERT_TRUE(csc_convert_color(core, *map, black, result));
    EXPECT_EQ(result[0], 0);
    ASSERT_TRUE(csc_convert_color(core, *map, white, result));
    EXPECT_EQ(result[2], 1);
    ASSERT_TRUE(csc_convert_color(core, *map, green, result));
    EXPECT_NEAR(result[1], 99 / 255.0, 0.001);
}

} // namespace
