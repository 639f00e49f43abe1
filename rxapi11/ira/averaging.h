// Makes pictures smaller while they are decoded.
//
// A page that needs few pixels should see the mean of the many that it has no room for: that looks
// smooth, and takes less memory. Some decoders can do this by themselves; this does it for all.
#pragma once

#include "rxapi11/ira/picture.h"

class img_averager {
public:
    // Squares of `side` pixels become one.
    img_averager(img_decoder& decoder, int32_t side, bool has_opacity);

    bool read(int32_t row, uint32_t* pixels);

    const int32_t side;
    int32_t width;
    int32_t height;
    int32_t first_column;
    int32_t columns;

    static constexpr int32_t most = 256; // the sums of a column fit into 16 bits

private:
    void average(int32_t rows, uint32_t* pixels) const;

    img_decoder& decoder;
    const bool has_opacity;
    pool_vector<uint32_t> line;
    pool_vector<uint16_t> sums; // of the columns, four to a pixel
};
