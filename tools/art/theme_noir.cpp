// Noir: a gallery wall at night.
#include "tools/art/theme.h"

namespace art {

namespace {

constexpr Colour ink = 0xEDEAE3, silver = 0xB9B4A8;

Drawing Wall(Sheet sheet) {
    Drawing wall = Ground(0x1D1E22, 0x131417);
    if (sheet.cover)
        wall += Ruled(Page(9), 0x55534E, 0.3);
    return wall;
}

} // namespace

Theme NoirTheme() {
    const Drawing mat = Group(
        {Fill(Mat(4.5), 0xF6F4EF), Blend(Mat(0.7), {0xBDB8AC, white}, {80.0 * up, 0}), Photo()});
    return {.name = "Noir",
            .title_face = "EB Garamond 12",
            .example = {"Evening Light", {3, 1, 6, 4, 7, 2, 0}},
            .border = Wall,
            .cover_area = {{30, 50}, {267, 191}},
            .title_height = 30,
            .title_margins = {14, 12},
            .page_area = {{13, 13}, {284, 197}},
            .pace = Pace::stately,
            .page_number = ink,
            .cover_frame = Frame("Bevelled Mat", mat, Mat(4.5)),
            .frames = {Frame("Keyline", Group({Ruled(Mat(1.6), silver, 0.38), Photo()}), Mat(1.8))},
            .title = BareText("Title", ink),
            .text = VeiledText("Text", silver, {0x18191D, 0.75}),
            .caption = Caption("Caption", ink, {0x131417, 0.8}),
            .clip_art = {ClipArt(
                "Sparkles",
                Fill(Sparkle(0, 80) + Sparkle({80, 60}, 36) + Sparkle({70, -55}, 22), silver))}};
}

} // namespace art
