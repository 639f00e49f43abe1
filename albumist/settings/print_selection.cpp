#include "albumist/settings/print_selection.h"

#include <algorithm>

#include "albumist/language/document.h"
#include "albumist/language/settings.h"
#include "albumist/settings/printer/printer.h"
#include "albumist/settings/printer/texts.h"

namespace {

void AddToList(std::string& list, const std::string& item) {
    list += (list.empty() ? "" : ", ") + item;
}

} // namespace

std::vector<int> PRT_PagesOnSides(const PRT_RenderMap* map, int page_count,
                                  std::span<const int> sides) {
    const int all_sides = map ? map->SheetsForPages(page_count) : page_count;
    std::vector<int> pages;
    for (int side : sides) {
        if (side == all_sides) // The blank back of the last sheet.
            continue;
        for (int page : map ? map->PagesForSide(side, all_sides) : std::vector{side}) {
            if (page < page_count)
                pages.push_back(page);
        }
    }
    std::ranges::sort(pages);
    return pages;
}

std::string PRT_PrintSelection::NameOf(const std::vector<int>& pages) const {
    const auto is_front = [&](int page) { return covers_.front && page == 0; };
    const auto is_back = [&](int page) { return covers_.back && page == page_count_ - 1; };
    std::string numbers, name;
    int number_count = 0;
    for (int page : pages) {
        if (is_front(page) || is_back(page))
            continue;
        AddToList(numbers, std::to_string(page + 1));
        number_count++;
    }
    if (std::ranges::any_of(pages, is_front))
        AddToList(name, ASG_Text(IDS_FRONT_COVER));
    if (number_count > 0)
        AddToList(name, ASG_Text(number_count == 1 ? IDS_SHEET_OF_ONE_PAGE : IDS_SHEET_OF_PAGES,
                                 {numbers}));
    if (std::ranges::any_of(pages, is_back))
        AddToList(name, ASG_Text(IDS_BACK_COVER));
    return name;
}

void PRT_PrintSelection::SetRenderMap(const PRT_RenderMap* map, int page_count, bool two_sided,
                                      Covers covers) {
    const bool same_map = map && map_ ? map->Equals(*map_) : !map && !map_;
    if (same_map && page_count == page_count_ && two_sided == two_sided_ && covers == covers_)
        return;
    map_ = map ? RC_Make<PRT_RenderMap>(*map) : nullptr;
    page_count_ = page_count;
    two_sided_ = two_sided;
    covers_ = covers;
    Rebuild();
}

void PRT_PrintSelection::Rebuild() {
    const int sides = map_ ? map_->SheetsForPages(page_count_) : page_count_;
    const int sides_per_sheet = two_sided_ ? 2 : 1;
    sheets_.clear();
    for (int first = 0; first < sides; first += sides_per_sheet) {
        Sheet& sheet = sheets_.emplace_back();
        for (int side = first; side < first + sides_per_sheet; side++)
            sheet.sides.push_back(side);
        sheet.pages = PRT_PagesOnSides(map_.get(), page_count_, sheet.sides);
        sheet.name = NameOf(sheet.pages);
    }
}

bool PRT_PrintSelection::HasSameSheets(const PRT_PrintSelection& other) const {
    return std::ranges::equal(sheets_, other.sheets_, [](const Sheet& a, const Sheet& b) {
        return a.sides == b.sides && a.name == b.name;
    });
}

void PRT_PrintSelection::SelectAll() {
    for (Sheet& sheet : sheets_)
        sheet.selected = true;
}

void PRT_PrintSelection::SetAllPages(bool all) {
    const bool begins_to_choose = all_pages_ && !all;
    all_pages_ = all;
    if (all)
        SelectAll();
    else if (begins_to_choose && std::ranges::all_of(sheets_, &Sheet::selected))
        for (Sheet& sheet : sheets_)
            sheet.selected = false;
}

bool PRT_PrintSelection::HasAnythingToPrint() const {
    return all_pages_ ? !sheets_.empty() : std::ranges::any_of(sheets_, &Sheet::selected);
}

std::vector<int> PRT_PrintSelection::GetSelectedSides() const {
    std::vector<int> sides;
    for (const Sheet& sheet : sheets_) {
        if (sheet.selected)
            sides.insert(sides.end(), sheet.sides.begin(), sheet.sides.end());
    }
    return sides;
}

void PRT_PrintSelection::UpdateFromPrinter(const AB_PrinterPixie& printer) {
    all_pages_ = printer.GetPrintRange() != PP_PrintRange::page_list;
    if (!all_pages_)
        stored_sheets_ = printer.GetSelectedPages();
    ApplyStoredSelection();
}

void PRT_PrintSelection::ApplyStoredSelection() {
    for (int i = 0; i < std::ssize(sheets_); i++)
        sheets_[i].selected = all_pages_ || std::ranges::count(stored_sheets_, i) > 0;
}

void PRT_PrintSelection::ApplyToPrinter(AB_PrinterPixie& printer) const {
    std::vector<int> selected;
    for (int i = 0; i < std::ssize(sheets_) && !all_pages_; i++) {
        if (sheets_[i].selected)
            selected.push_back(i);
    }
    printer.SetPrintRange(all_pages_ ? PP_PrintRange::all : PP_PrintRange::page_list);
    printer.SetSelectedPages(std::move(selected));
}
