#include "rxapi11/ssc/tracer.h"

#include "rxapi11/ssc/crossing.h"

#include <algorithm>
#include <cassert>

// A corner of an outline and the pixel that it lies in.
struct ssc_located_corner {
    explicit ssc_located_corner(rip_point p)
        : x(p.x), y(p.y), column(ssc_floor(x)), row(~ssc_floor(-y)) {} // ceil(y) - 1

    double x, y;
    int32_t column, row;
};

// One outline on its way through the grid.
class ssc_walk {
public:
    ssc_walk(ssc_tracer& tracer, rip_point begin, int32_t first_row)
        : tracer(tracer), rows(tracer.memory.rows.data()), start_row(tracer.start_row),
          pieces(tracer.memory.pieces.get()), used(tracer.used), room(tracer.memory.room),
          first_row(first_row), end_row(tracer.area.end_row),
          first_column(tracer.area.first_column), end_column(tracer.area.end_column), from(begin),
          to(from), column(from.column), row(from.row) {}

    // Follows the side to the next corner.
    void go_to(rip_point corner) {
        from = to;
        to = ssc_located_corner(corner);
        rise = (to.y - from.y) / (to.x - from.x); // is only used between columns
        if (to.row != row) {
            // Unseen from its start to its end? One branch for all, which is rarely taken.
            if ((int(row < first_row) & int(to.row < first_row)) |
                (int(row >= end_row) & int(to.row >= end_row)) |
                (int(column >= end_column) & int(to.column >= end_column))) {
                row = to.row;
                column = to.column;
                return;
            }
            run = (to.x - from.x) / (to.y - from.y);
            left = std::max(std::min(from.x, to.x), -ssc_furthest);
            right = std::clamp(std::max(from.x, to.x), -ssc_furthest, ssc_furthest);
            if (to.row > row)
                cross_rows<true>();
            else
                cross_rows<false>();
        }
        if (column != to.column) {
            if (visible_row())
                go_along(to.column);
            else
                column = to.column;
        }
        corners.count++;
        corners.u += to.x - to.column;
        corners.v += to.y - to.row;
    }

    // Joins the last stay with the first one, which began in the middle of a pixel.
    void finish() {
        if (left_first) {
            corners.count += first_corners.count;
            corners.u += first_corners.u;
            corners.v += first_corners.v;
            if (visible_row() && visible_column())
                leave(first_exit);
        }
        tracer.used = used;
    }

private:
    bool visible_row() const { return first_row <= row && row < end_row; }
    bool visible_column() const { return first_column <= column && column < end_column; }

    void enter(ssc_border_place place) {
        entry = place;
        entered = true;
        corners = {};
    }

    void leave(ssc_border_place exit) {
        if (entered) {
            add(entry, exit, corners);
        } else {
            first_corners = corners;
            first_exit = exit;
            left_first = true;
        }
    }

    void add(ssc_border_place from, ssc_border_place to, const ssc_corners& between = {}) {
        if (used == room) {
            used = tracer.make_room(used, first_row);
            pieces = tracer.memory.pieces.get();
            room = tracer.memory.room;
        }
        ssc_piece& piece = pieces[used];
        ssc_make_piece(from, to, between, piece);
        piece.column = column - first_column;
        piece.row = row;
        piece.next = std::exchange(rows[row - start_row].last, used);
        used++;
    }

    // Where the side crosses the line above row `line`.
    double x_at(int32_t line) const {
        return std::min(std::max(from.x + (line - from.y) * run, left), right);
    }
    // The same for the left side of column `line`, from the top of the current row.
    double height_at(int32_t line) const {
        return std::min(std::max(from.y + (line - from.x) * rise - row, 0.0), 1.0);
    }
    // A crossing of a row's line lies within its column, never on the line to its right.
    static double within(double x, int32_t column) { return std::min(x - column, 1 - 0x1p-53); }

    // Where an outline that goes down (or up) leaves a pixel, and where it enters the next one.
    template <bool down>
    static ssc_border_place way_out(double u) {
        return down ? ssc_border_place{ssc_bottom, u} : ssc_border_place{ssc_top, 1 - u};
    }
    template <bool down>
    static ssc_border_place way_in(double u) {
        return way_out<!down>(u);
    }

    // Follows the side to the row of its end, or as far as it can be seen.
    template <bool down>
    void cross_rows() {
        constexpr int32_t step = down ? 1 : -1;
        const int32_t before = down ? first_row - 1 : end_row; // the rows that are seen
        const int32_t behind = down ? end_row : first_row - 1;
        if (step * row < step * before)
            row = before;
        const int32_t last = down ? std::min(to.row, behind) : std::max(to.row, behind);
        while (row != last) {
            const int32_t line = row + down;
            double x = x_at(line);
            int32_t to_column = ssc_near_floor(x);
            if (row == before)
                column = to_column;
            else if (column != to_column)
                go_along(to_column);
            double u = within(x, column);
            if (column < first_column) {
                if (line > first_row)
                    rows[line - 1 - start_row].winding -= step;
            } else if (column < end_column && row != before) {
                leave(way_out<down>(u));
            }
            row += step;
            // The side goes through further rows from one line to the next.
            while (row != last && visible_column()) {
                x = x_at(row + down);
                to_column = ssc_near_floor(x);
                if (to_column < first_column || to_column >= end_column)
                    break;
                const double before_u = std::exchange(u, within(x, to_column));
                if (to_column > column) {
                    double v = height_at(column + 1);
                    add(way_in<down>(before_u), {ssc_right, 1 - v});
                    pass_right(to_column, v);
                    add({ssc_left, v}, way_out<down>(u));
                } else if (to_column < column) {
                    double v = height_at(column);
                    add(way_in<down>(before_u), {ssc_left, v});
                    pass_left(to_column, v);
                    add({ssc_right, 1 - v}, way_out<down>(u));
                } else {
                    add(way_in<down>(before_u), way_out<down>(u));
                }
                row += step;
            }
            if (row != behind && visible_column())
                enter(way_in<down>(u));
        }
        if (row != to.row) {
            row = to.row;
            column = to.column;
        }
    }

