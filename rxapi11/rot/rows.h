// The rows of a picture that are being read.
//
// A loop asks for a pixel by its place. Rows are read when their first pixel is wanted, as far as
// the footprint needs them, and dropped when the page has moved past them, so a picture is never
// held as a whole. Rows that the source keeps decoded are used where they lie.
//
// Loops stay inside the picture; should rounding ever carry one a pixel too far, it gets the pixel
// at the border. A row that cannot be read is grey.
#pragma once

#include "rxapi11/ira/buffer.h"
#include "rxapi11/ira/source.h"
#include "rxapi11/rot/footprint.h"

class rot_rows {
public:
    // At most `held` rows are needed at the same time. Premultiplied rows have their colours
    // multiplied by the opacity.
    void start(Core& core, img_source& source, const img_info& info, bool premultiplied,
               int32_t held);
    // What the next rows of the page need; everything that was read is dropped.
    void set_footprint(const rot_footprint& area);
    // Drops the rows outside of this range.
    void keep(rot_range range);

    bool failed() const { return has_failed; }

    // The pixel and, when `right` is 1, its neighbour to the right.
    const uint32_t* at(int32_t x, int32_t y, uint32_t right = 0) {
        const Row& row = ring[uint32_t(y) & mask];
        const uint32_t i = uint32_t(x) - uint32_t(row.first);
        if (uint64_t(i) + right < row.count) [[likely]]
            return row.pixels + i;
        return find(x, y, right);
    }

    // The pixels of the columns in the range, or nullptr when not all of them were read.
    const uint32_t* run(rot_range columns, int32_t y);

    // Where a pixel lies that a later row of the page needs, so that it can be called for early.
    // nullptr when its row is still to be read.
    const uint32_t* foresee(int32_t x, double y) const;

private:
    struct Row {
        const uint32_t* pixels = nullptr;
        int32_t first = 0;  // column
        uint32_t count = 0; // 0 until the row was read
    };

    const uint32_t* find(int32_t x, int32_t y, uint32_t right);
    void read(Row& row, img_buffer& copy, int32_t y);

    Core* core = nullptr;
    img_source* source = nullptr;
    int32_t width = 0;
    int32_t height = 0;
    bool premultiplied = false;
    bool has_failed = false;
    rot_footprint footprint{};
    rot_range kept{};

    uint32_t mask = 0;
    pool_vector<Row> ring; // a row's place is its number modulo the size
    pool_vector<img_buffer> copies;
};
