#include "rxapi11/ssc/sweep.h"

#include "rxapi11/ssc/mask.h"

#include <algorithm>
#include <bit>
#include <cassert>
#include <cstdlib>
#include <cstring>
#include <utility>

namespace {

bool odd(int32_t winding) {
    return winding & 1;
}

float single_piece(const ssc_piece& piece, int32_t winding, bool odd_even) {
    if (odd_even)
        return float(odd(winding) ? 1 - std::abs(piece.wound) : std::abs(piece.wound));
    return float(std::abs(winding + piece.wound));
}

// Writes runs one after the other, and joins those that touch and are alike.
struct RunWriter {
    void add(int32_t x, int32_t count, float coverage) {
        if (!(coverage > 0))
            return;
        coverage = std::min(coverage, most);
        if (last->coverage == coverage && last->x + last->count == x)
            last->count += count;
        else
            *++last = {.x = x, .count = count, .coverage = coverage};
    }

    ssc_run* finish() const { return last; }

    ssc_run* last;
    float most;
};

// Writes a row of a mask, which holds zeros.
struct MaskWriter {
    void add(int32_t x, int32_t count, float coverage) {
        if (!(coverage > 0))
            return;
        const auto byte = uint8_t(255 * double(std::min(coverage, 1.0f)) + 0.5);
        uint8_t* const pixel = row + ssc_mask::header + (x - first_column);
        if (count == 1)
            *pixel = byte;
        else
            std::memset(pixel, byte, size_t(count));
        begin = std::min(begin, x);
        end = x + count;
    }
    void finish() const {
        if (begin < end) {
            row[0] = uint8_t(begin - first_column);
            row[1] = uint8_t(end - begin);
        }
    }

    uint8_t* row;
    int32_t first_column;
    int32_t begin = INT32_MAX; // of the covered pixels
    int32_t end = 0;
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

namespace {
// The part of the border on which a piece lies, and how its outline goes there.
struct BorderPart {
    explicit BorderPart(const ssc_piece& piece)
        : begin(std::min(piece.entry, piece.exit)), end(std::max(piece.entry, piece.exit)),
          direction(piece.entry <= piece.exit ? 1 : -1) {}
    // What is shorter than an eighth may have an empty mask, which tells nothing.
    bool before(const BorderPart& other) const {
        return end < other.begin && other.end - other.begin > 0.125;
    }
    bool around(const BorderPart& other) const { return begin < other.begin && other.end < end; }

