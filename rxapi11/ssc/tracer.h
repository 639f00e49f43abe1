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

#include <span>

// The pieces of an outline in neighbouring pixels of a row.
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

struct ssc_piece_row {
    int32_t last = -1; // stretch
    int32_t winding = 0;
};

// What a tracer keeps, in the order in which it was traced. Pages have thousands of small shapes,
// which all use the same memory in turn.
struct ssc_trace_memory {
    pool_vector<ssc_piece_row> rows;
    pool_vector<ssc_stretch> stretches;
    pool_vector<ssc_piece> pieces; // as many as stretches, which have one at least
};

class ssc_tracer {
public:
    ssc_tracer(int32_t start_row, const ssc_area& area, ssc_trace_memory& memory);

    // Traces a closed outline, whose points are finite, through the rows from `row` on. Those above
    // are forgotten.
    void trace(std::span<const rip_point> outline, int32_t row);

    const ssc_area& painted() const { return area; }
    const ssc_piece_row& row(int32_t row) const { return memory.rows[size_t(row - start_row)]; }
    const ssc_stretch& stretch(int32_t index) const { return memory.stretches[size_t(index)]; }
    const ssc_piece* all_pieces() const { return memory.pieces.data(); }

private:
    friend class ssc_walk;

    [[gnu::noinline]] void make_room(int32_t row);

    ssc_area area;
    int32_t start_row;
    ssc_trace_memory& memory;
    // Before each stretch there is room for the longest one.
    int32_t stretches = 0;
    int32_t pieces = 0;
    int32_t last_start; // of a stretch in the room for pieces
};
