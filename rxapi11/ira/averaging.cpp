#include "rxapi11/ira/averaging.h"

#include "rxapi11/ira/pixels.h"

#include <algorithm>

img_averager::img_averager(img_decoder& decoder, int32_t side, bool has_opacity)
    : side(side), width((decoder.width + side - 1) / side),
      height((decoder.height + side - 1) / side),
      first_column((decoder.first_column + side - 1) / side), decoder(decoder),
      has_opacity(has_opacity) {
    const int32_t end = decoder.first_column + decoder.columns;
    columns = std::max((end == decoder.width ? width : end / side) - first_column, 0);
    if (side > 1) {
        line.resize(size_t(decoder.columns));
        sums.resize(size_t(decoder.columns) * 4);
    }
}

bool img_averager::read(int32_t row, uint32_t* pixels) {
    if (side == 1)
        return decoder.read(row, pixels);
    std::fill(sums.begin(), sums.end(), uint16_t(0));
    const int32_t first = row * side, end = std::min(first + side, decoder.height);
    for (int32_t y = first; y < end; y++) {
        if (!decoder.read(y, line.data()))
            return false;
        if (has_opacity)
            img_premultiply(line);
        const auto* bytes = reinterpret_cast<const uint8_t*>(line.data());
        uint16_t* sum = sums.data();
        for (size_t i = 0, count = sums.size(); i < count; i++)
            sum[i] = uint16_t(sum[i] + bytes[i]);
    }
    average(end - first, pixels);
    if (has_opacity)
        img_unpremultiply({pixels, size_t(columns)});
    return true;
}

void img_averager::average(int32_t rows, uint32_t* pixels) const {
    const int32_t last = decoder.first_column + decoder.columns;
    for (int32_t i = 0; i < columns; i++) {
        const int32_t x = (first_column + i) * side, end = std::min(x + side, last);
        uint32_t sum[4] = {};
        for (const uint16_t *column = &sums[size_t(x - decoder.first_column) * 4],
                            *behind = column + size_t(end - x) * 4;
             column < behind; column += 4)
            for (size_t c = 0; c < 4; c++)
                sum[c] += column[c];
        const uint64_t count = uint64_t(rows) * uint64_t(end - x);
        const uint64_t reciprocal = ((uint64_t(1) << 32) + count - 1) / count;
        uint32_t pixel = 0;
        for (size_t c = 0; c < 4; c++)
            pixel |= uint32_t((sum[c] + count / 2) * reciprocal >> 32) << (c * 8);
        pixels[i] = pixel;
    }
}
