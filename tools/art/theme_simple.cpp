// Simple: white paper, and nothing but a short rule under the title.
#include "tools/art/theme.h"

namespace art {

namespace {

constexpr Colour ink = 0x2A2C30, accent = 0xC8553D;

Drawing Paper(Sheet) {
    return Ground(white, white);
}

} // namespace

Theme SimpleTheme() {
    const Drawing rule =
        Follow(Rule::inner, Rule::low, Ruled(Line({{25, -2}, {35, -2}}), accent, 0.35));
    return {
        .name = "Simple",
        .title_face = "League Spartan",
        .example = {"The North", {4, 0, 5, 1, 3, 2, 6}},
        .border = Paper,
        .cover_area = {{26, 50}, {271, 192}},
        .title_height = 28,
        .title_margins = {12, 6},
        .page_area = {{14, 14}, {283, 196}},
        .detail = {{-24, -24}, 150}, // White paper shows by its corner.
        .page_number = ink,
        .cover_frame =
            Frame("Hairline", Group({Photo(), Ruled(Mat(0), black.Faded(0.14), 0.15)}), Mat(0)),
        .frames = {},
        .title = TextFrame("Title", ink, rule, Plate(1, 3.2)),
        .text = VeiledText("Text", ink, white.Faded(0.8)),
        .caption = Caption("Caption", ink, white.Faded(0.9)),
        .clip_art = {Recolourable(accent, ClipArt("Heart", Fill(Put(Heart(), 0, 100), accent)))}};
}

} // namespace art
