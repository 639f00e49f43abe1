#include "rxapi11/ssc/sweep.h"

#include <algorithm>
#include <bit>
#include <cstdlib>
#include <numeric>

namespace {

bool odd(int32_t winding) {
    return winding & 1;
}

// With a single piece the order of its two places decides on which side of it the shape lies.
float single_piece(const ssc_piece& piece, int32_t winding, bool odd_even) {
    if (odd_even)
        return float(odd(winding) ? 1 - piece.area : piece.area);
    static constexpr double direction[] = {-1, 1}; // as a factor, to have no branch
    return float(std::abs(winding + direction[piece.entry < piece.exit] * piece.area));
}

// Writes a row's runs one after the other, and joins those that touch and are alike.
class RowWriter {
public:
    RowWriter(ssc_sweep_work& work, size_t most_runs, float most) : work(work), most(most) {
        const size_t room = work.used + 1 + most_runs;
        if (work.rows.size() < room)
            work.rows.resize(2 * room);
        head = last = &work.rows[work.used];
        *head = {.x = 0, .count = 0, .coverage = 0};
    }
    void finish() {
        head->count = int32_t(last - head);
        work.used += size_t(head->count) + 1;
    }

    void add(int32_t x, int32_t count, float coverage) {
        if (!(coverage > 0))
            return;
        coverage = std::min(coverage, most);
        if (last->coverage == coverage && last->x + last->count == x)
            last->count += count;
        else
            *++last = {.x = x, .count = count, .coverage = coverage};
    }

private:
    ssc_sweep_work& work;
    ssc_run* head;
    ssc_run* last;
    const float most;
};

} // namespace

// Pieces that wait for their partner.
class Waiting {
public:
    explicit Waiting(pool_vector<ssc_open_piece*>& room) : begin(room.data()), end(begin) {}
    void add(ssc_open_piece* piece) { *end++ = piece; }
    // The nearest earlier one, or none. Used pieces never come back, so they are taken off for
    // good.
    ssc_open_piece* last() {
        while (end > begin && end[-1]->used)
            end--;
        return end > begin ? end[-1] : nullptr;
    }

private:
    ssc_open_piece** begin;
    ssc_open_piece** end;
};

static void invert(ssc_open_piece& piece) {
    piece.mask = ~piece.mask;
    piece.area = 1 - piece.area;
}

static bool contains(uint32_t mask, uint32_t part) {
    return (mask & part) == part;
}

namespace {
// The area of a pixel where an odd number of pieces lies, as far as their borders tell.
struct OddArea {
    void join(double area_to_join, uint32_t mask_to_join) {
        const double v = area_to_join;
        const uint32_t common = mask & mask_to_join;
        if (common == 0 && area + v <= 1)
            area += v;
        else if (common != 0 && common == mask_to_join && v <= area)
            area -= v;
        else if (common != 0 && common != mask_to_join && common == mask && area <= v)
            area = v - area;
        else
            area += v * (1 - 2 * area);
        mask ^= mask_to_join;
    }

    double area = 0;
    uint32_t mask = 0;
};
} // namespace

// The coverage of one pixel from its cells. `winding` holds at its bottom left corner.
static float sweep_odd_even(int32_t winding, std::span<const ssc_cell> cells,
                            ssc_sweep_work& work) {
    OddArea sum;
    Waiting open(work.open[0]);
    for (const ssc_cell& cell : cells) {
        ssc_open_piece& piece = *cell.piece;
        if (piece.used)
            continue;
        if (!odd(winding)) {
            piece.met_outside = true;
            open.add(&piece);
        } else {
            ssc_open_piece* const partner = open.last();
            if (!partner) {
                sum.mask |= ~piece.mask;
                sum.area += (1 - sum.area) * (1 - piece.area);
            } else if (partner == &piece) {
                sum.join(piece.area, piece.mask);
            } else {
                ssc_open_piece& other = *partner;
                if (piece.met_outside)
                    invert(piece);
                double between;
                if (contains(other.mask, piece.mask) && other.area >= piece.area)
                    between = other.area - piece.area;
                else if (contains(piece.mask, other.mask) && piece.area >= other.area)
                    between = piece.area - other.area;
                else
                    between = other.area + piece.area * (1 - 2 * other.area);
                sum.join(between, other.mask ^ piece.mask);
                other.used = true;
            }
            piece.used = true;
        }
        winding += cell.direction;
    }
    return float(odd(winding) ? 1 - sum.area : sum.area);
}

namespace {
// Areas where the winding is one further from 0 than elsewhere in the pixel.
struct WoundArea {
    void add(double area, uint32_t area_mask) {
        mask |= area_mask;
        joined += (1 - joined) * area;
        sum += area;
    }

