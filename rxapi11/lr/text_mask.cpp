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
    return any(Block((a != 0) & (b != 0)));
}

void copy_rows(const uint8_t* from, ptrdiff_t from_pitch, uint8_t* to, ptrdiff_t to_pitch,
               int32_t width, int32_t rows) {
    // Most letters are one block wide.
    for (int32_t column = 0; column < width; column += block)
        for (int32_t row = 0; row < rows; row++)
            std::memcpy(to + row * to_pitch + column, from + row * from_pitch + column, block);
}

} // namespace

lr_text_mask::lr_text_mask(int32_t begin, int32_t end, int32_t rows)
    : begin(begin), end(end), stride(end - begin + cell), mask(size_t(rows) * size_t(stride)) {
    restart();
}

void lr_text_mask::restart() {
    used_begin = end;
    used_end = begin;
}

void lr_text_mask::add(const lr_letter& letter, int32_t first, int32_t last, Touching& touching) {
    const bool inside = letter.x >= begin && letter.x + letter.width <= end;
    if (inside && letter.x >= used_end) {
        // Nothing is there yet, as for most letters of a line.
        const auto [coverage, pitch, x, width] = letter;
        copy_rows(coverage, pitch, place(first, x), stride, width, last - first);
        used_begin = std::min(used_begin, letter.x);
        used_end = letter.x + letter.width;
        return;
    }
    lr_letter rest = letter;
    for (int32_t row = first; row < last; row++, rest.coverage += letter.pitch)
        if (!add(rest, row))
            touching[size_t(row)].push_back(rest);
}

bool lr_text_mask::add(const lr_letter& letter, int32_t row) {
    const int32_t from = std::max(letter.x, begin), to = std::min(letter.x + letter.width, end);
    if (from >= to)
        return true;
    uint8_t* pixels = place(row, from);
    const uint8_t* coverage = letter.coverage + (from - letter.x);
    if (to - from == letter.width) {
        for (int32_t i = 0; i < letter.width; i += block)
            if (overlap(load(pixels + i), load(coverage + i)))
                return false;
        for (int32_t i = 0; i < letter.width; i += block) {
            const Block both = load(pixels + i) | load(coverage + i);
            std::memcpy(pixels + i, &both, sizeof both);
        }
    } else {
        for (int32_t i = 0; i < to - from; i++)
            if (pixels[i] && coverage[i])
                return false;
        for (int32_t i = 0; i < to - from; i++)
            pixels[i] |= coverage[i];
    }
    used_begin = std::min(used_begin, from);
    used_end = std::max(used_end, to);
    return true;
}

std::span<const ssc_run> lr_text_mask::stretches(int32_t row) {
    runs.clear();
    for (int32_t x = used_begin; x < used_end; x += cell) {
        const uint8_t* pixels = place(row, x);
        static_assert(cell == 4 * block);
        if (!any(load(pixels) | load(pixels + block) | load(pixels + 2 * block) |
                 load(pixels + 3 * block)))
            continue;
        const int32_t stop = std::min(x + cell, used_end);
        if (!runs.empty() && x == runs.back().x + runs.back().count)
            runs.back().count = stop - runs.back().x;
        else
            runs.push_back({x, stop - x, {1}});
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
