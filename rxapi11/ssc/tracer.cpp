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
        end++->piece = {ssc_piece_area(entry, exit, corners), entry.key(), exit.key()};
    }

    void begin_stretch() {
        if (tracer.used > tracer.last_start)
            tracer.make_room(first_row);
        stretch = tracer.memory.slots.get() + tracer.used;
        end = stretch + 1;
    }

    // The last pixel of a stretch is left upwards, downwards, or to turn back. `last` is its
    // column.
    void end_stretch(int32_t last) {
        const auto count = int32_t(end - stretch) - 1;
        if (count == 0)
            return;
        const int32_t index = tracer.used;
        ssc_stretch& s = stretch->stretch;
        s.row = row;
        s.column = step > 0 ? last + 1 - count : last;
        s.end = s.column + count;
        s.piece = index + (step > 0 ? 1 : count);
        s.step = step;
        s.next = std::exchange(tracer.memory.rows[size_t(row - tracer.start_row)].last, index);
        tracer.used += 1 + count;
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

    // The pixels since the outline came into this row or turned back.
    ssc_trace_slot* stretch;
    ssc_trace_slot* end; // of its pieces
    int32_t step = 1;    // from column to column

    ssc_border_place entry{};
    bool entered = false;
    ssc_corners corners;
    bool left_first = false;
    ssc_corners first_corners;
    ssc_border_place first_exit{};
};

ssc_tracer::ssc_tracer(int32_t start_row, const ssc_area& area, ssc_trace_memory& memory)
    : area(area), start_row(start_row), memory(memory), first_kept(start_row),
      last_start(memory.room - longest()) {
    memory.rows.assign(size_t(area.end_row - start_row), {});
}

void ssc_tracer::make_room(int32_t row) {
    if (row > first_kept)
        forget_above(row);
    // At least half of the room is free then, so that a stretch is moved once on average, and the
    // rows are seldom gone through.
    const size_t needed = 2 * std::max(size_t(used) + size_t(longest()), memory.rows.size());
    if (size_t(memory.room) < needed) {
        const size_t room = std::max(needed, size_t(ssc_trace_memory::usual_room));
        constexpr size_t slot = sizeof(ssc_trace_slot);
        void* const grown = room > INT32_MAX ? nullptr
                                             : sqm_realloc(sqm_thread_pool(), memory.slots.get(),
                                                           room * slot, size_t(used) * slot);
        if (!grown)
            throw std::bad_alloc();
        (void)memory.slots.release();
        memory.slots.reset(static_cast<ssc_trace_slot*>(grown));
        memory.room = int32_t(room);
    }
    last_start = memory.room - longest();
}

void ssc_tracer::forget_above(int32_t row) {
    first_kept = row;
    for (size_t i = size_t(row - start_row); i < memory.rows.size(); i++)
        memory.rows[i].last = -1;
    ssc_trace_slot* const slots = memory.slots.get();
    const int32_t end = std::exchange(used, 0);
    for (int32_t from = 0, next; from < end; from = next) {
        ssc_stretch& s = slots[from].stretch;
        next = from + 1 + s.end - s.column;
        if (s.row < row)
            continue;
        s.piece += used - from;
        s.next = std::exchange(memory.rows[size_t(s.row - start_row)].last, used);
        used = int32_t(std::copy(slots + from, slots + next, slots + used) - slots);
    }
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
