#include "albumist/settings/render_map.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "albumist/settings/exceptions.h"
#include "albumist/settings/printer/record.h"

namespace booklet_patterns {
namespace {

using enum PRT_Placement::Turn;
using enum PRT_Placement::Column;
using enum PRT_Placement::Row;
using enum PP_Orientation;
using enum ASG_Binding;

// Four slots: those of the front, then those of the back. One side of two pages uses two.
using Formulas = std::array<PRT_PageFormula, 4>;
using Placements = std::array<PRT_Placement, 4>;

constexpr Formulas two_in_order = {{{0, 2, 0}, {0, 2, 1}}};
constexpr Formulas four_in_order = {{{0, 4, 0}, {0, 4, 1}, {0, 4, 2}, {0, 4, 3}}};
constexpr Formulas folded_singly = {{{0, 2, 0}, {0, 2, 3}, {0, 2, -1}, {0, 2, 0}}};
constexpr Formulas nested = {{{0, 1, 0}, {2, -1, -1}, {0, 1, 0}, {2, -1, -1}}};

constexpr PRT_Placement Upper(PRT_Placement::Turn turn) {
    return {turn, full_width, upper_half};
}
constexpr PRT_Placement Lower(PRT_Placement::Turn turn) {
    return {turn, full_width, lower_half};
}
constexpr PRT_Placement Left(PRT_Placement::Turn turn) {
    return {turn, left_half, full_height};
}
constexpr PRT_Placement Right(PRT_Placement::Turn turn) {
    return {turn, right_half, full_height};
}

// Half of an ordinary sheet lies the other way than the whole, so its pages are turned. Half of a
// sheet that is more than twice as long as wide does not.
struct Folding {
    Placements ordinary;
    Placements long_sheet;
};

constexpr Folding standing_left = {{Lower(turned_left), Upper(turned_left)},
                                   {Upper(upright), Lower(upside_down)}};
constexpr Folding standing_top = {{Lower(turned_left), Upper(turned_right)},
                                  {Upper(upright), Lower(upright)}};
constexpr Folding lying_left = {{Left(turned_left), Right(turned_right)},
                                {Left(upright), Right(upright)}};
constexpr Folding lying_top = {{Left(turned_left), Right(turned_left)},
                               {Right(upright), Left(upside_down)}};
constexpr Folding standing_both_sides = {
    {Upper(turned_left), Lower(turned_left), Lower(turned_left), Upper(turned_left)},
    {Lower(upright), Upper(upright), Upper(upright), Lower(upright)}};
constexpr Folding lying_both_sides = {
    {Right(turned_left), Left(turned_left), Left(turned_left), Right(turned_left)},
    {Right(upright), Left(upright), Left(upright), Right(upright)}};

constexpr Placements quarters_left = {{{upright, right_half, upper_half},
                                       {upside_down, right_half, lower_half},
                                       {upside_down, left_half, lower_half},
                                       {upright, left_half, upper_half}}};
constexpr Placements quarters_top = {{{upright, left_half, lower_half},
                                      {upside_down, right_half, lower_half},
                                      {upside_down, right_half, upper_half},
                                      {upright, left_half, upper_half}}};

struct Pattern {
    PRT_RenderMap::Booklet booklet;
    Formulas formulas;
    Folding folding;
};

constexpr Pattern patterns[] = {
    {{2, false, portrait, left}, two_in_order, standing_left},
    {{2, false, portrait, top}, two_in_order, standing_top},
    {{2, false, landscape, left}, two_in_order, lying_left},
    {{2, false, landscape, top}, two_in_order, lying_top},
    {{2, true, portrait, left}, folded_singly, standing_both_sides},
    {{2, true, portrait, left_interleaved}, nested, standing_both_sides},
    {{2, true, landscape, top}, folded_singly, lying_both_sides},
    {{2, true, landscape, top_interleaved}, nested, lying_both_sides},
    {{4, false, portrait, left}, four_in_order, {quarters_left, quarters_left}},
    {{4, false, portrait, top}, four_in_order, {quarters_top, quarters_top}},
    {{4, false, landscape, left}, four_in_order, {quarters_left, quarters_left}},
    {{4, false, landscape, top}, four_in_order, {quarters_top, quarters_top}},
};

const Pattern& Find(PRT_RenderMap::Booklet booklet) {
    if (booklet.pages_per_side == 4) // Folded twice, a sheet shows one side only.
        booklet.two_sided = false;
    const auto found = std::ranges::find(patterns, booklet, &Pattern::booklet);
    if (found == std::end(patterns))
        ASG_RaiseAlbumTypeException();
    return *found;
}

} // namespace
} // namespace booklet_patterns

