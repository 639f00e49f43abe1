// Winter: snow falls on firs, by night on the cover and by day inside.
#include "tools/art/theme.h"

namespace art {

namespace {

constexpr Colour night = 0x16274A, slate = 0x5C7FAA, ice = 0x8FB4DC;

Drawing Snowfall(Sheet sheet) {
    const auto clear_of_title = [&](Point p) {
        return !sheet.cover || std::abs(p.real() - page_width / 2) > 70 ||
               std::abs(p.imag() - 184) > 13;
    };
    Drawing snow;
    for (const int size : {1, 2, 3}) {
        Path specks;
        for (const Point at : Scatter(sheet.seed + size, 150 / size, 9, clear_of_title))
            specks += Speck(at);
        snow += Stroke(specks, white.Faded(0.45 + 0.12 * size), 0.55 * size);
    }
    constexpr std::pair<Point, double> flakes[] = {
        {{24, 189}, 13},   {{54, 200}, 6.5}, {{13, 157}, 6},   {{274, 190}, 12},
        {{245, 200}, 6},   {{286, 158}, 7},  {{27, 128}, 4.5}, {{274, 128}, 4},
        {{150, 204}, 3.5}, {{96, 203}, 3.5}, {{200, 203}, 3}};
    for (const auto& [at, radius] : flakes) {
        // Inside, the photos reach further out, and white alone would vanish.
        const Point place =
            sheet.cover ? at : at + (at - page_size / 2.0) * (radius > 4 ? 0.06 : 0);
        const Colour colour = sheet.cover || sheet.seed % 2 ? white.Faded(0.95) : slate.Faded(0.7);
        snow += Afloat(Snowflake(place, radius * sheet.Size(0.75), colour, sheet.seed));
        sheet.seed++;
    }
    return Follow(Rule::stretch, Rule::stretch, snow);
}

// What is drawn for the left side of the page, there and on the right.
Drawing OnBothSides(const Drawing& left, const Drawing& right) {
    return Group(
        {Pin(Rule::low, Rule::low, left), Mirrored(Pin(Rule::low, Rule::low, right), page_width)});
}

Drawing Snowscape(Sheet sheet) {
    const double size = sheet.Size(0.62);
    Random random(sheet.seed);
    const auto forest = [&] {
        Drawing firs;
        for (double x = 0; x < 70; x += 8)
            firs += Fir({x, 22}, random.Between(26, 38) - x * 0.2,
                        sheet.cover ? 0x31507F : 0xB4CAE2, false);
        return At(0, size, firs);
    };
    const auto firs = [&](double height) {
        const Colour colour = sheet.cover ? Colour(0x14284A) : slate;
        return At(
            0, size,
            Group({Fir({10, 12}, height, colour, true), Fir({29, 12}, height * 0.7, colour, true),
                   Fir({43, 12}, height * 0.42, colour, true)}));
    };
    const auto drift = [&](double level, double phase, Colour top, Colour bottom) {
        return Follow(
            Rule::stretch, Rule::low,
            Blend(Wave(level * size, 2.5 * size, 2, phase), {top, bottom}, {up * level * size, 0}));
    };
    const Drawing far = forest();
    Drawing page = Group({sheet.cover ? Ground(night, 0x4A6C9B) : Ground(0xBFD4EB, 0xE9F0F8),
                          Snowfall(sheet), OnBothSides(far, forest()),
                          drift(27, 1, sheet.cover ? 0xC9DBEE : 0xFFFFFF, 0xDDE8F4),
                          OnBothSides(firs(68), firs(60))});
    if (sheet.cover)
        page += Pin(Rule::high, Rule::low, Cabin({236, 13}, 21));
    return page += drift(15, 3.5, white, 0xF1F6FB);
}

} // namespace

Theme WinterTheme() {
    return {.name = "Winter",
            .title_face = "EB Garamond 12",
            .example = {"First Snow", {7, 4, 6, 1, 3, 0, 2}},
            .border = Snowscape,
            .cover_area = {{50, 38}, {247, 166}},
            .title_height = 183,
            .title_margins = {40, 14},
            .page_area = {{22, 24}, {275, 190}},
            .detail = {0, page_height},
            .page_number = night,
            .cover_frame = Frame("White Card", Card(white, night.Faded(0.28)), Mat(2.8)),
            .frames = {},
            .title = BareText("Title", white),
            .text = TextFrame("Text", night, Fill(Plate(4, 2.5, 1.5), white.Faded(0.85)),
                              Plate(4, 2.5)),
            .caption = Caption("Caption", night, white.Faded(0.9)),
            .clip_art = {Recolourable(slate, ClipArt("Snowflake", Snowflake(0, 100, slate, 1))),
                         Recolourable(ice, ClipArt("Ice Star", Snowflake(0, 100, ice, 6))),
                         Recolourable(0x2C5439, ClipArt("Fir", Fir(0, 340, 0x2C5439, true))),
                         ClipArt("Cabin", Cabin(0, 165))}};
}

} // namespace art
