#include "rxapi11/ssc/sweep.h"

#include <algorithm>
#include <bit>
#include <cstdlib>

namespace {

struct WordRange {
    size_t first, end;
};

// Puts the pieces of a row into their columns. Answers which words of `filled` have bits now.
WordRange sort_into_columns(ssc_tracer& tracer, int32_t first, ssc_sweep_work& work) {
    const int32_t first_column = tracer.painted().first_column;
    int32_t* const columns = work.columns.data();
    uint64_t* const filled = work.filled.data();
    WordRange words = {SIZE_MAX, 0};
    for (int32_t i = first; i >= 0;) {
        ssc_piece& piece = tracer.piece(i);
        const int32_t next = piece.next;
        const auto column = size_t(piece.column - first_column);
        piece.next = std::exchange(columns[column], i);
        filled[column / 64] |= uint64_t(1) << column % 64;
        words.first = std::min(words.first, column / 64);
        words.end = std::max(words.end, column / 64 + 1);
        i = next;
    }
    return words;
}

bool odd(int32_t winding) {
    return winding & 1;
}

// With a single piece the order of its two places decides on which side of it the shape lies.
float single_piece(const ssc_piece& piece, int32_t winding, bool odd_even) {
    if (odd_even)
        return float(odd(winding) ? 1 - piece.area : piece.area);
    const int32_t direction = piece.entry < piece.exit ? 1 : -1;
    const int32_t sign = direction * winding >= 0 ? 1 : -1; // as a factor, to have no branch
    return float(std::abs(winding) + sign * piece.area);
}

void open_pixel(const ssc_tracer& tracer, int32_t first, ssc_sweep_work& work) {
    work.pieces.clear();
    work.cells.clear();
    for (int32_t i = first; i >= 0; i = tracer.piece(i).next) {
        const ssc_piece& piece = tracer.piece(i);
        const auto index = int32_t(work.pieces.size());
        work.pieces.push_back(
            {piece.area, ssc_perimeter_mask(piece.entry, piece.exit), false, false});
        work.cells.push_back({piece.entry, index, 1});
        work.cells.push_back({piece.exit, index, -1});
    }
    const auto earlier = [](const ssc_cell& a, const ssc_cell& b) { return a.key < b.key; };
    constexpr size_t few = 16;
    if (work.cells.size() > few) {
        std::stable_sort(work.cells.begin(), work.cells.end(), earlier);
        return;
    }
    for (size_t i = 1; i < work.cells.size(); i++) {
        const ssc_cell cell = work.cells[i];
        size_t place = i;
        for (; place > 0 && earlier(cell, work.cells[place - 1]); place--)
            work.cells[place] = work.cells[place - 1];
        work.cells[place] = cell;
    }
}

class RowWriter {
public:
    explicit RowWriter(pool_vector<ssc_run>& runs) : runs(runs) { runs.clear(); }

    void add(int32_t x, int32_t count, float coverage) {
        if (!(coverage > 0) || count <= 0)
            return;
        greatest = std::max(greatest, coverage);
        if (!runs.empty() && runs.back().coverage == coverage &&
            runs.back().x + runs.back().count == x)
            runs.back().count += count;
        else
            add_run(x, count, coverage);
    }

    float greatest = 0;

private:
    // Written in place: a run that is put together elsewhere and copied costs more than all else.
    void add_run(int32_t x, int32_t count, float coverage) {
        ssc_run& run = runs.emplace_back();
        run.x = x;
        run.count = count;
        run.coverage = coverage;
    }

