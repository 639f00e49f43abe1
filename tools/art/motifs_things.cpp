#include <algorithm>

#include "tools/art/kinds.h"
#include "tools/art/motifs.h"

namespace art {

Drawing Balloon(Point at, Point reach, Colour colour, Point hand) {
    const Point factor = reach / up, knot = at - reach * 1.32, string = hand - knot;
    const double radius = std::abs(reach);
    const Path skin = Svg("M0 -1.27 C.45 -1.12 .95 -.55 .95 .08 C.95 .7 .52 1.08 0 1.08 "
                          "C-.52 1.08 -.95 .7 -.95 .08 C-.95 -.55 -.45 -1.12 0 -1.27 Z");
    return Group(
        {Stroke(Smooth({knot, knot + string * 0.3 + radius * 0.15,
                        knot + string * 0.65 - radius * 0.12, hand}),
                0x8A8078, radius * 0.024),
         At(at, factor,
            Group({Fill(Svg("M0 -1.2 .13 -1.4 -.13 -1.4 Z"), Mix(colour, black, 0.12)),
                   Blend(skin, {Mix(colour, white, 0.22), Mix(colour, 0x401020, 0.1)},
                         {{-0.6, 0.8}, {0.6, -0.9}}),
                   Stroke(Svg("M-.68 .2 C-.66 .5 -.5 .72 -.26 .8"), white.Faded(0.5), 0.09)}))});
}

Drawing Bunting(Point from, Point to, double sag, int flags, const Colours& colours, double size) {
    const auto cord_at = [&](double t) {
        return from + (to - from) * t - up * (4 * sag * t * (1 - t));
    };
    Drawing bunting;
    Points cord = {from};
    for (int i = 0; i < flags; i++) {
        const Point left = cord_at((i + 0.08) / flags), right = cord_at((i + 0.92) / flags);
        const Point drop = -up * (right - left) / std::abs(right - left) * size;
        const Path flag = Polygon({left, right, (left + right) / 2.0 + drop});
        Drawing cloth = Fill(flag, colours[i % colours.size()]);
        if (i % 3 == 1) {
            Path stripes;
            for (const double t : {0.2, 0.42, 0.64})
                stripes += Line({left + drop * t, right + drop * t});
            cloth = Atop(cloth, Stroke(stripes, white.Faded(0.7), size * 0.08));
        }
        bunting += cloth;
        cord.push_back(cord_at((i + 1.0) / flags));
    }
    return bunting += Stroke(Smooth(cord), 0x6B6058, size * 0.03);
}

Drawing Confetto(Point at, Colour colour, Random& random) {
    const double size = random.Between(1.1, 1.9), kind = random.Between(0, 1);
    const Point factor = Turn(random.Between(0, 360), size);
    if (kind < 0.45)
        return Fill(Circle(at, size * 0.8), colour);
    if (kind < 0.75)
        return Fill(Put(Rectangle({-1.2, -0.45}, {1.2, 0.45}), at, factor), colour);
    if (kind < 0.9)
        return Stroke(Put(Smooth({-2, {-1, 0.6}, 0, {1, 0.6}, 2}), at, factor), colour, 0.7);
    return Fill(Sparkle(at, size * 1.8), colour);
}

Drawing Cabin(Point at, double width) {
    constexpr Colour snow = 0xDCE8F5, wall = 0x8E3F36, light = 0xFBD77E;
    const Path roof = Svg("M-.58 .4 0 .86 .58 .4");
    const Path panes = Rectangle({-0.32, 0.16}, {-0.08, 0.38});
    return At(at, width,
              Group({Fill(Rectangle({0.22, 0.6}, {0.34, 0.88}), 0x5E2C2A),
                     Stroke(Svg("M.22 .89 .34 .89"), snow, 0.06),
                     Blend(Svg("M-.48 0 .48 0 .48 .46 0 .84 -.48 .46 Z"),
                           {Mix(wall, white, 0.1), Mix(wall, black, 0.2)}, {-0.5, 0.5}),
                     Fill(panes + Circle({0, 0.57}, 0.055), light),
                     Ruled(Svg("M-.2 .16 -.2 .38 M-.32 .27 -.08 .27"), wall, 0.025),
                     Fill(Rectangle({0.1, 0}, {0.31, 0.38}), 0x4A2322), Stroke(roof, snow, 0.11)}));
}

Drawing Compass(Point at, double radius, Colour ink, Colour north, Colour paper) {
    Path ticks;
    for (int angle = 0; angle < 360; angle += 9)
        ticks += Line({Turn(angle, 0.68), Turn(angle, 0.75)});
    Drawing rose = Group({Fill(Circle(0, 0.8), paper), Stroke(Circle(0, 0.8), ink, 0.018),
                          Stroke(ticks + Circle(0, 0.62), ink, 0.011)});
    for (const int angle : {45, 135, 225, 315, 0, 180, 270, 90}) {
        const Colour colour = angle == 90 ? north : ink;
        const Path needle = Svg("M0 0 .14 .14 1 0 .14 -.14 Z");
        rose += At(0, Turn(angle, angle % 90 ? 0.6 : 1),
                   Group({Fill(needle, paper), Fill(Svg("M0 0 1 0 .14 .14 Z"), colour),
                          Stroke(needle, colour, 0.014)}));
    }
    return At(at, radius, rose);
}

Drawing Plane(Point at, Point reach, Colour colour) {
    return Fill(Put(Svg("M1 0 C1 .07 .85 .1 .7 .1 L.25 .1 -.25 .9 -.42 .9 -.14 .1 -.62 .08 -.8 .34 "
                        "-.92 .34 -.84 0 -.92 -.34 -.8 -.34 -.62 -.08 -.14 -.1 -.42 -.9 -.25 -.9 "
                        ".25 -.1 .7 -.1 C.85 -.1 1 -.07 1 0 Z"),
                    at, reach),
                colour);
}

Drawing Postmark(Point at, Point reach, Colour ink) {
    Path waves, beads;
    for (const double y : {-0.45, -0.15, 0.15, 0.45}) {
        Points wave;
        for (int i = 0; i < 6; i++)
            wave.push_back({1.15 + 0.3 * i, y + (i % 2 ? -0.07 : 0.07)});
        waves += Smooth(wave);
    }
    for (int angle = 0; angle < 360; angle += 15)
        beads += Circle(Turn(angle, 0.84), 0.04);
    ink = ink.Faded(0.8);
    return At(at, reach,
              Group({Stroke(Circle(0, 1) + waves, ink, 0.045), Fill(beads, ink),
                     Stroke(Circle(0, 0.68), ink, 0.025), Plane(0, Turn(30, 0.48), ink)}));
}

Drawing Tape(Point at, double angle, Point size, Colour colour, Print print) {
    const double half = size.real() / 2, height = size.imag();
    Points outline;
    for (const double side : {1, -1})
        for (int i = 0; i <= 8; i++)
            outline.push_back(Point(half + i % 2 * height * 0.08, height * (i / 8.0 - 0.5)) * side);
    Path marks;
    int column = 0;
    for (double x = -half - height; x < half + height; column++) {
        if (print == Print::stripes)
            marks += Line({{x - 0.35 * height, -height / 2}, {x + 0.35 * height, height / 2}});
        else
            for (const double y : column % 2 ? std::vector{0.0} : std::vector{-0.3, 0.3})
                marks += Speck({x, y * height});
        x += height * (print == Print::stripes ? 0.45 : 0.24);
    }
    Drawing tape = Group({Fill(Polygon(outline), colour.Faded(0.88))});
    if (print != Print::plain)
        tape += Inside(Polygon(outline), Stroke(marks, white.Faded(0.6), height * 0.135));
    return At(at, Turn(angle), tape);
}

Drawing Fan(double radius, Colour colour, double width, int ribs) {
    Path lines;
    for (const double ring : {1.0, 0.9, 0.3})
        lines += Put(Svg("M1 0 C1 .552 .552 1 0 1"), 0, radius * ring);
    for (int i = 1; i < ribs; i++)
        lines += Line({Turn(90.0 * i / ribs, radius * 0.3), Turn(90.0 * i / ribs, radius * 0.9)});
    return Stroke(lines, colour, width);
}

Points Torn(Point from, Point to, int seed, double roughness) {
    constexpr int steps = 90;
    Random random(seed);
    const Point aside = (to - from) / std::abs(to - from) * up;
    Points edge;
    double drift = 0;
    for (int i = 0; i <= steps; i++) {
        drift = drift * 0.86 + random.Between(-0.5, 0.5) * roughness;
        edge.push_back(from + (to - from) * (double(i) / steps) + aside * drift);
    }
    return edge;
}

Drawing Gingham(Colour colour, double period) {
    return Tile({period, period}, Group({Fill(Rectangle(0, {period / 2, period}), colour),
                                         Fill(Rectangle(0, {period, period / 2}), colour)}));
}

Drawing PolkaDots(Colour colour, double period, double radius) {
    const Point size(period, period);
    return Tile(size, Fill(Circle(size * 0.25, radius) + Circle(size * 0.75, radius), colour));
}

Points Scatter(int seed, int count, double gap, const std::function<double(Point)>& density) {
    Random random(seed);
    Points places;
    for (int tries = 60 * count; tries > 0 && std::ssize(places) < count; tries--) {
        const Point place{random.Between(0, page_width), random.Between(0, page_height)};
        const auto is_near = [&](Point other) { return std::abs(other - place) < gap; };
        if (random.Chance(density(place)) && std::ranges::none_of(places, is_near))
            places.push_back(place);
    }
    return places;
}

} // namespace art
