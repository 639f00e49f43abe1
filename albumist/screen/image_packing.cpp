#include "albumist/screen/image_packing.h"

#include <algorithm>
#include <array>
#include <climits>
#include <cstring>

namespace {

template <typename Word>
Word Read(const uint8_t* from) {
    Word word;
    std::memcpy(&word, from, sizeof word);
    return word;
}

void Append(std::vector<uint8_t>& to, const uint32_t* pixels, size_t count) {
    const auto* bytes = reinterpret_cast<const uint8_t*>(pixels);
    to.insert(to.end(), bytes, bytes + count * sizeof *pixels);
}

const uint8_t* RowData(const vwd_image& image, int y) {
    const uint8_t* packed = image.packed.data();
    return packed + Read<uint32_t>(packed + static_cast<size_t>(y) * sizeof(uint32_t));
}

// ---- Runs. Each record is a count and one pixel, or 0, a count and as many pixels.

constexpr int longest_run = 255;

void PackRuns(const uint32_t* row, int width, std::vector<uint8_t>& out) {
    const auto repeat = [&out](int count, uint32_t pixel) {
        out.push_back(static_cast<uint8_t>(count));
        Append(out, &pixel, 1);
    };
    int x = 0;
    while (x + 1 < width) {
        const int start = x;
        const int limit = std::min(width, start + longest_run);
        if (row[x] == row[x + 1]) {
            while (x < limit && row[x] == row[start])
                ++x;
            repeat(x - start, row[start]);
            continue;
        }
        // A pixel that equals the next one starts a run of its own, and the row's last pixel is
        // left for the end.
        while (x < limit && x + 1 < width && row[x] != row[x + 1])
            ++x;
        if (x - start == 1) {
            repeat(1, row[start]);
        } else {
            out.push_back(0);
            out.push_back(static_cast<uint8_t>(x - start));
            Append(out, row + start, static_cast<size_t>(x - start));
        }
    }
    if (x < width)
        repeat(1, row[x]);
}

void UnpackRuns(const uint8_t* data, int count, uint32_t* out) {
    for (int x = 0; x < count;) {
        int length = *data++;
        const bool literal = length == 0;
        if (literal)
            length = *data++;
        const int wanted = std::min(length, count - x);
        if (literal) {
            std::memcpy(out + x, data, static_cast<size_t>(wanted) * sizeof *out);
            data += static_cast<size_t>(length) * sizeof *out;
        } else {
            std::fill_n(out + x, wanted, Read<uint32_t>(data));
            data += sizeof *out;
        }
        x += wanted;
    }
}

uint32_t PixelInRuns(const uint8_t* data, int x) {
    for (;;) {
        const int count = *data++;
        if (count > x)
            return Read<uint32_t>(data);
        if (count > 0) {
            x -= count;
            data += sizeof(uint32_t);
            continue;
        }
        const int literals = *data++;
        if (literals > x)
            return Read<uint32_t>(data + static_cast<size_t>(x) * sizeof(uint32_t));
        x -= literals;
        data += static_cast<size_t>(literals) * sizeof(uint32_t);
    }
}

// ---- Differences from pixel to pixel. Small ones, which photos are full of, take one byte.

constexpr int small_steps = 5; // Each colour changes by -2 to 2.
constexpr int small_differences = small_steps * small_steps * small_steps - 1;
constexpr uint32_t all_bytes = 0x01010101;
constexpr int first_zero_code = 128;
constexpr int first_literal_code = 192;

constexpr std::array<uint32_t, 128> MakeDifferences() {
    std::array<uint32_t, 128> table = {};
    size_t i = 0;
    for (int r = -2; r <= 2; ++r)
        for (int g = -2; g <= 2; ++g)
            for (int b = -2; b <= 2; ++b)
                if (r != 0 || g != 0 || b != 0)
                    table[i++] = static_cast<uint32_t>(r * 65536 + g * 256 + b);
    for (const uint32_t step : {0u - 2 * all_bytes, 0u - all_bytes, all_bytes, 2 * all_bytes})
        table[i++] = step;
    return table;
}
constexpr std::array<uint32_t, 128> differences = MakeDifferences();

// The place of a difference in the table, or -1.
int DifferenceCode(uint32_t difference) {
    for (int i = small_differences; i < static_cast<int>(differences.size()); ++i)
        if (differences[static_cast<size_t>(i)] == difference)
            return i;
    // With 2 added to each colour the digits are 0 to 4.
    const uint32_t digits = difference + 0x020202;
    const uint32_t r = digits >> 16;
    const uint32_t g = digits >> 8 & 0xFF;
    const uint32_t b = digits & 0xFF;
    if (r >= small_steps || g >= small_steps || b >= small_steps)
        return -1;
    const int code = static_cast<int>((r * small_steps + g) * small_steps + b);
    return code > small_differences / 2 ? code - 1 : code;
}

void PackDifferences(const uint32_t* row, int width, std::vector<uint8_t>& out) {
    constexpr size_t none = SIZE_MAX;
    size_t open = none; // The code of a run that can still grow.
    const auto extend = [&](int first_code, int last_code) {
        if (open != none && out[open] >= first_code && out[open] < last_code) {
            ++out[open];
        } else {
            open = out.size();
            out.push_back(static_cast<uint8_t>(first_code));
        }
    };
    uint32_t previous = 0;
    for (int x = 0; x < width; ++x) {
        const uint32_t difference = row[x] - previous;
        previous = row[x];
        if (difference == 0) {
            extend(first_zero_code, first_literal_code - 1);
        } else if (const int code = DifferenceCode(difference); code >= 0) {
            out.push_back(static_cast<uint8_t>(code));
            open = none;
        } else {
            extend(first_literal_code, UINT8_MAX);
            Append(out, &difference, 1);
        }
    }
}

// Answers the last pixel.
template <typename Write>
uint32_t WalkDifferences(const uint8_t* data, int count, Write write) {
    uint32_t pixel = 0;
    for (int x = 0; x < count;) {
        const int code = *data++;
        if (code < first_zero_code) {
            pixel += differences[static_cast<size_t>(code)];
            write(x++, pixel);
        } else if (code < first_literal_code) {
            const int end = std::min(count, x + code - first_zero_code + 1);
            while (x < end)
                write(x++, pixel);
        } else {
            const int end = std::min(count, x + code - first_literal_code + 1);
            for (; x < end; data += sizeof pixel) {
                pixel += Read<uint32_t>(data);
                write(x++, pixel);
            }
        }
    }
    return pixel;
}

} // namespace

