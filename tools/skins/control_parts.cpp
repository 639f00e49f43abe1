// The parts of controls and windows that are more than an icon: caption buttons, check boxes, the
// arrows of spin controls and scroll bars, the slider, grips.

#include "tools/skins/families.h"
#include "tools/skins/icons.h"

namespace skins {
namespace {

constexpr double small_arrow = 0.75;

// In a run of four.
enum RunPlace { run_normal, run_hover, run_pressed, run_disabled, run_length };

void AddRunOfFour(Collection& collection, int first, Size size,
                  const std::function<void(Easel&, int place)>& draw) {
    for (int place = 0; place < run_length; place++)
        collection.AddPicture(first + place, size, [&](Easel& easel) { draw(easel, place); });
}

void AddCaptionButton(Collection& collection, int first, const Icon& icon, Colour hover,
                      Colour pressed, Colour on_disc) {
    AddRunOfFour(collection, first, {32, 32}, [&](Easel& easel, int place) {
        const Colour colours[] = {ink, on_disc, on_disc, off};
        easel.Cover(ground);
        if (place == run_hover || place == run_pressed)
            easel.PaintDisc(easel.bounds().centre(), 26, {place == run_hover ? hover : pressed});
        DrawIcon(easel, icon, colours[place]);
    });
}

void AddChecks(Collection& collection) {
    static constexpr Paint paints[] = {{white, off}, {white, accent}, {press, accent}, {accent},
                                       {accent},     {slate},         {ground, hair}};
    for (int state = 0; state < 7; state++) {
        const bool checked = state >= 3 && state <= 5;
        collection.AddPicture(IDB_CHECK + state, {16, 16}, [&](Easel& easel) {
            easel.PaintBox(easel.bounds(), 4, paints[state]);
            if (checked)
                DrawIcon(easel, icons::tick, white);
        });
        collection.AddPicture(IDB_RADIO + state, {16, 16}, [&](Easel& easel) {
            easel.PaintDisc(easel.bounds().centre(), 16, paints[state]);
            if (checked)
                easel.PaintDisc(easel.bounds().centre(), 6, {white});
        });
    }
}

// These buttons have no frame, so the picture brings that of a choice along.
void AddOrientation(Collection& collection, int first, const Icon& icon) {
    static constexpr Paint paints[] = {
        {}, {tint}, {press}, {tint, accent}, {press, accent}, {press, accent}, {}};
    static constexpr Colour colours[] = {ink, ink, accent, accent, accent, accent, off};
    for (int state = 0; state < 7; state++) {
        collection.AddPicture(first + state, {28, 28}, [&](Easel& easel) {
            easel.PaintBox(easel.bounds(), 6, paints[state]);
            DrawIcon(easel, icon, colours[state]);
        });
    }
}

// One half of the right end of a push box, which lies at `box` as seen from this picture.
void AddSpinArrow(Collection& collection, int first, Size size, const Box& box, const Icon& icon,
                  double arrow_y) {
    AddRunOfFour(collection, first, size, [&](Easel& easel, int place) {
        constexpr Colour fills[] = {white, tint, press, white};
        constexpr Colour colours[] = {ink, ink, accent, off};
        easel.Cover(ground);
        easel.PaintBox(box, 6, {fills[place], line});
        DrawIcon(easel, icon, colours[place], {6, arrow_y}, small_arrow);
    });
}

void AddScrollArrow(Collection& collection, int first, const Icon& icon, Colour track) {
    AddRunOfFour(collection, first, {16, 16}, [&](Easel& easel, int place) {
        easel.Cover(track);
        if (place != run_disabled)
            DrawIcon(easel, icon, place == run_normal ? off : ink, easel.bounds().centre(),
                     small_arrow);
    });
}

void AddBoxOnWhite(Collection& collection, int id, Size size, const Box& box, double radius,
                   Colour colour) {
    collection.AddPicture(id, size, [&](Easel& easel) {
        easel.Cover(white);
        easel.PaintBox(box, radius, {colour});
    });
}

void AddSlider(Collection& collection) {
    constexpr Box pill = {0, 0, 21, 11};
    AddBoxOnWhite(collection, IDB_SLIDER_THUMB, {21, 11}, pill, 5.5, accent);
    AddBoxOnWhite(collection, IDB_SLIDER_THUMB_HOVER, {21, 11}, pill, 5.5, accent);
    AddBoxOnWhite(collection, IDB_SLIDER_THUMB_PRESSED, {21, 11}, pill, 5.5, slate);
    // Three slices of one rod with round ends.
    AddBoxOnWhite(collection, IDB_SLIDER_CHANNEL_TOP, {4, 2}, {0, 0, 4, 5}, 2, line);
    AddBoxOnWhite(collection, IDB_SLIDER_CHANNEL, {4, 1}, {0, -2, 4, 5}, 2, line);
    AddBoxOnWhite(collection, IDB_SLIDER_CHANNEL_BOTTOM, {4, 2}, {0, -3, 4, 5}, 2, line);
    // Photos grow as the thumb goes down.
    collection.AddPicture(IDB_SIZE_WEDGE, {18, 64}, [](Easel& easel) {
        easel.Cover(white);
        easel.Fill(ParseFigures("M0 0 H2 L18 64 H0 Z").lines, press);
    });
}

void AddMarks(Collection& collection) {
    AddBoxOnWhite(collection, IDB_MENU_SEPARATOR, {1, 5}, {0, 2, 1, 1}, 0, hair);
    collection.AddPicture(IDB_SIZE_GRIP, {16, 16}, [](Easel& easel) {
        easel.Cover(ground);
        for (int row = 0; row < 3; row++)
            for (int column = 2 - row; column < 3; column++)
                easel.Fill(RoundedBox({2.0 + 4 * column, 2.0 + 4 * row, 2, 2}), off);
    });
    // Stretched along the bar, the dot becomes a short line.
    collection.AddPicture(IDB_SPLITTER_BAR, {64, 6}, [](Easel& easel) {
        easel.Cover(canvas);
        easel.Fill(RoundedBox({31, 2, 2, 2}), off);
    });
    collection.AddPicture(IDB_SELECT_FIRST, {24, 24}, [](Easel& easel) {
        easel.Cover(ground);
        DrawIcon(easel, icons::pointer, slate);
    });
    collection.AddPicture(IDB_EFFECT_BADGE, {16, 16}, [](Easel& easel) {
        easel.Cover(accent);
        DrawIcon(easel, icons::themes, white, easel.bounds().centre(), 2.0 / 3);
    });
}

} // namespace

void AddControlParts(Collection& collection) {
    AddCaptionButton(collection, IDB_MINIMISE, icons::minimise, tint, press, ink);
    AddCaptionButton(collection, IDB_MAXIMISE, icons::maximise, tint, press, ink);
    AddCaptionButton(collection, IDB_RESTORE, icons::restore, tint, press, ink);
    AddCaptionButton(collection, IDB_CLOSE, icons::close, red, slate, white);
    AddChecks(collection);
    AddOrientation(collection, IDB_PORTRAIT, icons::portrait);
    AddOrientation(collection, IDB_LANDSCAPE, icons::landscape);
    AddSpinArrow(collection, IDB_SPIN_UP, {14, 12}, {-10, 0, 24, 24}, icons::arrow_up, 7);
    AddSpinArrow(collection, IDB_SPIN_DOWN, {14, 11}, {-10, -13, 24, 24}, icons::down, 4);
    AddScrollArrow(collection, IDB_VIEW_UP, icons::arrow_up, canvas);
    AddScrollArrow(collection, IDB_VIEW_DOWN, icons::down, canvas);
    AddScrollArrow(collection, IDB_TRAY_LEFT, icons::arrow_left, tray);
    AddScrollArrow(collection, IDB_TRAY_RIGHT, icons::arrow_right, tray);
    AddScrollArrow(collection, IDB_LIST_UP, icons::arrow_up, white);
    AddScrollArrow(collection, IDB_LIST_DOWN, icons::down, white);
    AddSlider(collection);
    AddMarks(collection);
}

} // namespace skins
