#include "rxapi11/ssc/tracer.h"

#include "rxapi11/ssc/crossing.h"

#include <algorithm>

static int32_t row_of(double y) {
    return ~ssc_floor(-y); // ceil(y) - 1
}

// One outline on its way through the grid.
class ssc_walk {
public:
    ssc_walk(ssc_tracer& tracer, int32_t first_row)
        : tracer(tracer), first_row(first_row), end_row(tracer.area.end_row),
          first_column(tracer.area.first_column), end_column(tracer.area.end_column) {
        begin_stretch();
    }

    void begin(rip_point p) {
        column = ssc_floor(p.x);
        row = row_of(p.y);
    }

    void side(rip_point from, rip_point to) {
        x0 = from.x;
        y0 = from.y;
        x1 = to.x;
        y1 = to.y;
        const int32_t to_column = ssc_floor(x1);
        const int32_t to_row = row_of(y1);
        if (column != to_column)
            rise = (y1 - y0) / (x1 - x0);
        if (to_row != row) {
            if (std::max(row, to_row) < first_row || std::min(row, to_row) >= end_row ||
                std::min(column, to_column) >= end_column) {
                // Unseen from its start to its end.
                row = to_row;
                column = to_column;
                return;
            }
            run = (x1 - x0) / (y1 - y0);
            left = std::min(x0, x1);
            right = std::max(x0, x1);
            if (to_row > row)
                go_down(to_row);
            else
                go_up(to_row);
        }
        if (column != to_column) {
            if (visible_row())
                go_along(to_column);
            else
                column = to_column;
        }
        add_corner(x1, y1);
    }

    // Joins the last stay with the first one, which began in the middle of a pixel.
    void finish() {
        if (!left_first)
            return;
        corners.count += first_corners.count;
        corners.u += first_corners.u;
        corners.v += first_corners.v;
        if (visible()) {
            leave(first_exit);
            end_stretch(column);
        }
    }

private:
    bool visible_row() const { return first_row <= row && row < end_row; }
    bool visible_column() const { return first_column <= column && column < end_column; }
    bool visible() const { return visible_row() && visible_column(); }

    void add_corner(double x, double y) {
        corners.count++;
        corners.u += x - column;
        corners.v += y - row;
    }

    void enter(ssc_border_place place) {
        entry = place;
        entered = true;
        corners = {};
    }

    void leave(ssc_border_place exit) {
        if (!entered) {
            first_corners = corners;
            first_exit = exit;
            left_first = true;
            return;
        }
        *end++ = {ssc_piece_area(entry, exit, corners), entry.key(), exit.key()};
    }

    void begin_stretch() {
        if (tracer.pieces > tracer.last_start)
            tracer.make_room(first_row);
        stretch = end = tracer.memory.pieces.data() + tracer.pieces;
    }

    // The last pixel of a stretch is left upwards, downwards, or to turn back. `last` is its
    // column.
    void end_stretch(int32_t last) {
        const auto count = int32_t(end - stretch);
        if (count == 0)
            return;
        const int32_t index = tracer.stretches++;
        ssc_stretch& s = tracer.memory.stretches[size_t(index)];
        s.row = row;
        s.column = step > 0 ? last + 1 - count : last;
        s.end = s.column + count;
        s.piece = step > 0 ? tracer.pieces : tracer.pieces + count - 1;
        s.step = step;
        s.next = std::exchange(tracer.memory.rows[size_t(row - tracer.start_row)].last, index);
        tracer.pieces += count;
        begin_stretch();
    }

    // Where the side crosses the line above row `line`.
    double x_at(int32_t line) const {
        return std::min(std::max(x0 + (line - y0) * run, left), right);
    }
    // The same for the left side of column `line`, from the top of the current row.
    double height_at(int32_t line) const {
        return std::min(std::max(y0 + (line - x0) * rise - row, 0.0), 1.0);
    }
    // A crossing of a row's line lies within its column, never on the line to its right.
    double within_column(double x) const { return std::min(x - column, 1 - 0x1p-53); }

    void go_down(int32_t to_row) {
        if (row < first_row) {
            row = first_row;
            const double x = x_at(row);
            column = ssc_floor(x);
            if (visible_column())
                enter({ssc_top, 1 - within_column(x)});
        }
        const int32_t last = std::min(to_row, end_row);
        while (row < last) {
            const double x = x_at(row + 1);
            const int32_t to_column = ssc_floor(x);
            if (to_column != column)
                go_along(to_column);
            const double u = within_column(x);
            if (column < first_column) {
                tracer.memory.rows[size_t(row - tracer.start_row)].winding--;
            } else if (column < end_column) {
                leave({ssc_bottom, u});
                end_stretch(column);
            }
            row++;
            if (visible_column())
                enter({ssc_top, 1 - u});
        }
        if (row < to_row) {
            row = to_row;
            column = ssc_floor(x1);
        }
    }

