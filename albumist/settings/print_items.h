// What the print scripts are told about the pages on the sheets of a job.
#pragma once

#include <span>
#include <vector>

#include "albumist/settings/render_map.h"

// One page in its slot.
struct PRT_PrintItem {
    ici::Root igob; // The page's graphic object.
    UT_Matrix matrix = {};
    PRT_Clip clip = {};

    ici::Value ToScript() const; // {igob, mx, bounds}, each only when it says something.
};

using PRT_PrintSide = std::vector<PRT_PrintItem>;

// An array with an array of items for each side.
ici::Value PRT_PrintSidesToScript(std::span<const PRT_PrintSide> sides);
