#include "rxapi11/csc/build.h"
#include "rxapi11/general/core.h"

#include <array>
#include <cmath>
#include <gmock/gmock.h>
#include <numeric>

using testing::ElementsAre;
using testing::FloatNear;

namespace {

constexpr std::array rgb = {0, 1, 2};
constexpr std::array<csc_range, 3> unit = {{{0, 1}, {0, 1}, {0, 1}}};

struct Maps : testing::Test {
    Core core;

    int pending_error() {
        const int number = core.errors.number;
        error_clear(core);
        return number;
    }
    std::vector<float> convert(csc_map& map, std::vector<float> color) {
        std::vector<float> result(size_t(csc_map_output_count(map)));
        EXPECT_TRUE(csc_convert_color(core, map, color.data(), result.data()));
        return result;
    }
    // Converts interleaved pixels.
    std::vector<uint8_t> convert_bytes(csc_map& map, const std::vector<uint8_t>& pixels) {
        const int in = csc_map_input_count(map), out = csc_map_output_count(map);
        const int count = int(pixels.size()) / in;
        std::vector<uint8_t> result(size_t(count * out));
        const uint8_t* inputs[8];
        uint8_t* outputs[8];
        for (int i = 0; i < in; i++)
            inputs[i] = &pixels[size_t(i)];
        for (int j = 0; j < out; j++)
            outputs[j] = &result[size_t(j)];
        EXPECT_TRUE(csc_convert_8bit_runs(core, map, count, inputs, outputs, in, out));
        return result;
    }
};

TEST_F(Maps, standard_spaces_have_their_names_and_known_colours) {
    EXPECT_EQ(csc_standard_space_index("rgb"), 0);
    EXPECT_EQ(csc_standard_space_index("RGB"), 5);
    EXPECT_EQ(csc_standard_space_index("CMYK_image_setter"), 21);

    auto lab = csc_standard_map(core, csc_xyz, csc_lab);
    EXPECT_THAT(convert(*lab, {0.9504f, 1, 1.0889f}),
                ElementsAre(FloatNear(100, 1e-3f), FloatNear(0, 1e-3f), FloatNear(0, 1e-3f)));
    // Above its white YC1C2 loses all chroma.
    auto video = csc_standard_map(core, csc_standard_space_index("YC1C2"), csc_srgb);
    EXPECT_THAT(convert(*video, {255, 200, 200}), testing::Each(FloatNear(1, 0.01f)));
}

TEST_F(Maps, steps_that_undo_each_other_vanish) {
    for (const char* name : {"XYZ", "Lab", "RX_Lab", "sRGB", "RGB", "RGB_Adobe", "CMY", "BGRA"}) {
        const int space = csc_standard_space_index(name);
        auto map = csc_standard_map(core, space, space);
        EXPECT_TRUE(csc_map_is_identity(*map)) << name;
        EXPECT_EQ(map, csc_standard_map(core, space, space));
    }
    auto there = csc_standard_map(core, csc_srgb, csc_lab);
    auto back = csc_standard_map(core, csc_lab, csc_srgb);
    EXPECT_TRUE(csc_map_is_identity(*csc_concat_maps(core, *there, *back)));
    // A way through grey takes the colour out.
    auto grey = csc_concat_maps(core, *csc_standard_map(core, csc_srgb, csc_mono),
                                *csc_standard_map(core, csc_mono, csc_srgb));
    const auto color = convert(*grey, {1, 0, 0});
    EXPECT_NEAR(color[0], color[2], 0.002);
    // Different exponents stay.
    auto gammas = csc_new_map(core, 3, 3);
    csc_add_gamma_step(*gammas, rgb, 2.2f, false, 8);
    ASSERT_TRUE(csc_finish_map(core, *gammas));
    auto other = csc_new_map(core, 3, 3);
    csc_add_gamma_step(*other, rgb, 1.8f, true, 8);
    ASSERT_TRUE(csc_finish_map(core, *other));
    EXPECT_FALSE(csc_map_is_identity(*csc_concat_maps(core, *gammas, *other)));
}

TEST_F(Maps, refuses_what_does_not_fit) {
    EXPECT_FALSE(csc_standard_map(core, csc_srgb, csc_cmyk_image_setter));
    EXPECT_EQ(pending_error(), 1301217);
    EXPECT_FALSE(csc_new_map(core, 0, 3));
    EXPECT_EQ(pending_error(), 1301215);
    EXPECT_FALSE(csc_new_map(core, 3, 9));
    EXPECT_EQ(pending_error(), 1301216);

    auto map = csc_new_map(core, 3, 3);
    csc_add_copy_step(*map, std::array{4}, std::array{0});
    EXPECT_FALSE(csc_finish_map(core, *map));
    EXPECT_EQ(pending_error(), 201024);

    auto plain = csc_new_map(core, 3, 3);
    ASSERT_TRUE(csc_finish_map(core, *plain));
    EXPECT_FALSE(csc_concat_maps(core, *csc_standard_map(core, csc_srgb, csc_lab), *plain));
    EXPECT_EQ(pending_error(), 202020);
}

TEST_F(Maps, values_keep_to_their_ranges) {
    const std::array<csc_range, 1> hue = {{{0, 360}}};
    const auto hue_map = [&](bool clamp, bool wrap) {
        auto map = csc_new_map(core, 1, 1);
        csc_add_matrix_step(*map, std::array{0}, std::array{0}, std::array{1.0f}, hue, 8, clamp,
                            wrap);
        EXPECT_TRUE(csc_finish_map(core, *map));
        return map;
    };
    auto wrapping = hue_map(false, true);
    const float cases[][2] = {{370, 10}, {-10, 350}, {360, 360}, {720, 360}, {0, 0}, {-360, 0}};
    for (const auto& [value, expected] : cases)
        EXPECT_FLOAT_EQ(convert(*wrapping, {value})[0], expected) << value;
    EXPECT_TRUE(std::isfinite(convert(*wrapping, {1e30f})[0]));
    EXPECT_EQ(convert(*hue_map(true, false), {NAN})[0], 0);
    EXPECT_EQ(convert(*hue_map(true, false), {400})[0], 360);
}

TEST_F(Maps, grids_interpolate_between_nodes) {
    // Two nodes to a side; the output is the greatest of the three inputs, as the nodes have it.
    std::vector<int16_t> nodes = {0, 4080, 4080, 4080, 4080, 4080, 4080, 4080};
    auto map = csc_new_map(core, 3, 1);
    csc_add_grid_step(*map, rgb, std::array{0}, 2, nodes, 4, unit, 8);
    ASSERT_TRUE(csc_finish_map(core, *map));
    EXPECT_FLOAT_EQ(convert(*map, {0.25f, 0.75f, 0.5f})[0], 0.75f);
    EXPECT_FLOAT_EQ(convert(*map, {1, 1, 1})[0], 1);
    EXPECT_THAT(convert_bytes(*map, {0, 0, 0, 255, 0, 0, 255, 255, 255}), ElementsAre(0, 255, 255));
}

TEST_F(Maps, single_colours_and_pixels_agree) {
    // Colours that exist in every space, away from the foot of the gamma curves.
    std::vector<uint8_t> colors;
    for (int r = 60; r < 230; r += 23)
        for (int g = 60; g < 230; g += 19)
            for (int b = 60; b < 230; b += 17)
                colors.insert(colors.end(), {uint8_t(r), uint8_t(g), uint8_t(b)});
    for (int space = 1; space <= csc_bgra; space++) {
        auto map = csc_standard_map(core, csc_srgb, space);
        const auto ranges = csc_map_output_ranges(*map);
        const auto pixels = convert_bytes(*map, colors);
        double total = 0;
        for (size_t i = 0; i < colors.size(); i += 3) {
            const auto exact =
                convert(*map, {colors[i] / 255.0f, colors[i + 1] / 255.0f, colors[i + 2] / 255.0f});
            for (size_t c = 0; c < 3; c++) {
                const double width = double(ranges[c].max) - ranges[c].min;
                const double byte = std::clamp((exact[c] - ranges[c].min) / width, 0.0, 1.0) * 255;
                ASSERT_NEAR(pixels[i + c], byte, 6) << csc_standard_space_name(space);
                total += std::fabs(pixels[i + c] - byte);
            }
        }
        EXPECT_LT(total / double(colors.size()), 0.5) << csc_standard_space_name(space);
    }
}

TEST_F(Maps, remembered_pixels_equal_computed_ones) {
    auto map = csc_standard_map(core, csc_srgb, csc_lab);
    std::vector<uint8_t> pixels;
    uint32_t random = 1;
    for (int i = 0; i < 30000; i++)
        pixels.push_back(uint8_t((random = random * 1664525 + 1013904223) >> (i % 2 ? 26 : 24)));
    const auto whole = convert_bytes(*map, pixels);
    EXPECT_EQ(convert_bytes(*map, pixels), whole);
    for (size_t i = 0; i < pixels.size(); i += 3 * 97) {
        auto fresh = csc_concat_maps(core, *csc_standard_map(core, csc_srgb, csc_xyz),
                                     *csc_standard_map(core, csc_xyz, csc_lab));
        EXPECT_THAT(convert_bytes(*fresh, {pixels[i], pixels[i + 1], pixels[i + 2]}),
                    ElementsAre(whole[i], whole[i + 1], whole[i + 2]));
    }
}

TEST_F(Maps, runs_convert_in_place_and_between_layouts) {
    auto map = csc_standard_map(core, csc_rgb, csc_standard_space_index("CMY"));
    std::vector<uint8_t> pixels(4 * 1000);
    std::iota(pixels.begin(), pixels.end(), uint8_t(0));
    const auto before = pixels;
    const uint8_t* inputs[] = {&pixels[0], &pixels[1], &pixels[2]};
    uint8_t* outputs[] = {&pixels[0], &pixels[1], &pixels[2]};
    ASSERT_TRUE(csc_convert_8bit_runs(core, *map, 1000, inputs, outputs, 4, 4));
    for (size_t i = 0; i < pixels.size(); i++)
        EXPECT_EQ(pixels[i], i % 4 == 3 ? before[i] : 255 - before[i]);
}

TEST_F(Maps, opacity_passes_by_colour_maps) {
    auto four = csc_new_map(core, 4, 4);
    csc_set_input_space(*four, csc_srgb);
    csc_set_output_space(*four, csc_srgb);
    ASSERT_TRUE(csc_finish_map(core, *four));
    auto map = csc_concat_maps(core, *four, *csc_standard_map(core, csc_srgb, csc_lab));
    ASSERT_TRUE(map);
    EXPECT_EQ(csc_map_output_count(*map), 4);
    EXPECT_FALSE(csc_output4_from_color(*map));
    EXPECT_FALSE(csc_color_from_input4(*map));
    EXPECT_EQ(csc_used_inputs_mask(*map), 0b1111u);
    EXPECT_EQ(csc_used_outputs_mask(*map), 0b0111u);
    EXPECT_EQ(convert_bytes(*map, {255, 255, 255, 77})[3], 77);
}

TEST_F(Maps, client_functions_see_their_own_values) {
    int released = 0;
    std::shared_ptr<void> client(nullptr, [&](void*) { released++; });
    const bool colors[4] = {true, true, true, false};
    {
        auto map = csc_new_function_map(core, 3, colors, colors,
                                        [client](float r, float g, float b, float* out) {
                                            out[0] = g, out[1] = b, out[2] = r * r;
                                            return r < 2;
                                        });
        client.reset();
        csc_prepend_channel_curves(
            *map, [](int, float x) { return x * x; }, unit);
        ASSERT_TRUE(csc_finish_map(core, *map));
        EXPECT_THAT(convert(*map, {0.25f, 0.5f, 1}), ElementsAre(0.5f, 1, 0.0625f));
        const auto pixels = convert_bytes(*map, {64, 128, 255, 200, 0, 0});
        const int expected[] = {128, 255, 16, 0, 0, 157};
        for (size_t i = 0; i < 6; i++)
            EXPECT_NEAR(pixels[i], expected[i], 2);
        float out[3];
        EXPECT_FALSE(csc_convert_color(core, *map, std::array{3.0f, 0.0f, 0.0f}.data(), out));
        EXPECT_EQ(pending_error(), 1302020);
        EXPECT_EQ(released, 0);
    }
    EXPECT_EQ(released, 1);

    // A map that only makes opacity leaves the colours alone.
    const bool opacity[4] = {false, false, false, true};
    auto map =
        csc_new_function_map(core, 3, colors, opacity, [](float r, float, float, float* out) {
            out[0] = 1 - r;
            return true;
        });
    ASSERT_TRUE(csc_finish_map(core, *map));
    EXPECT_EQ(csc_map_output_count(*map), 4);
    EXPECT_TRUE(csc_output4_from_color(*map));
    EXPECT_THAT(convert_bytes(*map, {255, 9, 7, 0, 5, 6}), ElementsAre(255, 9, 7, 0, 0, 5, 6, 255));
}

TEST_F(Maps, strengthened_colours_leave_greys_grey) {
    const bool chroma[4] = {false, true, true, false};
    auto strengthen =
        csc_new_function_map(core, 3, chroma, chroma, [](float, float a, float b, float* out) {
            out[0] = std::clamp(6 * a, -128.0f, 127.0f);
            out[1] = std::clamp(6 * b, -128.0f, 127.0f);
            return true;
        });
    csc_set_input_space(*strengthen, csc_lab);
    csc_set_output_space(*strengthen, csc_lab);
    csc_set_output_ranges(*strengthen, std::array<csc_range, 2>{{{-128, 127}, {-128, 127}}});
    ASSERT_TRUE(csc_finish_map(core, *strengthen));
    auto stronger = csc_concat_maps(core, *csc_standard_map(core, csc_rgb, csc_lab), *strengthen);
    auto map = csc_concat_maps(core, *stronger, *csc_standard_map(core, csc_lab, csc_rgb));
    for (const uint8_t grey : {10, 60, 110, 170, 220, 255})
        EXPECT_THAT(convert_bytes(*map, {grey, grey, grey}),
                    testing::Each(testing::AllOf(testing::Ge(grey - 1), testing::Le(grey + 1))));
}

TEST_F(Maps, render_colours) {
    EXPECT_EQ(csc_render_space_index(core), csc_lab);
    EXPECT_FALSE(csc_set_render_color_space(core, "CMYK_image_setter", nullptr, nullptr));
    EXPECT_EQ(pending_error(), 1301200);
    EXPECT_FALSE(csc_set_render_color_space(core, "srgb", nullptr, nullptr));
    EXPECT_EQ(pending_error(), 1301082);

    Ref<csc_map> map;
    bool applies = false;
    ASSERT_TRUE(csc_set_render_color_space(core, "sRGB", nullptr, nullptr));
    ASSERT_TRUE(csc_get_device_map(core, map, applies, true));
    EXPECT_TRUE(map && applies);
    EXPECT_EQ(csc_map_output_space(*map), csc_lab);
    ASSERT_TRUE(csc_set_render_color_space(core, "sRGB", nullptr, nullptr));
    EXPECT_EQ(csc_render_to_device_map(core), map);

    csc_set_device_color_map(core, csc_srgb, nullptr);
    ASSERT_TRUE(csc_get_device_map(core, map, applies, true));
    EXPECT_TRUE(!map && applies);
    EXPECT_EQ(csc_map_output_space(*csc_map_to_render_space(core, csc_lab, nullptr)), csc_srgb);

    ASSERT_TRUE(csc_set_render_color_space(core, "unmapped", nullptr, nullptr));
    EXPECT_EQ(csc_render_space_index(core), csc_none);
    EXPECT_TRUE(csc_map_is_identity(*csc_map_from_render_space(core, csc_lab, nullptr)));
    EXPECT_THAT(convert(*csc_map_to_render_space(core, csc_lab, nullptr), {50, -128, 127}),
                ElementsAre(0.5f, 0, 1));

    ASSERT_TRUE(csc_set_render_color_space(core, "device", nullptr, nullptr));
    EXPECT_EQ(csc_render_space_index(core), csc_srgb);
    csc_set_device_color_map(core, csc_none, nullptr);
    EXPECT_FALSE(csc_map_from_render_space(core, csc_lab, nullptr));
    EXPECT_EQ(pending_error(), 202013);
}

} // namespace