    // From the next column to `to_column`, which are left at the height v.
    void pass_right(int32_t to_column, double& v) {
        while (++column < to_column) {
            const double v0 = std::exchange(v, height_at(column + 1));
            add({ssc_left, v0}, {ssc_right, 1 - v});
        }
    }
    void pass_left(int32_t to_column, double& v) {
        while (--column > to_column) {
            const double v0 = std::exchange(v, height_at(column));
            add({ssc_right, 1 - v0}, {ssc_left, v});
        }
    }

    void go_along(int32_t to_column) {
        if (to_column > column)
            go_right(to_column);
        else
            go_left(to_column);
    }

    void go_right(int32_t to_column) {
        if (column < first_column && to_column >= first_column) {
            column = first_column;
            enter({ssc_left, height_at(column)});
        }
        const int32_t last = std::min(to_column, end_column);
        if (column >= first_column && column < last) {
            double v = height_at(column + 1);
            leave({ssc_right, 1 - v});
            pass_right(last, v);
            if (column < end_column)
                enter({ssc_left, v});
        }
        column = to_column;
    }

    void go_left(int32_t to_column) {
        if (column >= end_column && to_column < end_column) {
            column = end_column - 1;
            enter({ssc_right, 1 - height_at(end_column)});
        }
        const int32_t last = std::max(to_column, first_column - 1);
        if (column < end_column && column > last) {
            double v = height_at(column);
            leave({ssc_left, v});
            pass_left(last, v);
            if (column >= first_column)
                enter({ssc_right, 1 - v});
        }
        column = to_column;
    }

    ssc_tracer& tracer;
    ssc_piece_row* const rows;
    const int32_t start_row;
    ssc_piece* pieces;
    int32_t used, room;
    const int32_t first_row, end_row, first_column, end_column;

    ssc_located_corner from, to; // the current side
    double left, right;          // its ends, as far as columns go
    double run;                  // columns a row
    double rise;                 // rows a column
    int32_t column, row;         // where the outline is now

    ssc_border_place entry{};
    bool entered = false;
    ssc_corners corners;
    bool left_first = false;
    ssc_corners first_corners;
    ssc_border_place first_exit{};
};

ssc_tracer::ssc_tracer(int32_t start_row, const ssc_area& area, ssc_trace_memory& memory)
    : area(area), start_row(start_row), memory(memory) {
    memory.rows.assign(size_t(area.end_row - start_row), {});
}

void ssc_tracer::check([[maybe_unused]] int32_t row) const {
    assert(memory.rows.size() == size_t(area.end_row - start_row));
    assert(start_row <= row && row <= area.end_row);
    assert(used <= memory.room);
}

// At least half of the room is free then, so that a piece is moved once on average, and the rows
// are seldom gone through.
int32_t ssc_tracer::make_room(int32_t all, int32_t row) {
    for (size_t i = size_t(row - start_row); i < memory.rows.size(); i++)
        memory.rows[i].last = -1;
    int32_t kept = 0;
    for (ssc_piece piece : std::span(memory.pieces.get(), size_t(all))) {
        if (piece.row < row)
            continue;
        piece.next = std::exchange(memory.rows[size_t(piece.row - start_row)].last, kept);
        memory.pieces[size_t(kept++)] = piece;
    }
    const size_t needed = std::max(2 * std::max(size_t(kept), memory.rows.size()),
                                   size_t(ssc_trace_memory::usual_room));
    if (size_t(memory.room) < needed) {
        constexpr size_t piece = sizeof(ssc_piece);
        void* const grown = needed > INT32_MAX ? nullptr
                                               : sqm_realloc(sqm_thread_pool(), memory.pieces.get(),
                                                             needed * piece, size_t(kept) * piece);
        if (!grown)
            throw std::bad_alloc();
        (void)memory.pieces.release();
        memory.pieces.reset(static_cast<ssc_piece*>(grown));
        memory.room = int32_t(needed);
    }
    return kept;
}

// All of the walk is part of this function, which keeps its state in registers.
[[gnu::flatten]] void ssc_tracer::trace(std::span<const rip_point> outline, int32_t row) {
    check(row);
    if (outline.size() < 3)
        return;
    ssc_walk walk(*this, outline[0], row);
    for (const rip_point corner : outline.subspan(1))
        walk.go_to(corner);
    if (!(outline.back() == outline.front()))
        walk.go_to(outline[0]);
    walk.finish();
}
