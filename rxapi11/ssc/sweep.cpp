#include "rxapi11/ssc/sweep.h"

#include <algorithm>
#include <bit>
#include <cstdlib>

namespace {

// The pixels of a row that have pieces lie between these, counted from the first painted column.
struct Columns {
    size_t first = SIZE_MAX;
    size_t last = 0;
};

// Puts the pieces of a row into their columns.
Columns sort_into_columns(ssc_piece* pieces, int32_t first, int32_t first_column, int32_t* columns,
                          uint64_t* filled) {
    Columns range;
    for (int32_t i = first; i >= 0;) {
        ssc_piece& piece = pieces[i];
        const int32_t next = piece.next;
        const auto column = size_t(piece.column - first_column);
        piece.next = std::exchange(columns[column], i);
        filled[column / 64] |= uint64_t(1) << column % 64;
        range = {std::min(range.first, column), std::max(range.last, column)};
        i = next;
    }
    return range;
}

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

// Lists a pixel's pieces, and their places on its border in the order of their keys.
std::span<const ssc_cell> open_pixel(const ssc_piece* pieces, int32_t first, ssc_sweep_work& work) {
    work.pieces.clear();
    for (int32_t i = first; i >= 0; i = pieces[i].next)
        work.pieces.push_back(
            {pieces[i].area, ssc_perimeter_mask(pieces[i].entry, pieces[i].exit), false, false});
    const size_t count = work.pieces.size();
    if (work.cells.size() < 2 * count) {
        work.open[0].resize(count);
        work.open[1].resize(count);
        work.cells.resize(2 * count); // last: its size stands for all
    }
    ssc_cell* const cells = work.cells.data();
    ssc_cell* end = cells;
    const bool few = count <= 8; // so that each place is quickly found
    const auto insert = [&](double key, ssc_open_piece* piece, int32_t direction) {
        ssc_cell* place = end++;
        for (; few && place > cells && key < place[-1].key; place--)
            *place = place[-1];
        *place = {key, piece, direction};
    };
    ssc_open_piece* open = work.pieces.data();
    for (int32_t i = first; i >= 0; i = pieces[i].next, open++) {
        insert(pieces[i].entry, open, 1);
        insert(pieces[i].exit, open, -1);
    }
    if (!few)
        std::stable_sort(cells, end,
                         [](const ssc_cell& a, const ssc_cell& b) { return a.key < b.key; });
    return {cells, end};
}

// Writes runs one after the other, and joins those that touch and are alike.
class RowWriter {
public:
    // The run before the first one is like no other.
    RowWriter(pool_vector<ssc_run>& room, float most) : begin(&room[1]), end(begin), most(most) {
        room[0].coverage = 0;
    }

    void add(int32_t x, int32_t count, float coverage) {
        if (!(coverage > 0))
            return;
        coverage = std::min(coverage, most);
        ssc_run& last = end[-1];
        if (last.coverage == coverage && last.x + last.count == x) {
            last.count += count;
        } else {
            end->x = x;
            end->count = count;
            end->coverage = coverage;
            end++;
        }
    }

    ssc_runs runs() const { return {begin, end}; }

private:
    ssc_run* const begin;
    ssc_run* end;
    const float most;
};

// A row that runs out of memory half-way leaves no pieces behind for the next page.
struct EmptyAfterFailure {
    ~EmptyAfterFailure() {
        if (complete)
            return;
        work.columns.clear();
        work.filled.clear();
    }
    ssc_sweep_work& work;
    bool complete = false;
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

// Answers the coverage of a pixel with several pieces. It is a function of its own so that the loop
// over the others has the registers to itself.
[[gnu::noinline]] static float several_pieces(const ssc_piece* pieces, int32_t head,
                                              int32_t winding, bool odd_even,
                                              ssc_sweep_work& work) {
    const std::span<const ssc_cell> cells = open_pixel(pieces, head, work);
    return odd_even ? sweep_odd_even(winding, cells, work) : sweep_nonzero(winding, cells, work);
}

ssc_runs ssc_sweep_row(ssc_tracer& tracer, int32_t row, bool odd_even, float most,
                       ssc_sweep_work& work, pool_vector<ssc_run>& room) {
    const int32_t first_column = tracer.painted().first_column;
    const int32_t end_column = tracer.painted().end_column;
    const int32_t first = tracer.row(row).first;
    int32_t winding = tracer.row(row).winding;
    const auto width = size_t(end_column - first_column);
    if (room.size() <= width)
        room.resize(width + 1);
    RowWriter writer(room, most);
    // Between pixels with pieces, and beside them, only the winding counts.
    const auto fill = [&](int32_t from, int32_t to) {
        if (int(from < to) & int(winding != 0)) // one branch, which is rarely taken
            writer.add(from, to - from, float(odd_even ? odd(winding) : std::abs(winding)));
    };
    if (first < 0) {
        fill(first_column, end_column);
        return writer.runs();
    }

    EmptyAfterFailure guard{work};
    if (work.columns.size() < width) {
        work.columns.resize(width, -1);
        work.filled.resize((width + 63) / 64);
    }
    ssc_piece* const pieces = &tracer.piece(0);
    int32_t* const columns = work.columns.data();
    uint64_t* const filled = work.filled.data();
    const Columns range = sort_into_columns(pieces, first, first_column, columns, filled);
    int32_t x = first_column;
    for (size_t word = range.first / 64; word <= range.last / 64; word++) {
        for (uint64_t bits = std::exchange(filled[word], 0); bits; bits &= bits - 1) {
            const size_t column = word * 64 + size_t(std::countr_zero(bits));
            const int32_t pixel = first_column + int32_t(column);
            fill(x, pixel);
            x = pixel + 1;

            const int32_t head = std::exchange(columns[column], -1);
            int32_t last = head;
            float coverage;
            if (pieces[head].next < 0) {
                coverage = single_piece(pieces[head], winding, odd_even);
            } else {
                coverage = several_pieces(pieces, head, winding, odd_even, work);
                for (; pieces[last].next >= 0; last = pieces[last].next)
                    winding += crossings(pieces[last]);
            }
            writer.add(pixel, 1, coverage);
            winding += crossings(pieces[last]);
            tracer.recycle(head, last);
        }
    }
    fill(x, end_column);
    guard.complete = true;
    return writer.runs();
}
