#include "albumist/settings/margins_computer.h"

#include "albumist/settings/album.h"

namespace {

constexpr double usual_margin = 10;
constexpr double smallest_content = 15;  // What two opposite margins leave between them.
constexpr double longest_paper = 3276.7; // That a device mode can describe.

struct MarginKeys {
    const char* album_value;
    const char* album_user_set;
    const char* preference_value;
    const char* preference_user_set;
};
constexpr MarginKeys margin_keys[] = {
    {"top", "top_user_set", "mgn_tval", "mgn_tset"},
    {"bottom", "bottom_user_set", "mgn_bval", "mgn_bset"},
    {"left", "left_user_set", "mgn_lval", "mgn_lset"},
    {"right", "right_user_set", "mgn_rval", "mgn_rset"},
};

// The pairs of opposite sides, by their first.
constexpr ASG_Side margin_pairs[] = {ASG_top, ASG_left};

bool IsNegative(double length) {
    return !UT_ApproxLessOrEqual(0, length);
}

bool IsPositive(double length) {
    return !UT_ApproxLessOrEqual(length, 0);
}

void TakeLargerOfPair(ASG_Margins& margins, ASG_Side first) {
    const ASG_Side second = OppositeSide(first);
    margins[first] = margins[second] = std::max(margins[first], margins[second]);
}

// Whether a slot reaches an edge of the sheet.
bool Touches(const PRT_Placement& slot, ASG_Side edge) {
    switch (edge) {
    case ASG_top:
        return slot.row != PRT_Placement::lower_half;
    case ASG_bottom:
        return slot.row != PRT_Placement::upper_half;
    case ASG_left:
        return slot.column != PRT_Placement::right_half;
    case ASG_right:
        return slot.column != PRT_Placement::left_half;
    }
    return false;
}

// The side of a page that faces an edge of the sheet, for each way the page may be turned.
constexpr ASG_Side side_facing_edge[4][4] = {
    {ASG_top, ASG_right, ASG_bottom, ASG_left},
    {ASG_bottom, ASG_left, ASG_top, ASG_right},
    {ASG_left, ASG_top, ASG_right, ASG_bottom},
    {ASG_right, ASG_bottom, ASG_left, ASG_top},
};

// Whose margin a side of an odd page has.
ASG_Side OnOddPage(ASG_Side side, ASG_SwapMode swap) {
    const bool across = side == ASG_left || side == ASG_right;
    const bool swapped =
        swap == (across ? ASG_SwapMode::left_and_right : ASG_SwapMode::top_and_bottom);
    return swapped ? OppositeSide(side) : side;
}

} // namespace

// ---- What is stored

void ASG_MarginsComputer::ComputeAlbumMargins() {
    Compute(AlbumMargins, {}, [&] {
        album_margins_ = album().GetMarginSettings();
        if (const ASG_Record own = ASG_Record(album_margins_).Record(own_settings_key))
            album_margins_ = ICI_Hold(own.ToScript());
    });
}

void ASG_MarginsComputer::ComputeAutomaticFlags() {
    Compute(MarginsAutomatic, {AlbumMargins}, [&] {
        for (ASG_Side side : ASG_all_sides) {
            const MarginKeys& keys = margin_keys[side];
            automatic_[side] = IsNewAlbum()
                                   ? !Preferences().IsSet(keys.preference_user_set)
                                   : !ASG_Record(album_margins_).IsSet(keys.album_user_set);
        }
    });
}

// The switches are on only for as long as somebody holds them so, whatever was stored.
void ASG_MarginsComputer::ComputeHorizontalSymmetry() {
    Compute(HorizontalSymmetry, {}, [&] { symmetric_[ASG_left / 2] = false; });
}

void ASG_MarginsComputer::ComputeVerticalSymmetry() {
    Compute(VerticalSymmetry, {}, [&] { symmetric_[ASG_top / 2] = false; });
}

ASG_Margins ASG_MarginsComputer::StoredMargins() const {
    ASG_Margins margins{};
    for (ASG_Side side : ASG_all_sides) {
        const MarginKeys& keys = margin_keys[side];
        const std::optional<double> stored =
            IsNewAlbum() ? Preferences().Float(keys.preference_value)
                         : ASG_Record(album_margins_).Float(keys.album_value);
        margins[side] = std::min(stored.value_or(usual_margin), longest_paper);
    }
    return margins;
}

