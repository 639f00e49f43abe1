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

int meanIndex(std::span<const uint32_t> histogram) {
    uint64_t count = 0, sum = 0;
    for (size_t i = 0; i < histogram.size(); ++i) {
        count += histogram[i];
        sum += i * histogram[i];
    }
    return count == 0 ? unknown : static_cast<int>(sum / count);
}

int spreadOfHues(const PhotoStatistics& statistics) {
    const int mean = meanIndex(statistics.hues);
    uint64_t count = 0, sum = 0;
    for (int hue = 0; hue < 360; ++hue) {
        const uint64_t samples = statistics.hues[static_cast<size_t>(hue)];
        count += samples;
        sum += samples * static_cast<uint64_t>((hue - mean) * (hue - mean));
    }
    return count == 0 ? unknown : static_cast<int>(sum / count);
}

int spreadOfLevelHues(const PhotoStatistics& statistics) {
    std::array<int, 256> hues;
    int levels = 0, coloured = 0, sum = 0;
    for (const LuminanceBin& bin : statistics.luminance) {
        if (bin.chromaSamples < 10)
            continue;
        ++levels;
        const int hue = hueAngle(static_cast<double>(bin.red), static_cast<double>(bin.blue));
        if (hue == noHue)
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

int saturationGain(int meanChroma, uint16_t flags, int strength) {
    if (flags & TonixGiveStrength) {
        if (strength <= 100)
            return strength * 1024 / 100;
        // The more colourful a photo is, the less it is given.
        const int64_t k = (strength - 100) * int64_t(1024);
        return static_cast<int>(
            1024 + (meanChroma <= 60 ? (k - k * meanChroma * 2 / 180) / 100 : k / 300));
    }
    if (!(flags & (TonixColourCast | TonixToneRange)))
        return 1024;
    return meanChroma < 20 ? 1126 : meanChroma < 30 ? 1075 : 1024;
}

ReferencePoint referenceAt(const PhotoStatistics& statistics, int level) {
    const LuminanceBin& bin = statistics.luminance[static_cast<size_t>(level)];
    const double samples = bin.chromaSamples;
    return {level,
            {static_cast<double>(bin.red) / samples, static_cast<double>(bin.blue) / samples},
            noHue};
}

struct References {
    ReferencePoint dark, bright;
};

// The levels below and above which one in two hundred samples lies, with their colours. Nothing
// when the photo has too few samples or too small a range to judge it.
std::optional<References> findReferences(const PhotoStatistics& statistics) {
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
    const int brightLevel = std::max(found, 92);
    auto chromaSamples = [&bins](int level) {
        return bins[static_cast<size_t>(level)].chromaSamples;
    };
    if (chromaSamples(darkLevel) < 10 || chromaSamples(brightLevel) < 5)
        return std::nullopt;

    References references{referenceAt(statistics, darkLevel), referenceAt(statistics, brightLevel)};
    if (found < 70) {
        // A dark photo has no highlights of its own: it is compared with where they would be.
        const double distance = (references.bright.chroma - references.dark.chroma).length();
        const int level = static_cast<int>(150 + 2 * std::min(distance, 50.0));
        references.bright = chromaSamples(level) < 5 ? ReferencePoint{level, {}, noHue}
                                                     : referenceAt(statistics, level);
    }
    if (references.bright.level - references.dark.level < 60)
        return std::nullopt;
    references.dark.hue = hueAngle(references.dark.chroma);
    references.bright.hue = hueAngle(references.bright.chroma);
    return references;
}

// The luminance at which the line from the dark to the bright point comes nearest to grey.
double neutralLevel(const References& references) {
    const Chroma& from = references.dark.chroma;
    const Chroma way = references.bright.chroma - from;
    const double squared = way.red * way.red + way.blue * way.blue;
    if (squared == 0)
        return 0;
    const double along = -(from.red * way.red + from.blue * way.blue) / squared;
    return std::round(references.dark.level +
                      along * (references.bright.level - references.dark.level));
}

int angleBetween(int hue, int other) {
    if (hue == noHue || other == noHue)
        return noHue;
    const int angle = std::abs(hue - other);
    return angle > 180 ? 360 - angle : angle;
}

CastFigures figuresOf(const References& references, const PhotoStatistics& statistics,
                      int meanChroma) {
    const ReferencePoint &dark = references.dark, &bright = references.bright;
    CastFigures figures{};
    figures.colourfulness = meanChroma;
    figures.dark = static_cast<int>(dark.chroma.length());
    figures.bright = static_cast<int>(bright.chroma.length());
    figures.distance = static_cast<int>((bright.chroma - dark.chroma).length());
    figures.darkHue = dark.hue;
    figures.brightHue = bright.hue;
    figures.hueGap = angleBetween(bright.hue, dark.hue);
    figures.hueSpread = spreadOfHues(statistics);
    figures.levelHueSpread = spreadOfLevelHues(statistics);
    figures.darkShare = figures.bright == 0 ? 0 : figures.dark * 1024 / figures.bright;
    figures.neutralLevel = neutralLevel(references);
    return figures;
}

} // namespace

PhotoAnalysis analysePhoto(const PhotoStatistics& statistics, uint16_t flags, int strength) {
    PhotoAnalysis analysis;
    analysis.meanChroma = meanIndex(statistics.chromaLengths);
    analysis.gain = saturationGain(analysis.meanChroma, flags, strength);
    if (!(flags & (TonixColourCast | TonixToneRange)))
        return analysis;
    const std::optional<References> references = findReferences(statistics);
    if (!references)
        return analysis;
    const CastOutcome outcome = judgeCast(figuresOf(*references, statistics, analysis.meanChroma));
    if (outcome == CastOutcome::leaveAlone)
        return analysis;

    analysis.corrects = true;
    analysis.dark = references->dark;
    analysis.bright = references->bright;
    analysis.hueSpan = hueAngle(references->bright.chroma - references->dark.chroma);
    if (outcome == CastOutcome::levelsOnly)
        analysis.dark.chroma = analysis.bright.chroma = {};
    const int level = analysis.bright.level;
    analysis.targetBright = level >= 245 ? level : 224 + ((35 * (level - 92)) >> 8);
    return analysis;
}

} // namespace lumafix
