// Botanical: leaves, ferns and daisies, one before the other, on deep green.
#include "tools/art/theme.h"

namespace art {

namespace {

constexpr Colour cream = 0xF3EEDD, fresh = 0x8FB473, yellow = 0xE9C46A, eye = 0xE0A93B;

Drawing Thicket(int seed) {
    const Foliage far = {0x2C5439, 10, 33, 0.24, false, 0x4C7F58};
    return Group({Sprig({-6, -4}, Turn(12, 126), -16, far, seed),
                  Sprig({-6, -4}, Turn(80, 112), 12, far, seed + 1),
                  Sprig(0, Turn(48, 54), -10, {0x3F7351, 6, 28, 0.25}, seed + 2),
                  Fern({12, -2}, Turn(102, 106), -30, fresh, 14),
                  Fern({-2, 12}, Turn(-12, 112), 26, 0x76A366, 15),
                  Berries({4, 4}, Turn(64, 44), yellow, 0xA9C08A, seed, 1.5),
                  Berries({4, 4}, Turn(24, 50), yellow, 0xA9C08A, seed + 3, 1.5),
                  Daisy({17, 14}, 8.5, cream, eye), Daisy({7, 28}, 5.5, cream, eye),
                  Daisy({32, 8}, 5, cream, eye)});
}

Drawing Garden(Sheet sheet) {
    const double size = 0.92 * sheet.Size(0.76);
    return Group({Ground(0x24432F, 0x182F24),
                  Pin(Rule::low, Rule::low, At(0, size, Thicket(sheet.seed))),
                  Pin(Rule::high, Rule::high, At(page_size, -size, Thicket(sheet.seed + 5)))});
}

Drawing Wreath() {
    const auto half = [](int seed) {
        return Sprig(-10, Turn(8, 250), 150, {0x6F9A62, 16, 44, 0.22}, seed);
    };
    return Group({half(1), Mirrored(half(2), 0)});
}

} // namespace

Theme BotanicalTheme() {
    return {.name = "Botanical",
            .title_face = "EB Garamond 12",
            .example = {"The Garden Year", {0, 4, 5, 1, 2, 3, 6}},
            .border = Garden,
            .cover_area = {{46, 58}, {251, 184}},
            .title_height = 41,
            .title_margins = {42, 20},
            .page_area = {{24, 21}, {273, 189}},
            .page_number = cream,
            .cover_frame = Frame("Cream Card", Card(cream, {0x08120C, 0.55}), Mat(2.8)),
            .frames = {},
            .title = BareText("Title", cream),
            .text = VeiledText("Text", 0xE4E6CC, {0x1E392A, 0.75}),
            .caption = Caption("Caption", 0x24432F, cream),
            .clip_art = {
                Recolourable(fresh, ClipArt("Fern", Fern(0, Turn(40, 260), 30, fresh, 18))),
                ClipArt("Daisy", Daisy(0, 100, 0xFBF7EC, eye)),
                ClipArt("Sunflower", Daisy(0, 100, 0xF7BE3B, 0x6A4420, 17)),
                Recolourable(fresh, ClipArt("Leaf", Leaf(0, Turn(40, 240), {fresh}))),
                Recolourable(fresh,
                             ClipArt("Sprig", Sprig(0, Turn(40, 200), 30, {0x6F9A62, 8, 70}, 3))),
                Recolourable(fresh, ClipArt("Wreath", Wreath()))}};
}

} // namespace art
