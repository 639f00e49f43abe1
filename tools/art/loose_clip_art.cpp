// Clip-art that belongs to no theme.
#include "tools/art/theme.h"

namespace art {

namespace {

constexpr Colour red = 0xE2506A, gold = 0xC9A24E, amber = 0xE08E2B, pink = 0xF2A9C4, ink = 0xB5543C,
                 violet = 0x9A62C4, sky = 0x6FB7DD;

Drawing Comet() {
    const Drawing tail =
        Blend(Svg("M-130 0 60 22 60 -22 Z"), {{0xF6D98A, 0}, 0xF6D98A}, {-130, 50});
    return Group({Blur(14, At(0, Turn(20), tail), "panning_blur", 200),
                  SoftStar(Turn(20, 66), 42, 0xF2BF45, 105)});
}

// Each ring lies over the other once.
Drawing Rings() {
    const auto ring = [](Point at) {
        const Drawing band = EdgeBlend(Circle(at, 65) + Circle(at, 57) + Circle(at, 49), gold,
                                       0xF0DFAE, "eblend_aba");
        return Combined(
            "in", Combined("xor", Fill(Circle(at, 65), black), Fill(Circle(at, 49), black)), band);
    };
    return Group({ring(-36), ring(36), Inside(Circle({0, 44}, 24), ring(-36))});
}

// For the first one.
Drawing YearStamp() {
    Drawing year = Fill({}, ink);
    year.what = "rtf";
    year.members +=
        "rtf=" + Quoted(R"({\rtf1\qc\b\fs144 1})") +
        ",default_tabs=12.0,dh=80.0,dv=32.0,a=3.4,b=0.0,c=0.0,d=3.4,tx=-136.0,ty=-58.0,";
    const Foliage laurel = {ink, 11, 24, 0.34};
    return Group({Stroke(Circle(0, 100), ink, 4), Dashed(Circle(0, 90), ink, 4, 0.01, 9.99),
                  Sprig(Turn(-82, 66), Turn(62, 90), -60, laurel, 1),
                  Sprig(Turn(-98, 66), Turn(118, 90), 60, laurel, 2), year});
}

Drawing Confetti() {
    const Colours colours = {0xEF6351, 0xF7B32B, 0x2EB5A8, 0x5B7FDB, 0xF49CBB};
    Random random(2);
    Drawing burst;
    for (int i = 1; i < 46; i++)
        burst += Confetto(Turn(137.5 * i, 3.6 * std::sqrt(i)), colours[i % colours.size()], random);
    return At(0, 4, burst);
}

// A scrap to write on.
Drawing TornPaper() {
    const Points foot = Torn({0, 4}, {200, 9}, 1, 2.2);
    const Path scrap = Closed(Line(foot), {{200, 118}, {0, 118}});
    const Path core = Closed(Line(Torn({0, 0}, {200, 5}, 2, 2.2)), {{200, 118}, {0, 118}});
    Path lines;
    for (double y = 22; y < 110; y += 14)
        lines += Line({{0, y}, {200, y}});
    return Group({Blur(3, Fill(Put(core, {1, -2}), {0x40280C, 0.3})), Fill(core, 0xFFFDF6),
                  Fill(scrap, 0xF7EFDD), Stroke(lines, {0x8FA6B0, 0.6}, 0.7),
                  Stroke(Line({{24, 13}, {24, 118}}), {0xD9705F, 0.6}, 0.7)});
}

// Cut out of felt, and sewn on.
Drawing Dot(Colour colour) {
    return Group({Blend(Circle(0, 100), {Mix(colour, white, 0.14), Mix(colour, 0x203040, 0.08)},
                        {{-60, 70}, {60, -70}}),
                  Dashed(Circle(0, 83), white.Faded(0.8), 5, 15, 14)});
}

Drawing Rosette() {
    Path petals;
    for (int angle = 0; angle < 360; angle += 30)
        petals += Put(Svg("M0 0 C.25 .5 .75 .38 1 0 C.75 -.38 .25 -.5 0 0 Z"), 0, Turn(angle, 100));
    return Glaze(petals, violet.Faded(0.3));
}

Drawing Bubbles() {
    Drawing bubbles;
    for (const auto& [at, radius] :
         {std::pair<Point, double>{0, 62}, {{78, 70}, 36}, {{4, 104}, 22}, {{98, -8}, 15}}) {
        const Drawing skin =
            Blend(Circle(0, 1), {sky.Faded(0.1), violet.Faded(0.3)}, {Turn(135), Turn(-45)});
        bubbles +=
            At(at, radius,
               Group({Outlined(skin, sky.Faded(0.6), 0.06, Rim::instead),
                      Stroke(Svg("M-.72 .2 C-.66 .46 -.46 .66 -.2 .72"), white.Faded(0.9), 0.09)}));
    }
    return bubbles;
}

Drawing SoftHeart(Colour colour) {
    return Blend(Put(Heart(), 0, 100), {Mix(colour, white, 0.2), Mix(colour, 0x500020, 0.12)},
                 {{-70, 70}, {50, -70}});
}

} // namespace

Kits LooseClipArt() {
    return {Recolourable(red, ClipArt("Heart", SoftHeart(red))),
            ClipArt("Pink Heart", SoftHeart(pink)),
            Recolourable(amber, ClipArt("Autumn Leaf", Leaf(0, up * 200.0, {amber, 1, 1, 0.36}))),
            ClipArt("Red Leaf", Leaf(0, up * 200.0, {0xBE4B2C, 1, 1, 0.32}, -0.08)),
            ClipArt("Yellow Leaf", Leaf(0, up * 200.0, {0xD9B53F, 1, 1, 0.28})),
            Recolourable(pink, ClipArt("Blossom", Daisy(0, 100, pink, 0xF2C14E, 9))),
            Recolourable(0x2EB5A8, ClipArt("Dot", Dot(0x2EB5A8))),
            ClipArt("Red Dot", Dot(0xEF6351)),
            ClipArt("Yellow Dot", Dot(0xF7B32B)),
            ClipArt("Torn Paper", TornPaper()),
            ClipArt("Confetti", Confetti()),
            Recolourable(violet, ClipArt("Rosette", Rosette())),
            ClipArt("Bubbles", Bubbles()),
            ClipArt("Comet", Comet()),
            ClipArt("Rings", Rings()),
            Recolourable(ink, ClipArt("Year Stamp", YearStamp()))};
}

} // namespace art
