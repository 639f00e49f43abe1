#include "albumist/document/print_plan.h"

#include <algorithm>
#include <numeric>
#include <utility>

#include "albumist/settings/print_selection.h"
#include "albumist/settings/printer/printer.h"

int CountPrintedSides(const PRT_RenderMap* map, int pages) {
    return map ? map->SheetsForPages(pages) : pages;
}

std::vector<int> ChosenSides(const PRT_RenderMap* map, int pages, const AB_PrinterPixie& printer) {
    if (printer.GetPrintRange() == PP_PrintRange::page_list) {
        PRT_PrintSelection selection;
        selection.SetRenderMap(map, pages, printer.GetDuplex() != PP_Duplex::simplex, {});
        selection.UpdateFromPrinter(printer);
        return selection.GetSelectedSides();
    }
    std::vector<int> sides(static_cast<size_t>(CountPrintedSides(map, pages)));
    std::iota(sides.begin(), sides.end(), 0);
    return sides;
}

std::vector<AlbumPrintJob> PlanPrintJobs(const std::string& title, const PRT_RenderMap* map,
                                         int pages, std::span<const int> sides, JobSize size) {
    if (size == JobSize::everything)
        return {{title, {sides.begin(), sides.end()}}};
    const size_t sides_per_job = size == JobSize::one_side ? 1 : 2;
    std::vector<AlbumPrintJob> jobs;
    for (size_t i = 0; i < sides.size(); i += sides_per_job) {
        const auto part = sides.subspan(i, std::min(sides_per_job, sides.size() - i));
        std::string name = title;
        const char* before = " - ";
        for (int page : PRT_PagesOnSides(map, pages, part))
            name += std::exchange(before, ", ") + std::to_string(page + 1);
        jobs.push_back({name, {part.begin(), part.end()}});
    }
    return jobs;
}