// ---- What the printer allows

void ASG_MarginsComputer::ComputeSwapMode() {
    Compute(SwapMode, {PagesPerSide, DuplexOn, Binding}, swap_mode_, [&] {
        const bool pages_face = settings().GetPagesPerSide() != 1 || settings().IsDuplexOn();
        const ASG_Binding binding = settings().GetBookletBinding();
        if (!pages_face || binding == ASG_Binding::none)
            return ASG_SwapMode::none;
        return ASG_IsBoundLeft(binding) ? ASG_SwapMode::left_and_right
                                        : ASG_SwapMode::top_and_bottom;
    });
}

void ASG_MarginsComputer::ComputeEdgeMap() {
    Compute(EdgeMap, {SwapMode, RenderMap}, edges_, [&] {
        Edges edges{};
        const auto enter = [&](const PRT_Placement& placement, bool odd_page) {
            for (ASG_Side edge : ASG_all_sides) {
                const ASG_Side side = side_facing_edge[edge][placement.turn];
                if (Touches(placement, edge))
                    edges[odd_page ? OnOddPage(side, swap_mode_) : side][edge] = true;
            }
        };
        const PRT_RenderMap* map = settings().GetRenderMap();
        if (!map)
            enter({}, false);
        constexpr int sheet_sides = 2;
        for (int side = 0; map && side < sheet_sides; side++) {
            for (const PRT_Slot& slot : map->SlotsForSide(side))
                enter(slot.placement, slot.formula.Page(side, sheet_sides) % 2 != 0);
        }
        return edges;
    });
}

void ASG_MarginsComputer::ComputePageLimits() {
    Compute(PageLimits, {PrinterMargins, EdgeMap}, page_limits_, [&] {
        const ASG_Margins& printer = settings().GetPrinterMargins();
        ASG_Margins limits{};
        for (ASG_Side side : ASG_all_sides) {
            std::optional<double> limit;
            for (ASG_Side edge : ASG_all_sides) {
                if (edges_[side][edge])
                    limit = std::max(limit.value_or(printer[edge]), printer[edge]);
            }
            limits[side] = limit.value_or(0);
            lowest_[side] = std::min(limits[side], 0.0);
        }
        return limits;
    });
}

void ASG_MarginsComputer::ComputeAutomaticMargins() {
    Compute(AutomaticMargins, {PageLimits, Binding, BindingDist}, automatic_margins_, [&] {
        // A printer that reaches the edge gets no margin.
        ASG_Margins margins = page_limits_;
        for (double& margin : margins) {
            if (IsPositive(margin))
                margin = std::max(margin, usual_margin);
        }
        for (ASG_Side first : margin_pairs) {
            if (!IsNegative(margins[first]) && !IsNegative(margins[OppositeSide(first)]))
                TakeLargerOfPair(margins, first);
        }
        return margins;
    });
}

// ---- The margins in effect

// These albums place their photos without regard to margins.
bool ASG_MarginsComputer::FollowsPrinter() const {
    return settings().GetAlbumType() == ASG_AlbumType::photo_size || IsFixedLayout();
}

void ASG_MarginsComputer::ComputeMargins() {
    if (FollowsPrinter()) {
        Compute(Margins, {AlbumMode, PrinterMargins}, margins_, [&] {
            ASG_Margins margins = settings().GetPrinterMargins();
            for (ASG_Side first : margin_pairs)
                TakeLargerOfPair(margins, first);
            return margins;
        });
        return;
    }
    const Settings prerequisites = {MarginsAutomatic, HorizontalSymmetry, VerticalSymmetry,
                                    AutomaticMargins, PageSize,           PageLimits};
    Compute(Margins, prerequisites, margins_,
            [&] { return Fitted(graph().WasComputed(Margins) ? margins_ : StoredMargins()); });
}

