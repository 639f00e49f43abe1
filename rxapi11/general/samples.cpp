#include "rxapi11/general/samples.h"

#include <algorithm>
#include <array>
#include <cstring>

namespace {

// Writes samples one after the other into whole bytes.
class BitWriter {
public:
    explicit BitWriter(uint8_t* output = nullptr) : output(output) {}

    void put(uint32_t sample, int bits) {
        held = held << bits | sample;
        count += bits;
        while (count >= 8) {
            count -= 8;
            *output++ = uint8_t(held >> count);
        }
    }
    // Fills the last byte with zeros and answers where the row ends.
    uint8_t* finish() {
        if (count)
            put(0, 8 - count);
        return output;
    }

private:
    uint8_t* output;
    uint32_t held = 0;
    int count = 0;
};

uint32_t read_bits(const uint8_t* row, size_t at, int bits) {
    uint32_t value = 0;
    for (int i = 0; i < bits; i++, at++)
        value = value << 1 | (row[at / 8] >> (7 - at % 8) & 1u);
    return value;
}

void write_bits(uint8_t* row, size_t at, int bits, uint32_t value) {
    for (int i = bits - 1; i >= 0; i--, at++) {
        uint8_t mask = uint8_t(0x80 >> at % 8);
        row[at / 8] = uint8_t((row[at / 8] & ~mask) | (value >> i & 1 ? mask : 0));
    }
}

// The bits of each byte with three empty ones before each of them.
constexpr auto bits_apart = [] {
    std::array<uint32_t, 256> table = {};
    for (uint32_t byte = 0; byte < 256; byte++)
        for (int bit = 0; bit < 8; bit++)
            table[byte] |= (byte >> bit & 1) << (4 * bit);
    return table;
}();

// The source's pixels in the order of the output.
template <typename Work>
void each_pixel(const gen_packing& packing, Work work) {
    const int last = packing.input_width - 1;
    for (int i = 0; i < packing.output_width; i++)
        work(packing.source + size_t(std::min(packing.first_pixel + i, last)) * 4);
}

size_t pack_pixels(const gen_packing& packing) {
    uint8_t* output = packing.outputs[0];
    const uint8_t offset = packing.signed_colours ? 128 : 0;
    each_pixel(packing, [&](const uint8_t* pixel) {
        const uint8_t bytes[] = {pixel[0], uint8_t(pixel[1] - offset), uint8_t(pixel[2] - offset),
                                 pixel[3]};
        std::memcpy(output, bytes, 4);
        output += 4;
    });
    return size_t(packing.output_width) * 4;
}

size_t pack_threshold(const gen_packing& packing) {
    BitWriter bits(packing.outputs[0]);
    const int byte = packing.opacity ? 3 : 0;
    each_pixel(packing,
               [&](const uint8_t* pixel) { bits.put(pixel[byte] >= packing.threshold, 1); });
    return size_t(bits.finish() - packing.outputs[0]);
}

// Answers the bytes written into each output.
size_t pack_channels(const gen_packing& packing) {
    const size_t planes = packing.outputs.size() == 1 || packing.interleaved
                              ? 1
                              : std::min<size_t>(size_t(packing.channels), 4);
    std::array<BitWriter, 4> writers;
    for (size_t i = 0; i < planes; i++)
        writers[i] = BitWriter(packing.outputs[i]);
    const int shift = 8 - packing.bits;
    each_pixel(packing, [&](const uint8_t* pixel) {
        for (int i = 0; i < packing.channels; i++) {
            const bool last = packing.opacity && i == packing.channels - 1;
            uint8_t sample = pixel[last ? 3 : i];
            if (packing.signed_colours && !last && (i == 1 || i == 2))
                sample = uint8_t(sample - 128);
            writers[planes == 1 ? 0 : size_t(i)].put(uint32_t(sample >> shift), packing.bits);
        }
    });
    size_t bytes = 0;
    for (size_t i = 0; i < planes; i++)
        bytes = size_t(writers[i].finish() - packing.outputs[i]);
    return bytes;
}

} // namespace

