#include "rxapi11/lr/text_mask.h"

#include <algorithm>
#include <cstring>

namespace {

using Block = uint8_t __attribute__((vector_size(16)));
constexpr int32_t block = sizeof(Block);

// Empty parts of this size are left out when a row is drawn. For smaller ones it would not pay.
constexpr int32_t cell = 64;

Block load(const uint8_t* bytes) {
    Block loaded;
    std::memcpy(&loaded, bytes, sizeof loaded);
    return loaded;
}

bool any(Block bytes) {
    uint64_t halves[2];
    std::memcpy(halves, &bytes, sizeof halves);
    return (halves[0] | halves[1]) != 0;
}

bool overlap(Block a, Block b) {
    return any(a < b ? a : b);
}

void copy_rows(const uint8_t* from, ptrdiff_t from_pitch, uint8_t* to, ptrdiff_t to_pitch,
               int32_t width, int32_t rows) {
    // Most letters are one block wide.
    for (int32_t column = 0; column < width; column += block)
        for (int32_t row = 0; row < rows; row++)
            std::memcpy(to + row * to_pitch + column, from + row * from_pitch + column, block);
}

// Adds a letter's row, or answers false when it touches what is there. Whole rows end with zeros.
bool add_row(const uint8_t* own, uint8_t* pixels, int32_t width, bool whole) {
    if (whole) {
        for (int32_t i = 0; i < width; i += block)
            if (overlap(load(pixels + i), load(own + i)))
                return false;
        for (int32_t i = 0; i < width; i += block) {
            const Block both = load(pixels + i) | load(own + i);
            std::memcpy(pixels + i, &both, sizeof both);
        }
    } else {
        for (int32_t i = 0; i < width; i++)
            if (pixels[i] && own[i])
                return false;
        for (int32_t i = 0; i < width; i++)
            pixels[i] |= own[i];
    }
    return true;
}

bool is_empty(const uint8_t* pixels) {
    static_assert(cell == 4 * block);
    return !any(load(pixels) | load(pixels + block) | load(pixels + 2 * block) |
                load(pixels + 3 * block));
}

} // namespace

lr_text_mask::lr_text_mask(int32_t begin, int32_t end)
    : begin(begin), end(end), stride(end - begin + cell), used_begin(end), used_end(begin) {}

void lr_text_mask::restart(int32_t rows) {
    const size_t size = size_t(rows) * size_t(stride);
    if (used_begin < used_end || mask.size() < size)
        mask.assign(size, 0);
    used_begin = end;
    used_end = begin;
}

uint32_t lr_text_mask::add(const lr_letter& letter, int32_t first, int32_t last) {
    const auto [coverage, pitch, x, width] = letter;
    if (x < used_end || x < begin || x + width > end)
        return add_among_others(letter, first, last);
    // Nothing is there yet, as for most letters of a line.
    copy_rows(coverage, pitch, place(first, x), stride, width, last - first);
    used_begin = std::min(used_begin, x);
    used_end = x + width;
    return 0;
}

uint32_t lr_text_mask::add_among_others(const lr_letter& letter, int32_t first, int32_t last) {
    const int32_t from = std::max(letter.x, begin), to = std::min(letter.x + letter.width, end);
    if (from >= to)
        return 0;
    const uint8_t* own = letter.coverage + (from - letter.x);
    uint8_t* pixels = place(first, from);
    uint32_t touching = 0;
    bool added = false;
    for (int32_t row = first; row < last; row++, own += letter.pitch, pixels += stride) {
        if (add_row(own, pixels, to - from, to - from == letter.width))
            added = true;
        else
            touching |= 1u << row;
    }
    if (added) {
        used_begin = std::min(used_begin, from);
        used_end = std::max(used_end, to);
    }
    return touching;
}

std::span<const ssc_run> lr_text_mask::whole_stretch(int32_t row) {
    const uint8_t* const pixels = place(row, used_begin);
    int32_t from = 0, to = used_end - used_begin;
    while (from < to && is_empty(pixels + from))
        from += cell;
    while (from < to - cell && is_empty(pixels + to - cell))
        to -= cell;
    runs.clear();
    if (from < to)
        runs.push_back({used_begin + from, to - from, {1}});
    return runs;
}

std::span<const ssc_run> lr_text_mask::stretches(int32_t row) {
    const uint8_t* const pixels = place(row, used_begin);
    const int32_t width = used_end - used_begin;
    runs.clear();
    for (int32_t to = 0; to < width; to += cell) {
        const int32_t from = to;
        while (to < width && !is_empty(pixels + to))
            to += cell;
        if (from < to)
            runs.push_back({used_begin + from, std::min(to, width) - from, {1}});
    }
    return runs;
}

void lr_text_mask::limit(int32_t row, std::span<const ssc_run> clip, bool smooth) {
    int32_t done = used_begin;
    for (const ssc_run& run : clip) {
        const int32_t from = std::max(run.x, used_begin);
        const int32_t to = std::min(run.x + run.count, used_end);
        if (from >= to)
            continue;
        clear(row, done, from);
        done = to;
        if (!smooth || run.coverage >= 1)
            continue;
        uint8_t* pixels = place(row, from);
        for (int32_t i = 0; i < to - from; i++)
            pixels[i] = uint8_t(float(pixels[i]) * run.coverage + 0.5f);
    }
    clear(row, done, used_end);
}

void lr_text_mask::clear(int32_t row, int32_t from, int32_t to) {
    if (from < to)
        std::memset(place(row, from), 0, size_t(to - from));
}
