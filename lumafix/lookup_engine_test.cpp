#include "lumafix/lookup_engine.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <random>

namespace lumafix {
namespace {

// A lattice with 18 nodes an axis, from 0 to 255.
template <class Sample>
struct Lattice {
    static constexpr int16_t sides = 18;
    std::array<int16_t, sides> nodes;
    std::vector<Sample> data;
    TonixLutDesc description{};

    template <class Fill>
    Lattice(int inBits, int channels, Fill fill) {
        for (int i = 0; i < sides; ++i)
            nodes[static_cast<size_t>(i)] = static_cast<int16_t>(15 * i);
        for (int i = 0; i < sides; ++i)
            for (int j = 0; j < sides; ++j)
                for (int k = 0; k < sides; ++k)
                    for (int c = 0; c < channels; ++c)
                        data.push_back(static_cast<Sample>(fill(i, j, k, c)));
        description.inBits = static_cast<int16_t>(inBits);
        description.outBits = static_cast<int16_t>(8 * sizeof(Sample));
        description.channels = static_cast<int16_t>(channels);
        for (int axis = 0; axis < 3; ++axis) {
            description.grid[axis] = sides;
            description.nodes[axis] = nodes.data();
        }
        description.data = data.data();
    }

    template <class In>
    std::vector<Sample> apply(const std::vector<In>& pixels) const {
        TonixLutTables tables;
        EXPECT_EQ(TonixBuildLutTables(description, tables), 0);
        const size_t count = pixels.size() / 3;
        std::vector<Sample> result(count * static_cast<size_t>(description.channels));
        EXPECT_EQ(TonixInterpolateLut(pixels.data(), result.data(), count, 3, description.channels,
                                      tables, description),
                  0);
        return result;
    }
};

int slopes(int i, int j, int k, int channel) {
    return channel == 0 ? 255 - 15 * i : channel == 1 ? 15 * k : (15 * i + 15 * j) / 2;
}

TEST(LookupEngine, MixesTheCornersOfTheRightTetrahedron) {
    const Lattice<uint8_t> lattice(8, 3, slopes);
    const std::vector<uint8_t> pixels = {8, 20, 250, 100, 200, 50, 0, 128, 254, 255, 255, 255};
    const std::vector<uint8_t> expected = {247, 250, 13, 154, 49, 149, 255, 254, 63, 0, 255, 255};
    EXPECT_EQ(lattice.apply(pixels), expected);
}

// The description of the method, one comparison after the other.
int mix_by_comparisons(const Lattice<int32_t>& lattice, const int* pixel, size_t channel) {
    int cell[3], f[3];
    for (int axis = 0; axis < 3; ++axis) {
        cell[axis] = std::min(pixel[axis] / 15, 16);
        f[axis] = static_cast<int>((pixel[axis] - 15 * cell[axis]) * (1024 / 15.0) + 0.5);
    }
    auto at = [&](int i, int j, int k) {
        const int node = ((cell[0] + i) * 18 + cell[1] + j) * 18 + cell[2] + k;
        return lattice.data[3 * static_cast<size_t>(node) + channel];
    };
    auto sum = [&](int high, int b, int middle, int c, int low) {
        return ((1024 - high) * at(0, 0, 0) + (high - middle) * b + (middle - low) * c +
                low * at(1, 1, 1)) >>
               10;
    };
    if (f[0] < f[1] && f[1] < f[2])
        return sum(f[2], at(0, 0, 1), f[1], at(0, 1, 1), f[0]);
    if (f[0] < f[1])
        return f[2] < f[0] ? sum(f[1], at(0, 1, 0), f[0], at(1, 1, 0), f[2])
                           : sum(f[1], at(0, 1, 0), f[2], at(0, 1, 1), f[0]);
    if (f[1] < f[2])
        return f[2] < f[0] ? sum(f[0], at(1, 0, 0), f[2], at(1, 0, 1), f[1])
                           : sum(f[2], at(0, 0, 1), f[0], at(1, 0, 1), f[1]);
    return sum(f[0], at(1, 0, 0), f[1], at(1, 1, 0), f[2]);
}

template <class In, class Out>
void expect_same_mix(const std::vector<int>& pixels, const std::vector<int>& expected) {
    SCOPED_TRACE(testing::Message() << 8 * sizeof(In) << " to " << 8 * sizeof(Out) << " bits");
    const std::vector<In> input(pixels.begin(), pixels.end());
    for (const int channels : {3, 4}) {
        std::minstd_rand random;
        const Lattice<Out> lattice(8 * sizeof(In), channels, [&](int, int, int, int c) {
            return c == 3 ? 77 : static_cast<int>(random() % 256);
        });
        const std::vector<Out> result = lattice.apply(input);
        for (size_t i = 0; i < expected.size(); ++i)
            ASSERT_EQ(result[i / 3 * static_cast<size_t>(channels) + i % 3], expected[i]) << i;
        if (channels == 4) {
            ASSERT_EQ(result[3], 77);
        }
    }
}

TEST(LookupEngine, AllWidthsAgreeWithTheMethod) {
    std::minstd_rand random;
    const Lattice<int32_t> lattice(
        8, 3, [&](int, int, int, int) { return static_cast<int>(random() % 256); });
    std::vector<int> pixels, expected;
    for (int i = 0; i < 3 * 5000; ++i)
        pixels.push_back(static_cast<int>(random() >> 8) % 256);
    for (const int equal : {0, 7, 15, 100, 255}) // ties, and both ends
        pixels.insert(pixels.end(), {equal, equal, equal, equal, 22, equal, 3, equal, equal});
    for (size_t i = 0; i < pixels.size(); ++i)
        expected.push_back(mix_by_comparisons(lattice, &pixels[i / 3 * 3], i % 3));

    expect_same_mix<uint8_t, uint8_t>(pixels, expected);
    expect_same_mix<uint8_t, int16_t>(pixels, expected);
    expect_same_mix<uint8_t, int32_t>(pixels, expected);
    expect_same_mix<int16_t, uint8_t>(pixels, expected);
    expect_same_mix<int16_t, int16_t>(pixels, expected);
    expect_same_mix<int32_t, int32_t>(pixels, expected);
}

TEST(LookupEngine, TablesCoverNegativeNodesAndValuesBelowTheFirst) {
    Lattice<uint8_t> lattice(16, 3, slopes);
    const int16_t from_below[] = {-15, 0, 30}, from_above[] = {10, 20, 30};
    lattice.description.grid[0] = lattice.description.grid[1] = 3;
    lattice.description.nodes[0] = from_below;
    lattice.description.nodes[1] = from_above;
    TonixLutTables tables;
    ASSERT_EQ(TonixBuildLutTables(lattice.description, tables), 0);
    ASSERT_EQ(tables.index[0].size(), 46u);
    EXPECT_EQ(tables.fraction[0].front(), 0);
    EXPECT_EQ(tables.index[0][15], 1);
    EXPECT_EQ(tables.fraction[0].back(), 1024);
    EXPECT_EQ(tables.index[0].back(), 1);
    EXPECT_EQ(tables.index[1][0], 0);
    EXPECT_EQ(tables.fraction[1][0], -1023); // rounded up, then cut towards zero

    lattice.description.outBits = 12;
    EXPECT_EQ(TonixInterpolateLut(nullptr, nullptr, 1, 3, 3, tables, lattice.description), -1);
}

} // namespace
} // namespace lumafix
