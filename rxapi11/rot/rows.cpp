#include "rxapi11/rot/rows.h"

#include "rxapi11/rot/pixels.h"

#include <algorithm>
#include <bit>

void rot_rows::start(Core& c, img_source& from, const img_info& info, bool multiplied,
                     int32_t held) {
    core = &c;
    source = &from;
    width = info.width;
    height = info.height;
    premultiplied = multiplied;
    has_failed = false;
    const uint32_t size = std::bit_ceil(uint32_t(std::max(held, 1)));
    mask = size - 1;
    ring.assign(size, {});
    copies.assign(size, {});
}

void rot_rows::set_footprint(const rot_footprint& area) {
    footprint = area;
    kept = {0, 0};
    std::fill(ring.begin(), ring.end(), Row{});
}

void rot_rows::keep(rot_range range) {
    const auto drop = [&](int32_t begin, int32_t end) {
        for (int32_t y = begin; y < end; y++)
            ring[uint32_t(y) & mask] = {};
    };
    drop(kept.begin, std::min(kept.end, range.begin));
    drop(std::max(kept.begin, range.end), kept.end);
    kept = range;
}

// Pixels of rows that cannot be read, and of pictures that are too small for neighbours.
static constexpr uint32_t grey_pixels[] = {rot_grey, rot_grey};

const uint32_t* rot_rows::find(int32_t x, int32_t y, uint32_t right) {
    if (kept.begin >= kept.end || has_failed)
        return grey_pixels;
    y = std::clamp(y, kept.begin, kept.end - 1);
    Row& row = ring[uint32_t(y) & mask];
    if (row.count == 0)
        read(row, copies[uint32_t(y) & mask], y);
    if (row.count <= right)
        return grey_pixels;
    const int32_t last = row.first + int32_t(row.count - right) - 1;
    return row.pixels + (std::clamp(x, row.first, last) - row.first);
}

const uint32_t* rot_rows::run(rot_range columns, int32_t y) {
    at(columns.begin, y);
    const Row& row = ring[uint32_t(y) & mask];
    const bool held = y >= kept.begin && y < kept.end && columns.begin >= row.first &&
                      columns.end - row.first <= int32_t(row.count);
    return held ? row.pixels + (columns.begin - row.first) : nullptr;
}

const uint32_t* rot_rows::foresee(int32_t x, double y) const {
    const uint32_t* row = y >= 0 && y < height ? source->row_in_place(int32_t(y)) : nullptr;
    return row ? row + x : nullptr;
}

void rot_rows::read(Row& row, img_buffer& copy, int32_t y) {
    const uint32_t* in_place = source->row_in_place(y);
    if (in_place && !premultiplied) {
        row = {in_place, 0, uint32_t(width)};
        return;
    }
    rot_range columns = footprint.columns(y, width);
    if (columns.begin >= columns.end)
        columns = {0, width};
    const int32_t count = columns.end - columns.begin;
    if (!copy || copy.width() < count)
        copy = img_buffer(count, 1);

    if (in_place) {
        std::copy_n(in_place + columns.begin, count, copy.row(0));
    } else if (!source->read_row(y, columns.begin, count, copy.row(0))) {
        // Its error stays, so that nobody takes the page for good. What a damaged picture lacks is
        // no error: its source makes that grey.
        has_failed = true;
        return;
    }
    if (premultiplied)
        rot_premultiply(copy.row(0), count);
    row = {copy.row(0), columns.begin, uint32_t(count)};
}
