// The pictures with photos in them, which lie about as white-edged prints: the splash and the
// pictures of the export. Also those that stand in for artwork without a picture of its own.

#include <algorithm>
#include <cmath>

#include "tools/skins/families.h"
#include "tools/skins/icons.h"

namespace skins {
namespace {

constexpr Size splash_size = {448, 240};
constexpr Size export_size = {180, 180};
constexpr Size default_art_size = {102, 102};

// Faint boxes, each larger than the one before, add up to a soft edge.
void DrawShadow(Easel& easel, const Box& box, double radius = 0) {
    constexpr int layers = 8;
    constexpr int layer_alpha = 5;
    for (int layer = 0; layer < layers; layer++) {
        const double spread = 0.6 * layer - 1;
        Box shadow = box.Inset(-spread);
        shadow.y += 1.5;
        easel.Fill(RoundedBox(shadow, radius + spread + 1), platform::black, layer_alpha);
    }
}

void DrawPrint(Easel& easel, const Bitmap& photo, const Box& box, double degrees = 0) {
    const double edge = std::max(2.0, std::round(std::max(box.width, box.height) / 31));
    easel.Placed(Turned(degrees, box.centre()), [&] {
        DrawShadow(easel, box);
        // The edge lies over the photo, whose own outline would be jagged when it is turned.
        easel.Photo(photo, box.Inset(edge - 1));
        easel.PaintBox(box, 0, {{}, white, edge});
    });
}

void DrawSplash(Easel& easel, Collection& collection) {
    DrawPrint(easel, collection.Photo("fjord"), {30, 48, 150, 106}, -8);
    DrawPrint(easel, collection.Photo("dunes"), {268, 48, 150, 106}, 7);
    DrawPrint(easel, collection.Photo("evening"), {131, 22, 186, 128});
    easel.BoldText("Albumist", {easel.bounds().centre().x, 210}, 30, caption_text);
}

// The window of a web browser, with three dots in its title.
void DrawBrowser(Easel& easel, const Box& box) {
    constexpr double radius = 6;
    DrawShadow(easel, box, radius);
    easel.PaintBox(box, radius, {ground, line});
    easel.Fill(RoundedBox({box.x + 1, box.y + 15, box.width - 2, 1}), line);
    for (int dot = 0; dot < 3; dot++)
        easel.PaintDisc({box.x + 10 + 8 * dot, box.y + 8}, 4, {off});
}

// One page beside the small pictures of all.
void DrawWebAlbum(Easel& easel, Collection& collection) {
    DrawBrowser(easel, {10, 26, 160, 128});
    DrawPrint(easel, collection.Photo("evening"), {20, 58, 102, 76});
    double top = 52;
    for (const char* name : {"evening", "fjord", "dunes"}) {
        DrawPrint(easel, collection.Photo(name), {130, top, 32, 25});
        top += 32;
    }
}

// Pages that lead on to each other.
void DrawWebPages(Easel& easel, Collection& collection) {
    DrawBrowser(easel, {34, 18, 136, 116});
    DrawBrowser(easel, {10, 40, 144, 122});
    DrawPrint(easel, collection.Photo("fjord"), {30, 64, 104, 72});
    DrawIcon(easel, icons::arrow_left, accent, {70, 149});
    DrawIcon(easel, icons::arrow_right, accent, {94, 149});
}

void DrawPile(Easel& easel, Collection& collection) {
    DrawPrint(easel, collection.Photo("alps"), {18, 26, 104, 74}, -10);
    DrawPrint(easel, collection.Photo("dunes"), {60, 48, 104, 74}, 9);
    DrawPrint(easel, collection.Photo("evening"), {28, 80, 112, 80}, -3);
}

void DrawFolder(Easel& easel, Collection& collection) {
    const auto back = "M20 56 Q20 50 26 50 H66 L76 60 H154 Q160 60 160 66 V140 H20 Z";
    easel.Fill(ParseFigures(back).lines, slate);
    DrawPrint(easel, collection.Photo("fjord"), {32, 42, 88, 66}, -9);
    DrawPrint(easel, collection.Photo("evening"), {62, 46, 88, 66}, 7);
    easel.PaintBox({20, 96, 140, 56}, 6, {accent});
}

void DrawSizes(Easel& easel, Collection& collection) {
    const Bitmap& photo = collection.Photo("evening");
    DrawPrint(easel, photo, {44, 26, 124, 88});
    DrawPrint(easel, photo, {26, 76, 84, 60});
    DrawPrint(easel, photo, {12, 118, 50, 36});
}

void AddDefaultArt(Collection& collection, int id, const Icon& icon) {
    const Drawing drawing = [&](Easel& easel) {
        easel.Cover(mist);
        DrawIcon(easel, icon, off, easel.bounds().centre(), 2);
    };
    collection.AddJpeg(id, default_art_size, drawing, JfifType);
}

} // namespace

void AddPrints(Collection& collection) {
    using Scene = void (*)(Easel&, Collection&);
    const auto on_canvas = [&](Scene scene) {
        return [&collection, scene](Easel& easel) {
            easel.Cover(canvas);
            scene(easel, collection);
        };
    };
    collection.AddJpeg(IDB_SPLASH, splash_size, on_canvas(DrawSplash), JfifType);

    constexpr std::pair<int, Scene> exports[] = {
        {IDB_EXPORT_WEB_ALBUM, DrawWebAlbum}, {IDB_EXPORT_WEB_ALBUM_PROGRESS, DrawWebAlbum},
        {IDB_EXPORT_WEB_PAGES, DrawWebPages}, {IDB_EXPORT_WEB_PAGES_PROGRESS, DrawWebPages},
        {IDB_EXPORT_PICTURES, DrawPile},      {IDB_EXPORT_PICTURES_PROGRESS, DrawPile},
        {IDB_EXPORT_FOLDER, DrawFolder},      {IDB_EXPORT_QUALITY, DrawSizes},
    };
    for (const auto& [id, scene] : exports)
        collection.AddJpeg(id, export_size, on_canvas(scene));

    AddDefaultArt(collection, IDB_DEFAULT_PHOTO_FRAME, icons::frame);
    AddDefaultArt(collection, IDB_DEFAULT_PAGE_BORDER, icons::border);
    AddDefaultArt(collection, IDB_DEFAULT_TEXT_FRAME, icons::label);
}

} // namespace skins
