#include "lumafix/cast_rules.h"

namespace lumafix {
namespace {

struct Rule {
    CastOutcome outcome;
    bool (*applies)(const CastFigures&);
};

using F = const CastFigures&;
constexpr CastOutcome leave = CastOutcome::leave_alone;
constexpr CastOutcome levels = CastOutcome::levels_only;
constexpr CastOutcome remove = CastOutcome::remove_cast;

constexpr bool within(int value, int low, int high) {
    return value >= low && value <= high;
}

// A dark end between red and yellow, as evening light and skin in the shade have it.
constexpr bool warm_dark(F f) {
    return within(f.dark_hue, 90, 165) && f.dark >= 8;
}

// The first rule that applies decides. The thresholds were found by looking at photos.
constexpr Rule rules[] = {
    // Colourful photos, and those whose dark end is coloured through and through.
    {leave, [](F f) { return f.colourfulness >= 55 && f.distance >= 80; }},
    {leave, [](F f) { return f.colourfulness >= 70 && f.distance >= 20; }},
    {leave, [](F f) { return f.dark >= 50; }},

    // Red to orange highlights: candles, sunsets, faces.
    {leave, [](F f) { return within(f.bright_hue, 80, 130) && f.bright >= 80; }},
    {levels, [](F f) { return within(f.bright_hue, 80, 130) && f.bright >= 20; }},

    // Warm shadows.
    {leave, [](F f) { return within(f.dark_hue, 90, 165) && f.dark >= 30; }},
    {levels, [](F f) { return warm_dark(f) && within(f.bright_hue, 130, 165) && f.bright >= 20; }},
    {leave, [](F f) { return warm_dark(f) && within(f.bright_hue, 0, 145) && f.bright <= 10; }},
    {leave, [](F f) { return warm_dark(f) && f.distance >= 50; }},
    {leave,
     [](F f) {
         return warm_dark(f) && f.distance >= 30 && f.hue_gap >= 100 && f.colourfulness >= 20;
     }},

    // Orange to yellow highlights.
    {leave,
     [](F f) {
         return within(f.bright_hue, 130, 165) && f.bright >= 50 &&
                (f.colourfulness <= 50 || f.dark == 0 || f.dark >= 20);
     }},
    {levels,
     [](F f) {
         return within(f.bright_hue, 130, 165) && within(f.bright, 20, 49) && f.distance >= 20;
     }},

    // Blue and cyan ends.
    {leave,
     [](F f) { return within(f.dark_hue, 300, 359) && f.dark >= 20 && f.colourfulness < 30; }},
    {levels,
     [](F f) {
         return within(f.bright_hue, 300, 340) &&
                ((f.bright >= 10 && f.hue_gap > 100) || (f.dark_hue == -100 && f.bright >= 30));
     }},

    // Next to no cast, or a photo of one colour: a lawn, the sea.
    {leave, [](F f) { return within(f.bright_hue, 0, 100) && f.dark + f.bright <= 12; }},
    {leave,
     [](F f) {
         return f.dark + f.bright == 0 || f.hue_spread <= 25 ||
                (f.hue_spread <= 40 && f.distance >= 40);
     }},
    {leave, [](F f) { return f.hue_spread <= 50 && f.level_hue_spread <= 50; }},
    {levels, [](F f) { return f.hue_spread <= 50 && f.level_hue_spread <= 80; }},
    {leave, [](F f) { return f.hue_spread > 50 && f.level_hue_spread <= 10; }},

    // A dark end far more coloured than the bright one.
    {levels, [](F f) { return f.dark_share >= 8192 && f.distance < 35; }},
    {leave, [](F f) { return f.dark_share >= 8192; }},
    {leave, [](F f) { return f.dark_share >= 3072 && f.distance >= 30 && f.hue_spread <= 1000; }},
    {leave,
     [](F f) {
         return f.dark_share >= 2560 && f.distance >= 15 && f.hue_spread <= 700 &&
                f.colourfulness >= 40;
     }},

    // Ends far apart.
    {leave,
     [](F f) {
         return f.distance >= 70 && within(f.hue_spread, 250, 5000) && f.bright_hue <= 200;
     }},
    {levels,
     [](F f) {
         return f.distance >= 70 && within(f.hue_spread, 250, 5000) && f.level_hue_spread >= 500;
     }},

    // Coloured highlights in a photo of many hues.
    {remove,
     [](F f) {
         return f.bright >= 40 && f.hue_spread >= 1000 && f.level_hue_spread >= 300 && f.dark > 0;
     }},
    {leave,
     [](F f) { return f.bright >= 40 && f.hue_spread >= 1000 && f.level_hue_spread >= 300; }},
    {leave, [](F f) { return f.bright >= 25 && f.bright_hue <= 300 && f.colourfulness >= 58; }},
    {remove,
     [](F f) {
         return f.bright >= 20 && f.bright_hue >= 300 && f.colourfulness <= 25 &&
                f.neutral_level <= -30;
     }},

    // Neutral shadows under coloured highlights.
    {leave,
     [](F f) {
         return f.dark == 0 && f.bright >= 18 &&
                (f.hue_spread <= 200 || (f.hue_spread >= 7000 && f.level_hue_spread >= 7000));
     }},
    {levels, [](F f) { return f.dark == 0 && f.bright >= 18 && f.bright_hue <= 300; }},

    // What is left of the doubtful ones.
    {leave,
     [](F f) { return f.neutral_level >= 500 && f.hue_spread <= 400 && f.bright_hue <= 300; }},
    {leave, [](F f) { return f.bright_hue >= 300 && f.bright >= 25 && f.hue_spread <= 100; }},
    {leave,
     [](F f) {
         return f.bright_hue >= 300 && f.bright >= 10 && f.level_hue_spread >= 700 &&
                (f.neutral_level >= 400 || (f.colourfulness <= 20 && f.level_hue_spread <= 1500));
     }},
    {levels, [](F f) { return f.bright == 0 && f.dark >= 10; }},
    {levels,
     [](F f) {
         return f.bright_hue <= 170 && f.level_hue_spread <= 230 && f.neutral_level <= -150;
     }},
};

} // namespace

CastOutcome judge_cast(const CastFigures& figures) {
    for (const Rule& rule : rules)
        if (rule.applies(figures))
            return rule.outcome;
    return remove;
}

} // namespace lumafix
