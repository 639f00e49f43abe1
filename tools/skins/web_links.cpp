// The buttons and ornaments of exported web pages, as GIF files. All are drawn on white; where the
// web album has another ground, its style multiplies the two.

#include "tools/skins/families.h"
#include "tools/skins/gif_file.h"
#include "tools/skins/icons.h"

namespace skins {
namespace {

constexpr Icon to_first = {"M7 7 V17 M16 7 L11 12 L16 17"};
constexpr Icon to_previous = {"M14.5 7 L9.5 12 L14.5 17"};
constexpr Icon play_show = {"M8 6 L18 12 L8 18 Z"};
constexpr Icon pause_show = {"r 7 6 3 12 0.5; r 14 6 3 12 0.5"};

constexpr int stripe_height = 4;

void AddGif(Collection& collection, const char* name, Size size, const Drawing& drawing) {
    const Bitmap picture = Draw(size, 1, [&](Easel& easel) {
        easel.Cover(white);
        drawing(easel);
    });
    collection.AddFile("GIF", name, GifFile(picture));
}

Drawing Showing(Icon icon, Colour colour) {
    return [=](Easel& easel) { DrawIcon(easel, icon, colour); };
}

// The buttons of plain web pages stand in pairs, the wider one outside.
void AddPageLinks(Collection& collection) {
    const auto add = [&](const char* name, int width, double left, Icon icon) {
        AddGif(collection, name, {width, 47}, [&](Easel& easel) {
            const Box box = {left, 8, 32, 32};
            easel.PaintBox(box, 6, {white, line});
            DrawIcon(easel, icon, accent, box.centre());
        });
    };
    add("EW_FIRST_LINK", 50, 15, to_first);
    add("EW_PREV_LINK", 38, 3, to_previous);
    add("EW_NEXT_LINK", 38, 3, Mirrored(to_previous));
    add("EW_LAST_LINK", 50, 3, Mirrored(to_first));
}

// The four corners around the thumbnail of the page that is shown.
void AddIndicators(Collection& collection) {
    constexpr Size size = {13, 10};
    const auto add = [&](const char* name, std::string_view corner) {
        AddGif(collection, name, size,
               [&](Easel& easel) { easel.Stroke(ParseFigures(corner).lines, accent, 2); });
    };
    add("EWFM_TOP_LEFT_INDICATOR", "M4 9 V7 Q4 3 8 3 H11");
    add("EWFM_TOP_RIGHT_INDICATOR", "M9 9 V7 Q9 3 5 3 H2");
    add("EWFM_BOTTOM_LEFT_INDICATOR", "M4 1 V3 Q4 7 8 7 H11");
    add("EWFM_BOTTOM_RIGHT_INDICATOR", "M9 1 V3 Q9 7 5 7 H2");
    AddGif(collection, "EWFM_BLANK_INDICATOR", size, [](Easel&) {});
}

// They point the way along the column of thumbnails.
void AddAlbumArrows(Collection& collection) {
    AddGif(collection, "EWFM_FIRST_ARROW", {30, 23}, Showing(TurnedBy(90, to_first), accent));
    AddGif(collection, "EWFM_PREV_ARROW", {30, 19}, Showing(TurnedBy(90, to_previous), accent));
    AddGif(collection, "EWFM_NEXT_ARROW", {30, 19}, Showing(TurnedBy(270, to_previous), accent));
    AddGif(collection, "EWFM_LAST_ARROW", {30, 23}, Showing(TurnedBy(270, to_first), accent));
}

void AddTopBar(Collection& collection) {
    const Drawing stripe = [](Easel& easel) {
        easel.Fill(RoundedBox({0, 0, easel.bounds().width, stripe_height}), accent);
    };
    AddGif(collection, "EWFM_TOPBAR_TOP_LEFT_ARTWORK", {42, 13}, stripe);
    AddGif(collection, "EWFM_TOPBAR_TOP_ARTWORK", {751, 13}, stripe);
    AddGif(collection, "EWFM_TOPBAR_BOTTOM_ARTWORK", {958, 18}, [](Easel& easel) {
        const Box box = easel.bounds();
        easel.Fill(RoundedBox({0, box.height - 1, box.width, 1}), line);
    });
    AddGif(collection, "EWFM_TOPBAR_LEFT_ARTWORK", {42, 55}, [](Easel& easel) {
        const Box tile = {2, 9, 38, 38};
        easel.PaintBox(tile, 9, {accent});
        DrawIcon(easel, icons::album, white, tile.centre());
    });

    constexpr Size button = {24, 29};
    AddGif(collection, "EWFM_TOPBAR_SLIDESHOW_BUTTON_UP", button, Showing(play_show, ink));
    AddGif(collection, "EWFM_TOPBAR_SLIDESHOW_BUTTON_OVER", button, Showing(play_show, accent));
    AddGif(collection, "EWFM_TOPBAR_SLIDESHOW_BUTTON_DOWN", button, Showing(pause_show, accent));
    // The page writes the caption on it.
    AddGif(collection, "EWFM_TOPBAR_WEBLINK_BUTTON", {153, 38}, [](Easel& easel) {
        easel.PaintBox(easel.bounds(), 6, {white, line});
        DrawIcon(easel, icons::undo, ink, {21, 19});
    });
}

} // namespace

void AddWebLinks(Collection& collection) {
    AddPageLinks(collection);
    AddIndicators(collection);
    AddAlbumArrows(collection);
    AddTopBar(collection);
}

} // namespace skins
