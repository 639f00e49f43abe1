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

// Jobs that hold only a part have its pages behind the title, such as "Lake - 9, 10". By these a
// person finds them again when he is to choose what was lost.
std::vector<AlbumPrintJob> PlanPrintJobs(const std::string& title, const PRT_RenderMap* map,
                                         int pages, std::span<const int> sides, JobSize size);
