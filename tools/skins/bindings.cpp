// The pictures of the binding dialog: those on its buttons, and the previews, which show the first
// pages of an album as they are printed, with the folds and the edges that are bound.

#include <cmath>

#include "albumist/skins/bindings.h"
#include "tools/skins/families.h"

namespace skins {
namespace {

constexpr Size binding_button_size = {48, 48};
constexpr Size binding_preview_size = {118, 108};

enum class Bound { none, left, top };

// A box of a page's proportions around a point.
Box PageAround(vwd_point centre, double long_side, bool portrait) {
    const double short_side = 2 * std::round(long_side * 0.71 / 2);
    const double width = portrait ? short_side : long_side;
    const double height = portrait ? long_side : short_side;
    return {centre.x - width / 2, centre.y - height / 2, width, height};
}

// The first or second of two pages that meet at their long sides, or at their short ones.
Box Half(Box box, bool side_by_side, int which) {
    double& start = side_by_side ? box.x : box.y;
    double& length = side_by_side ? box.width : box.height;
    length /= 2;
    start += which * length;
    return box;
}

// Marks in a row between two points, across the line or along it.
void DrawMarks(Easel& easel, vwd_point from, vwd_point to, double step, vwd_point mark,
               Colour colour) {
    const bool down = from.x == to.x;
    const double length = down ? to.y - from.y : to.x - from.x;
    const int count = static_cast<int>(length / step);
    const double width = down ? mark.x : mark.y;
    const double height = down ? mark.y : mark.x;
    for (int i = 0; i < count; i++) {
        const double along = std::round(length / 2 + (i - (count - 1) / 2.0) * step);
        const vwd_point at = {from.x + (down ? 0 : along), from.y + (down ? along : 0)};
        easel.Fill(RoundedBox({at.x - width / 2, at.y - height / 2, width, height},
                              std::min(width, height) / 2),
                   colour);
    }
}

// The left or upper edge of a box, or the one opposite.
std::pair<vwd_point, vwd_point> EdgeOf(const Box& box, bool left, bool opposite = false) {
    const vwd_point end = {box.x + box.width, box.y + box.height};
    if (left)
        return {{opposite ? end.x : box.x, box.y}, {opposite ? end.x : box.x, end.y}};
    return {{box.x, opposite ? end.y : box.y}, {end.x, opposite ? end.y : box.y}};
}

void DrawRings(Easel& easel, const Box& page, Bound bound, Colour colour, bool opposite = false) {
    const auto [from, to] = EdgeOf(page, bound == Bound::left, opposite);
    if (bound != Bound::none)
        DrawMarks(easel, from, to, 6, {6, 2}, colour);
}

void DrawFold(Easel& easel, const Box& sheet, bool side_by_side, Colour colour) {
    const auto [from, to] = EdgeOf(Half(sheet, side_by_side, 1), side_by_side);
    DrawMarks(easel, from, to, 5, {1, 3}, colour);
}

// ---- Buttons

void DrawBoundPage(Easel& easel, bool portrait, Bound bound, Colour colour) {
    const Box page = PageAround(easel.bounds().centre(), 34, portrait);
    easel.PaintBox(page, 2, {white, off});
    easel.PaintBox(page.Inset(6), 1, {colour == off ? line : slate});
    DrawRings(easel, page, bound, colour);
}

void DrawPagesOnSheet(Easel& easel, bool portrait, int pages) {
    const Box sheet = PageAround(easel.bounds().centre(), 36, portrait == (pages == 1));
    easel.PaintBox(sheet, 2, {white, off});
    for (int i = 0; i < pages; i++)
        easel.PaintBox(pages == 1 ? sheet.Inset(5) : Half(sheet, portrait, i).Inset(4), 1, {slate});
    if (pages == 2)
        DrawFold(easel, sheet, portrait, off);
}

// Two folded sheets from above: one on the other, or one in the other.
void DrawFolding(Easel& easel, bool portrait, bool nested, Colour colour) {
    const char* folds = nested ? "M38 10 L10 24 L38 38 M38 17 L24 24 L38 31"
                               : "M38 10 L10 16 L38 22 M38 26 L10 32 L38 38";
    easel.Placed(Turned(portrait ? 0 : 90, easel.bounds().centre()),
                 [&] { easel.Stroke(ParseFigures(folds).lines, colour, 1.5); });
}

void AddBindingButtons(Collection& collection, const BindingPictures& ids, bool portrait) {
    const auto add = [&](const BindingPictures::Pair& pair, auto draw) {
        collection.AddPicture(pair.usual, binding_button_size, [&](Easel& e) { draw(e, accent); });
        if (pair.disabled != pair.usual)
            collection.AddPicture(pair.disabled, binding_button_size,
                                  [&](Easel& e) { draw(e, off); });
    };
    add(ids.none, [&](Easel& e, Colour c) { DrawBoundPage(e, portrait, Bound::none, c); });
    add(ids.left, [&](Easel& e, Colour c) { DrawBoundPage(e, portrait, Bound::left, c); });
    add(ids.top, [&](Easel& e, Colour c) { DrawBoundPage(e, portrait, Bound::top, c); });
    add(ids.one_page, [&](Easel& e, Colour) { DrawPagesOnSheet(e, portrait, 1); });
    add(ids.two_pages, [&](Easel& e, Colour) { DrawPagesOnSheet(e, portrait, 2); });
    add(ids.sequential, [&](Easel& e, Colour c) { DrawFolding(e, portrait, false, c); });
    add(ids.interleaved, [&](Easel& e, Colour c) { DrawFolding(e, portrait, true, c); });
}

// ---- Previews

class BindingPreview {
public:
    BindingPreview(Easel& easel, Collection& collection, bool portrait)
        : easel_(easel), collection_(collection), portrait_(portrait) {
        easel.Cover(canvas);
    }

