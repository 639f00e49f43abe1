// Baby: a moon and stars hang over a bed of clouds.
#include "tools/art/theme.h"

namespace art {

namespace {

constexpr Colour ink = 0x56789B, yellow = 0xF6D98A, pink = 0xF4C2C2, thread = 0x8FAECB;

// It hangs from the origin.
Drawing Hanging(double x, double drop, Drawing toy) {
    return Group({Stroke(Line({x, {x, -drop}}), thread, 0.3), At({x, -drop}, 1, std::move(toy))});
}

Drawing Twinkles(int seed) {
    const Colours colours = {white, yellow, white, pink};
    Random random(seed);
    Drawing sky;
    for (const Point at : Scatter(seed, 70, 16, [](Point p) { return p.imag() > 52; })) {
        const Colour colour = colours[sky.children.size() % colours.size()];
        const double size = random.Between(1.3, 2.6);
        sky +=
            Afloat(Fill(random.Chance(0.55) ? Sparkle(at, size) : Circle(at, 0.35 * size), colour));
    }
    return sky;
}

Drawing Mobiles(double size) {
    const Drawing left = Group({Hanging(11, 68, SoftStar(0, 7, pink, 100)),
                                Hanging(27, 17, Moon({2, -15}, 15.5, yellow)),
                                Hanging(48, 10, SoftStar(0, 4.5, white, 70))});
    const Drawing right = Group({Hanging(-42, 12, SoftStar(0, 5, pink, 80)),
                                 Hanging(-26, 40, Cloud(up * -11.0, 14, white, 0xF3F8FC)),
                                 Hanging(-10, 22, SoftStar(0, 6, yellow, 75)),
                                 Hanging(-7, 70, SoftStar(0, 4, yellow, 96))});
    return Group({Pin(Rule::low, Rule::high, At(up * page_height, size, left)),
                  Pin(Rule::high, Rule::high, At(page_size, size, right))});
}

Drawing Nursery(Sheet sheet) {
    const double size = sheet.Size(0.62);
    Drawing page = Group({Ground(0xC6DEF1, 0xEEF5F8), Twinkles(sheet.seed), Mobiles(size)});
    const auto cloud = [&](double x, double y, double radius, Colour top, Colour bottom) {
        page += Marked(R"(map_restrict="aspect grow")",
                       Follow(Rule::stretch, Rule::low,
                              Cloud({x, y * size}, radius * sheet.Size(0.78), top, bottom)));
    };
    page += Pin(Rule::high, Rule::low, At(page_width, size, Rainbow({-2, 17}, 38)));
    for (const Point at : {Point(8, 6), Point(74, -3), Point(221, -3), Point(272, -2)})
        cloud(at.real(), at.imag(), 38, 0xCFE0F1, 0xDDEAF6);
    Random random(sheet.seed);
    for (int i = 0; i <= 6; i++)
        cloud(49.5 * i, -6 - 3 * std::min(i, 6 - i), random.Between(32, 38), white, white);
    return page;
}

} // namespace

Theme BabyTheme() {
    const Path card = RoundedMat(3.6, 9);
    const Drawing stitched = Group({Shadow(card, {0x3A5A7A, 0.2}), Fill(card, white),
                                    Dashed(RoundedMat(1.8, 7.2), 0x9DBBD6, 0.45, 1.5, 1.7),
                                    Inside(RoundedMat(0, 5.4), Photo())});
    return {.name = "Baby",
            .title_face = "Quicksand",
            .example = {"Hello, little one", {1, 7, 5, 2, 0, 4, 3}},
            .border = Nursery,
            .cover_area = {{46, 58}, {251, 190}},
            .title_height = 41,
            .title_margins = {44, 20},
            .page_area = {{22, 22}, {275, 194}},
            .detail = {up * 100.0, 110},
            .pace = Pace::stately,
            .page_number = 0x2B4A6B,
            .cover_frame = Recolourable(0x9DBBD6, Frame("Stitched", stitched, Mat(3.6))),
            .frames = {},
            .title = BareText("Title", ink),
            .text = TextFrame("Pillow", ink, Fill(Plate(5, 3, 4), white), Plate(5, 3)),
            .caption = Caption("Caption", ink, white.Faded(0.92)),
            .clip_art = {
                ClipArt("Moon", Group({Moon(0, 100, yellow), SoftStar({62, 34}, 32, pink, 78)})),
                Recolourable(yellow, ClipArt("Star", SoftStar(0, 100, yellow, 98))),
                Recolourable(0xB0CFEE, ClipArt("Cloud", Cloud(0, 100, 0xC6DFF8, 0xA3C5E8))),
                ClipArt("Rainbow", Rainbow(0, 95))}};
}

} // namespace art
