// Scrapbook: kraft paper, torn scraps, stitches and a pressed fern.
#include "tools/art/theme.h"

namespace art {

namespace {

constexpr Colour ink = 0x4A3A2C, cream = 0xF7EFDD, moss = 0x5C7048;

Drawing Fibres() {
    Random random(2);
    Drawing fibres;
    for (const Colour colour : {Colour(0x7A5A34, 0.2), Colour(0xF0DDB8, 0.3)}) {
        Path hairs;
        for (int i = 0; i < 150; i++) {
            const Point at{random.Between(0, 45), random.Between(0, 45)};
            const Point half{random.Between(-1.3, 1.3), random.Between(-1.3, 1.3)};
            hairs += Line({at - half, at + half * up * 0.3, at + half});
        }
        fibres += Stroke(hairs, colour, 0.16);
    }
    return Tile({45, 45}, fibres);
}

// A tear shows the paper's pale core beside its print.
Drawing Scrap(Point from, Point to, const Points& corners, int seed, Colour colour, Drawing tile) {
    const Point aside = (to - from) / std::abs(to - from) * up * 1.5;
    const Path core = Closed(Line(Torn(from + aside, to + aside, seed + 9, 1.3)), corners);
    const Path print = Closed(Line(Torn(from, to, seed)), corners);
    return Group({Stroke(Put(core, {0.1, -0.2}), {0x40280C, 0.07}, 1.6),
                  Stroke(Put(core, {0.1, -0.2}), {0x40280C, 0.12}, 0.7), Fill(core, cream),
                  Fill(print, colour), Tiled(print, std::move(tile))});
}

Drawing Kraft(Sheet sheet) {
    const Points left = {{-5, -5}, {-5, 215}};
    const Drawing lines = Tile({7, 7}, Fill(Rectangle({0, 3}, {7, 3.25}), {0x8FA6B0, 0.7}));
    Drawing page = Ground(0xCDAC82, 0xC29E72);
    page += Tiled(Page(), Fibres());
    page += Follow(
        Rule::low, Rule::stretch,
        sheet.cover
            ? Scrap({52, 215}, {30, -5}, left, 3, 0x6F8578, PolkaDots(cream.Faded(0.85), 6, 0.6))
            : Scrap({22, 215}, {32, -5}, left, sheet.seed, cream, Gingham({0xB5543C, 0.38}, 8)));
    page += Follow(Rule::high, Rule::low,
                   Scrap({215, -5}, {302, 88}, {{302, -5}}, sheet.seed + 6, cream, lines));
    page += Dashed(Page(6), 0xFBF5E6, 0.55, 2.4, 2.2);
    return page += Pin(Rule::high, Rule::low,
                       At({280, 8}, sheet.Size(0.8),
                          Group({Fern(0, Turn(88, 74), 10, moss, 12),
                                 Tape({0, 9}, 12, {22, 7}, 0xD9A03A, Print::plain)})));
}

} // namespace

Theme ScrapbookTheme() {
    const Drawing corner = Group({Fill(Svg("M0 0 13 0 0 13 Z"), 0x332A24),
                                  Stroke(Svg("M9.9 1.3 1.3 9.9"), {0xC7A47A, 0.7}, 0.25)});
    const Point beyond(4.1, 4.1);
    return {
        .name = "Scrapbook",
        .title_face = "Dancing Script",
        .example = {"Our summer", {0, 4, 2, 3, 1, 5, 6}},
        .border = Kraft,
        .cover_area = {{40, 54}, {257, 192}},
        .title_height = 29,
        .title_margins = {36, 8},
        .page_area = {{14, 14}, {268, 196}},
        .detail = {0, page_height},
        .pace = Pace::playful,
        .page_number = ink,
        .page_number_foot = 7,
        .cover_frame = Frame("Corners",
                             Card(0xFAF4E6, {0x20160C, 0.42}, 3.4) +=
                             AtCorners(-beyond, photo_size + beyond, corner),
                             Mat(4.1)),
        .frames = {},
        .title = Ticket("Title", ink, 0xFAF4E6),
        .text = TextFrame("Note", ink, Fill(Plate(4, 3), cream), Plate(4, 3)),
        .caption = Caption("Caption", ink, cream),
        .clip_art = {Recolourable(
            moss, ClipArt("Pressed Fern", Group({Fern(0, Turn(70, 300), 16, moss, 14),
                                                 KeepsColour(Tape(Turn(70, 34), -8, {84, 26},
                                                                  0xD9A03A, Print::plain))})))}};
}

} // namespace art