ASG_Margins ASG_MarginsComputer::Fitted(ASG_Margins margins) const {
    for (ASG_Side side : ASG_all_sides) {
        margins[side] = automatic_[side] ? automatic_margins_[side]
                                         : std::max(margins[side], page_limits_[side]);
    }
    for (ASG_Side first : margin_pairs) {
        MakeRoom(margins, first);
        if (IsSymmetric(first))
            Equalise(margins, first);
    }
    // What reaches the edge of the page is printed as far beyond it as the printer goes.
    const bool overprints =
        settings().IsBorderlessOn() && settings().GetBorderlessOverprint() != PP_Overprint::none;
    for (ASG_Side side : ASG_all_sides) {
        if (IsNegative(margins[side]) || (overprints && !IsPositive(margins[side])))
            margins[side] = lowest_[side];
    }
    return margins;
}

double ASG_MarginsComputer::Extent(ASG_Side side) const {
    const ASG_Size page = settings().GetPageSize();
    return side == ASG_top || side == ASG_bottom ? page.height : page.width;
}

// Narrows the margins that the person has set when they leave too little of the page. What would
// take one below its limit comes from the other.
void ASG_MarginsComputer::MakeRoom(ASG_Margins& margins, ASG_Side first) const {
    const ASG_Side second = OppositeSide(first);
    const double room = Extent(first) - (margins[first] + margins[second]) - smallest_content;
    if ((automatic_[first] && automatic_[second]) || !IsNegative(room))
        return;
    if (automatic_[first] || automatic_[second]) {
        margins[automatic_[first] ? second : first] += room;
    } else if (first == ASG_top && !IsNearlyEqual(margins[first], margins[second])) {
        margins[margins[first] > margins[second] ? first : second] += room;
    } else {
        margins[first] += room / 2;
        margins[second] += room / 2;
    }
    for (ASG_Side side : {first, second}) {
        const double missing = std::max(page_limits_[side] - margins[side], 0.0);
        margins[side] += missing;
        margins[OppositeSide(side)] -= missing;
    }
    for (ASG_Side side : {first, second}) // A page may be too small for both.
        margins[side] = std::max(margins[side], page_limits_[side]);
}

void ASG_MarginsComputer::Equalise(ASG_Margins& margins, ASG_Side first) const {
    const ASG_Side second = OppositeSide(first);
    if (IsNearlyEqual(margins[first], margins[second]))
        return;
    const double mean = (margins[first] + margins[second]) / 2;
    double margin = std::max({mean, page_limits_[first], page_limits_[second]});
    const double room = Extent(first) - (margins[second] + margin) - smallest_content;
    if (IsNegative(room))
        margin += room / 2;
    margins[first] = margins[second] = margin;
}

void ASG_MarginsComputer::ComputeMaximumMargins() {
    Compute(MaxMargins, {Margins, HorizontalSymmetry, VerticalSymmetry, PageSize}, maximum_, [&] {
        ASG_Margins maximum{};
        for (ASG_Side side : ASG_all_sides) {
            const double room = Extent(side) - smallest_content;
            maximum[side] = IsSymmetric(side) ? room / 2 : room - margins_[OppositeSide(side)];
        }
        return maximum;
    });
}

// ---- Setters

void ASG_MarginsComputer::SetMargin(ASG_Side side, double value) {
    Ensure({Margins, PageLimits, MaxMargins});
    const bool allowed =
        UT_ApproxLessOrEqual(lowest_[side], value) && UT_ApproxLessOrEqual(value, maximum_[side]);
    if (allowed && !IsNearlyEqual(value, margins_[side]))
        StoreMargin(side, value, IsSymmetric(side));
}

void ASG_MarginsComputer::StoreMargin(ASG_Side side, double value, bool paired) {
    if (FollowsPrinter())
        return;
    const ASG_Side other = paired ? OppositeSide(side) : side;
    Ensure({AutomaticMargins, Margins});
    // No margin is what these sides have by themselves, and then they follow the printer again.
    const bool automatic = !IsPositive(value) && !IsPositive(automatic_margins_[side]) &&
                           !IsPositive(automatic_margins_[other]);
    SetAutomatic(side, automatic);
    SetAutomatic(other, automatic);
    if (automatic)
        return;
    const ASG_Margins before = margins_;
    margins_[side] = margins_[other] = value;
    margins_ = Fitted(margins_); // As they will be when they are loaded.
    if (margins_ != before)
        graph().SetValid(Margins);
}

