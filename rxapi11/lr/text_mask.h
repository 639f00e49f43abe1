// Some rows of a text: the letters' coverage, side by side.
//
// Letters are a few pixels wide, so drawing each by itself would cost more than its pixels do. They
// are put into one mask, whose rows are drawn in long stretches. Where letters touch, each of them
// is painted over the other: the later one stays out of the mask on that row.
#pragma once

#include "rxapi11/sqm/pool.h"
#include "rxapi11/ssc/run.h"

#include <span>
#include <vector>

// Rows of a letter, `pitch` bytes apart. Each ends with zeros up to a multiple of 16 bytes.
struct lr_letter {
    const uint8_t* coverage;
    int32_t pitch;
    int32_t x;
    int32_t width;
};

class lr_text_mask {
public:
    static constexpr int32_t most_rows = 32;

    // For the columns from `begin` up to `end`.
    lr_text_mask(int32_t begin, int32_t end);

    // Begins with so many other rows, which are empty.
    void restart(int32_t rows);

    // Adds a letter to the rows from `first` up to `last`, but for those on which it touches what
    // is there. Answers a bit for each of these, the lowest for row 0.
    uint32_t add(const lr_letter& letter, int32_t first, int32_t last);

    // Leaves what lies in the runs, and there the part that they cover when they are `smooth`.
    void limit(int32_t row, std::span<const ssc_run> clip, bool smooth);
    // The columns worth drawing: from the first to the last, or without the larger gaps.
    std::span<const ssc_run> whole_stretch(int32_t row);
    std::span<const ssc_run> stretches(int32_t row);
    const uint8_t* bytes(int32_t row) const { return mask.data() + ptrdiff_t(row) * stride; }
    void clear(int32_t row) { clear(row, used_begin, used_end); }

private:
    uint8_t* place(int32_t row, int32_t column) {
        return mask.data() + ptrdiff_t(row) * stride + (column - begin);
    }
    void clear(int32_t row, int32_t from, int32_t to);
    uint32_t add_among_others(const lr_letter& letter, int32_t first, int32_t last);

    const int32_t begin, end;
    const int32_t stride;
    int32_t used_begin, used_end; // columns with letters on any row
    pool_vector<uint8_t> mask;
    std::vector<ssc_run> runs;
};