void gen_pack_samples(const gen_packing& packing) {
    if (packing.output_width <= 0 || packing.input_width <= 0)
        return;
    size_t bytes;
    if (packing.whole_pixels || (packing.channels == 4 && packing.bits == 8 && packing.interleaved))
        bytes = pack_pixels(packing);
    else if (packing.channels == 1 && packing.bits == 1 && !packing.signed_colours &&
             !packing.inverted)
        bytes = pack_threshold(packing);
    else
        bytes = pack_channels(packing);
    if (!packing.inverted)
        return;
    const bool planes = !packing.interleaved && packing.channels > 1 && !packing.whole_pixels;
    for (uint8_t* output : packing.outputs.first(planes ? packing.outputs.size() : 1))
        gen_invert_bytes({output, bytes});
}

void gen_expand_samples(const uint8_t* source, uint8_t* output, int count, int channels,
                        bool opacity, int first_pixel, int bits) {
    BitWriter writer(output);
    auto put = [&](uint32_t v) { writer.put(bits == 16 ? v * 257 : v * 16 + v / 16, bits); };
    for (int i = 0; i < count; i++) {
        const uint8_t* pixel = source + size_t(first_pixel + i) * 4;
        for (int channel = 0; channel < channels; channel++)
            put(pixel[channel]);
        if (opacity)
            put(pixel[3]);
    }
    writer.finish();
}

void gen_interleave_bits(std::span<const uint8_t* const> planes, uint8_t* output, int count) {
    // Four inks, the usual case, go a byte of each at a time.
    int done = 0;
    for (; planes.size() == 4 && done + 8 <= count; done += 8) {
        uint32_t together = 0;
        for (int plane = 0; plane < 4; plane++)
            together = together << 1 | bits_apart[planes[size_t(plane)][done / 8]];
        for (int shift = 24; shift >= 0; shift -= 8)
            *output++ = uint8_t(together >> shift);
    }
    BitWriter writer(output);
    for (int i = done; i < count; i++)
        for (const uint8_t* plane : planes)
            writer.put(plane[i / 8] >> (7 - i % 8) & 1u, 1);
    writer.finish();
}

void gen_invert_bytes(std::span<uint8_t> bytes) {
    for (uint8_t& byte : bytes)
        byte = uint8_t(~byte);
}

void gen_upsample_row(const gen_upsampling& from, uint8_t* output) {
    const int factor = from.factor;
    const int last = (from.total_width - 1) / factor; // column of the stored row
    const int down = from.next ? from.row % factor : 0;
    const uint8_t* nearer = from.nearer;
    const uint8_t* next = down ? from.next : nearer;

    // Both rows at a stored column, weighted by how far the wanted row lies between them.
    auto at = [&](int column) { return nearer[column] * (factor - down) + next[column] * down; };
    const int divisor = down ? factor * factor : factor;
    auto between = [&](int column, int across) {
        if (!down)
            return (nearer[column] * (factor - across) + nearer[column + 1] * across + factor / 2) /
                   divisor;
        return (at(column) * (factor - across) + at(column + 1) * across + divisor / 2) / divisor;
    };

    const int end = std::min(from.columns, last * factor - from.first_column);
    for (int i = 0; i < end; i++) {
        const int column = from.first_column + i;
        output[i] = uint8_t(between(column / factor, column % factor));
    }
    // Beyond the last stored pair the row goes on as it was.
    uint8_t rest = end > 0 ? output[end - 1] : nearer[last];
    for (int i = std::max(end, 0); i < from.columns; i++)
        output[i] = rest;
}

void gen_undo_predictor(uint8_t* row, int channels, int pixels, int bits) {
    const size_t step = size_t(channels);
    const size_t samples = size_t(pixels) * step;
    if (bits == 8) {
        for (size_t i = step; i < samples; i++)
            row[i] = uint8_t(row[i] + row[i - step]);
        return;
    }
    const uint32_t mask = (1u << bits) - 1;
    for (size_t i = step; i < samples; i++) {
        const size_t at = i * size_t(bits);
        const uint32_t previous = read_bits(row, at - step * size_t(bits), bits);
        write_bits(row, at, bits, (read_bits(row, at, bits) + previous) & mask);
    }
}
