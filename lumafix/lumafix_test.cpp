#include "lumafix/lumafix.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cstdlib>
#include <memory>
#include <numeric>
#include <vector>

namespace {

constexpr int32_t rgb = TonixPixelsEightBit | TonixPixelsRGB;
constexpr int32_t bgr = TonixPixelsEightBit | TonixPixelsBGR;
constexpr int32_t ycbcr = TonixPixelsEightBit | TonixPixelsYCbCr;

struct FreePhoto {
    void operator()(TonixHandle* photo) const { EXPECT_EQ(TonixFree(photo), 0); }
};
using Photo = std::unique_ptr<TonixHandle, FreePhoto>;

Photo new_photo() {
    TonixHandle* photo = nullptr;
    EXPECT_EQ(TonixAlloc(&photo), 0);
    return Photo(photo);
}

struct Pixels {
    uint32_t width = 0;
    std::vector<uint8_t> samples;
    uint32_t height() const { return static_cast<uint32_t>(samples.size() / 3 / width); }
};

// Greys from low to high with a soft blue cast, and coloured specks so that it is no plain ramp.
Pixels hazy_scene(int low, int high) {
    Pixels scene{160, {}};
    for (int y = 0; y < 120; ++y)
        for (int x = 0; x < 160; ++x) {
            const int grey = low + (high - low) * ((x * 7 + y * 13) % 160) / 159;
            const int speck = (x + y) % 5 == 0 ? 30 * ((x + 2 * y) % 3 - 1) : 0;
            scene.samples.insert(scene.samples.end(), {uint8_t(grey + speck), uint8_t(grey),
                                                       uint8_t(grey + 12 - speck)});
        }
    return scene;
}

// The lattice that the album program uses: 18 nodes an axis, R, G, B in and out.
struct Lattice {
    std::array<int16_t, 18> nodes;
    std::vector<uint8_t> identity;
    std::vector<uint8_t> table = std::vector<uint8_t>(3 * 18 * 18 * 18, 7);
    TonixResult result{};
    TonixParam param{};

    explicit Lattice(uint16_t flags) {
        for (size_t i = 0; i < nodes.size(); ++i)
            nodes[i] = static_cast<int16_t>(15 * i);
        for (int r = 0; r <= 255; r += 15)
            for (int g = 0; g <= 255; g += 15)
                for (int b = 0; b <= 255; b += 15)
                    identity.insert(identity.end(), {uint8_t(r), uint8_t(g), uint8_t(b)});
        param.flags = flags;
        param.mode = 1;
        param.applyCurve = 1;
        param.lut.flags = TonixNodesRGB | TonixEntriesRGB;
        param.lut.inBits = param.lut.outBits = 8;
        param.lut.channels = 3;
        param.lut.chromaOffset = 128;
        for (int axis = 0; axis < 3; ++axis) {
            param.lut.grid[axis] = 18;
            param.lut.nodes[axis] = nodes.data();
        }
        param.lut.data = table.data();
        param.result = &result;
    }

    Photo calculate(const Pixels& scene) const {
        Photo photo = new_photo();
        EXPECT_EQ(TonixHistogram(photo.get(), scene.samples.data(), scene.width, scene.height(),
                                 static_cast<int32_t>(3 * scene.width), 3, rgb, param.flags, 0),
                  0);
        EXPECT_EQ(TonixCalculate(photo.get(), param), 0);
        return photo;
    }

