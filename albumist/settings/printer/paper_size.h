// A sheet of paper as printers, printer rules and fixed layouts describe it.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "albumist/foundation/geometry.h"
#include "albumist/settings/printer/values.h"

// Codes of papers. Those above `PP_custom_paper` mean something else to each driver.
constexpr int PP_letter_paper = 1;
constexpr int PP_a4_paper = 9;
constexpr int PP_custom_paper = 256; // Known by its size alone.

// The strips that are torn off a perforated sheet.
struct PP_Breakoffs {
    double left = 0;
    double top = 0;
    double right = 0;
    double bottom = 0;

    bool operator==(const PP_Breakoffs&) const = default;
};

// What a printer needs to bring this paper's print right to the edge.
struct PP_EdgeCorrection {
    std::optional<UT_Point> scale;
    std::optional<UT_Point> translation;
    std::optional<UT_Point> compensation;
};

struct PP_PhysPaperSize {
    int code = 0; // 0 names no paper.
    std::string name = {};
    double width = 0; // As the sheet is fed.
    double length = 0;
    int dimension_type = 0; // 1: the size is that without the break-offs.
    PP_Breakoffs breakoffs = {};
    int reference_id = 0;
    PP_EdgeCorrection edge = {};

    bool IsSized() const { return width > 0 && length > 0; }
    ASG_Size Size() const { return {length, width}; }
    // Name and edge correction do not count.
    bool operator==(const PP_PhysPaperSize& other) const;
};

using PP_PaperList = std::vector<PP_PhysPaperSize>;

// The entry that is most like a paper: the same size before the turned one, exactly before roughly,
// the same code before another.
std::optional<int> PP_FindBestMatch(const PP_PaperList& papers, const PP_PhysPaperSize& paper);

// Whether both have a size and a person would call them different papers, however they are turned.
bool PP_DifferInSize(const PP_PhysPaperSize& a, const PP_PhysPaperSize& b);

// From the data files. Values of the wrong kind throw.
PP_PhysPaperSize PP_ReadPaperSize(const ici::Value& structure); // Size and edge correction only.
std::optional<PP_PaperList> PP_ReadPaperList(const ici::Value& array);