    double joined = 0; // counted once where areas overlap, so at most 1
    double sum = 0;
    uint32_t mask = 0;
};

double wound_coverage(double level, const WoundArea& with, const WoundArea& against) {
    const double v = level + against.sum;
    return with.joined * v < with.sum ? with.sum + (1 - 2 * with.joined) * v : v - with.sum;
}

double balanced_coverage(const WoundArea& plus, const WoundArea& minus) {
    const uint32_t common = plus.mask & minus.mask;
    if (common == 0)
        return plus.sum + minus.sum;
    // How often areas overlap on average; without area there is none.
    const double plus_depth = plus.joined > 0 ? plus.sum / plus.joined : 0;
    const double minus_depth = minus.joined > 0 ? minus.sum / minus.joined : 0;
    if (common == plus.mask && minus.joined >= plus.joined)
        return minus_depth < plus_depth ? plus.sum - 2 * minus_depth * plus.joined + minus.sum
                                        : minus.sum - plus.sum;
    if (common == minus.mask && plus.joined >= minus.joined)
        return plus_depth < minus_depth ? minus.sum - 2 * plus_depth * minus.joined + plus.sum
                                        : plus.sum - minus.sum;
    const double shared =
        minus_depth < plus_depth ? plus.joined * minus.sum : minus.joined * plus.sum;
    return plus.sum + minus.sum - 2 * shared;
}
} // namespace

static float sweep_nonzero(int32_t winding, std::span<const ssc_cell> cells, ssc_sweep_work& work) {
    WoundArea plus;
    WoundArea minus;
    Waiting open[] = {Waiting(work.open[0]), Waiting(work.open[1])};
    for (const ssc_cell& cell : cells) {
        ssc_open_piece& piece = *cell.piece;
        if (piece.used)
            continue;
        const bool down = cell.direction > 0;
        if (cell.direction * int64_t(winding) >= 0) {
            piece.met_outside = true;
            open[down].add(&piece);
        } else {
            WoundArea& own = down ? plus : minus;
            WoundArea& opposite = down ? minus : plus;
            ssc_open_piece* const partner = open[!down].last();
            if (!partner) {
                own.add(1 - piece.area, ~piece.mask);
            } else if (partner == &piece) {
                own.add(piece.area, piece.mask);
            } else {
                ssc_open_piece& other = *partner;
                if (piece.met_outside)
                    invert(piece);
                const uint32_t common = other.mask & piece.mask;
                if (common == piece.mask && other.area >= piece.area) {
                    own.add(other.area - piece.area, other.mask ^ piece.mask);
                } else if (common == other.mask && piece.area >= other.area) {
                    opposite.add(piece.area - other.area, other.mask ^ piece.mask);
                } else {
                    const double shared = piece.area * other.area;
                    opposite.add(piece.area - shared, piece.mask & ~common);
                    own.add(other.area - shared, other.mask & ~common);
                }
                other.used = true;
            }
            piece.used = true;
        }
        winding += cell.direction;
    }
    double coverage;
    if (winding > 0)
        coverage = wound_coverage(winding, plus, minus);
    else if (winding < 0)
        coverage = wound_coverage(-double(winding), minus, plus);
    else
        coverage = balanced_coverage(plus, minus);
    return float(coverage);
}

// What crosses the bottom of a pixel counts for those to its right.
static int32_t crossings(const ssc_piece& piece) {
    return (piece.entry < 1) - (piece.exit < 1);
}

// Answers the coverage of column `x`, where several stretches have pieces. It is a function of its
// own so that the loop over the others has the registers to itself.
[[gnu::noinline]] static float several_pieces(std::span<const ssc_stretch* const> stretches,
                                              const ssc_trace_slot* slots, int32_t x,
                                              int32_t winding, bool odd_even,
                                              ssc_sweep_work& work) {
    ssc_cell* const cells = work.cells.data();
    ssc_cell* end = cells;
    ssc_open_piece* open = work.pieces.data();
    const bool quickly_found = stretches.size() <= 8;
    const auto insert = [&](double key, int32_t direction) {
        ssc_cell* place = end++;
        for (; quickly_found && place > cells && key < place[-1].key; place--)
            *place = place[-1];
        *place = {key, open, direction};
    };
    for (const ssc_stretch* stretch : stretches) {
        const ssc_piece& piece = slots[stretch->at(x)].piece;
        *open = {piece.area, ssc_perimeter_mask(piece.entry, piece.exit), false, false};
        insert(piece.entry, 1);
        insert(piece.exit, -1);
        open++;
    }
    if (!quickly_found)
        std::stable_sort(cells, end,
                         [](const ssc_cell& a, const ssc_cell& b) { return a.key < b.key; });
    return odd_even ? sweep_odd_even(winding, {cells, end}, work)
                    : sweep_nonzero(winding, {cells, end}, work);
}

// Most rows have two or three stretches, which are put in their order one by one. Above this number
// they are sorted at the end.
static constexpr size_t few = 16;

