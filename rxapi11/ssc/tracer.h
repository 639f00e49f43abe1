// The tracer follows a smooth path's outlines through the pixels that are painted and keeps the
// pieces that they leave, row by row.
//
// An outline is traced once, when the scanner reaches its first row. Nothing is kept of what lies
// above, below or to the right of the painted pixels. To their left only the winding counts: how
// often outlines run round the place left of the first painted column, at the bottom of each row.
//
// Tracers of one thread share their memory in turn, and nothing there is looked at twice. So this
// holds whenever an outline is traced or rows are added up (ssc_tracer::check):
// 1. The memory has the rows of this shape, from its first one to the last that is painted.
// 2. The pieces in use fit the room for them, and each lies in a painted pixel.
#pragma once

#include "rxapi11/general/geometry.h"
#include "rxapi11/ssc/piece.h"
#include "rxapi11/ssc/scanner.h"

#include <memory>
#include <span>

struct ssc_piece_row {
    int32_t last = -1; // piece
    int32_t winding = 0;
};

struct ssc_pool_release {
    void operator()(void* block) const { sqm_free(sqm_thread_pool(), block); }
};

// What a tracer keeps. Pages have thousands of small shapes, which all use the same memory in turn.
struct ssc_trace_memory {
    pool_vector<ssc_piece_row> rows;
    // In the order in which they were traced. What lies behind them was never written, and costs
    // nothing.
    std::unique_ptr<ssc_piece[], ssc_pool_release> pieces;
    int32_t room = 0; // for pieces
    // About two megabytes, written only as far as shapes need them. A thread keeps no more.
    static constexpr int32_t usual_room = 3 << 14;
};

class ssc_tracer {
public:
    ssc_tracer(int32_t start_row, const ssc_area& area, ssc_trace_memory& memory);

    // Traces a closed outline, whose points are finite, through the rows from `row` on. Those above
    // are forgotten.
    void trace(std::span<const rip_point> outline, int32_t row);

    void check(int32_t row) const; // `row` is the next one of interest.
    const ssc_area& painted() const { return area; }
    const ssc_piece_row& row(int32_t row) const { return memory.rows[size_t(row - start_row)]; }
    ssc_piece* pieces() const { return memory.pieces.get(); }

private:
    friend class ssc_walk;

    // Makes room for further pieces, of which `used` are there, and answers how many are left.
    [[gnu::noinline]] int32_t make_room(int32_t used, int32_t row);

    ssc_area area;
    int32_t start_row;
    ssc_trace_memory& memory;
    int32_t used = 0; // of the room
};
