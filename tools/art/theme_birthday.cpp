// Birthday: bunting, confetti and balloons.
#include "tools/art/theme.h"

#include <algorithm>

namespace art {

namespace {

constexpr Colour red = 0xEF6351, yellow = 0xF7B32B, green = 0x2EB5A8, blue = 0x5B7FDB,
                 pink = 0xF49CBB;

Drawing Balloons() {
    return Group({Balloon({16, 112}, Turn(98, 13), green, {26, -2}),
                  Balloon({35, 96}, Turn(82, 12), yellow, {26, -2}),
                  Balloon({18, 78}, Turn(96, 14), red, {26, -2})});
}

Drawing Party(Sheet sheet) {
    const Colours colours = {red, yellow, green, blue, pink};
    const auto density = [&](Point p) {
        const double from_edge = std::min({p.real(), page_width - p.real(), p.imag()});
        const bool behind_title =
            sheet.cover && std::abs(p.real() - page_width / 2) < 112 && p.imag() > 11;
        const bool behind_number = std::abs(p - page_width / 2) < 16;
        return p.imag() > 182 || behind_title || behind_number
                   ? 0
                   : 1 - from_edge / (44 * sheet.Size(0.55));
    };
    Drawing page = Ground(0xFFF9EE, 0xFFF9EE);
    Random random(sheet.seed);
    for (const Point at : Scatter(sheet.seed, 105, 9, density))
        page += Afloat(Confetto(at, colours[page.children.size() % colours.size()], random));
    const double size = sheet.Size(0.72);
    const Point middle(page_width / 2, page_height + 1);
    for (const Point start : {Point(-4, page_height - 5), middle}) {
        const Point end = start == middle ? page_size + Point(4, -5) : middle;
        page += Pin(Rule::stretch, Rule::high,
                    Bunting(start, end, 12 * size, sheet.cover ? 10 : 15, colours, 15 * size));
    }
    if (sheet.cover) {
        page += Pin(Rule::low, Rule::low, Balloons());
        page += Pin(Rule::high, Rule::low,
                    Group({Balloon({281, 104}, Turn(82, 13), pink, {276, -2}),
                           Balloon({268, 80}, Turn(98, 12), blue, {276, -2})}));
    }
    return page;
}

Kit Block(std::string name, Colour colour) {
    const Path card = RoundedMat(3, 2);
    return Recolourable(colour, Frame(std::move(name),
                                      Group({Fill(Put(card, {2, -2}), colour), Fill(card, white),
                                             Stroke(card, colour, 0.35), PhotoOn(white)}),
                                      Rectangle({-3, -5}, photo_size + Point(5, 3))));
}

} // namespace

Theme BirthdayTheme() {
    return {.name = "Birthday",
            .title_face = "Quicksand",
            .example = {"Five today!", {3, 0, 2, 4, 1, 5, 6}},
            .border = Party,
            .cover_area = {{52, 48}, {245, 174}},
            .title_height = 28,
            .title_margins = {34, 11},
            .page_area = {{13, 12}, {284, 186}},
            .detail = {up * 60.0, 150},
            .pace = Pace::playful,
            .page_number = 0x433A34,
            .cover_frame = Block("Red", red),
            .frames = {Block("Red", red), Block("Green", green), Block("Yellow", yellow),
                       Block("Blue", blue)},
            .title = BareText("Title", red),
            .text = Recolourable(
                0x1E968B, TextFrame("Badge", white, Fill(Plate(5, 3, 3), 0x1E968B), Plate(5, 3))),
            .caption = Caption("Caption", white, 0xDD4F3E),
            .clip_art = {
                ClipArt("Balloons", At(0, 4, Balloons())),
                Recolourable(red, ClipArt("Balloon", Balloon(0, Turn(96, 100), red, {20, -330}) +=
                                                     Hotspot(0))),
                ClipArt("Bunting", Bunting(0, 200, 22, 5, {red, yellow, green, blue, pink}, 42))}};
}

} // namespace art
