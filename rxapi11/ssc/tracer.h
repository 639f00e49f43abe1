// The tracer follows a smooth path's outlines through the pixels that are painted and keeps the
// pieces that they leave, row by row.
//
// An outline is traced once, when the scanner reaches its first row. In a row it runs through
// neighbouring pixels, so its pieces stand one after the other in memory: such a stretch is what
// the sweep works with. Nothing is kept of what lies above, below or to the right of the painted
// pixels. To their left only the winding counts: how often outlines run round the place left of the
// first painted column, at the bottom of each row.
#pragma once

#include "rxapi11/general/geometry.h"
#include "rxapi11/ssc/piece.h"
#include "rxapi11/ssc/scanner.h"

#include <memory>
#include <span>

// The pieces of an outline in neighbouring pixels of a row. They follow it in memory.
struct ssc_stretch {
    int32_t row;
    int32_t column; // the first
    int32_t end;    // the column after the last
    int32_t piece;  // in the first column
    int32_t step;   // to the piece of the next column: 1, or -1 when the outline runs to the left
    int32_t next;   // the stretch of the same row that was traced before this one, or -1
    // The piece in column `x`.
    int32_t at(int32_t x) const { return piece + (x - column) * step; }
};

// Room for either.
union ssc_trace_slot {
    ssc_stretch stretch;
    ssc_piece piece;
};

struct ssc_piece_row {
    int32_t last = -1; // stretch
    int32_t winding = 0;
};

struct ssc_pool_release {
    void operator()(void* block) const { sqm_free(sqm_thread_pool(), block); }
};

// What a tracer keeps, in the order in which it was traced. Pages have thousands of small shapes,
// which all use the same memory in turn.
struct ssc_trace_memory {
    pool_vector<ssc_piece_row> rows;
    // Each stretch with its pieces. What lies behind them was never written, and costs nothing.
    std::unique_ptr<ssc_trace_slot[], ssc_pool_release> slots;
    int32_t room = 0; // for slots
    // About two megabytes, written only as far as shapes need them. A thread keeps no more.
    static constexpr int32_t usual_room = 3 << 15;
};

class ssc_tracer {
public:
    ssc_tracer(int32_t start_row, const ssc_area& area, ssc_trace_memory& memory);

    // Traces a closed outline, whose points are finite, through the rows from `row` on. Those above
    // are forgotten.
    void trace(std::span<const rip_point> outline, int32_t row);

    const ssc_area& painted() const { return area; }
    const ssc_piece_row& row(int32_t row) const { return memory.rows[size_t(row - start_row)]; }
    const ssc_stretch& stretch(int32_t index) const { return memory.slots[size_t(index)].stretch; }
    const ssc_trace_slot* slots() const { return memory.slots.get(); }

private:
    friend class ssc_walk;

    int32_t longest() const { return 1 + area.end_column - area.first_column; } // stretch
    [[gnu::noinline]] void make_room(int32_t row);
    void forget_above(int32_t row);

    ssc_area area;
    int32_t start_row;
    ssc_trace_memory& memory;
    int32_t first_kept; // row
    int32_t used = 0;   // of the slots
    int32_t last_start; // of a stretch: behind it the longest one finds room
};
