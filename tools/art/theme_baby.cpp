// Baby: a moon and stars hang over a bed of clouds.
#include "tools/art/theme.h"

namespace art {

namespace {

constexpr Colour ink = 0x56789B, yellow = 0xF6D98A, pink = 0xF4C2C2, thread = 0x8FAECB;

// It hangs from the origin.
Drawing Hanging(double x, double drop, Drawing toy) {
    return Group({Stroke(Line({x, {x, -drop}}), thread, 0.3), At({x, -drop}, 1, std::move(toy))});
}

Drawing Nursery(Sheet sheet) {
    const double size = sheet.Size(0.68);
    Drawing page = Ground(0xCFE3F2, 0xEEF5F8);
    Random random(sheet.seed);
    for (const Point at : Scatter(sheet.seed, 60, 17, [](Point p) { return p.imag() > 30; }))
        page += Afloat(Fill(
            random.Chance(0.5) ? Sparkle(at, random.Between(1.2, 2.4)) : Circle(at, 0.7), white));
    page += Pin(Rule::low, Rule::high,
                At(up * page_height, size,
                   Group({Hanging(12, 54, SoftStar(0, 5.5, yellow, 100)),
                          Hanging(27, 16, Moon({2, -10.5}, 11, yellow)),
                          Hanging(45, 12, SoftStar(0, 4, pink, 70))})));
    page += Pin(Rule::high, Rule::high,
                At(page_size, size,
                   Group({Hanging(-35, 15, SoftStar(0, 4.5, white, 80)),
                          Hanging(-22, 42, SoftStar(0, 5.5, pink, 96)),
                          Hanging(-10, 24, SoftStar(0, 4.5, yellow, 75))})));
    const auto cloud = [&](double x, double y, double radius, Colour colour) {
        page += Marked(R"(map_restrict="aspect grow")",
                       Follow(Rule::stretch, Rule::low,
                              Cloud({x, y * size}, radius * sheet.Size(0.78), colour, colour)));
    };
    for (const Point at : {Point(8, 6), Point(74, -3), Point(221, -3), Point(290, 8)})
        cloud(at.real(), at.imag(), 38, 0xD8E7F4);
    for (int i = 0; i <= 6; i++)
        cloud(49.5 * i, -6 - 3 * std::min(i, 6 - i), random.Between(32, 38), white);
    return page;
}

} // namespace

Theme BabyTheme() {
    const Path card = RoundedMat(3.6, 9);
    const Drawing stitched = Group({Shadow(card, {0x3A5A7A, 0.2}), Fill(card, white),
                                    Dashed(RoundedMat(1.8, 7.2), 0x9DBBD6, 0.45, 1.5, 1.7),
                                    Inside(RoundedMat(0, 5.4), Photo())});
    return {.name = "Baby",
            .border = Nursery,
            .cover_area = {{46, 58}, {251, 190}},
            .title_height = 41,
            .page_area = {{24, 24}, {273, 194}},
            .cover_frame = Recolourable(0x9DBBD6, Frame("Stitched", stitched, Mat(3.6))),
            .frames = {},
            .title = BareText("Title", ink),
            .text = TextFrame("Pillow", ink, Fill(Plate(5, 3, 4), white), Plate(5, 3)),
            .caption = Caption("Caption", ink, white.Faded(0.92)),
            .clip_art = {
                ClipArt("Moon", Group({Moon(0, 100, yellow), SoftStar({56, 30}, 32, pink, 78)})),
                Recolourable(yellow, ClipArt("Star", SoftStar(0, 100, yellow, 98))),
                Recolourable(0xB5D0EA, ClipArt("Cloud", Cloud(0, 100, 0xD6E7F6, 0xB5D0EA)))}};
}

} // namespace art
