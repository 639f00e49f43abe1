// How much of a picture is held in memory while it is drawn.
//
// Rows of the page that run steeply through a picture touch most of its rows. Either each of these
// is read once and stays until the page has moved past it, or the band of the page is cut into
// chunks, and for each of them only some columns are read. Pictures that are drawn on the same rows
// of the page share a budget for this.
#pragma once

#include "rxapi11/rot/mapping.h"

class rot_transformer;

// Sizes in bytes.
struct rot_memory {
    int64_t minimum = 0; // with chunks of one row of the page
    int64_t desired = 0; // with a single chunk
    int64_t allowance = 0;
};

rot_memory rot_plan_memory(const rot_mapping& mapping, const img_info& info, const pixel_box& band);
// The rows of the page in a chunk that fits the allowance, at least 1.
int32_t rot_fit_chunk(const rot_mapping& mapping, const img_info& info, const pixel_box& band,
                      int64_t allowance);
// The rows of the picture that lie under a row of the page, with some to spare.
int32_t rot_rows_spanned(const rot_mapping& mapping, const img_info& info, const pixel_box& band);

// A sixth of the machine's memory.
int64_t swp_cache_budget();

// The pictures that are drawn on the same rows. They are added in the order in which they begin;
// one that ends before the next begins gets its allowance, and its source is told what will be
// read.
class rot_overlap {
public:
    explicit rot_overlap(int64_t budget = swp_cache_budget()) : budget(budget) {}

    // False with an error pending when a source refuses.
    bool add(rot_transformer& picture);
    bool clear();

private:
    struct Totals {
        int64_t minimum = 0;
        int64_t desired = 0;
        int64_t extra = 0; // that could be done without
    };
    struct Entry {
        int32_t end_row;
        rot_transformer* picture;
        Totals own;
        Totals peak; // the most that all pictures wanted together while this one was listed
    };
    bool expire(int32_t row);
    int64_t allowance(const Entry& entry) const;

    int64_t budget;
    pool_vector<Entry> entries; // by their last rows
    Totals totals;
};
