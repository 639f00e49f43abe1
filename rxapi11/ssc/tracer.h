// The tracer follows a smooth path's outlines through the pixels that are painted and keeps the
// pieces that they leave, row by row.
//
// An outline is traced once, when the scanner reaches its first row. Nothing is kept of what lies
// above, below or to the right of the painted pixels. To their left only the winding counts: how
// often outlines run round the place left of the first painted column, at the bottom of each row.
#pragma once

#include "rxapi11/general/geometry.h"
#include "rxapi11/ssc/piece.h"
#include "rxapi11/ssc/scanner.h"

#include <algorithm>
#include <span>

struct ssc_piece_row {
    int32_t first = -1; // piece
    int32_t winding = 0;
};

// What a tracer keeps. Pages have thousands of small shapes, so the memory of one that is done
// serves the next.
struct ssc_trace_memory {
    pool_vector<ssc_piece_row> rows;
    pool_vector<ssc_piece> pieces;
};

class ssc_tracer {
public:
    ssc_tracer(int32_t start_row, const ssc_area& area, ssc_trace_memory& spare);
    ~ssc_tracer();
    ssc_tracer(const ssc_tracer&) = delete;
    ssc_tracer& operator=(const ssc_tracer&) = delete;

    // Traces a closed outline, whose points are finite, through the rows from `row` on.
    void trace(std::span<const rip_point> outline, int32_t row);

    const ssc_area& painted() const { return area; }
    const ssc_piece_row& row(int32_t row) const { return rows[size_t(row - start_row)]; }
    ssc_piece& piece(int32_t index) { return pieces[size_t(index)]; }
    const ssc_piece& piece(int32_t index) const { return pieces[size_t(index)]; }
    // The memory of a chain of pieces serves again. `last` is its end.
    void recycle(int32_t first, int32_t last) {
        pieces[size_t(last)].next = free;
        free = first;
    }

private:
    friend class ssc_walk;

    void add(int32_t row, double area, double entry, double exit, int32_t column) {
        int32_t index = free;
        if (index >= 0)
            free = pieces[size_t(index)].next;
        else if (index = used++; index == room)
            make_room();
        int32_t& first = rows[size_t(row - start_row)].first;
        ssc_piece& piece = pieces[size_t(index)];
        piece.area = area;
        piece.entry = entry;
        piece.exit = exit;
        piece.column = column;
        piece.next = first;
        first = index;
    }
    [[gnu::noinline]] void make_room() {
        pieces.resize(std::max<size_t>(pieces.size() * 2, 64));
        room = int32_t(pieces.size());
    }

    ssc_area area;
    int32_t start_row;
    ssc_trace_memory& spare;
    pool_vector<ssc_piece_row> rows;
    pool_vector<ssc_piece> pieces;
    int32_t room = 0; // for pieces
    int32_t used = 0; // of it
    int32_t free = -1;
};