// ---- Slots

PRT_Slot::PRT_Slot(PRT_PageFormula page, PRT_Placement place, ASG_Size sheet)
    : formula(page), placement(place) {
    const double middle_x = sheet.width / 2;
    const double middle_y = sheet.height / 2;
    const double width = place.column == PRT_Placement::full_width ? sheet.width : middle_x;
    const double height = place.row == PRT_Placement::full_height ? sheet.height : middle_y;

    const UT_Matrix turns[] = {
        {}, {0, 1, -1, 0, width, 0}, {-1, 0, 0, -1, width, height}, {0, -1, 1, 0, 0, height}};
    matrix = turns[place.turn];

    if (place.column == PRT_Placement::left_half) {
        clip.xmax = middle_x;
    } else if (place.column == PRT_Placement::right_half) {
        clip.xmin = middle_x;
        matrix.tx += middle_x;
    }
    if (place.row == PRT_Placement::lower_half) {
        clip.ymax = middle_y;
    } else if (place.row == PRT_Placement::upper_half) {
        clip.ymin = middle_y;
        matrix.ty += middle_y;
    }
}

bool PRT_Slot::operator==(const PRT_Slot& other) const {
    return formula == other.formula && matrix.GetElements() == other.matrix.GetElements() &&
           clip == other.clip;
}

// ---- The map

RC_Ptr<PRT_RenderMap> PRT_RenderMap::Make(const Booklet& booklet, ASG_Size sheet) {
    if (booklet.pages_per_side == 1)
        return nullptr;
    const booklet_patterns::Pattern& pattern = booklet_patterns::Find(booklet);
    const bool is_long = sheet.height > 2 * sheet.width || sheet.width > 2 * sheet.height;
    const auto& placements = is_long ? pattern.folding.long_sheet : pattern.folding.ordinary;

    const int per_side = pattern.booklet.pages_per_side;
    Slots front;
    Slots back;
    for (int i = 0; i < per_side * (pattern.booklet.two_sided ? 2 : 1); i++)
        (i < per_side ? front : back).emplace_back(pattern.formulas[i], placements[i], sheet);
    return RC_Make<PRT_RenderMap>(std::move(front), std::move(back));
}

const PRT_RenderMap::Slots& PRT_RenderMap::SlotsForSide(int side) const {
    return side % 2 != 0 && !back_.empty() ? back_ : front_;
}

std::vector<int> PRT_RenderMap::PagesForSide(int side, int sides) const {
    std::vector<int> pages;
    for (const PRT_Slot& slot : SlotsForSide(side))
        pages.push_back(slot.formula.Page(side, sides));
    return pages;
}

int PRT_RenderMap::SheetsForPages(int pages) const {
    const int slots = static_cast<int>(front_.size());
    const int sides = (pages + slots - 1) / slots;
    // The second page of a folded sheet is on its back, however few pages its front has.
    for (int side = 0; side < sides; side++) {
        if (std::ranges::count(PagesForSide(side, sides), pages - 1) > 0)
            return sides;
    }
    return pages > 0 ? sides + 1 : 0;
}

bool PRT_RenderMap::IsRotatedInPrint() const {
    using std::numbers::pi;
    if (front_.empty())
        return false;
    const double angle = std::fabs(std::fmod(front_[0].matrix.Decompose().rotation, pi));
    return angle > pi / 4 && angle < 3 * pi / 4;
}

bool PRT_RenderMap::Equals(const PRT_RenderMap& other) const {
    return front_ == other.front_ && back_ == other.back_;
}

ici::Value PRT_RenderMap::SlotBounds(const PRT_Clip& clip) {
    const std::pair<const char*, std::optional<double>> lines[] = {
        {"xmin", clip.xmin}, {"ymin", clip.ymin}, {"xmax", clip.xmax}, {"ymax", clip.ymax}};
    ASG_Record bounds = ASG_Record::Make();
    for (const auto& [key, line] : lines) {
        if (line)
            bounds.Set(key, *line);
    }
    return bounds.ToScript();
}

ici::Value PRT_RenderMap::MakeScriptHandle() const {
    return RC_Make<PRT_RenderMap>(front_, back_)->GetScriptObject();
}
