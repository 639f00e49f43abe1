// Crossings: where the outlines of a shape cut a horizontal line.
//
// A span list holds the crossings of one line from left to right. At first a value is the direction
// of the outline (+1 down, -1 up); a fill rule turns it into the level that holds from there to the
// next crossing, 0 outside. Lists with levels are cut by clips and become runs of pixels.
#pragma once

#include "rxapi11/general/stroke.h"
#include "rxapi11/ssc/run.h"

#include <bit>
#include <span>

struct ssc_clip_stack;

struct ssc_crossing {
    double x;
    int32_t value;
};
using ssc_span_list = pool_vector<ssc_crossing>;

// The lists of a row, one for each line of samples. They keep their memory from row to row.
struct ssc_span_buffer {
    // The first `count` lists, emptied.
    std::span<ssc_span_list> make_room(size_t count) {
        if (lists.size() < count)
            lists.resize(count);
        used = count;
        for (ssc_span_list& list : in_use())
            list.clear();
        return in_use();
    }
    std::span<ssc_span_list> in_use() { return {lists.data(), used}; }
    std::span<const ssc_span_list> in_use() const { return {lists.data(), used}; }

    ssc_span_list spare; // receives what an operation makes of a list, then takes its place

private:
    pool_vector<ssc_span_list> lists;
    size_t used = 0;
};

// Limits columns and rows so that widths between two of them still fit.
inline constexpr double ssc_furthest = 1e9;

// The mathematical floor of a number within those limits.
inline int32_t ssc_near_floor(double x) {
    // This sum has no room for a fraction, and ends in the nearest whole number. That is quicker
    // there than a conversion.
    constexpr double round = 0x1.8p52;
    const double sum = x + round;
    return int32_t(std::bit_cast<int64_t>(sum)) - (sum - round > x);
}
// The same for any number.
inline int32_t ssc_floor(double x) {
    if (!(x > -ssc_furthest))
        return -int32_t(ssc_furthest);
    if (x > ssc_furthest)
        return int32_t(ssc_furthest);
    return ssc_near_floor(x);
}
// The column at whose left side a span that begins or ends at x is cut when pixels count by their
// centres. A centre at x itself belongs to the span that ends there.
inline int32_t ssc_centre_column(double x) {
    return ssc_floor(x + 0.5);
}

// Turns directions into levels.
void ssc_apply_fill_rule(rip_draw_style draw_style, std::span<ssc_span_list> lists);
void ssc_fill_nonzero(ssc_span_list& list);

// The x positions at which a clip begins or ends to let through on one line of samples. It lets
// through left of the first one when its flag says so, and ends as it began.
using ssc_clip_list = pool_vector<double>;

// Writes what the clip leaves of a list with levels.
void ssc_clip_span_list(std::span<const double> clip, bool inside, const ssc_span_list& list,
                        ssc_span_list& cut);
void ssc_clip_span_buffer_range(double x_min, double x_max, ssc_span_buffer& spans);
void ssc_clip_span_buffer(const ssc_clip_stack& clips, ssc_span_buffer& spans);

// A list with levels as runs: the pixels whose centres are inside, or those and one pixel for each
// thinner span that is at least a tenth of a pixel wide.
void ssc_runs_centre(const ssc_span_list& list, pool_vector<ssc_run>& runs);
void ssc_runs_keep_thin(const ssc_span_list& list, pool_vector<ssc_run>& runs);
