// Seaside: waves run up a beach.
#include "tools/art/theme.h"

namespace art {

namespace {

constexpr Colour navy = 0x1E4E6B, coral = 0xEE7F63, gull = 0x5D8CA3, shell = 0xF6C9B4;

Drawing Sky(Sheet sheet) {
    const auto cloud = [](Point at, double radius) {
        return Afloat(Cloud(at, radius, white.Faded(0.95), white.Faded(0.25)));
    };
    Drawing sky = Ground(0xD3EAEF, 0xFFF7E8);
    if (sheet.cover)
        sky += Pin(Rule::high, Rule::high, Sun({279, 191}, 12));
    sky += cloud({14, 140}, 24);
    sky += cloud({288, 158}, 22);
    sky += cloud(sheet.cover ? Point(42, 118) : Point(226, 196), 14);
    return sky += Pin(Rule::low, Rule::high,
                      At(up * page_height, sheet.Size(0.7),
                         Group({Gull({17, -26}, 6, gull), Gull({31, -15}, 4, gull)})));
}

Drawing Beach(Sheet sheet) {
    const double size = sheet.Size(0.55), phase = sheet.seed - 1;
    const auto level = [](Drawing drawing) {
        return Follow(Rule::stretch, Rule::low, std::move(drawing));
    };
    const auto water = [&](double height, int crests, Colour colour) {
        return level(Blend(Wave(height * size, 1.8 * size + 0.4, crests, 10 - 2 * crests + phase),
                           {colour, Mix(colour, white, 0.45)},
                           {up * height * size, up * (height - 22) * size}));
    };
    Drawing page = Sky(sheet);
    page += water(58, 5, 0xB7DFDD);
    page += Pin(Rule::low, Rule::low, At(0, size, Boat({sheet.cover ? 25.0 : 19.0, 53}, 17)));
    if (sheet.cover)
        page += Pin(Rule::high, Rule::low, Lighthouse({275, 53}, 58));
    page += water(49, 4, 0x7FC4C9);
    page += water(39, 3, 0x4A9FB5);
    page += level(Fill(Wave(30 * size, 2.6 * size, 3, 4 + phase), white.Faded(0.9)));
    page += level(Blend(Wave(27 * size, 2.6 * size, 3, 4.25 + phase), {0xEBD5AA, 0xF7E9CB},
                        {up * 28.0 * size, up * 10.0 * size}));
    Random random(sheet.seed);
    Path grains;
    for (int i = 0; i < 260; i++)
        grains += Speck({random.Between(0, page_width), random.Between(0, 21 * size)});
    page += level(Stroke(grains, {0xB89760, 0.45}, 0.45));
    page +=
        Pin(Rule::low, Rule::low, At(0, sheet.Size(0.7), Shell({18, 6}, Turn(70, 11), 0xF8DCC8)));
    return page += Pin(Rule::high, Rule::low,
                       At(page_width, sheet.Size(0.7),
                          Group({Starfish({-22, 13}, Turn(70, 11), coral),
                                 Shell({-43, 5}, Turn(108, 10), shell)})));
}

} // namespace

Theme SeasideTheme() {
    return {
        .name = "Seaside",
        .title_face = "Dancing Script",
        .example = {"By the Sea", {4, 2, 6, 3, 1, 0, 5}},
        .border = Beach,
        .cover_area = {{50, 42}, {247, 172}},
        .title_height = 188,
        .title_margins = {42, 5},
        .page_area = {{21, 30}, {276, 196}},
        .page_number = navy,
        .cover_frame = Frame("White Card", Card(white, {0x20160C, 0.3}), Mat(2.8)),
        .frames = {},
        .title = BareText("Title", navy),
        .text = TextFrame("Text", navy, Fill(Plate(4, 2.5, 2), white.Faded(0.85)), Plate(4, 2.5)),
        .caption = Caption("Caption", navy, white.Faded(0.9)),
        .clip_art = {Recolourable(coral, ClipArt("Starfish", Starfish(0, Turn(78, 100), coral))),
                     Recolourable(0xF3AE94, ClipArt("Shell", Shell(0, Turn(96, 112), 0xF3AE94))),
                     Recolourable(coral, ClipArt("Boat", Boat(0, 125))), ClipArt("Sun", Sun(0, 40)),
                     Recolourable(coral, ClipArt("Lighthouse", Lighthouse(0, 300))),
                     ClipArt("Gulls", Group({Gull(0, 66, gull), Gull({90, 50}, 42, gull)}))}};
}

} // namespace art