    // With both sides printed, the back of the first sheet lies beside its front.
    void LooseSheets(bool both_sides) {
        const Box first = PageAround({45, 47}, 66, portrait_);
        const Box second = PageAround({73, 61}, 66, portrait_);
        if (both_sides) {
            easel_.Placed(Turned(7, second.centre()), [&] { Sheet(second, 2); });
            easel_.Placed(Turned(-6, first.centre()), [&] { Sheet(first, 1); });
            return;
        }
        for (double shift : {4, 0, -4})
            Sheet(PageAround({middle.x + shift, middle.y + shift}, 78, portrait_), 1);
    }

    // Opened behind its first sheet, whose back is blank unless both sides are printed.
    void OpenAlbum(bool both_sides, Bound bound) {
        const bool side_by_side = bound == Bound::left;
        const double page = side_by_side == portrait_ ? 66 : side_by_side ? 52 : 48;
        Box spread = PageAround(middle, page, portrait_);
        spread =
            side_by_side ? spread.Inset(-spread.width / 2, 0) : spread.Inset(0, -spread.height / 2);
        Sheet(Half(spread, side_by_side, 0), both_sides ? 2 : blank);
        Sheet(Half(spread, side_by_side, 1), both_sides ? 3 : 2);
        DrawRings(easel_, Half(spread, side_by_side, 1), bound, accent);
    }

    // Folded with the print outside. Where the binding crosses the fold, the second page is turned.
    void TwoOnOneSide(Bound bound) {
        const Box sheet = PageAround(middle, 92, !portrait_);
        const bool across_fold = (bound == Bound::left) != portrait_;
        FoldedSheet(sheet, 1, 2, across_fold);
        DrawFold(easel_, sheet, portrait_, slate);
        DrawRings(easel_, sheet, bound, accent);
        if (!across_fold)
            DrawRings(easel_, sheet, bound, accent, true);
    }

    // The outside and the inside of the first sheet, which is bound in its fold.
    void TwoOnBothSides(bool nested) {
        const int last = nested ? 8 : 4;
        const vwd_point apart = portrait_ ? vwd_point{14, 25} : vwd_point{26, 10};
        const Box outside = PageAround({middle.x - apart.x, middle.y - apart.y}, 66, !portrait_);
        const Box inside = PageAround({middle.x + apart.x, middle.y + apart.y}, 66, !portrait_);
        FoldedSheet(outside, last, 1);
        FoldedSheet(inside, 2, last - 1);
        for (const Box& sheet : {outside, inside})
            DrawRings(easel_, Half(sheet, portrait_, 1), portrait_ ? Bound::left : Bound::top,
                      accent);
    }

