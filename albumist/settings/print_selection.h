// Which sheets of an album are printed. A person chooses among whole sheets, each named by the
// pages on it; between two uses the choice is kept by the printer object.
#pragma once

#include <span>
#include <string>
#include <vector>

#include "albumist/settings/render_map.h"

class AB_PrinterPixie;

// Ascending, from 0. Null stands for one page a side.
std::vector<int> PRT_PagesOnSides(const PRT_RenderMap* map, int page_count,
                                  std::span<const int> sides);

class PRT_PrintSelection {
public:
    struct Covers {
        bool front = false;
        bool back = false;
        bool operator==(const Covers&) const = default;
    };
    struct Sheet {
        bool selected = false;
        std::vector<int> sides;
        std::vector<int> pages; // Ascending, from 0.
        std::string name;       // "Front cover, Pages 2, 3, 4"
    };

    // Nothing changes when all is as before.
    void SetRenderMap(const PRT_RenderMap* map, int page_count, bool two_sided, Covers covers);

    const std::vector<Sheet>& GetSheets() const { return sheets_; }
    bool HasSameSheets(const PRT_PrintSelection& other) const; // Selected or not.
    void Select(size_t sheet, bool selected) { sheets_.at(sheet).selected = selected; }
    void SelectAll();
    // Who wants only some sheets begins with none, unless some were chosen before.
    void SetAllPages(bool all);

    bool HasAnythingToPrint() const;
    std::vector<int> GetSelectedSides() const;

    void UpdateFromPrinter(const AB_PrinterPixie& printer);
    void ApplyToPrinter(AB_PrinterPixie& printer) const;

private:
    void Rebuild();
    std::string NameOf(const std::vector<int>& pages) const;
    void ApplyStoredSelection();

    std::vector<Sheet> sheets_;
    RC_Ptr<const PRT_RenderMap> map_;
    int page_count_ = 0;
    bool two_sided_ = false;
    Covers covers_;
    bool all_pages_ = true;
    std::vector<int> stored_sheets_;
};
