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
    Drawing page =
        Group({Ground(cloth, cloth), Tiled(Page() + Page(margin), Tile({16, 16}, scales)),
               Ruled(Page(margin), gold, 0.7), Ruled(Page(inner), gold, 0.25),
               AtCorners({inner, inner}, page_size - Point(inner, inner),
                         sheet.cover ? Fan(19, gold, 0.3, 8) : Fan(10, gold, 0.3, 5))});
    if (!sheet.cover)
        page += AtFoot(Outlined(Fill(Rounded({-7, 2.8}, {7, 10.4}, 3.7), cloth), gold, 0.3));
    return page;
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
    return {
        .name = "Heritage",
        .border = Binding,
        .cover_area = {{46, 57}, {251, 180}},
        .title_height = 38,
        .page_area = {{22, 21}, {275, 189}},
        .detail = {0, 90},
        .pace = Pace::stately,
        .page_number = ink,
        .cover_frame = Frame("Stepped", frame, Mat(3.5)),
        .frames = {},
        .title = BareText("Title", ink),
        .text = TextFrame("Plaque", ink, Group({Fill(plaque, cloth), Ruled(plaque, gold, 0.3)}),
                          plaque),
        .caption = Caption("Caption", ink, cloth.Faded(0.92)),
        .clip_art = {Recolourable(gold, ClipArt("Fan", At(0, Turn(45), Fan(140, gold, 3, 8))))}};
}

} // namespace art
