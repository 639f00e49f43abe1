#include "albumist/document/print_plan.h"

#include <numeric>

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

std::vector<AlbumPrintJob> PlanPrintJobs(const std::string& title, std::span<const int> sides,
                                         JobSize size) {
    if (size == JobSize::everything)
        return {{title, {sides.begin(), sides.end()}}};
    const size_t sides_per_job = size == JobSize::one_side ? 1 : 2;
    std::vector<AlbumPrintJob> jobs;
    for (size_t i = 0; i < sides.size(); i++) {
        if (i % sides_per_job == 0)
            jobs.push_back({title + " - " + std::to_string(jobs.size() + 1), {}});
        jobs.back().sides.push_back(sides[i]);
    }
    return jobs;
}
