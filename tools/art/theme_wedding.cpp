// Wedding: roses and eucalyptus over a double rule of gold.
#include "tools/art/theme.h"

namespace art {

namespace {

constexpr Colour ink = 0x8A6A34, gold = 0xB8924A, pale_gold = 0xE6CF94, blush = 0xF2B9B6;

Drawing Invitation(Sheet sheet) {
    const double size = sheet.Size(0.62);
    const double margin = sheet.cover ? 9 : 10.5;
    const Point corner = Point(15, 15) * sheet.Size(0.85);
    return Group({Ground(0xFDFAF5, 0xFDFAF5), Ruled(Page(margin), gold, 0.45),
                  Ruled(Page(margin + 2), gold, 0.18),
                  Pin(Rule::low, Rule::low, At(corner, size * 0.92, Bouquet(sheet.seed))),
                  Pin(Rule::high, Rule::high,
                      At(page_size - corner, -size * 0.85, Bouquet(sheet.seed + 7)))});
}

Kit Oval() {
    const Point centre = photo_size / 2.0;
    const Path rim = Ellipse(centre, 62.6, 42.6);
    return Frame(
        "Oval",
        Follow(Rule::stretch, Rule::stretch,
               Group({Fill(rim, white),
                      BlendStroke(rim, {gold, pale_gold, gold}, {0, centre, photo_size}, 0.55),
                      Inside(Ellipse(centre, 60, 40), Photo())})),
        Mat(3));
}

} // namespace

Theme WeddingTheme() {
    const Drawing line = Card(white, {0x6A5030, 0.18}, 2.6) +=
        BlendStroke(Mat(1.1), {gold, pale_gold}, {80.0 * up, 120}, 0.5);
    const Foliage eucalyptus = {0x93A896, 7, 52, 0.4, true};
    return {.name = "Wedding",
            .title_face = "Dancing Script",
            .example = {"Our wedding", {1, 0, 5, 3, 4, 2, 6}},
            .border = Invitation,
            .cover_area = {{44, 58}, {253, 186}},
            .title_height = 40,
            .title_margins = {40, 26},
            .page_area = {{26, 24}, {271, 186}},
            .pace = Pace::stately,
            .page_number = 0x553D12,
            .page_number_foot = 13,
            .cover_frame = Oval(),
            .frames = {Frame("Gold Line", line, Mat(2.6))},
            .title = BareText("Title", ink),
            .text = VeiledText("Text", 0x6B5430, {0xFDFAF5, 0.8}),
            .caption = Caption("Caption", ink, {0xFDFAF5, 0.92}),
            .clip_art = {Recolourable(blush, ClipArt("Rose", Rose(0, 100, blush, 0xC97F7E, 1))),
                         ClipArt("Bouquet", At(0, 1.7, Bouquet(3))),
                         ClipArt("Eucalyptus", Sprig(0, Turn(55, 240), 24, eucalyptus, 2)),
                         Recolourable(gold, ClipArt("Berries", Berries(0, Turn(55, 220), 0xC9A660,
                                                                       gold, 4, 9)))}};
}

} // namespace art