// Deals the first `count` stretches by the digits of their columns, from the last digit to the
// first.
static void sort_many(const ssc_area& area, size_t count, ssc_sweep_work& work) {
    constexpr int bits = 6; // a digit
    constexpr size_t digits = 1 << bits;
    for (int shift = 0; shift < 32 && (area.end_column - area.first_column) >> shift > 0;
         shift += bits) {
        const auto digit = [&](const ssc_stretch* stretch) {
            return size_t(stretch->column - area.first_column) >> shift & (digits - 1);
        };
        const auto dealt = std::span(work.stretches).first(count);
        uint32_t places[digits + 1] = {}; // of the next stretch with each digit
        for (const ssc_stretch* stretch : dealt)
            places[digit(stretch) + 1]++;
        std::partial_sum(places, std::end(places), places);
        for (const ssc_stretch* stretch : dealt)
            work.together[places[digit(stretch)]++] = stretch;
        work.stretches.swap(work.together);
    }
}

// Lists a row's stretches from left to right, and one that stands for the end of the row. Answers
// the place of that one.
static const ssc_stretch** sort_by_column(const ssc_tracer& tracer, int32_t last,
                                          ssc_sweep_work& work) {
    static constexpr ssc_stretch beyond{0, INT32_MAX, INT32_MAX, 0, 0, -1};
    size_t room = work.stretches.size();
    const ssc_stretch** sorted = work.stretches.data();
    size_t count = 0;
    for (; last >= 0; last = tracer.stretch(last).next) {
        if (count + 2 > room) {
            room = count * 2 + 8;
            work.together.resize(room);
            work.pieces.resize(room);
            work.cells.resize(2 * room);
            work.open[0].resize(room);
            work.open[1].resize(room);
            work.stretches.resize(room); // last: its size stands for all
            sorted = work.stretches.data();
        }
        const ssc_stretch* const stretch = &tracer.stretch(last);
        size_t place = count++;
        for (; place > 0 && count <= few && sorted[place - 1]->column > stretch->column; place--)
            sorted[place] = sorted[place - 1];
        sorted[place] = stretch;
    }
    if (count > few) {
        sort_many(tracer.painted(), count, work);
        sorted = work.stretches.data();
    }
    if (count > 0)
        sorted[count] = &beyond;
    return sorted + count;
}

namespace {

class RowSweep {
public:
    RowSweep(const ssc_tracer& tracer, int32_t row, bool odd_even, float most, ssc_sweep_work& work)
        : work(work), slots(tracer.slots()), odd_even(odd_even), x(tracer.painted().first_column),
          end_column(tracer.painted().end_column), winding(tracer.row(row).winding),
          writer(work, size_t(end_column - x), most) {}

    // Goes through stretches that are sorted by column. The one behind the last is there too.
    void run(const ssc_stretch** next, const ssc_stretch** end) {
        while (next < end) {
            const ssc_stretch& stretch = **next;
            fill(stretch.column);
            if (next[1]->column < stretch.end) {
                next = overlapping(next);
            } else {
                single_pieces(stretch, stretch.end);
                next++;
            }
        }
        fill(end_column);
        writer.finish();
    }

private:
    // Between pixels with pieces, and beside them, only the winding counts.
    void fill(int32_t until) {
        if (int(x < until) & int(winding != 0)) // one branch, which is rarely taken
            writer.add(x, until - x, float(odd_even ? odd(winding) : std::abs(winding)));
        x = until;
    }

    void single_pieces(const ssc_stretch& stretch, int32_t until) {
        const ssc_trace_slot* slot = slots + stretch.at(x);
        for (; x < until; x++, slot += stretch.step) {
            writer.add(x, 1, single_piece(slot->piece, winding, odd_even));
            winding += crossings(slot->piece);
        }
    }

    // Sweeps the stretches that lie side by side, and answers the first one behind them.
    const ssc_stretch** overlapping(const ssc_stretch** next) {
        const ssc_stretch** const together = work.together.data();
        size_t count = 0;
        do {
            for (; (*next)->column == x; next++) {
                size_t place = count++;
                for (; place > 0 && together[place - 1] > *next; place--)
                    together[place] = together[place - 1];
                together[place] = *next;
            }
            int32_t until = (*next)->column;
            for (size_t i = 0; i < count; i++)
                until = std::min(until, together[i]->end);
            if (count == 1)
                single_pieces(*together[0], until);
            for (; x < until; x++) {
                writer.add(x, 1,
                           several_pieces({together, count}, slots, x, winding, odd_even, work));
                for (size_t i = 0; i < count; i++)
                    winding += crossings(slots[together[i]->at(x)].piece);
            }
            size_t kept = 0;
            for (size_t i = 0; i < count; i++)
                if (together[i]->end > x)
                    together[kept++] = together[i];
            count = kept;
        } while (count > 0);
        return next;
    }

    ssc_sweep_work& work;
    const ssc_trace_slot* const slots;
    const bool odd_even;
    int32_t x;
    const int32_t end_column;
    int32_t winding;
    RowWriter writer;
};

} // namespace

int32_t ssc_sweep_rows(const ssc_tracer& tracer, int32_t row, int32_t end_row, size_t enough,
                       bool odd_even, float most, ssc_sweep_work& work) {
    for (; row < end_row && work.used < enough; row++) {
        const ssc_stretch** const end = sort_by_column(tracer, tracer.row(row).last, work);
        RowSweep(tracer, row, odd_even, most, work).run(work.stretches.data(), end);
    }
    return row;
}
