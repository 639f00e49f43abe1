// The three files that describe papers, photo sizes and printers. They are read as data, when they
// are first needed, and kept for as long as the scripts run.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "albumist/settings/printer/fixed_layout.h"
#include "albumist/settings/printer/printer_rules.h"

struct ASG_DataFiles {
    std::string folder = {};   // With its backslash; the program's folder when empty.
    std::string language = {}; // Chooses among the texts of "name_lang" and its like.
};

void ASG_SetDataFiles(ASG_DataFiles files); // Also forgets what was read.
const ASG_DataFiles& ASG_GetDataFiles();

struct ASG_PhotoSizeEntry {
    static constexpr int custom = -1; // The identifier of the person's own size.

    int identifier = custom;
    std::string name;
    ASG_Size size;
    ici::Root description = {}; // What it was read from; albums keep it.

    bool operator==(const ASG_PhotoSizeEntry& other) const;
};

// A file that is missing or damaged describes nothing. A value of the wrong kind in a layout or a
// photo size throws.
const ASG_LayoutGroup& ASG_PerforatedPapers();           // perf.ici
const std::vector<ASG_PhotoSizeEntry>& ASG_PhotoSizes(); // phsz.ici
const AB_PrinterRules& ASG_PrinterRules();               // special_printers.ici
void ASG_ForgetDataFiles();
