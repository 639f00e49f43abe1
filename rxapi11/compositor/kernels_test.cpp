#include "rxapi11/compositor/lanes.h"
#include "rxapi11/compositor/prepare.h"
#include "rxapi11/compositor/reference_test.h"
#include "rxapi11/general/core.h"

#include <gtest/gtest.h>

#include <random>

using reference::Pixel;
using reference::Row;
using State = swdil_plane_state;

static constexpr State all_states[] = {State::straight, State::premultiplied, State::fresh,
                                       State::opaque};

TEST(Lanes, ProductsAndQuotientsOfAllBytes) {
    std::vector<uint8_t> colour(256 + swdil_row_padding), opacity(colour.size());
    for (int a = 0; a < 256; ++a) {
        swdil_rows rows = {colour.data(), colour.data(), colour.data(), opacity.data()};
        std::vector<uint8_t> unused(colour.size());
        rows[1] = rows[2] = unused.data();
        std::fill(opacity.begin(), opacity.end(), uint8_t(a));
        for (int v = 0; v < 256; ++v)
            colour[size_t(v)] = uint8_t(v);
        swdil_premultiply_rows(rows, 256);
        for (int v = 0; v < 256; ++v) {
            ASSERT_EQ(colour[size_t(v)], reference::product(a, v)) << a << " " << v;
            ASSERT_EQ(swdil_product(uint8_t(a), uint8_t(v)), reference::product(a, v));
            colour[size_t(v)] = uint8_t(v);
        }
        swdil_straighten_rows(rows, 256);
        for (int v = 0; v < 256; ++v)
            ASSERT_EQ(colour[size_t(v)], reference::quotient(a, v)) << a << " " << v;
    }
}

// Pixels that a row in this state may hold, with many at the ends of the range.
static std::vector<Pixel> random_pixels(std::mt19937& random, size_t count, State state) {
    const auto byte = [&] {
        const unsigned n = random();
        return uint8_t(n % 4 == 0 ? 0 : n % 4 == 1 ? 255 : n >> 8);
    };
    std::vector<Pixel> pixels(count);
    for (Pixel& pixel : pixels) {
        pixel = {byte(), byte(), byte(), byte()};
        if (state == State::opaque || (state == State::fresh && random() % 2))
            pixel[3] = 255;
        else if (state == State::fresh)
            pixel = {};
        else if (state == State::premultiplied)
            for (size_t k = 0; k < 3; ++k)
                pixel[k] = reference::product(pixel[3], pixel[k]);
    }
    return pixels;
}

struct Family {
    const char* name;
    bool opaque;
    bool opacity_only;
};

// Draws one span of 32-bit pixels over a row and compares the whole row with the reference.
static void compare(const Family& family, int operation, State state, size_t begin, size_t count,
                    std::mt19937& random) {
    constexpr size_t width = 77;
    constexpr int32_t origin = 5;
    std::vector<Pixel> source = random_pixels(random, count, State::straight);
    if (family.opaque)
        for (Pixel& pixel : source)
            pixel[3] = 255;
    std::vector<uint32_t> pixels(count);
    std::memcpy(pixels.data(), source.data(), 4 * count);

    sur_object object;
    object.operation = operation;
    object.opaque = family.opaque;
    object.opacity_only = family.opacity_only;
    object.channel_zero = {0, 128, 77, 0};
    lr_object active;
    active.object = &object;
    active.x = origin + int32_t(begin);
    active.width = int32_t(count);
    active.colour_class = lr_colour::row;
    active.opacity_class = lr_opacity::row;
    active.colour_row = active.opacity_row = {pixels.data(), 0, 0};

    Row expected = {random_pixels(random, width, state), state};
    swdil_canvas canvas(current_core(), 100);
    canvas.push_layer(origin, width);
    canvas.planes.write_all();
    canvas.planes.state = state;
    for (size_t i = 0; i < width; ++i)
        for (size_t k = 0; k < 4; ++k)
            canvas.planes.rows[k][i] = expected.pixels[i][k];

    const bool has_opaque_kernel = operation < sur_xor || operation == sur_copy ||
                                   (operation > sur_plusw && operation < sur_r2_black);
    if (family.opacity_only)
        expected.state = reference::shape(expected, operation, begin, source);
    else if (family.opaque && has_opaque_kernel)
        expected.state = reference::opaque(expected, operation, begin, source);
    else
        expected.state =
            reference::general(expected, operation, begin, source, object.channel_zero);

    ASSERT_TRUE(swdil_prepare_object(canvas, active));
    ASSERT_TRUE(active.draw(active));
    EXPECT_EQ(int(canvas.planes.state), int(expected.state));
    canvas.planes.write_all();
    for (size_t i = 0; i < width; ++i)
        for (size_t k = 0; k < 4; ++k)
            ASSERT_EQ(canvas.planes.rows[k][i], expected.pixels[i][k])
                << "pixel " << i << " plane " << k;
}

TEST(Kernels, EveryOperatorInEveryStateEqualsTheReference) {
    std::mt19937 random(6);
    constexpr Family families[] = {
        {"general", false, false}, {"opaque source", true, false}, {"opacity only", false, true}};
    for (const Family& family : families)
        for (int operation = sur_over; operation <= sur_copy; ++operation)
            for (State state : all_states)
                for (auto [begin, count] :
                     {std::pair<size_t, size_t>(0, 77), {3, 64}, {30, 1}, {41, 36}}) {
                    SCOPED_TRACE(testing::Message()
                                 << family.name << ", operation " << operation << ", state "
                                 << int(state) << ", " << count << " pixels from " << begin);
                    compare(family, operation, state, begin, count, random);
                    if (HasFatalFailure())
                        return;
                }
}
