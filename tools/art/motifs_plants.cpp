#include "tools/art/motifs.h"

namespace art {

namespace {

// A stem bends more towards its tip.
struct Stem {
    Stem(Point at, Point reach, double curl, int steps) {
        Point direction = reach / std::abs(reach);
        for (int i = 0; i <= steps; i++) {
            joints.push_back(at);
            directions.push_back(direction);
            at += direction * (std::abs(reach) / steps);
            direction *= Turn(curl / steps * (0.4 + 1.2 * i / steps));
        }
    }
    Points joints, directions;
};

Path Bent(Path path, double bend) {
    return Mapped(std::move(path),
                  [&](Point p) { return p + up * (4 * bend * p.real() * (1 - p.real())); });
}

Path Widened(Path path, double width) {
    return Mapped(std::move(path), [&](Point p) { return Point(p.real(), p.imag() * width); });
}

} // namespace

Drawing Leaf(Point at, Point reach, const Foliage& kind, double bend) {
    const auto placed = [&](std::string_view data) {
        return Put(Bent(Widened(Svg(data), kind.width), bend), at, reach);
    };
    const Path blade =
        placed(kind.round ? "M0 0 C.14 1.25 1.02 1.42 1 0 C1.02 -1.42 .14 -1.25 0 0 Z"
                          : "M0 0 C.14 1.25 .72 .8 1 0 C.72 -.8 .14 -1.25 0 0 Z");
    const Path half = placed(kind.round ? "M0 0 C.14 1.25 1.02 1.42 1 0 C.7 0 .3 0 0 0 Z"
                                        : "M0 0 C.14 1.25 .72 .8 1 0 C.7 0 .3 0 0 0 Z");
    Drawing leaf =
        Group({Blend(blade, {Mix(kind.colour, 0x10201A, 0.16), Mix(kind.colour, 0xFFFFE8, 0.12)},
                     {at, at + reach}),
               Fill(half, {0xFFFFF0, 0.13})});
    // On a small leaf nobody sees the rib, and a bouquet has a hundred.
    if (constexpr double small = 12; std::abs(reach) > small)
        leaf +=
            Stroke(placed("M0 0 C.3 0 .6 0 .88 0"), kind.rib.Faded(0.5), std::abs(reach) * 0.014);
    return leaf;
}

Drawing Sprig(Point at, Point reach, double curl, const Foliage& kind, int seed) {
    Random random(seed);
    const Stem stem(at, reach, curl, kind.leaves + 1);
    Drawing sprig =
        Group({Stroke(Smooth(stem.joints), Mix(kind.colour, 0x302818, 0.3), kind.size * 0.035)});
    for (int i = 1; i <= kind.leaves; i++) {
        for (const int side : {1, -1}) {
            if (!kind.round && (i % 2 == 0) != (side > 0))
                continue;
            Foliage leaf = kind;
            const Colour tone = random.Chance(0.5) ? white : Colour(0x203028);
            leaf.colour = Mix(kind.colour, tone, random.Between(0, 0.16));
            const double angle = side * random.Between(31, 54) * (kind.round ? 1.25 : 1);
            const double size =
                kind.size * (1.12 - 0.5 * i / kind.leaves) * random.Between(0.88, 1.1);
            sprig +=
                Leaf(stem.joints[i], stem.directions[i] * Turn(angle, size), leaf, -side * 0.06);
        }
    }
    return sprig += Leaf(stem.joints.back(), stem.directions.back() * kind.size * 0.62, kind, 0.04);
}

Drawing Fern(Point at, Point reach, double curl, Colour colour, int fronds) {
    constexpr int bare = 4;
    const double length = std::abs(reach);
    const Stem stem(at, reach, curl, fronds + bare);
    Path blades, ribs;
    for (int i = 0; i <= fronds; i++) {
        const double t = i / (fronds + 1.0);
        const double size =
            length * (0.2 * std::pow(1 - t, 0.9) * std::min(1.0, 0.7 + 2 * t) + 0.012);
        const Point direction = stem.directions[i + bare];
        for (const int side : {1, -1}) {
            const Point foot =
                stem.joints[i + bare] - direction * (side > 0 ? 0.35 * length / fronds : 0);
            const auto placed = [&](std::string_view data) {
                const Path shape = Widened(Svg(data), std::min(0.22, 0.3 * length / fronds / size));
                return Put(Bent(shape, side * 0.05), foot,
                           direction * Turn(side * (66 - 29 * t), size));
            };
            blades += placed("M0 0 C.05 1.5 .6 .9 1 0 C.6 -.9 .05 -1.5 0 0 Z");
            ribs += placed("M0 0 C.3 0 .5 0 .8 0");
        }
    }
    return Group({Blend(blades, {Mix(colour, 0x0A1A12, 0.25), Mix(colour, 0xF0F5C0, 0.16)},
                        {at, stem.joints.back()}),
                  Stroke(ribs, {0x10281A, 0.3}, length * 0.002),
                  Stroke(Smooth(stem.joints), colour, length * 0.007)});
}

Drawing Berries(Point at, Point reach, Colour berry, Colour stem, int seed, double radius) {
    Random random(seed);
    const Stem twig(at, reach, random.Between(-30, 30), 8);
    Path stalks = Smooth(twig.joints), berries;
    for (int i = 3; i <= 8; i++) {
        const Point stalk = Turn(i == 8 ? 0 : i % 2 ? 40 : -40, random.Between(0.12, 0.2));
        const Point end = twig.joints[i] + twig.directions[i] * stalk * std::abs(reach);
        stalks += Line({twig.joints[i], end});
        berries += Circle(end, radius * random.Between(0.75, 1.1));
    }
    return Group({KeepsColour(Stroke(stalks, stem, radius * 0.25)), Fill(berries, berry)});
}

Drawing Rose(Point at, double radius, Colour petal, Colour root, int seed) {
    constexpr std::pair<int, double> rings[] = {{7, 1}, {6, 0.8}, {5, 0.6}, {5, 0.42}, {4, 0.27}};
    const Path outline = Svg("M0 0 C.2 .42 .62 .66 .88 .36 C1 .22 .96 .1 1 0 "
                             "C1.03 -.14 .98 -.28 .86 -.39 C.6 -.62 .2 -.42 0 0 Z");
    Random random(seed);
    Drawing rose;
    for (const auto& [petals, size] : rings) {
        const double start = random.Between(0, 360);
        const Colour rim = Mix(Mix(petal, white, 0.4), root, (1 - size) * 0.36);
        for (int i = 0; i < petals; i++) {
            const double angle = start + 360.0 * i / petals + random.Between(-6, 6);
            const Point reach = Turn(angle, radius * size * random.Between(0.93, 1.06));
            const Path shape = Put(outline, at, reach);
            rose += Outlined(Blend(shape, {root, rim}, {at + reach * 0.4, at + reach}),
                             root.Faded(0.35), radius * 0.008);
        }
    }
    Path stamens;
    for (int i = 0; i < 16; i++)
        stamens += Speck(at + Turn(137.5 * i, radius * 0.033 * std::sqrt(i)));
    return rose += KeepsColour(Stroke(stamens, 0xB8924A, radius * 0.052));
}

Drawing Daisy(Point at, double radius, Colour petal, Colour eye, int petals) {
    const Path outline =
        Widened(Svg("M.1 0 C.4 1.3 1 2.1 1 0 C1 -2.1 .4 -1.3 .1 0 Z"), 1.0 / petals);
    Random random(int(at.real()) + petals);
    Path behind, front;
    for (int i = 0; i < petals; i++) {
        const double angle = 360.0 * i / petals + at.real() + random.Between(-3, 3);
        front += Put(outline, at, Turn(angle, radius * random.Between(0.9, 1)));
        behind += Put(outline, at, Turn(angle + 180.0 / petals, radius * 0.88));
    }
    const Point light = Turn(135, radius * 0.25);
    return Group({Fill(behind, Mix(petal, 0x905830, 0.16)), Fill(front, petal),
                  Stroke(front, Mix(petal, 0x905830, 0.3), radius * 0.008),
                  KeepsColour(Blend(Circle(at, radius * 0.25), {eye, Mix(eye, 0x603000, 0.3)},
                                    {at + light, at - light}))});
}

Drawing Fir(Point at, double height, Colour colour, bool near) {
    constexpr int tiers = 7;
    Points right = {up}, left;
    for (int i = 1; i <= tiers; i++) {
        const double t = double(i) / tiers;
        right.push_back({0.27 * t + 0.015, 1 - 0.92 * t});
        right.push_back({i == tiers ? 0.02 : 0.135 * t, 1.018 - 0.92 * t});
    }
    right.push_back({0.02, -0.05});
    for (const Point corner : right)
        left.insert(left.begin(), -std::conj(corner));
    Drawing fir = Group({Fill(Put(Closed(Line(right), left), at, height), colour)});
    if (!near)
        return fir;
    // Snow lies on the end of each bough.
    Path snow;
    for (int i = 1; i <= tiers; i++) {
        const Point tip = right[2 * i - 1], root = right[2 * i - 2];
        const Path cap =
            Polygon({tip, tip + (root - tip) * 0.62, tip + (root - tip) * 0.22 - 0.045});
        snow += cap + Mapped(cap, [](Point p) { return -std::conj(p); });
    }
    fir += Fill(Put(Closed(Line(left), {0.1 * up}), at, height), white.Faded(0.16));
    return fir += Fill(Put(snow, at, height), 0xDCE8F5);
}

Drawing Bouquet(int seed) {
    constexpr Colour sage = 0x93A896, dark = 0x62806F, pale = 0xB4C2AE;
    constexpr struct {
        double angle, length, curl;
        Colour colour;
        bool round;
    } sprigs[] = {{2, 88, -10, sage, true},   {88, 72, 12, sage, true},
                  {16, 64, -24, dark, false}, {72, 54, 26, dark, false},
                  {-14, 58, 16, pale, false}, {106, 46, -14, pale, false},
                  {45, 28, 10, sage, true},   {200, 20, 0, dark, false}};
    Drawing greens;
    for (const auto& [angle, length, curl, colour, round] : sprigs) {
        const Foliage kind = {colour, int(length / 9) + 2, round ? 10.5 : 15, round ? 0.4 : 0.19,
                              round};
        greens += Sprig(0, Turn(angle, length), curl, kind, seed++);
    }
    for (const Point reach : {Turn(26, 44), Turn(60, 38), Turn(-6, 58), Turn(96, 50)})
        greens += Berries(0, reach, 0xC9A660, 0xB8924A, seed++, 1.1);
    return Group({KeepsColour(greens), Rose(23, 11.5, 0xFBEFE4, 0xD9B48F, seed),
                  Rose({-1, 22}, 10, 0xEBB7B0, 0xB9706E, seed + 1),
                  Rose({3, 3}, 16.5, 0xF5D3CC, 0xD08E88, seed + 2)});
}

} // namespace art
