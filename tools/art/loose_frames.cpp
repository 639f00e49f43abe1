// Photo frames that belong to no theme, and the masks.
#include "tools/art/theme.h"

namespace art {

namespace {

constexpr Colour shade = {0x20160C, 0.32}, rose = 0xF3B9B4, oak = 0xC49A62, slate = 0x5C7FAA;

Kit Film() {
    Path rows;
    for (const double y : {-5.5, 85.5})
        rows += Line({{-1, y}, {122, y}});
    Drawing holes = Ruled(rows, black, 4.6);
    holes.dashes = {0, 3.4, 4.5};
    const Path strip = Rectangle({-4, -11}, {124, 91});
    return Frame("Film", Group({Outside(holes, Fill(strip, 0x1B1A1C)), PhotoOn(0x1B1A1C)}), strip);
}

Kit Scallop() {
    return Frame("Scallop",
                 Group({Dashed(MatSides(4.5), rose, 7, 0.01, 6.4), Fill(Mat(4.5), rose),
                        Dashed(Mat(3), white, 0.9, 0.01, 2.6), PhotoOn(rose)}),
                 Mat(8));
}

Kit Oak() {
    Drawing frame =
        Group({Shadow(Mat(13), shade),
               Blend(Mat(13), {Mix(oak, white, 0.15), Mix(oak, 0x503010, 0.2)}, {up * 80.0, 120})});
    Random random(1);
    for (double margin = 8.4; margin < 13; margin += random.Between(0.25, 0.7))
        frame += Ruled(Mat(margin), {0x6A4420, random.Between(0.06, 0.24)}, 0.18);
    frame +=
        AtCorners({-13, -13}, {133, 93}, Stroke(Line({{0.1, 0.1}, {5, 5}}), {0x503010, 0.4}, 0.15));
    frame += Fill(Mat(8), 0xF8F6F0);
    frame += Ruled(Mat(7.7), black.Faded(0.12), 0.6);
    frame += Blend(Mat(0.7), {0xBDB8AC, white}, {up * 80.0, 0});
    return Frame("Oak", frame += Photo(), Mat(13));
}

// What the two ends of a channel's range become.
struct Ramp {
    double from, to;
};

// A photo whose L, a and b each go through a straight line.
Kit Toned(std::string name, std::string_view type, Colour paper, Ramp L, Ramp a, Ramp b) {
    const auto channel = [](std::string n, double low, double high, Ramp ramp) {
        const double slope = (ramp.to - ramp.from) / (high - low);
        return "yends" + n + "=[array " + Real(ramp.from) + "," + Real(ramp.to) + "],cutoffs" + n +
               "=[array " + Real(low) + "," + Real(high) + "],coeffs" + n + "=[array " +
               Real(ramp.from - slope * low) + "," + Real(slope) + ",0.0,0.0],";
    };
    const std::string curves =
        "type=" + Quoted(type) +
        R"(,cspace="Lab",en_flags=[array 1,1,1,0],swap_flags=[array 0,1,2,3],)" +
        channel("0", 0, 100, L) + channel("1", -128, 128, a) + channel("2", -128, 128, b);
    return Frame(std::move(name),
                 Group({Shadow(Mat(3.5), shade), Fill(Mat(3.5), paper), Filter(curves, 0, Photo()),
                        Ruled(Mat(0), paper, 0.8)}),
                 Mat(3.5));
}

// A mask is drawn round a square photo, so that it fills the shorter side of any other.
Kit Mask(std::string name, const Path& outline) {
    const Path placed = Put(outline, {50, 50}, 50);
    const Drawing shape =
        Pin(Rule::stretch, Rule::stretch, Marked("bounding_box=1", Fill(placed, black)));
    return {"frames", "photo frame", std::move(name), Combined("in", shape, Photo({100, 100}))};
}

Path Flower() {
    Path petals = Circle(0, 0.75);
    for (int angle = 0; angle < 360; angle += 45)
        petals += Circle(Turn(angle, 0.69), 0.31);
    return petals;
}

} // namespace

Kits LooseFrames() {
    const Drawing sharpened =
        Filter(R"(type="sharpen",strength=0.8,tol1=0.0,tol2=0.0,)", 0.6, Photo());
    const Colour face = Mix(slate, white, 0.55);
    const Drawing bevel = Group({Shadow(Mat(4.5), shade), Fill(Mat(4.5), face), PhotoOn(white),
                                 EdgeStroke(Mat(0.6), white, slate, 1)});
    return {Frame("White", Card(white, shade, 3.5), Mat(3.5)),
            Frame("Black", Group({Fill(Mat(3), 0x1B1A1C), PhotoOn(white)}), Mat(3)),
            Frame("Shadow", Group({Shadow(Mat(0), shade.Faded(1.6), 3.4), Photo()}), Mat(0)),
            Film(),
            Recolourable(rose, Scallop()),
            Oak(),
            Frame("Soft Edge", Combined("in", Blur(7, Fill(Mat(-7), black)), Photo()), Mat(0)),
            Recolourable(face, Frame("Bevel", bevel, Mat(4.5))),
            Toned("Faded", "curves", 0xF7EFDD, {16, 96}, {-61, 67}, {-53, 75}),
            Toned("Silver", "contbrite", white, {0, 100}, {0, 0}, {0, 0}),
            Toned("Sepia", "chromakey", 0xF7EFDD, {8, 96}, {3, 3}, {16, 16}),
            Frame("Crisp",
                  Group({Fill(Mat(1.6), white), Ruled(Mat(1.6), 0x2A2C30, 0.25), sharpened}),
                  Mat(1.8))};
}

Kits Masks() {
    return {Mask("Circle", Circle(0, 1)),
            Mask("Flower", Flower()),
            Mask("Heart", Heart()),
            Mask("Hexagon", Star(0, 1, 3, 1)),
            Mask("Star", Star(0, 1.05, 5, 0.56)),
            Frame("Rounded", Inside(RoundedMat(0, 12), Photo()), Mat(0))};
}

} // namespace art