    pool_vector<ssc_run>& runs;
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

float ssc_sweep_row(ssc_tracer& tracer, int32_t row, bool odd_even, ssc_sweep_work& work,
                    pool_vector<ssc_run>& runs) {
    const ssc_area& area = tracer.painted();
    const int32_t first = tracer.row(row).first;
    int32_t winding = tracer.row(row).winding;
    RowWriter writer(runs);
    const auto outside_pieces = [&] { return float(odd_even ? odd(winding) : std::abs(winding)); };
    if (first < 0) {
        writer.add(area.first_column, area.end_column - area.first_column, outside_pieces());
        return writer.greatest;
    }

    EmptyAfterFailure guard{work};
    const auto width = size_t(area.end_column - area.first_column);
    if (work.columns.size() < width) {
        work.columns.resize(width, -1);
        work.filled.resize((width + 63) / 64);
    }
    const WordRange words = sort_into_columns(tracer, first, work);
    // What crosses the bottom of a pixel counts for those to its right.
    const auto crossings = [](const ssc_piece& piece) {
        return (piece.entry < 1) - (piece.exit < 1);
    };
    int32_t x = area.first_column;
    for (size_t word = words.first; word < words.end; word++) {
        for (uint64_t bits = std::exchange(work.filled[word], 0); bits; bits &= bits - 1) {
            const size_t column = word * 64 + size_t(std::countr_zero(bits));
            const int32_t pixel = area.first_column + int32_t(column);
            if (x < pixel && winding != 0)
                writer.add(x, pixel - x, outside_pieces());
            x = pixel + 1;

            const int32_t head = std::exchange(work.columns[column], -1);
            const ssc_piece& piece = tracer.piece(head);
            if (piece.next < 0) {
                writer.add(pixel, 1, single_piece(piece, winding, odd_even));
                winding += crossings(piece);
                tracer.recycle(head, head);
                continue;
            }
            open_pixel(tracer, head, work);
            writer.add(pixel, 1,
                       odd_even ? ssc_sweep_odd_even(winding, work)
                                : ssc_sweep_nonzero(winding, work));
            int32_t last = head;
            for (int32_t i = head; i >= 0; i = tracer.piece(i).next) {
                winding += crossings(tracer.piece(i));
                last = i;
            }
            tracer.recycle(head, last);
        }
    }
    writer.add(x, area.end_column - x, outside_pieces());
    guard.complete = true;
    return writer.greatest;
}

// The nearest earlier cell whose piece waits for a partner, or none. Used pieces never come back,
// so they are taken off for good.
static const ssc_cell* waiting_cell(pool_vector<ssc_cell>& open, const ssc_sweep_work& work) {
    while (!open.empty() && work.pieces[size_t(open.back().piece)].used)
        open.pop_back();
    return open.empty() ? nullptr : &open.back();
}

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

float ssc_sweep_odd_even(int32_t winding, ssc_sweep_work& work) {
    OddArea sum;
    pool_vector<ssc_cell>& open = work.open[0];
    open.clear();
    for (const ssc_cell& cell : work.cells) {
        ssc_open_piece& piece = work.pieces[size_t(cell.piece)];
        if (piece.used)
            continue;
        if (!odd(winding)) {
            piece.met_outside = true;
            open.push_back(cell);
        } else {
            const ssc_cell* partner = waiting_cell(open, work);
            if (!partner) {
                sum.mask |= ~piece.mask;
                sum.area += (1 - sum.area) * (1 - piece.area);
            } else if (partner->piece == cell.piece) {
                sum.join(piece.area, piece.mask);
            } else {
                ssc_open_piece& other = work.pieces[size_t(partner->piece)];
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

float ssc_sweep_nonzero(int32_t winding, ssc_sweep_work& work) {
    WoundArea plus;
    WoundArea minus;
    work.open[0].clear();
    work.open[1].clear();
    for (const ssc_cell& cell : work.cells) {
        ssc_open_piece& piece = work.pieces[size_t(cell.piece)];
        if (piece.used)
            continue;
        const bool down = cell.direction > 0;
        if (cell.direction * int64_t(winding) >= 0) {
            piece.met_outside = true;
            work.open[down].push_back(cell);
        } else {
            WoundArea& own = down ? plus : minus;
            WoundArea& opposite = down ? minus : plus;
            const ssc_cell* partner = waiting_cell(work.open[!down], work);
            if (!partner) {
                own.add(1 - piece.area, ~piece.mask);
            } else if (partner->piece == cell.piece) {
                own.add(piece.area, piece.mask);
            } else {
                ssc_open_piece& other = work.pieces[size_t(partner->piece)];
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
