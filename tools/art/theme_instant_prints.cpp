// Instant Prints: prints with a deep foot, taped to dotted paper.
#include "tools/art/theme.h"

namespace art {

namespace {

constexpr Colour ink = 0x2F4548, yellow = 0xE9B44C, coral = 0xE58F7B, teal = 0x5F9EA0;

Drawing DotGrid(Sheet) {
    return Ground(0xDCE6E4, 0xC9D8D6) +=
           Tiled(Page(), Tile({7, 7}, Fill(Circle({3.5, 3.5}, 0.42), {0x5F7F80, 0.45})));
}

Kit TapedPrint(std::string name, Colour tape, Print print, double angle) {
    const Path card = Mat(4.5, 12);
    return Recolourable(
        tape,
        Frame(std::move(name),
              Group({Shadow(card, {0x182226, 0.36}, 3.2),
                     Blend(card, {white, 0xF4F2EC}, {80.0 * up, 0}), Photo(),
                     Ruled(Mat(0), black.Faded(0.15), 0.25),
                     Pin(Rule::inner, Rule::high, Tape({60, 85}, angle, {34, 9.5}, tape, print))}),
              card));
}

Kit Strip(std::string name, Colour colour, Print print) {
    return Recolourable(colour, ClipArt(std::move(name), Tape(0, 8, {200, 54}, colour, print)));
}

} // namespace

Theme InstantPrintsTheme() {
    const Kit first = TapedPrint("Yellow Tape", yellow, Print::stripes, 3);
    return {.name = "Instant Prints",
            .border = DotGrid,
            .cover_area = {{38, 48}, {259, 192}},
            .title_height = 27,
            .page_area = {{10, 10}, {287, 198}},
            .playful = true,
            .cover_frame = first,
            .frames = {first, TapedPrint("Coral Tape", coral, Print::dots, -4),
                       TapedPrint("Teal Tape", teal, Print::plain, 2)},
            .title = BareText("Title", ink),
            .text = TextFrame("Note", ink, Fill(Plate(4, 3), white), Plate(4, 3)),
            .caption = Caption("Caption", ink, white.Faded(0)),
            .clip_art = {Strip("Striped Tape", yellow, Print::stripes),
                         Strip("Dotted Tape", coral, Print::dots),
                         Strip("Plain Tape", teal, Print::plain)}};
}

} // namespace art
