// Travel: a letter by air mail, written on a map.
#include "tools/art/theme.h"

namespace art {

namespace {

constexpr Colour navy = 0x24425F, red = 0xC8452F, sand = 0xB59B68, paper = 0xF5EEDD;

Drawing Hill(Point top, int rings, double phase) {
    Path contours;
    for (int ring = 1; ring < rings; ring++) {
        Points contour;
        for (int step = 0; step < 24; step++) {
            const double a = step * pi / 12;
            const double swell = 0.2 * std::sin(2 * a + phase + ring * 0.12) +
                                 0.11 * std::sin(3 * a + ring * 0.2 + 1) +
                                 0.04 * std::sin(5 * a + ring * 0.3);
            contour.push_back(top + Turn(15 * step, ring * 8 * (1 + swell)));
        }
        contours += Smooth(contour, true);
    }
    return Follow(Rule::stretch, Rule::stretch, Stroke(contours, sand.Faded(0.55), 0.25));
}

Drawing AirMail(Sheet sheet) {
    Drawing stripes = Group({Fill(Rectangle(0, {28, 28}), 0xFBF8EF)});
    for (int i = -2; i < 2; i++)
        stripes += Fill(Put(Svg("M0 0 8 0 36 28 28 28 Z"), 14 * i), i % 2 ? navy : red);
    Drawing page = Group({Ground(paper, paper), Hill({40, 165}, 11, sheet.seed),
                          Hill({262, 40}, 12, sheet.seed + 2),
                          Tiled(Page() + Page(5), Tile({28, 28}, stripes))});
    const double size = sheet.Size(0.7);
    page += Pin(Rule::low, Rule::low,
                Compass(Point(20, 20) * size + Point(6, 6), 17 * size, navy, red, paper));
    if (sheet.cover) {
        const Path route = Smooth({{236, 14},
                                   {254, 18},
                                   {270, 32},
                                   {264, 44},
                                   {255, 36},
                                   {270, 30},
                                   {282, 48},
                                   {281, 72}});
        page += Pin(Rule::high, Rule::low,
                    Group({Dashed(route, red, 0.55, 1.6, 2), Plane({280, 80}, Turn(98, 7), navy)}));
    }
    return page;
}

Drawing Stamp() {
    const Drawing holes = Dashed(MatSides(5), black, 2.7, 0.01, 4.48);
    return Group({Blur(1.5, At({0.3, -0.6}, 1, Outside(holes, Fill(Mat(5), {0x3A2A10, 0.45})))),
                  Outside(holes, Fill(Mat(5), white)), PhotoOn(white)});
}

} // namespace

Theme TravelTheme() {
    const Drawing postmark = Pin(Rule::high, Rule::high, Postmark({116, 76}, Turn(12, 9), navy));
    return {.name = "Travel",
            .title_face = "League Spartan",
            .example = {"Far and Away", {2, 4, 3, 0, 1, 5, 6}},
            .border = AirMail,
            .cover_area = {{42, 50}, {255, 191}},
            .title_height = 29,
            .title_margins = {46, 8},
            .page_area = {{18, 20}, {283, 196}},
            .detail = {0, 110},
            .pace = Pace::playful,
            .page_number = navy,
            .page_number_foot = 6,
            .cover_frame = Frame("Postmarked", Stamp() += postmark, Mat(5)),
            .frames = {Frame("Stamp", Stamp(), Mat(5))},
            .title = BareText("Title", navy),
            .text = Ticket("Label", navy, 0xFBF8EF),
            .caption = Caption("Caption", white, navy.Faded(0.92)),
            .clip_art = {ClipArt("Compass", Compass(0, 100, navy, red, paper)),
                         Recolourable(red, ClipArt("Postmark", Postmark(0, Turn(10, 56), red))),
                         Recolourable(navy, ClipArt("Plane", Plane(0, Turn(35, 100), navy)))}};
}

} // namespace art
