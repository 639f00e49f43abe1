#include "tools/art/kinds.h"
#include "tools/art/motifs.h"

namespace art {

Path Heart() {
    return Svg("M0 -.9 C-.5 -.45 -1 -.1 -1 .36 C-1 .92 -.25 1.05 0 .5 "
               "C.25 1.05 1 .92 1 .36 C1 -.1 .5 -.45 0 -.9 Z");
}

Path Sparkle(Point at, double radius) {
    return Put(Svg("M1 0 C.2 .08 .08 .2 0 1 C-.08 .2 -.2 .08 -1 0 "
                   "C-.2 -.08 -.08 -.2 0 -1 C.08 -.2 .2 -.08 1 0 Z"),
               at, radius);
}

Drawing SoftStar(Point at, double radius, Colour colour, double angle) {
    const Path star = Star(at, radius * 0.85, 5, 0.5, angle);
    return Outlined(Fill(star, colour), colour, radius * 0.3);
}

Drawing Snowflake(Point at, double radius, Colour colour, int seed) {
    Random random(seed);
    Path arm = Line({0.14, 1});
    const int twigs = random.Chance(0.5) ? 3 : 4;
    for (int i = 0; i < twigs; i++) {
        const double t = 0.32 + 0.54 * i / (twigs - 1);
        const double length = random.Between(0.27, 0.46) * (1.15 - t);
        arm += Line({t + Turn(55, length), t, t + Turn(-55, length)});
    }
    const double angle = random.Between(0, 60), core = random.Between(0.14, 0.26);
    Path flake = Star(at, radius * core, 6, random.Chance(0.5) ? 0.6 : 0.866, angle);
    for (int i = 0; i < 6; i++)
        flake += Put(arm, at, Turn(angle + 60 * i, radius));
    return Stroke(flake, colour, std::max(0.25, radius * 0.045));
}

Drawing Cloud(Point at, double radius, Colour top, Colour bottom) {
    const Path outline =
        Svg("M-.72 0 C-1.08 0 -1.08 .44 -.72 .43 C-.72 .68 -.46 .76 -.3 .64 "
            "C-.2 1.02 .38 1 .42 .56 C.58 .64 .76 .55 .76 .38 C1.06 .36 1.05 0 .76 0 Z");
    return Blend(Put(outline, at, radius), {bottom, top}, {at, at + up * radius * 0.55});
}

Drawing Moon(Point at, double radius, Colour colour) {
    const Drawing crescent =
        Outside(Fill(Circle({0.56, 0.3}, 0.8), black),
                Blend(Circle(0, 1), {Mix(colour, white, 0.25), Mix(colour, 0xE0A040, 0.25)},
                      {{-0.7, 0.7}, {0.3, -0.9}}));
    const Path face =
        Svg("M-.72 .06 C-.66 -.06 -.5 -.08 -.4 .01 M-.3 -.56 C-.22 -.63 -.1 -.62 -.03 -.55");
    return At(at, radius,
              Group({crescent, Fill(Circle({-0.55, -0.32}, 0.13), {0xF0A090, 0.6}),
                     Stroke(face, 0xA87C3C, 0.04)}));
}

Drawing Rainbow(Point at, double radius) {
    const Path arch = Svg("M-1 0 C-1 .552 -.552 1 0 1 C.552 1 1 .552 1 0");
    Drawing rainbow;
    for (double size = radius; const Colour colour : {0xF4C2C2, 0xF6D98A, 0xBFE0CC, 0xA9C6E6}) {
        rainbow += Stroke(Put(arch, at, size), colour, radius * 0.115);
        size -= radius * 0.145;
    }
    return rainbow;
}

Drawing Sun(Point at, double radius) {
    return Group({EdgeBlend(Circle(at, radius * 2.6) + Circle(at, radius * 0.9), {0xFFE9B0, 0},
                            {0xFFE9B0, 0.75}),
                  Fill(Circle(at, radius), 0xFBD77E)});
}

Drawing Gull(Point at, double radius, Colour colour) {
    return Stroke(Put(Svg("M-1 .2 C-.6 .5 -.2 .35 0 0 C.2 .35 .6 .5 1 .25"), at, radius), colour,
                  radius * 0.11);
}

Drawing Boat(Point at, double size) {
    constexpr Colour navy = 0x1E4E6B, coral = 0xEE7F63;
    return At(
        at, size,
        Group(
            {KeepsColour(Fill(Svg("M-.75 .18 L.85 .18 C.7 0 .6 -.08 .45 -.1 L-.55 -.1 Z"), navy)),
             Blend(Svg("M-.02 .26 L-.02 1.75 C-.3 1.3 -.6 .7 -.7 .26 Z"), {white, 0xE3E9EC},
                   {-0.6, 0.1}),
             Fill(
                 Svg("M.07 .26 L.07 1.55 C.5 1.15 .72 .7 .76 .26 Z M.03 1.92 -.28 1.84 .03 1.76 Z"),
                 coral),
             KeepsColour(Stroke(Svg("M.025 .18 .025 1.92"), navy, 0.035))}));
}

Drawing Lighthouse(Point at, double height) {
    constexpr Colour navy = 0x1E4E6B, coral = 0xEE7F63;
    const Drawing tower = Atop(
        Fill(Svg("M-.13 .04 .13 .04 .075 .74 -.075 .74 Z"), white),
        Group({Fill(Svg("M-.13 .14 .13 .2 .13 .33 -.13 .27 Z M-.13 .42 .13 .48 .13 .61 -.13 .55 Z"),
                    coral),
               Fill(Svg("M.03 .04 .13 .04 .075 .74 .02 .74 Z"), {0x203038, 0.11})}));
    const Path ironwork = Svg("M-.11 .73 .11 .73 .11 .76 -.11 .76 Z M-.085 .87 .085 .87 0 .97 Z "
                              "M-.025 .05 .025 .05 .025 .13 -.025 .13 Z");
    const Path rocks = Svg("M-.32 -.06 -.24 .03 -.15 .07 .02 .05 .16 .08 .27 .02 .34 -.06 Z");
    const Drawing lamp =
        Outlined(Fill(Rectangle({-0.05, 0.76}, {0.05, 0.87}), 0xFBD77E), navy, 0.012);
    const Drawing reef = Blend(rocks, {0x8FA5AE, 0x5D7C8C}, {{-0.2, 0.1}, {0.2, -0.1}});
    return At(at, height, Group({tower, KeepsColour(Group({lamp, Fill(ironwork, navy), reef}))}));
}

Drawing Shell(Point at, Point reach, Colour colour) {
    Drawing shell =
        Group({Fill(Svg("M-.3 -.08 .3 -.08 .36 .2 -.36 .2 Z"), Mix(colour, 0xA05040, 0.2))});
    for (const int i : {-4, 4, -3, 3, -2, 2, -1, 1, 0}) {
        const Point tip = Turn(90 + 13 * i, 1 - 0.012 * i * i);
        const Path rib = Put(Svg("M0 0 L1 -.12 C1.16 -.1 1.16 .1 1 .12 Z"), 0, tip);
        shell += Blend(rib, {Mix(colour, 0xB05A48, 0.35), Mix(colour, white, 0.45)}, {0, tip});
        shell += Stroke(rib, Mix(colour, 0xA05040, 0.45), 0.018);
    }
    return At(at, reach / up, shell);
}

Drawing Starfish(Point at, Point reach, Colour colour) {
    Points outline;
    Path ridges;
    for (int angle = 0; angle < 360; angle += 72) {
        outline.insert(outline.end(), {Turn(angle - 5, 0.85), Turn(angle), Turn(angle + 5, 0.85),
                                       Turn(angle + 36, 0.33)});
        ridges += Line({0, Turn(angle, 0.82)});
    }
    return At(at, reach,
              Group({Fill(Smooth(outline, true), colour),
                     Dashed(ridges, white.Faded(0.75), 0.07, 0.01, 0.15)}));
}

Path Wave(double level, double height, int crests, double phase) {
    constexpr double beyond = 10;
    Points line;
    for (int i = 0; i <= 4 * crests; i++) {
        const double swell = std::sin(i * pi / 2 + phase) + 0.5 * std::sin(0.6 * i + 2 * phase);
        line.push_back(
            {(page_width + 2 * beyond) * i / (4 * crests) - beyond, level + height * swell});
    }
    return Closed(Smooth(line), {{page_width + beyond, -beyond}, {-beyond, -beyond}});
}

} // namespace art