    // Folded twice.
    void FourOnOneSide(Bound bound) {
        const Box sheet = PageAround(middle, 96, portrait_);
        Sheet(sheet, blank);
        const bool left = bound == Bound::left;
        const int numbers[2][2] = {{4, left ? 1 : 3}, {left ? 3 : 1, 2}};
        for (int row = 0; row < 2; row++) {
            for (int column = 0; column < 2; column++)
                Page(Half(Half(sheet, false, row), true, column), numbers[row][column],
                     (left ? row : column) == 1);
        }
        DrawFold(easel_, sheet, !left, slate);
        DrawRings(easel_, Half(sheet, left, 1), bound, accent);
    }

private:
    static constexpr int blank = 0;
    static constexpr vwd_point middle = {binding_preview_size.width / 2,
                                         binding_preview_size.height / 2};

    void Sheet(const Box& box, int page) {
        easel_.Fill(RoundedBox({box.x + 1, box.y + 2, box.width, box.height}, 1), ink, 40);
        easel_.PaintBox(box, 0, {white, off});
        if (page != blank)
            Page(box, page);
    }

    void FoldedSheet(const Box& box, int first, int second, bool second_upside_down = false) {
        Sheet(box, blank);
        Page(Half(box, portrait_, 0), first);
        Page(Half(box, portrait_, 1), second, second_upside_down);
    }

    // A photo with the page's number under it.
    void Page(const Box& box, int number, bool upside_down = false) {
        constexpr const char* photos[] = {"dunes", "evening", "fjord", "poppies"};
        constexpr double margin = 6;
        constexpr double number_room = 12;
        easel_.Placed(Turned(upside_down ? 180 : 0, box.centre()), [&] {
            easel_.Photo(collection_.Photo(photos[number % std::size(photos)]),
                         {box.x + margin, box.y + margin - 1, box.width - 2 * margin,
                          box.height - margin - number_room});
            easel_.BoldText(std::to_string(number), {box.centre().x, box.y + box.height - 4}, 9,
                            ink);
        });
    }

    Easel& easel_;
    Collection& collection_;
    bool portrait_;
};

void AddBindingPreviews(Collection& collection, bool portrait) {
    const auto add = [&](bool both_sides, const std::string& ending, auto draw) {
        const std::string name = std::string(both_sides ? "BIND_DUPLEX_" : "BIND_SIMPLEX_") +
                                 (portrait ? "PORTRAIT_" : "LANDSCAPE_") + ending;
        collection.AddJpeg(name, binding_preview_size, [&](Easel& easel) {
            draw(BindingPreview(easel, collection, portrait));
        });
    };
    for (bool both : {false, true}) {
        add(both, "1PG_NONE", [&](BindingPreview p) { p.LooseSheets(both); });
        add(both, "1PG_LEFT", [&](BindingPreview p) { p.OpenAlbum(both, Bound::left); });
        add(both, "1PG_TOP", [&](BindingPreview p) { p.OpenAlbum(both, Bound::top); });
    }
    add(true, "2PG_SEQ", [](BindingPreview p) { p.TwoOnBothSides(false); });
    add(true, "2PG_INTLV", [](BindingPreview p) { p.TwoOnBothSides(true); });
    add(false, "2PG_LEFT", [](BindingPreview p) { p.TwoOnOneSide(Bound::left); });
    add(false, "2PG_TOP", [](BindingPreview p) { p.TwoOnOneSide(Bound::top); });
    add(false, "4PG_LEFT", [](BindingPreview p) { p.FourOnOneSide(Bound::left); });
    add(false, "4PG_TOP", [](BindingPreview p) { p.FourOnOneSide(Bound::top); });
}

} // namespace

void AddBindings(Collection& collection) {
    for (bool portrait : {true, false}) {
        AddBindingButtons(collection, portrait ? portrait_bindings : landscape_bindings, portrait);
        AddBindingPreviews(collection, portrait);
    }
}

} // namespace skins
