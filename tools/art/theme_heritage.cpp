// Heritage: a cloth binding, tooled in gold.
#include "tools/art/theme.h"

namespace art {

namespace {

constexpr Colour cloth = 0x0F2F35, lining = 0x123940, gold = 0xD4B26A, ink = 0xE3C887;

Drawing Binding(Sheet sheet) {
    Drawing scales;
    for (const Point at : Points{{8, 16}, {0, 8}, {16, 8}, {8, 0}, {0, -8}, {16, -8}}) {
        scales += Fill(Circle(at, 8), lining);
        scales += Stroke(Circle(at, 7.9) + Circle(at, 5.8) + Circle(at, 3.6), gold.Faded(0.5), 0.2);
    }
    const double margin = sheet.cover ? 17 : 10, inner = margin + 2.2;
    return Group({Ground(cloth, cloth), Tiled(Page() + Page(margin), Tile({16, 16}, scales)),
                  Ruled(Page(margin), gold, 0.7), Ruled(Page(inner), gold, 0.25),
                  AtCorners({inner, inner}, page_size - Point(inner, inner),
                            sheet.cover ? Fan(19, gold, 0.3, 8) : Fan(10, gold, 0.3, 5))});
}

// As an ornament it is only lines; on its own its folds are gilded.
Drawing OpenFan(double radius) {
    constexpr int folds = 8;
    Drawing fan;
    for (int i = 0; i < folds; i++) {
        const Point from = Turn(90.0 * i / folds), to = Turn(90.0 * (i + 1) / folds);
        const Path fold =
            Polygon({from * 0.3, from * 0.9, Turn(90 * (i + 0.5) / folds), to * 0.9, to * 0.3});
        fan += Fill(Put(fold, 0, radius), gold.Faded(i % 2 ? 0.75 : 0.4));
        fan += Ruled(Put(fold, 0, radius), gold, radius / 70);
    }
    return fan += Fill(Put(Svg("M0 0 L.27 0 C.27 .149 .149 .27 0 .27 Z"), 0, radius), gold);
}

Path Stepped(const Path& rectangle, double step) {
    Points corners;
    Point along = step;
    for (const Vertex& corner : rectangle[0].vertices) {
        for (const Point way : {up, 1.0 + up, Point(1)})
            corners.push_back(corner.at + along * way);
        along *= up;
    }
    return Polygon(corners);
}

} // namespace

Theme HeritageTheme() {
    const Drawing frame =
        Group({Fill(Stepped(Mat(3.2), 3.6), cloth), Ruled(Stepped(Mat(3.2), 3.6), gold, 0.5),
               Ruled(Mat(1.5), gold, 0.22), Inside(Stepped(Mat(0), 3), Photo())});
    const Path plaque = Stepped(Plate(6, 3.5), 1.6);
    return {.name = "Heritage",
            .title_face = "EB Garamond 12",
            .example = {"Golden Years", {3, 1, 5, 2, 4, 7, 0}},
            .border = Binding,
            .cover_area = {{46, 57}, {251, 180}},
            .title_height = 38,
            .title_margins = {40, 22},
            .page_area = {{22, 21}, {275, 189}},
            .detail = {0, 90},
            .pace = Pace::stately,
            .page_number = ink,
            .page_number_foot = 13,
            .cover_number_foot = 20,
            .cover_frame = Frame("Stepped", frame, Mat(3.5)),
            .frames = {},
            .title = BareText("Title", ink),
            .text = TextFrame("Plaque", ink, Group({Fill(plaque, cloth), Ruled(plaque, gold, 0.3)}),
                              plaque),
            .caption = Caption("Caption", ink, cloth.Faded(0.92)),
            .clip_art = {Recolourable(gold, ClipArt("Fan", At(0, Turn(45), OpenFan(150))))}};
}

} // namespace art
