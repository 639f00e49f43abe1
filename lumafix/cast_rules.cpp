#include "lumafix/cast_rules.h"

namespace lumafix {
namespace {

struct Rule {
    CastOutcome outcome;
    bool (*applies)(const CastFigures&);
};

using F = const CastFigures&;
constexpr CastOutcome leave = CastOutcome::leaveAlone;
constexpr CastOutcome levels = CastOutcome::levelsOnly;
constexpr CastOutcome remove = CastOutcome::removeCast;

constexpr bool within(int value, int low, int high) {
    return value >= low && value <= high;
}

// A dark end between red and yellow, as evening light and skin in the shade have it.
constexpr bool warmDark(F f) {
    return within(f.darkHue, 90, 165) && f.dark >= 8;
}

// The first rule that applies decides. The thresholds were found by looking at photos.
constexpr Rule rules[] = {
    // Colourful photos, and those whose dark end is coloured through and through.
    {leave, [](F f) { return f.colourfulness >= 55 && f.distance >= 80; }},
    {leave, [](F f) { return f.colourfulness >= 70 && f.distance >= 20; }},
    {leave, [](F f) { return f.dark >= 50; }},

    // Red to orange highlights: candles, sunsets, faces.
    {leave, [](F f) { return within(f.brightHue, 80, 130) && f.bright >= 80; }},
    {levels, [](F f) { return within(f.brightHue, 80, 130) && f.bright >= 20; }},

    // Warm shadows.
    {leave, [](F f) { return within(f.darkHue, 90, 165) && f.dark >= 30; }},
    {levels, [](F f) { return warmDark(f) && within(f.brightHue, 130, 165) && f.bright >= 20; }},
    {leave, [](F f) { return warmDark(f) && within(f.brightHue, 0, 145) && f.bright <= 10; }},
    {leave, [](F f) { return warmDark(f) && f.distance >= 50; }},
    {leave,
     [](F f) {
         return warmDark(f) && f.distance >= 30 && f.hueGap >= 100 && f.colourfulness >= 20;
     }},

    // Orange to yellow highlights.
    {leave,
     [](F f) {
         return within(f.brightHue, 130, 165) && f.bright >= 50 &&
                (f.colourfulness <= 50 || f.dark == 0 || f.dark >= 20);
     }},
    {levels,
     [](F f) {
         return within(f.brightHue, 130, 165) && within(f.bright, 20, 49) && f.distance >= 20;
     }},

    // Blue and cyan ends.
    {leave,
     [](F f) { return within(f.darkHue, 300, 359) && f.dark >= 20 && f.colourfulness < 30; }},
    {levels,
     [](F f) {
         return within(f.brightHue, 300, 340) &&
                ((f.bright >= 10 && f.hueGap > 100) || (f.darkHue == -100 && f.bright >= 30));
     }},

    // Next to no cast, or a photo of one colour: a lawn, the sea.
    {leave, [](F f) { return within(f.brightHue, 0, 100) && f.dark + f.bright <= 12; }},
    {leave,
     [](F f) {
         return f.dark + f.bright == 0 || f.hueSpread <= 25 ||
                (f.hueSpread <= 40 && f.distance >= 40);
     }},
    {leave, [](F f) { return f.hueSpread <= 50 && f.levelHueSpread <= 50; }},
    {levels, [](F f) { return f.hueSpread <= 50 && f.levelHueSpread <= 80; }},
    {leave, [](F f) { return f.hueSpread > 50 && f.levelHueSpread <= 10; }},

    // A dark end far more coloured than the bright one.
    {levels, [](F f) { return f.darkShare >= 8192 && f.distance < 35; }},
    {leave, [](F f) { return f.darkShare >= 8192; }},
    {leave, [](F f) { return f.darkShare >= 3072 && f.distance >= 30 && f.hueSpread <= 1000; }},
    {leave,
     [](F f) {
         return f.darkShare >= 2560 && f.distance >= 15 && f.hueSpread <= 700 &&
                f.colourfulness >= 40;
     }},

    // Ends far apart.
    {leave,
     [](F f) { return f.distance >= 70 && within(f.hueSpread, 250, 5000) && f.brightHue <= 200; }},
    {levels,
     [](F f) {
         return f.distance >= 70 && within(f.hueSpread, 250, 5000) && f.levelHueSpread >= 500;
     }},

    // Coloured highlights in a photo of many hues.
    {remove,
     [](F f) {
         return f.bright >= 40 && f.hueSpread >= 1000 && f.levelHueSpread >= 300 && f.dark > 0;
     }},
    {leave, [](F f) { return f.bright >= 40 && f.hueSpread >= 1000 && f.levelHueSpread >= 300; }},
    {leave, [](F f) { return f.bright >= 25 && f.brightHue <= 300 && f.colourfulness >= 58; }},
    {remove,
     [](F f) {
         return f.bright >= 20 && f.brightHue >= 300 && f.colourfulness <= 25 &&
                f.neutralLevel <= -30;
     }},

    // Neutral shadows under coloured highlights.
    {leave,
     [](F f) {
         return f.dark == 0 && f.bright >= 18 &&
                (f.hueSpread <= 200 || (f.hueSpread >= 7000 && f.levelHueSpread >= 7000));
     }},
    {levels, [](F f) { return f.dark == 0 && f.bright >= 18 && f.brightHue <= 300; }},

    // What is left of the doubtful ones.
    {leave, [](F f) { return f.neutralLevel >= 500 && f.hueSpread <= 400 && f.brightHue <= 300; }},
    {leave, [](F f) { return f.brightHue >= 300 && f.bright >= 25 && f.hueSpread <= 100; }},
    {leave,
     [](F f) {
         return f.brightHue >= 300 && f.bright >= 10 && f.levelHueSpread >= 700 &&
                (f.neutralLevel >= 400 || (f.colourfulness <= 20 && f.levelHueSpread <= 1500));
     }},
    {levels, [](F f) { return f.bright == 0 && f.dark >= 10; }},
    {levels,
     [](F f) { return f.brightHue <= 170 && f.levelHueSpread <= 230 && f.neutralLevel <= -150; }},
};

} // namespace

CastOutcome judgeCast(const CastFigures& figures) {
    for (const Rule& rule : rules)
        if (rule.applies(figures))
            return rule.outcome;
    return remove;
}

} // namespace lumafix