void ASG_MarginsComputer::SetAutomatic(ASG_Side side, bool automatic) {
    Store(MarginsAutomatic, automatic_[side], automatic);
}

void ASG_MarginsComputer::SetAllAutomatic() {
    for (ASG_Side side : ASG_all_sides)
        SetAutomatic(side, true);
}

// Where the printer reaches the edge, automatic margins would cut the sheet's outer photos short.
void ASG_MarginsComputer::BeginAnew() {
    SetAllAutomatic();
    if (settings().GetAlbumType() != ASG_AlbumType::contact_sheet)
        return;
    Ensure({PageLimits});
    for (ASG_Side side : ASG_all_sides)
        StoreMargin(side, std::max(usual_margin, page_limits_[side]), false);
}

void ASG_MarginsComputer::SetSymmetry(Setting setting, ASG_Side first, bool on) {
    Ensure({Margins, MarginsAutomatic});
    if (!Store(setting, symmetric_[first / 2], on) || !on)
        return;
    if (!automatic_[first] || !automatic_[OppositeSide(first)]) {
        SetAutomatic(first, false);
        SetAutomatic(OppositeSide(first), false);
    }
    Ensure({Margins}); // Now, whether anybody looks before the switch is off again or not.
}

void ASG_MarginsComputer::UsePreset(std::optional<ASG_Side> half_empty) {
    SetHorizontalSymmetry(false);
    SetVerticalSymmetry(false);
    // The half comes last: beside a margin that is still wide it would be cut down.
    for (ASG_Side side : ASG_all_sides) {
        if (side != half_empty)
            StoreMargin(side, settings().GetPrinterMargins()[side], false);
    }
    if (half_empty)
        StoreMargin(*half_empty, Extent(*half_empty) / 2, false);
}

// ---- Storing

ASG_Record ASG_MarginsComputer::MakeRecord(const ASG_Margins& margins) const {
    ASG_Record record = ASG_Record::Make();
    for (ASG_Side side : ASG_all_sides) {
        record.Set(margin_keys[side].album_value, margins[side]);
        record.SetIf(margin_keys[side].album_user_set, !automatic_[side]);
    }
    return record;
}

// While another printer stands in, the margins that the person has set for the album's own outlast
// those that the other can do, until somebody changes these.
ASG_Margins ASG_MarginsComputer::OwnMargins() {
    if (settings().load_mode() != ASG_LoadMode::Interactive) {
        loaded_ = StoredMargins();
        shown_ = margins_;
    }
    if (!settings().HasStandIn() || margins_ != shown_)
        return margins_;
    ASG_Margins own = margins_;
    for (ASG_Side side : ASG_all_sides) {
        if (!automatic_[side])
            own[side] = loaded_[side];
    }
    return own;
}

bool ASG_MarginsComputer::CommitSettings() {
    Ensure({MarginsAutomatic, HorizontalSymmetry, VerticalSymmetry, Margins, SwapMode});
    const ASG_Margins own = OwnMargins();
    ASG_Record stored = MakeRecord(margins_);
    if (!IsNearlyEqual(own, margins_))
        stored.Set(own_settings_key, MakeRecord(own).ToScript());
    stored.SetIf("horz_symm", IsSymmetric(ASG_left));
    stored.SetIf("vert_symm", IsSymmetric(ASG_top));
    if (swap_mode_ != ASG_SwapMode::none)
        stored.Set("swap", swap_mode_ == ASG_SwapMode::left_and_right ? "horz" : "vert");
    if (!album().SetMarginSettings(ICI_Hold(stored.ToScript())))
        return false;

    ASG_Record preferences = PreferencesForWriting();
    for (ASG_Side side : ASG_all_sides) {
        preferences.Set(margin_keys[side].preference_value, own[side]);
        preferences.Set(margin_keys[side].preference_user_set, !automatic_[side]);
    }
    preferences.Set("mgn_hsymm", IsSymmetric(ASG_left));
    preferences.Set("mgn_vsymm", IsSymmetric(ASG_top));
    return true;
}
