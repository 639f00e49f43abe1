// Where the pages of a booklet lie on the printed sheets. Each side of a sheet has two or four
// slots; a slot says by a formula which page it shows, and by a matrix where that page goes.
//
// Sheet coordinates are millimetres from the lower left corner. An album with one page a side has
// no render map.
#pragma once

#include <optional>
#include <vector>

#include "albumist/foundation/geometry.h"
#include "albumist/foundation/script_handle.h"
#include "albumist/settings/printer/values.h"

struct PRT_PageFormula {
    int per_total = 0;
    int per_side = 0;
    int constant = 0;

    int Page(int side, int sides) const { return sides * per_total + side * per_side + constant; }
    bool operator==(const PRT_PageFormula&) const = default;
};

struct PRT_Placement {
    enum Turn { upright, turned_left, upside_down, turned_right };
    enum Column { full_width, left_half, right_half };
    enum Row { full_height, upper_half, lower_half };
    Turn turn = upright;
    Column column = full_width;
    Row row = full_height;
};

// The lines that a page may not print across. The sheet's own edges are none.
struct PRT_Clip {
    std::optional<double> xmin;
    std::optional<double> ymin;
    std::optional<double> xmax;
    std::optional<double> ymax;

    bool operator==(const PRT_Clip&) const = default;
};

struct PRT_Slot {
    PRT_Slot(PRT_PageFormula page, PRT_Placement place, ASG_Size sheet);
    bool operator==(const PRT_Slot& other) const; // The same page in the same place.

    PRT_PageFormula formula;
    PRT_Placement placement;
    UT_Matrix matrix; // From the page to the sheet.
    PRT_Clip clip;
};

class PRT_RenderMap : public ICI_Handle {
public:
    using Slots = std::vector<PRT_Slot>;

    struct Booklet {
        int pages_per_side = 2;
        bool two_sided = false;
        PP_Orientation orientation = PP_Orientation::portrait;
        ASG_Binding binding = ASG_Binding::left;

        bool operator==(const Booklet&) const = default;
    };
    // None for one page a side. Throws an ASG_AlbumTypeException when paper cannot be folded so.
    static RC_Ptr<PRT_RenderMap> Make(const Booklet& booklet, ASG_Size sheet);

    // Without back slots every side is a front.
    PRT_RenderMap(Slots front, Slots back) : front_(std::move(front)), back_(std::move(back)) {}

    const Slots& SlotsForSide(int side) const;
    // In the order of the slots; some may lie beyond the album's end.
    std::vector<int> PagesForSide(int side, int sides) const;
    int SheetsForPages(int pages) const; // How many sides are printed.
    bool IsRotatedInPrint() const;
    bool Equals(const PRT_RenderMap& other) const;

    static ici::Value SlotBounds(const PRT_Clip& clip); // Of {xmin, ymin, xmax, ymax} those it has.
    ici::Value MakeScriptHandle() const;                // Of a copy.
    ici::Value DeepCopy() override { return MakeScriptHandle(); }

private:
    Slots front_;
    Slots back_;
};
