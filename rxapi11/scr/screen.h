// A screen for one device: a threshold cell for each ink, laid over the page like bricks. A dot is
// set where the sample is above the threshold. Dots count from the most significant bit.
#pragma once

#include "rxapi11/general/counted.h"
#include "rxapi11/scr/screen_set.h"

#include <span>

struct scr_screen {
    struct separation {
        scr_cell cell;
        pool_vector<uint8_t> thresholds;
    };
    std::vector<separation> separations;
    int64_t replication = 1; // each threshold covers that many dots across and down
    double frequency = 0;    // the one that it really has

    pool_vector<uint8_t> row; // room for one row of thresholds
};

// The screen of the set that comes nearest to a frequency, which has the unit of the resolution.
// Empty with an error pending when a cell is missing.
std::unique_ptr<scr_screen> scr_screen_new(Core& core, const scr_set& set, double frequency,
                                           double resolution, int separations);

// Samples that lie `step` bytes apart.
struct scr_samples {
    const uint8_t* first;
    int count;
    int step = 1;
    int dots_each = 1;
};

// Writes count x dots_each dots, the first of which lies at (x, y) of the page.
void scr_halftone_scanline(scr_screen& screen, int separation, int x, int y,
                           const scr_samples& samples, uint8_t* bits);

// The same for all channels of a row of 4-byte pixels.
struct gen_screening {
    const uint8_t* source = nullptr;
    std::span<uint8_t* const> planes = {}; // one for each channel
    uint8_t* interleaved = nullptr;        // gets all planes, dot by dot, when it is there
    bool opacity = false;                  // the last channel is the opacity
    int x = 0;
    int y = 0;
    int first_pixel = 0;
    int width = 0;
    int padded_width = 0; // pixels beyond the width have no dots
    int dots_each = 1;
    bool inverted = false;
};
void gen_screen_scanline(scr_screen& screen, const gen_screening& row);