    double begin, end; // keys
    int32_t direction;
};
} // namespace

// Two pieces simply add up where the winding does not change its sign within the pixel.
static bool add_up(int32_t winding, const BorderPart& a, const BorderPart& b, double sum) {
    if (winding != 0)
        return winding * sum >= 0 && (a.direction != b.direction || winding * a.direction != -1 ||
                                      a.before(b) || b.before(a));
    return a.direction == b.direction || (a.around(b) && a.direction * sum >= 0) ||
           (b.around(a) && b.direction * sum >= 0);
}

// Visits the places of a pixel's pieces on its border.
static float sweep_pixel(const ssc_piece* pieces, int32_t first, int32_t winding, bool odd_even,
                         ssc_sweep_work& work) {
    size_t count = 0;
    for (int32_t i = first; i >= 0; i = pieces[i].next)
        count++;
    if (work.pieces.size() < count) {
        work.cells.resize(4 * count);
        work.open[0].resize(2 * count);
        work.open[1].resize(2 * count);
        work.pieces.resize(2 * count); // last: its size stands for all
    }
    ssc_cell* const cells = work.cells.data();
    ssc_cell* end = cells;
    ssc_open_piece* open = work.pieces.data();
    const bool quickly_found = count <= 8;
    const auto insert = [&](double key, int32_t direction) {
        ssc_cell* place = end++;
        for (; quickly_found && place > cells && key < place[-1].key; place--)
            *place = place[-1];
        *place = {key, open, direction};
    };
    for (int32_t i = first; i >= 0; i = pieces[i].next) {
        const ssc_piece& piece = pieces[i];
        *open = {std::abs(piece.wound), ssc_perimeter_mask(piece.entry, piece.exit), false, false};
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

// The coverage of a pixel with several pieces. It is a function of its own so that the loop over
// the others has the registers to itself.
[[gnu::noinline]] static float several_pieces(const ssc_piece* pieces, int32_t first,
                                              int32_t winding, bool odd_even,
                                              ssc_sweep_work& work) {
    const ssc_piece& a = pieces[first];
    const ssc_piece& b = pieces[a.next];
    const double sum = winding + a.wound + b.wound;
    if (b.next < 0 && !odd_even && add_up(winding, BorderPart(a), BorderPart(b), sum))
        return float(std::abs(sum));
    return sweep_pixel(pieces, first, winding, odd_even, work);
}

namespace {

template <bool odd_even>
class RowSweep {
public:
    RowSweep(const ssc_tracer& tracer, ssc_touched_columns& columns, ssc_sweep_work& work)
        : pieces(tracer.pieces()), touched(columns.bits.data()), first(columns.first.data()),
          first_column(tracer.painted().first_column), end_column(tracer.painted().end_column),
          work(work) {}

    // Hands the row's coverage from left to right to a writer, which is made in its place, and
    // answers what the writer has in the end. It is a function of its own so that its loops have
    // the registers to themselves.
    template <typename Writer, typename... Place>
    [[gnu::noinline]] auto run(const ssc_piece_row& row, Place... place) const {
        uint32_t left = UINT32_MAX;
        uint32_t right = 0;
        for (int32_t i = row.last; i >= 0;) {
            ssc_piece& piece = pieces[i];
            const auto column = uint32_t(piece.column);
            left = std::min(left, column);
            right = std::max(right, column);
            touched[column / 64] |= uint64_t(1) << column % 64;
            const int32_t same_pixel = std::exchange(first[column], i);
            i = std::exchange(piece.next, same_pixel);
        }

        assert(row.last < 0 || right < uint32_t(end_column - first_column));

        Writer writer{place...};
        int32_t winding = row.winding;
        int32_t end = first_column; // of the pixels that are done
        const auto fill = [&](int32_t until) {
            // Between pixels with pieces, and beside them, only the winding counts.
            if (winding != 0 && end < until)
                writer.add(end, until - end, float(odd_even ? odd(winding) : std::abs(winding)));
        };
        for (uint32_t word = left / 64; word <= right / 64; word++)
            for (uint64_t bits = std::exchange(touched[word], 0); bits; bits &= bits - 1) {
                const uint32_t column = word * 64 + uint32_t(std::countr_zero(bits));
                const int32_t x = first_column + int32_t(column);
                fill(x);
                end = x + 1;
                const int32_t index = std::exchange(first[column], -1);
                const ssc_piece& piece = pieces[index];
                if (piece.next < 0) {
                    writer.add(x, 1, single_piece(piece, winding, odd_even));
                    winding += piece.crossings;
                } else {
                    writer.add(x, 1, several_pieces(pieces, index, winding, odd_even, work));
                    for (int32_t i = index; i >= 0; i = pieces[i].next)
                        winding += pieces[i].crossings;
                }
            }
        fill(end_column);
        return writer.finish();
    }

private:
    ssc_piece* const pieces;
    uint64_t* const touched;
    int32_t* const first;
    const int32_t first_column, end_column;
    ssc_sweep_work& work;
};

} // namespace

// When memory runs out in the middle of a row, nobody finds the columns half cleared.
static ssc_touched_columns take_columns(const ssc_area& area, ssc_sweep_work& work) {
    const auto columns = size_t(area.end_column - area.first_column);
    ssc_touched_columns touched = std::move(work.columns);
    if (touched.first.size() < columns) {
        touched.bits.resize(columns / 64 + 1);
        touched.first.resize(columns, -1);
    }
    return touched;
}

template <bool odd_even>
static int32_t sweep_rows(const ssc_tracer& tracer, int32_t row, int32_t end_row, size_t enough,
                          float most, ssc_sweep_work& work) {
    tracer.check(row);
    const auto columns = size_t(tracer.painted().end_column - tracer.painted().first_column);
    ssc_touched_columns touched = take_columns(tracer.painted(), work);
    const RowSweep<odd_even> sweep(tracer, touched, work);
    size_t room = work.rows.size();
    size_t used = work.used;
    for (; row < end_row && used < enough; row++) {
        if (room < used + 1 + columns)
            work.rows.resize(room = 2 * (used + 1 + columns));
        ssc_run* const head = work.rows.data() + used;
        *head = {.x = 0, .count = 0, .coverage = 0};
        head->count = int32_t(sweep.template run<RunWriter>(tracer.row(row), head, most) - head);
        used += size_t(head->count) + 1;
    }
    work.used = used;
    work.columns = std::move(touched);
    return row;
}

int32_t ssc_sweep_rows(const ssc_tracer& tracer, int32_t row, int32_t end_row, size_t enough,
                       bool odd_even, float most, ssc_sweep_work& work) {
    return odd_even ? sweep_rows<true>(tracer, row, end_row, enough, most, work)
                    : sweep_rows<false>(tracer, row, end_row, enough, most, work);
}

template <bool odd_even>
static void sweep_mask(const ssc_tracer& tracer, int32_t row, ssc_sweep_work& work,
                       ssc_mask& mask) {
    tracer.check(row);
    const ssc_area& area = tracer.painted();
    ssc_touched_columns touched = take_columns(area, work);
    const RowSweep<odd_even> sweep(tracer, touched, work);
    uint8_t* to = mask.bytes.data();
    for (; row < area.end_row; row++, to += mask.pitch)
        sweep.template run<MaskWriter>(tracer.row(row), to, area.first_column);
    work.columns = std::move(touched);
}

void ssc_sweep_mask(const ssc_tracer& tracer, int32_t row, bool odd_even, ssc_sweep_work& work,
                    ssc_mask& mask) {
    odd_even ? sweep_mask<true>(tracer, row, work, mask)
             : sweep_mask<false>(tracer, row, work, mask);
}
