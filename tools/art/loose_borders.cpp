// Borders that belong to no theme.
#include "tools/art/theme.h"

namespace art {

namespace {

constexpr Colour sky = 0xBFDCEB, rose = 0xF3C9C4, red = 0xD9705F;

// The tile stands once in the kit's master objects, and the page refers to it.
Kit Patterned(std::string name, Colour base, Colour ground, Drawing tile) {
    tile = Pin(Rule::low, Rule::low, std::move(tile));
    tile.members += R"(referenced_name="tile",)";
    Drawing sheet = Tiled(Page(), {});
    sheet.children = {{.what = "reference", .members = R"(reference_of="tile",)"}};
    Kit kit = Recolourable(base, Border(std::move(name), Ground(ground, ground) += sheet));
    kit.members = "master_objects=[array " + KitText(tile) + "],";
    return kit;
}

Drawing Sunset() {
    return Follow(Rule::stretch, Rule::stretch,
                  Blend(Page(), {0xFBD9A0, 0xF5A98C, 0xC783A0, 0x5F5C95},
                        {0, up * 60.0, up * 130.0, up * page_height}));
}

// Water colour, washed over the head and the foot with a dry brush.
Drawing Brushed() {
    Random random(3);
    Drawing strokes;
    for (const auto& [colour, level] : {std::pair<Colour, double>{0x8FB8C4, 196},
                                        {0xE9B7A2, 178},
                                        {0xE9B7A2, 9},
                                        {0x8FB8C4, 27}}) {
        const double start = random.Between(-30, 30), end = page_width + random.Between(-60, 10);
        Path hairs;
        for (int i = 0; i < 70; i++) {
            const double y = level + random.Between(-13, 13);
            hairs +=
                Line({{start + random.Between(-14, 14), y}, {end + random.Between(-26, 26), y}});
        }
        strokes += Stroke(hairs, colour.Faded(0.2), 1.1);
    }
    return Ground(0xFCFAF5, 0xFCFAF5) +=
           Follow(Rule::stretch, Rule::outer, Blur(5, strokes, "motion_blur"));
}

Drawing Lights() {
    constexpr Colour colours[] = {0xF6C667, 0xF09A5B, 0xE7788F};
    const auto density = [](Point p) { return std::abs(p.imag() - page_height / 2) / 70 - 0.5; };
    Random random(5);
    Drawing lights = {.members = R"(op="plusc",)"};
    for (const Point at : Scatter(4, 44, 12, density)) {
        const double radius = random.Between(4, 14);
        const Colour colour = colours[lights.children.size() % 3].Faded(random.Between(0.18, 0.5));
        lights +=
            Afloat(Combined("plusw", Blur(radius * 0.12, Fill(Circle(at, radius * 0.88), colour)),
                            Fill(Circle(at, radius * 0.7), colour.Faded(0.2))));
    }
    return Ground(0x1F1A33, 0x3A2238) += lights;
}

// The picture is square and larger than any page, which shows its middle.
Drawing HandmadePaper() {
    return Ground(0xF4EEE0, 0xF4EEE0) +=
           Marked(R"(map_restrict="aspect grow")",
                  Follow(Rule::stretch, Rule::stretch,
                         {.what = "image",
                          .members =
                              R"(fname="C:\\art\\borders\\classic\\paper.jpg",dh=300.0,dv=300.0,)"
                              "a=1.0,b=0.0,c=0.0,d=1.0,tx=-1.5,ty=-45.0,"}));
}

} // namespace

Kits LooseBorders() {
    const Drawing stripe =
        Tile({12, 12}, Fill(Rectangle(0, {6, 12}) + Rectangle(8.6, {9.4, 12}), white.Faded(0.55)));
    return {Recolourable(0xF6E7C6, Border("Plain", Ground(0xF6E7C6, 0xF6E7C6))),
            Patterned("Dots", rose, rose, PolkaDots(white.Faded(0.85), 14, 1.4)),
            Patterned("Stripes", sky, sky, stripe),
            Patterned("Gingham", red, white, Gingham(red.Faded(0.33), 14)),
            Border("Sunset", Sunset(), {}, {0, page_height}),
            Border("Handmade Paper", HandmadePaper()),
            Border("Brushed", Brushed(), {{16, 44}, {281, 166}}, {0, page_height}),
            Border("Lights", Lights())};
}

} // namespace art