bool vwd_can_pack(int width, int height) {
    return width >= 3 && int64_t{width} * height > 64;
}

bool vwd_pack_image(vwd_image& image) {
    const uint64_t most_bytes =
        uint64_t{static_cast<uint32_t>(image.width)} * static_cast<uint32_t>(image.height) * 12 / 5;
    if (most_bytes > UINT32_MAX) // The table could not tell where rows begin.
        return false;
    const size_t table_size = static_cast<size_t>(image.height) * sizeof(uint32_t);
    std::vector<uint8_t> packed(table_size);
    for (int y = 0; y < image.height; ++y) {
        const auto offset = static_cast<uint32_t>(packed.size());
        std::memcpy(packed.data() + static_cast<size_t>(y) * sizeof offset, &offset, sizeof offset);
        const auto pack = image.pack_format == VWD_PACK_RUNS ? PackRuns : PackDifferences;
        pack(image.row(y), image.width, packed);
        if (packed.size() > most_bytes)
            return false;
    }
    image.packed.assign(packed.begin(), packed.end()); // As large as it has to be.
    return true;
}

void vwd_unpack_row(const vwd_image& image, int y, int count, uint32_t* pixels) {
    if (image.pack_format == VWD_PACK_RUNS)
        UnpackRuns(RowData(image, y), count, pixels);
    else
        WalkDifferences(RowData(image, y), count,
                        [pixels](int x, uint32_t pixel) { pixels[x] = pixel; });
}

uint32_t vwd_get_packed_pixel(const vwd_image& image, int x, int y) {
    if (image.pack_format == VWD_PACK_RUNS)
        return PixelInRuns(RowData(image, y), x);
    return WalkDifferences(RowData(image, y), x + 1, [](int, uint32_t) {});
}
