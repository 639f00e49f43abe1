// Instant Prints: prints with a deep foot, taped to dotted paper, among stickers.
#include "tools/art/theme.h"

namespace art {

namespace {

constexpr Colour ink = 0x2F4548, yellow = 0xE9B44C, coral = 0xE58F7B, teal = 0x5F9EA0;

Drawing Sticker(Path outline, Colour colour, double size) {
    constexpr Colour dusk = {0x182226, 0.14};
    const Path below = Put(outline, Point(0.03, -0.06) * size);
    const Drawing shade = Outlined(Fill(below, dusk), dusk, 0.36 * size, Rim::instead);
    return Group(
        {shade, Outlined(Fill(std::move(outline), colour), white, 0.34 * size, Rim::under)});
}

Drawing HeartSticker(Point at, Point reach) {
    return Sticker(Put(Heart(), at, reach / up), coral, std::abs(reach));
}

Drawing StarSticker(Point at, double radius, Colour colour, double angle) {
    return Sticker(Star(at, radius, 5, 0.52, angle), colour, radius);
}

Drawing Notebook(Sheet sheet) {
    const double size = sheet.Size(0.66);
    const Drawing below =
        Group({Tape({9, 15}, -42, {74, 12}, teal, Print::dots),
               Tape({19, 22}, -36, {46, 8}, yellow, Print::plain),
               HeartSticker({17, 58}, Turn(104, 7.5)), StarSticker({31, 73}, 4.2, yellow, 76)});
    const Drawing above =
        Group({Tape({-12, -13}, -40, {70, 12}, coral, Print::stripes),
               StarSticker({-19, -52}, 7.5, yellow, 100), StarSticker({-32, -39}, 4, teal, 70)});
    return Group({Ground(0xDCE6E4, 0xC9D8D6),
                  Tiled(Page(), Tile({7, 7}, Fill(Circle({3.5, 3.5}, 0.42), {0x5F7F80, 0.45}))),
                  Pin(Rule::low, Rule::low, At(0, size, below)),
                  Pin(Rule::high, Rule::high, At(page_size, size, above))});
}

Kit TapedPrint(std::string name, Colour tape, Print print, double angle, Drawing under = {}) {
    const Path card = Mat(4.5, 12);
    under += Shadow(card, {0x182226, 0.36}, 3.2);
    under += Blend(card, {white, 0xF4F2EC}, {80.0 * up, 0});
    under += PhotoOn(0xF1F0EC);
    under += Pin(Rule::inner, Rule::high, Tape({60, 85}, angle, {34, 9.5}, tape, print));
    return Recolourable(tape, Frame(std::move(name), std::move(under), card));
}

// The corners of two more prints peep out.
Drawing Pile() {
    const Point middle(60, 34);
    Drawing pile;
    for (const double angle : {4.5, -3.0}) {
        const Path card = Put(Put(Mat(4.5, 12), -middle), middle, Turn(angle));
        pile += Shadow(card, {0x182226, 0.28}, 2);
        pile += Fill(card, angle > 0 ? 0xEDEBE4 : 0xF7F5F0);
    }
    return pile;
}

Kit Strip(std::string name, Colour colour, Print print) {
    return Recolourable(colour, ClipArt(std::move(name), Tape(0, 8, {200, 54}, colour, print)));
}

} // namespace

Theme InstantPrintsTheme() {
    return {.name = "Instant Prints",
            .title_face = "Dancing Script",
            .example = {"Good days", {2, 0, 3, 4, 1, 5, 6}},
            .border = Notebook,
            .cover_area = {{42, 50}, {255, 190}},
            .title_height = 27,
            .title_margins = {36, 5},
            .page_area = {{12, 10}, {285, 198}},
            .pace = Pace::playful,
            .page_number = ink,
            .cover_frame = TapedPrint("Pile", yellow, Print::stripes, 3, Pile()),
            .frames = {TapedPrint("Yellow Tape", yellow, Print::stripes, 3),
                       TapedPrint("Coral Tape", coral, Print::dots, -4),
                       TapedPrint("Teal Tape", teal, Print::plain, 2)},
            .title = BareText("Title", ink),
            .text = TextFrame("Note", ink, Fill(Plate(4, 3), white), Plate(4, 3)),
            .caption = Caption("Caption", ink, white.Faded(0)),
            .clip_art = {
                Strip("Striped Tape", yellow, Print::stripes),
                Strip("Dotted Tape", coral, Print::dots), Strip("Plain Tape", teal, Print::plain),
                Recolourable(coral, ClipArt("Heart Sticker", HeartSticker(0, Turn(98, 85)))),
                Recolourable(yellow, ClipArt("Star Sticker", StarSticker(0, 88, yellow, 98)))}};
}

} // namespace art
