#include "lumafix/correction_matrix.h"
#include "lumafix/photo_analysis.h"

#include "lumafix/cast_rules.h"

#include <gtest/gtest.h>

namespace lumafix {
namespace {

TEST(ShootingMode, FollowsTheCamera) {
    struct Case {
        const char* name;
        TonixExifInfo exif; // exposure, 2.2, flash, exposure mode, white point, scene, rendered
        int media;
        int flags, mode;
    };
    const Case cases[] = {
        {"plain", {1, 60, 0, -1, 0, 0, 0, 0}, 0, 0xE000, 1},
        {"printed", {1, 60, 0, -1, 0, 0, 0, 0}, 5, 0xE000, 2},
        {"worked on", {1, 60, 1, 1, 0, 0, 0, 1}, 0, 0, 0},
        {"manual white point", {1, 60, 1, 0, 0, 1, 0, 0}, 0, 0xA000, 1},
        {"manual exposure", {1, 60, 1, 0, 1, 0, 1, 0}, 0, 0x5000, 0},
        {"flash", {1, 60, 1, 9, 0, 0, 0, 0}, 0, 0x6000, 3},
        {"flash before Exif 2.2", {1, 60, 0, 9, 0, 0, 0, 0}, 0, 0xE000, 1},
        {"flash that didn't fire", {1, 60, 1, 16, 0, 0, 0, 0}, 0, 0xE000, 1},
        {"landscape", {1, 60, 1, 0, 0, 0, 1, 0}, 0, 0xF000, 5},
        {"portrait", {1, 60, 1, 0, 0, 0, 2, 0}, 0, 0x6000, 9},
        {"night", {2, 1, 1, 0, 0, 0, 3, 0}, 0, 0x7000, 13},
        {"night with flash", {1, 1, 1, 1, 0, 0, 3, 0}, 1, 0x6000, 16},
        {"long flash in a landscape", {1, 1, 1, 1, 0, 0, 1, 0}, 0, 0x6000, 15},
        {"unknown scene, no exposure", {1, 0, 1, 1, 0, 0, 9, 0}, 0, 0x6000, 3},
    };
    for (const Case& c : cases) {
        TonixParam param{};
        param.flags = 0xFFFF;
        EXPECT_EQ(SetPZParamAlbumist(&param, &c.exif, c.media), 0);
        EXPECT_EQ(param.flags, c.flags) << c.name;
        EXPECT_EQ(param.mode, c.mode) << c.name;
        EXPECT_EQ(param.strength, c.flags & TonixGiveStrength ? 130 : 0) << c.name;
    }
    EXPECT_EQ(SetPZParamAlbumist(nullptr, &cases[0].exif, 0), -1);
}

PhotoStatistics statistics_of(const std::vector<uint8_t>& pixels, uint32_t width,
                              PixelOrder order = PixelOrder::rgb) {
    PhotoStatistics statistics;
    const auto height = static_cast<uint32_t>(pixels.size() / 3 / width);
    gather_statistics(statistics, {pixels.data(), width, height, 3 * ptrdiff_t(width), 3}, order,
                      true);
    return statistics;
}

TEST(PhotoStatistics, FlatAreasAndClippedPixelsDoNotCount) {
    auto row = [](std::initializer_list<std::pair<int, int>> runs) {
        std::vector<uint8_t> pixels;
        for (const auto& [grey, length] : runs)
            pixels.insert(pixels.end(), static_cast<size_t>(3 * length),
                          static_cast<uint8_t>(grey));
        return pixels;
    };
    const PhotoStatistics statistics =
        statistics_of(row({{50, 48}, {60, 49}, {0, 10}, {70, 3}, {255, 5}, {70, 4}}), 119);
    EXPECT_EQ(statistics.luminance[50].samples, 48u);
    EXPECT_EQ(statistics.luminance[60].samples, 0u);
    EXPECT_EQ(statistics.luminance[60].chroma_samples, 49u);
    EXPECT_EQ(statistics.luminance[70].samples, 7u);
    EXPECT_EQ(statistics.luminance[0].chroma_samples, 0u);
    EXPECT_EQ(statistics.luminance[255].chroma_samples, 0u);
}

TEST(PhotoStatistics, AllPixelOrdersSeeTheSameColour) {
    // R 180, G 100, B 60 has Y 120, R-Y 60 and B-Y -60.
    const PhotoStatistics rgb = statistics_of({180, 100, 60}, 1);
    const PhotoStatistics bgr = statistics_of({60, 100, 180}, 1, PixelOrder::bgr);
    const PhotoStatistics ycbcr = statistics_of({120, 94, 171}, 1, PixelOrder::ycbcr);
    for (const PhotoStatistics* statistics : {&rgb, &bgr, &ycbcr}) {
        EXPECT_EQ(statistics->luminance[120].red, 60);
        EXPECT_EQ(statistics->luminance[120].blue, -60);
        EXPECT_EQ(statistics->hues[135], 1u);
        EXPECT_EQ(statistics->chroma_lengths[84], 1u);
    }
}

TEST(PhotoStatistics, LargePicturesAreSampled) {
    const PhotoStatistics statistics = statistics_of(std::vector<uint8_t>(3 * 1300 * 2, 99), 1300);
    EXPECT_EQ(statistics.luminance[99].chroma_samples, 434u); // every third pixel of the first row
    EXPECT_EQ(statistics.chroma_lengths[0], 77u);             // every seventeenth
}

TEST(CastRules, TheFirstRuleThatAppliesDecides) {
    // colourfulness, dark, bright, distance, dark hue, bright hue, gap, hue spread, level hue
    // spread, share of the dark end, neutral level
    const std::pair<CastFigures, CastOutcome> cases[] = {
        {{60, 5, 5, 80, 0, 0, 0, 9000, 9000, 0, 0}, CastOutcome::leave_alone},
        {{20, 5, 30, 30, 200, 100, 100, 9000, 9000, 170, 0}, CastOutcome::levels_only},
        {{20, 10, 30, 10, 120, 140, 20, 9000, 9000, 341, 0}, CastOutcome::levels_only},
        {{20, 0, 35, 35, -100, 320, -100, 9000, 9000, 0, 0}, CastOutcome::levels_only},
        {{20, 0, 0, 0, -100, -100, -100, 9000, 9000, 0, 0}, CastOutcome::leave_alone},
        {{20, 9, 1, 34, 200, 200, 0, 9000, 9000, 9216, 0}, CastOutcome::levels_only},
        {{20, 9, 1, 35, 200, 200, 0, 9000, 9000, 9216, 0}, CastOutcome::leave_alone},
        {{30, 10, 45, 35, 250, 290, 40, 2000, 400, 227, 0}, CastOutcome::remove_cast},
        {{30, 12, 15, 10, 250, 290, 40, 2000, 400, 819, 0}, CastOutcome::remove_cast},
    };
    for (size_t i = 0; i < std::size(cases); ++i)
        EXPECT_EQ(judge_cast(cases[i].first), cases[i].second) << "case " << i;
}

// A ramp from dark to bright in bluish colours, whose hue changes from level to level.
PhotoStatistics ramp(int dark, int bright, int blue_at_dark, int blue_at_bright) {
    PhotoStatistics statistics;
    for (int level = dark; level <= bright; ++level) {
        LuminanceBin& bin = statistics.luminance[static_cast<size_t>(level)];
        bin.samples = bin.chroma_samples = 100;
        const int blue =
            blue_at_dark + (blue_at_bright - blue_at_dark) * (level - dark) / (bright - dark);
        bin.blue = 100 * blue;
        bin.red = (level % 2 ? -20 : -80) * blue;
    }
    for (size_t hue = 0; hue < 360; ++hue)
        statistics.hues[hue] = 1;
    statistics.chroma_lengths[25] = 100;
    return statistics;
}

// What becomes of a colour, given as Y, Cb, Cr, at full weight.
std::array<int, 3> corrected(const TonixResult& correction, std::array<int, 3> colour) {
    const int from[] = {colour[0] - correction.darkLevel, colour[1] - correction.darkCb,
                        colour[2] - correction.darkCr};
    const int to[] = {correction.targetLevel, correction.addCb, correction.addCr};
    std::array<int, 3> result;
    for (size_t row = 0; row < 3; ++row)
        result[row] =
            ((correction.matrix[3 * row] * from[0] + correction.matrix[3 * row + 1] * from[1] +
              correction.matrix[3 * row + 2] * from[2]) >>
             10) +
            to[row];
    return result;
}

TEST(PhotoAnalysis, ABluishPhotoBecomesGreyAndUsesTheWholeRange) {
    const PhotoStatistics statistics = ramp(30, 190, 12, 30);
    const uint16_t both = TonixColourCast | TonixToneRange;
    const PhotoAnalysis analysis = analyse_photo(statistics, both, 0);
    ASSERT_TRUE(analysis.corrects);
    EXPECT_EQ(analysis.dark.level, 31);
    EXPECT_EQ(analysis.bright.level, 189);
    EXPECT_EQ(analysis.target_bright, 224 + 35 * 97 / 256);
    EXPECT_EQ(analysis.gain, 1075);

    const TonixResult whole = make_correction(analysis, both);
    const std::array<int, 3> bright =
        corrected(whole, {189, int(0.564 * analysis.bright.chroma.blue),
                          int(0.713 * analysis.bright.chroma.red)});
    EXPECT_NEAR(bright[0], analysis.target_bright, 1);
    EXPECT_NEAR(bright[1], 0, 1);
    EXPECT_NEAR(bright[2], 0, 1);

    // The range alone leaves colours as they are.
    const TonixResult range = make_correction(analysis, TonixToneRange);
    EXPECT_EQ(corrected(range, {31, 5, -7}), (std::array{10, 5, -7}));
    EXPECT_NEAR(corrected(range, {189, 5, -7})[0], analysis.target_bright, 1);

    // The cast alone keeps the dark end where it is.
    EXPECT_EQ(make_correction(analysis, TonixColourCast).targetLevel, 31);
}

TEST(PhotoAnalysis, PhotosThatCannotBeJudgedAreLeftAlone) {
    const uint16_t both = TonixColourCast | TonixToneRange;
    EXPECT_FALSE(analyse_photo(PhotoStatistics(), both, 0).corrects);
    EXPECT_FALSE(analyse_photo(ramp(100, 140, 12, 30), both, 0).corrects); // next to no range
    EXPECT_FALSE(analyse_photo(ramp(30, 190, 12, 30), TonixToneCurve, 0).corrects);
    const PhotoAnalysis nothing = analyse_photo(PhotoStatistics(), both | TonixGiveStrength, 130);
    EXPECT_EQ(nothing.mean_chroma, 1000);
    EXPECT_EQ(nothing.gain, 1126);
}

} // namespace
} // namespace lumafix
