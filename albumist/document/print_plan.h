// Which sides of an album are printed, and how they are dealt out into jobs.
#pragma once

#include <span>
#include <string>
#include <vector>

class AB_PrinterPixie;
class PRT_RenderMap;

struct AlbumPrintJob {
    std::string name;
    std::vector<int> sides; // From 0.
};

// Without a map each page is a side.
int CountPrintedSides(const PRT_RenderMap* map, int pages);
// All of them, or those of the sheets that the person chose.
std::vector<int> ChosenSides(const PRT_RenderMap* map, int pages, const AB_PrinterPixie& printer);

enum class JobSize { one_side, one_sheet_of_two_sides, everything };

// Jobs that hold only a part have a number behind the title.
std::vector<AlbumPrintJob> PlanPrintJobs(const std::string& title, std::span<const int> sides,
                                         JobSize size);