    void go_up(int32_t to_row) {
        if (row >= end_row) {
            row = end_row;
            column = ssc_floor(x_at(row));
        }
        const int32_t last = std::max(to_row, first_row - 1);
        while (row > last) {
            const double x = x_at(row);
            const int32_t to_column = ssc_floor(x);
            if (to_column != column)
                go_along(to_column);
            const double u = within_column(x);
            if (row < end_row && visible_column()) {
                leave({ssc_top, 1 - u});
                end_stretch(column);
            }
            row--;
            if (row < first_row)
                break;
            if (column < first_column)
                tracer.memory.rows[size_t(row - tracer.start_row)].winding++;
            else if (column < end_column)
                enter({ssc_bottom, u});
        }
        if (row > to_row) {
            row = to_row;
            column = ssc_floor(x1);
        }
    }

    void go_along(int32_t to_column) {
        if (to_column > column)
            go_right(to_column);
        else
            go_left(to_column);
    }

    void go_right(int32_t to_column) {
        if (step < 0) {
            end_stretch(column + 1);
            step = 1;
        }
        if (column < first_column && to_column >= first_column) {
            column = first_column;
            enter({ssc_left, height_at(column)});
        }
        const int32_t last = std::min(to_column, end_column);
        if (column >= first_column)
            while (column < last) {
                const double v = height_at(column + 1);
                leave({ssc_right, 1 - v});
                column++;
                if (column < end_column)
                    enter({ssc_left, v});
                else
                    end_stretch(end_column - 1);
            }
        column = to_column;
    }

    void go_left(int32_t to_column) {
        if (step > 0) {
            end_stretch(column - 1);
            step = -1;
        }
        if (column >= end_column && to_column < end_column) {
            column = end_column - 1;
            enter({ssc_right, 1 - height_at(end_column)});
        }
        const int32_t last = std::max(to_column, first_column - 1);
        if (column < end_column)
            while (column > last) {
                const double v = height_at(column);
                leave({ssc_left, v});
                column--;
                if (column >= first_column)
                    enter({ssc_right, 1 - v});
                else
                    end_stretch(first_column);
            }
        column = to_column;
    }

    ssc_tracer& tracer;
    const int32_t first_row, end_row, first_column, end_column;

    double x0, y0, x1, y1; // the current side
    double left, right;    // its ends
    double run;            // columns a row
    double rise;           // rows a column
    int32_t column, row;   // where the outline is now

    // The pieces since the outline came into this row or turned back.
    ssc_piece* stretch;
    ssc_piece* end;
    int32_t step = 1; // from column to column

    ssc_border_place entry{};
    bool entered = false;
    ssc_corners corners;
    bool left_first = false;
    ssc_corners first_corners;
    ssc_border_place first_exit{};
};

ssc_tracer::ssc_tracer(int32_t start_row, const ssc_area& area, ssc_trace_memory& memory)
    : area(area), start_row(start_row), memory(memory),
      last_start(int32_t(memory.pieces.size()) - (area.end_column - area.first_column)) {
    memory.rows.assign(size_t(area.end_row - start_row), {});
}

// Forgets the rows above `row`. At least half of the room is free then, so that a piece is moved
// once on average, and the rows are seldom gone through.
void ssc_tracer::make_room(int32_t row) {
    for (size_t i = size_t(row - start_row); i < memory.rows.size(); i++)
        memory.rows[i].last = -1;
    const auto all = std::span(memory.stretches).first(size_t(std::exchange(stretches, 0)));
    pieces = 0;
    for (ssc_stretch s : all) {
        if (s.row < row)
            continue;
        const int32_t count = s.end - s.column;
        const int32_t before = s.step > 0 ? 0 : count - 1; // pieces of further columns
        const auto first = memory.pieces.begin() + (s.piece - before);
        std::copy(first, first + count, memory.pieces.begin() + pieces);
        s.piece = pieces + before;
        s.next = std::exchange(memory.rows[size_t(s.row - start_row)].last, stretches);
        memory.stretches[size_t(stretches++)] = s;
        pieces += count;
    }
    const int32_t longest = area.end_column - area.first_column;
    const size_t room = 2 * std::max(size_t(pieces) + size_t(longest), memory.rows.size());
    if (memory.pieces.size() < room) {
        memory.stretches.resize(room);
        memory.pieces.resize(room); // last: its size stands for both
    }
    last_start = int32_t(memory.pieces.size()) - longest;
}

void ssc_tracer::trace(std::span<const rip_point> outline, int32_t row) {
    if (outline.size() < 3)
        return;
    ssc_walk walk(*this, row);
    walk.begin(outline[0]);
    const size_t sides = outline.size() - (outline.back() == outline.front());
    for (size_t i = 0; i < sides; i++)
        walk.side(outline[i], i + 1 < outline.size() ? outline[i + 1] : outline[0]);
    walk.finish();
}
