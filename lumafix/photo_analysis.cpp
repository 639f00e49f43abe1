#include "lumafix/photo_analysis.h"

#include "lumafix/cast_rules.h"
#include "lumafix/lumafix.h"

#include <algorithm>
#include <cstdlib>
#include <optional>
#include <span>

namespace lumafix {
namespace {

// Stands for the mean or the spread of nothing.
constexpr int unknown = 1000;

int mean_index(std::span<const uint32_t> histogram) {
    uint64_t count = 0, sum = 0;
    for (size_t i = 0; i < histogram.size(); ++i) {
        count += histogram[i];
        sum += i * histogram[i];
    }
    return count == 0 ? unknown : static_cast<int>(sum / count);
}

int spread_of_hues(const PhotoStatistics& statistics) {
    const int mean = mean_index(statistics.hues);
    uint64_t count = 0, sum = 0;
    for (int hue = 0; hue < 360; ++hue) {
        const uint64_t samples = statistics.hues[static_cast<size_t>(hue)];
        count += samples;
        sum += samples * static_cast<uint64_t>((hue - mean) * (hue - mean));
    }
    return count == 0 ? unknown : static_cast<int>(sum / count);
}

int spread_of_level_hues(const PhotoStatistics& statistics) {
    std::array<int, 256> hues;
    int levels = 0, coloured = 0, sum = 0;
    for (const LuminanceBin& bin : statistics.luminance) {
        if (bin.chroma_samples < 10)
            continue;
        ++levels;
        const int hue = hue_angle(static_cast<double>(bin.red), static_cast<double>(bin.blue));
        if (hue == no_hue)
            continue;
        hues[static_cast<size_t>(coloured++)] = hue;
        sum += hue;
    }
    if (levels == 0)
        return unknown;
    const int mean = sum / levels;
    int64_t squares = 0;
    for (int i = 0; i < coloured; ++i) {
        const int64_t away = hues[static_cast<size_t>(i)] - mean;
        squares += away * away;
    }
    return static_cast<int>(squares / levels);
}

int saturation_gain(int mean_chroma, uint16_t flags, int strength) {
    if (flags & TonixGiveStrength) {
        if (strength <= 100)
            return strength * 1024 / 100;
        // The more colourful a photo is, the less it is given.
        const int64_t k = (strength - 100) * int64_t(1024);
        return static_cast<int>(
            1024 + (mean_chroma <= 60 ? (k - k * mean_chroma * 2 / 180) / 100 : k / 300));
    }
    if (!(flags & (TonixColourCast | TonixToneRange)))
        return 1024;
    return mean_chroma < 20 ? 1126 : mean_chroma < 30 ? 1075 : 1024;
}

ReferencePoint reference_at(const PhotoStatistics& statistics, int level) {
    const LuminanceBin& bin = statistics.luminance[static_cast<size_t>(level)];
    const double samples = bin.chroma_samples;
    return {level,
            {static_cast<double>(bin.red) / samples, static_cast<double>(bin.blue) / samples},
            no_hue};
}

struct References {
    ReferencePoint dark, bright;
};

// The levels below and above which one in two hundred samples lies, with their colours. Nothing
// when the photo has too few samples or too small a range to judge it.
std::optional<References> find_references(const PhotoStatistics& statistics) {
    const auto& bins = statistics.luminance;
    uint64_t total = 0;
    for (const LuminanceBin& bin : bins)
        total += bin.samples;
    if (total < 400)
        return std::nullopt;

    const uint64_t enough = total * 5 / 1000;
    size_t low = 0;
    for (uint64_t sum = bins[low].samples; sum < enough && low < 96;)
        sum += bins[++low].samples;
    size_t high = 255;
    for (uint64_t sum = bins[high].samples; sum < enough && high > 1;)
        sum += bins[--high].samples;

    const int darkLevel = static_cast<int>(low) + 1;
    const int found = static_cast<int>(high) - 1;
    const int bright_level = std::max(found, 92);
    auto chroma_samples = [&bins](int level) {
        return bins[static_cast<size_t>(level)].chroma_samples;
    };
    if (chroma_samples(darkLevel) < 10 || chroma_samples(bright_level) < 5)
        return std::nullopt;

    References references{reference_at(statistics, darkLevel),
                          reference_at(statistics, bright_level)};
    if (found < 70) {
        // A dark photo has no highlights of its own: it is compared with where they would be.
        const double distance = (references.bright.chroma - references.dark.chroma).length();
        const int level = static_cast<int>(150 + 2 * std::min(distance, 50.0));
        references.bright = chroma_samples(level) < 5 ? ReferencePoint{level, {}, no_hue}
                                                      : reference_at(statistics, level);
    }
    if (references.bright.level - references.dark.level < 60)
        return std::nullopt;
    references.dark.hue = hue_angle(references.dark.chroma);
    references.bright.hue = hue_angle(references.bright.chroma);
    return references;
}

// The luminance at which the line from the dark to the bright point comes nearest to grey.
double neutral_level(const References& references) {
    const Chroma& from = references.dark.chroma;
    const Chroma way = references.bright.chroma - from;
    const double squared = way.red * way.red + way.blue * way.blue;
    if (squared == 0)
        return 0;
    const double along = -(from.red * way.red + from.blue * way.blue) / squared;
    return std::round(references.dark.level +
                      along * (references.bright.level - references.dark.level));
}

int angle_between(int hue, int other) {
    if (hue == no_hue || other == no_hue)
        return no_hue;
    const int angle = std::abs(hue - other);
    return angle > 180 ? 360 - angle : angle;
}

CastFigures figures_of(const References& references, const PhotoStatistics& statistics,
                       int mean_chroma) {
    const ReferencePoint &dark = references.dark, &bright = references.bright;
    CastFigures figures{};
    figures.colourfulness = mean_chroma;
    figures.dark = static_cast<int>(dark.chroma.length());
    figures.bright = static_cast<int>(bright.chroma.length());
    figures.distance = static_cast<int>((bright.chroma - dark.chroma).length());
    figures.dark_hue = dark.hue;
    figures.bright_hue = bright.hue;
    figures.hue_gap = angle_between(bright.hue, dark.hue);
    figures.hue_spread = spread_of_hues(statistics);
    figures.level_hue_spread = spread_of_level_hues(statistics);
    figures.dark_share = figures.bright == 0 ? 0 : figures.dark * 1024 / figures.bright;
    figures.neutral_level = neutral_level(references);
    return figures;
}

} // namespace

PhotoAnalysis analyse_photo(const PhotoStatistics& statistics, uint16_t flags, int strength) {
    PhotoAnalysis analysis;
    analysis.mean_chroma = mean_index(statistics.chroma_lengths);
    analysis.gain = saturation_gain(analysis.mean_chroma, flags, strength);
    if (!(flags & (TonixColourCast | TonixToneRange)))
        return analysis;
    const std::optional<References> references = find_references(statistics);
    if (!references)
        return analysis;
    const CastOutcome outcome =
        judge_cast(figures_of(*references, statistics, analysis.mean_chroma));
    if (outcome == CastOutcome::leave_alone)
        return analysis;

    analysis.corrects = true;
    analysis.dark = references->dark;
    analysis.bright = references->bright;
    analysis.hueSpan = hue_angle(references->bright.chroma - references->dark.chroma);
    if (outcome == CastOutcome::levels_only)
        analysis.dark.chroma = analysis.bright.chroma = {};
    const int level = analysis.bright.level;
    analysis.target_bright = level >= 245 ? level : 224 + ((35 * (level - 92)) >> 8);
    return analysis;
}

} // namespace lumafix
