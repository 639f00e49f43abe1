// A screen set: a family of threshold cells of growing size, from which a device takes the one that
// gives the frequency it wants. Their sizes begin at 1, grow by at most 1 or a quarter at a time
// and reach 20 or more. Its file is a text, followed by the cells' bytes:
//
//     ##ss
//     screens 2
//     screen def 1 4          a screen of size 1 with four separations,
//     sep def 64 64 0 x0      of which the first has its cell at offset 0
//     sep rel 0 r             and the others are turned or mirrored copies
//     ...
//     screen rel 0 2          the first screen with dots of 2 x 2
//     endheader
#pragma once

#include "rxapi11/general/core.h"

#include <memory>
#include <optional>
#include <string>
#include <vector>

// Takes (x, y) to (a x + c y + e, b x + d y + f).
struct scr_transform {
    int64_t a = 1, b = 0, c = 0, d = 1, e = 0, f = 0;
    scr_transform then(const scr_transform& next) const;
};

// Cells lie like bricks: each row of them, or each column, is shifted against the one before.
struct scr_cell {
    int32_t width = 1;
    int32_t height = 1;
    size_t offset = 0; // of its thresholds in the set's data
    bool shifts_in_y = false;
    double shift = 0;
};

struct scr_separation {
    std::optional<size_t> like; // another separation of the screen, or else the cell
    scr_transform transform;
    scr_cell cell;
};

struct scr_set_screen {
    std::optional<size_t> like; // another screen of the set, `factor` times as coarse
    int32_t factor = 1;
    double size = 1; // dots from one halftone dot to the next
    scr_transform transform;
    std::vector<scr_separation> separations;
};

// All relations lead to definitions.
struct scr_set {
    std::string name;
    std::vector<scr_set_screen> screens;
    std::vector<uint8_t> data;

    // The definition that a screen leads to, and the product of the factors on the way.
    const scr_set_screen& definition(size_t screen, double& factor) const;
    double effective_size(size_t screen) const;
};

// Each is empty with an error pending when it fails.
std::unique_ptr<scr_set> scr_parse(Core& core, std::string_view name, std::string_view file);
std::unique_ptr<scr_set> scr_read_default(Core& core, std::string_view name); // a file of the job
std::unique_ptr<scr_set> scr_read(Core& core, std::string_view name);         // one of the library

// The file of a default screen: 0 is fine and irregular, 1 has the round dots of a printing press.
std::optional<std::string> scr_get_screen(Core& core, int index);