    bool was_left_alone() const {
        return std::ranges::all_of(table, [](uint8_t sample) { return sample == 7; });
    }
};

std::vector<uint8_t> correct(TonixHandle* photo, const std::vector<uint8_t>& pixels,
                             int32_t from = rgb, int32_t to = rgb) {
    std::vector<uint8_t> result(pixels.size());
    const auto width = static_cast<uint32_t>(pixels.size() / 3);
    EXPECT_EQ(TonixCorrection(photo, pixels.data(), result.data(), width, 1, 0, 0, 3, 3, from, to),
              0);
    return result;
}

constexpr uint16_t everything = TonixColourCast | TonixToneRange | TonixToneCurve;

TEST(Lumafix, ADullPhotoGetsItsRangeBack) {
    const Lattice lattice(everything);
    const Photo photo = lattice.calculate(hazy_scene(60, 180));
    const std::vector<uint8_t> greys =
        correct(photo.get(), {60, 60, 60, 120, 120, 120, 180, 180, 180});
    EXPECT_LT(greys[1], 20);
    EXPECT_GT(greys[7], 215);

    // The table that the caller gets is the lattice corrected, and white stays white.
    EXPECT_EQ(correct(photo.get(), lattice.identity), lattice.table);
    EXPECT_EQ(correct(photo.get(), {255, 255, 255}), (std::vector<uint8_t>{255, 255, 255}));
}

TEST(Lumafix, APhotoThatCannotBeJudgedIsCopied) {
    const Lattice lattice(TonixColourCast);
    const Photo photo = lattice.calculate({10, std::vector<uint8_t>(300, 90)});
    EXPECT_TRUE(lattice.was_left_alone());
    EXPECT_EQ(lattice.result.matrix[0], 1024);
    EXPECT_EQ(lattice.result.hueDark, -100);
    const std::vector<uint8_t> colours = {1, 2, 3, 200, 100, 50};
    EXPECT_EQ(correct(photo.get(), colours), colours);
    EXPECT_EQ(correct(photo.get(), colours, bgr), (std::vector<uint8_t>{3, 2, 1, 50, 100, 200}));
    EXPECT_EQ(correct(photo.get(), {120, 94, 171}, ycbcr), (std::vector<uint8_t>{180, 101, 60}));
}

TEST(Lumafix, PixelOrdersAndStridesGiveTheSameColours) {
    const Lattice lattice(everything);
    const Photo photo = lattice.calculate(hazy_scene(60, 180));
    const Pixels scene = hazy_scene(0, 240);
    const std::vector<uint8_t> expected = correct(photo.get(), scene.samples);

    // Blue first, four bytes a pixel, rows from the bottom up, corrected in place.
    const uint32_t width = scene.width, height = scene.height();
    std::vector<uint8_t> turned(4 * width * height, 99);
    auto at = [&](uint32_t x, uint32_t y) { return 4 * ((height - 1 - y) * width + x); };
    for (uint32_t y = 0; y < height; ++y)
        for (uint32_t x = 0; x < width; ++x)
            std::reverse_copy(&scene.samples[3 * (y * width + x)],
                              &scene.samples[3 * (y * width + x)] + 3, &turned[at(x, y)]);
    uint8_t* last_row = &turned[at(0, 0)];
    const int32_t upwards = -static_cast<int32_t>(4 * width);
    ASSERT_EQ(TonixCorrection(photo.get(), last_row, last_row, width, height, upwards, upwards, 4,
                              4, bgr, bgr),
              0);
    for (uint32_t y = 0; y < height; ++y)
        for (uint32_t x = 0; x < width; ++x) {
            const uint8_t* pixel = &turned[at(x, y)];
            const uint8_t* wanted = &expected[3 * (y * width + x)];
            ASSERT_TRUE(pixel[0] == wanted[2] && pixel[1] == wanted[1] && pixel[2] == wanted[0]);
            ASSERT_EQ(pixel[3], 99);
        }
}

TEST(Lumafix, TheCurveWorksInTheTableOrBehindIt) {
    // A photo of dark greys only: its range is left alone, its tones are lifted.
    Pixels dark{200, {}};
    for (int i = 0; i < 200 * 60; ++i)
        dark.samples.insert(dark.samples.end(), 3, uint8_t(20 + (i * 7) % 50));
    Lattice lattice(TonixToneCurve);
    const std::vector<uint8_t> colours = {45, 45, 45, 90, 90, 90, 255, 255, 255};
    const std::vector<uint8_t> in_table = correct(lattice.calculate(dark).get(), colours);
    EXPECT_EQ(in_table[0], lattice.result.curve[45]);
    EXPECT_GT(in_table[0], 55);

    lattice.param.applyCurve = 0;
    const Photo photo = lattice.calculate(dark);
    for (size_t i = 0; i < lattice.table.size(); ++i)
        ASSERT_NEAR(lattice.table[i], lattice.identity[i], 3) << i;
    EXPECT_EQ(correct(photo.get(), colours), in_table);
}

TEST(Lumafix, OutputChainsTurnTheColoursOn) {
    const Pixels scene = hazy_scene(60, 180);
    Lattice plain(everything);
    const std::vector<uint8_t> colours = plain.identity;
    std::vector<uint8_t> expected = correct(plain.calculate(scene).get(), colours);
    for (uint8_t& sample : expected)
        sample = static_cast<uint8_t>(255 - sample);

    Lattice negative(everything);
    std::ranges::transform(negative.identity, negative.table.begin(),
                           [](uint8_t sample) { return static_cast<uint8_t>(255 - sample); });
    for (const int16_t fused : {0, 1}) {
        Lattice chained(everything);
        chained.param.outputChain = &negative.param.lut;
        chained.param.chainIndex = fused;
        const std::vector<uint8_t> result = correct(chained.calculate(scene).get(), colours);
        for (size_t i = 0; i < result.size(); ++i)
            ASSERT_NEAR(result[i], expected[i], 1) << i;
    }

    Lattice too_long(everything);
    too_long.param.outputChain = &negative.param.lut;
    too_long.param.chainIndex = 2;
    const Photo photo = new_photo();
    ASSERT_EQ(TonixHistogram(photo.get(), scene.samples.data(), scene.width, scene.height(),
                             static_cast<int32_t>(3 * scene.width), 3, rgb, everything, 0),
              0);
    EXPECT_EQ(TonixCalculate(photo.get(), too_long.param), -1);
}

TEST(Lumafix, LatticesMayHoldLuminanceAndChroma) {
    const Pixels scene = hazy_scene(60, 180);
    Lattice plain(everything), other(everything);
    other.param.lut.flags = TonixNodesYCbCr | TonixEntriesYCbCr;
    const Photo expected = plain.calculate(scene), photo = other.calculate(scene);
    // Grey 90 either way; the destination chooses what it gets.
    const std::vector<uint8_t> grey = correct(expected.get(), {90, 90, 90});
    const std::vector<uint8_t> mixed = correct(photo.get(), {90, 128, 128}, ycbcr, rgb);
    for (size_t i = 0; i < 3; ++i)
        EXPECT_NEAR(mixed[i], grey[i], 3);
    EXPECT_NEAR(correct(photo.get(), {90, 128, 128}, ycbcr, ycbcr)[0], grey[1], 3);

    // Sixteen-bit tables hold the same values.
    Lattice wide(everything);
    wide.table.assign(2 * wide.table.size(), 7);
    wide.param.lut.outBits = 16;
    wide.param.lut.data = wide.table.data();
    const Photo wide_photo = wide.calculate(scene);
    const uint8_t source[] = {90, 90, 90};
    int16_t destination[3] = {};
    EXPECT_EQ(TonixCorrection(wide_photo.get(), source, destination, 1, 1, 0, 0, 3, 6, rgb,
                              TonixPixelsRGB),
              0);
    EXPECT_TRUE(std::equal(grey.begin(), grey.end(), destination));
}

TEST(Lumafix, WrongCallsAreRefused) {
    const Lattice lattice(everything);
    const uint8_t pixels[12] = {};
    uint8_t untouched[12] = {5};
    auto histogram = [&](TonixHandle* photo, const void* from, int32_t rowStride, int16_t stride,
                         int32_t format, uint16_t flags) {
        return TonixHistogram(photo, from, 2, 2, rowStride, stride, format, flags, 0);
    };
    auto correction = [&](TonixHandle* photo, const void* from, void* to, int16_t stride,
                          int32_t source, int32_t destination) {
        return TonixCorrection(photo, from, to, 2, 2, 6, 6, 3, stride, source, destination);
    };
    EXPECT_EQ(TonixAlloc(nullptr), -1);
    EXPECT_EQ(TonixFree(nullptr), -1);
    EXPECT_EQ(TonixCalculate(nullptr, lattice.param), -1);
    EXPECT_EQ(TonixMakeConvesionTBL(nullptr, nullptr, nullptr), -1);

    const Photo photo = new_photo();
    EXPECT_EQ(histogram(nullptr, pixels, 6, 3, rgb, everything), -1);
    EXPECT_EQ(histogram(photo.get(), nullptr, 6, 3, rgb, everything), -1);
    EXPECT_EQ(histogram(photo.get(), pixels, 6, 0, rgb, everything), -1);
    EXPECT_EQ(histogram(photo.get(), pixels, 0, 3, rgb, everything), -1);
    EXPECT_EQ(histogram(photo.get(), pixels, 6, 3, 0x8000, everything), -1);
    EXPECT_EQ(histogram(photo.get(), pixels, 6, 3, rgb, TonixGiveStrength), -1);
    EXPECT_EQ(correction(photo.get(), pixels, untouched, 3, rgb, rgb), -1); // nothing calculated
    EXPECT_EQ(untouched[0], 5);

    const Photo ready = lattice.calculate(hazy_scene(60, 180));
    EXPECT_EQ(correction(ready.get(), nullptr, untouched, 3, rgb, rgb), -1);
    EXPECT_EQ(correction(ready.get(), pixels, untouched, 2, rgb, rgb), -1);
    EXPECT_EQ(correction(ready.get(), pixels, untouched, 3, TonixPixelsRGB, rgb), -1);
    EXPECT_EQ(correction(ready.get(), pixels, untouched, 3, rgb, TonixPixelsRGB), -1);
    EXPECT_EQ(correction(ready.get(), pixels, untouched, 3, rgb, ycbcr), -1);
    EXPECT_EQ(untouched[0], 5);
}

TEST(Lumafix, ImpossibleLatticesAreRefused) {
    const Pixels scene = hazy_scene(60, 180);
    const int16_t falling[] = {0, 200, 100, 255}, short_of_white[] = {0, 100, 240, 250};
    auto broken = [&](auto change) {
        Lattice lattice(everything);
        change(lattice.param.lut);
        const Photo photo = new_photo();
        TonixHistogram(photo.get(), scene.samples.data(), scene.width, scene.height(),
                       static_cast<int32_t>(3 * scene.width), 3, rgb, everything, 0);
        const int16_t status = TonixCalculate(photo.get(), lattice.param);
        uint8_t pixel[3] = {};
        EXPECT_EQ(TonixCorrection(photo.get(), pixel, pixel, 1, 1, 3, 3, 3, 3, rgb, rgb), status);
        EXPECT_TRUE(lattice.was_left_alone());
        return status;
    };
    EXPECT_EQ(broken([](TonixLutDesc& lut) { lut.grid[1] = 1; }), -1);
    EXPECT_EQ(broken([](TonixLutDesc& lut) { lut.grid[2] = -5; }), -1);
    EXPECT_EQ(broken([](TonixLutDesc& lut) { lut.outBits = 12; }), -1);
    EXPECT_EQ(broken([](TonixLutDesc& lut) { lut.channels = 4; }), -1);
    EXPECT_EQ(broken([](TonixLutDesc& lut) { lut.flags = TonixNodesRGB; }), -1);
    EXPECT_EQ(broken([](TonixLutDesc& lut) { lut.nodes[2] = nullptr; }), -1);
    for (const int16_t* nodes : {falling, short_of_white})
        EXPECT_EQ(broken([nodes](TonixLutDesc& lut) { lut.grid[0] = 4, lut.nodes[0] = nodes; }),
                  -1);
}

} // namespace
