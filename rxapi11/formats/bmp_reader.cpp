#include "rxapi11/formats/formats.h"
#include "rxapi11/general/core.h"

#include <algorithm>
#include <array>
#include <bit>
#include <utility>

namespace {

enum Compression : uint32_t { plain = 0, runs8 = 1, runs4 = 2, masks = 3, masks_with_opacity = 6 };

uint32_t read_number(const uint8_t* bytes, int size) {
    uint32_t value = 0;
    for (int i = size; i-- > 0;)
        value = value << 8 | bytes[i];
    return value;
}

// One colour of a pixel: some bits of its word.
struct Mask {
    uint32_t bits = 0;

    uint32_t read(uint32_t word) const {
        if (!bits)
            return 0;
        const int shift = std::countr_zero(bits);
        const uint64_t most = bits >> shift;
        return uint32_t(((word & bits) >> shift) * 255 / double(most) + 0.5);
    }
};

class bmp_picture final : public img_picture {
public:
    std::unique_ptr<img_decoder> decode(Core& core, const img_need& need) const override;
    bool read(stream& from);

    uint32_t compression = plain;
    int bits = 24; // a pixel
    bool top_down = false;
    int64_t pixels_start = 0;
    std::array<Mask, 4> masks{};
    std::array<uint32_t, 256> palette{};

    int64_t row_bytes() const { return (int64_t(info.width) * bits + 31) / 32 * 4; }
    bool has_masks() const { return bits > 8; }

private:
    bool read_palette(stream& from, int entry_size, uint32_t count);
    void choose_masks(const uint8_t* header, uint32_t size);
    void read_profile(stream& from, const uint8_t* header, uint32_t size);
};

bool bmp_picture::read(stream& from) {
    constexpr uint32_t file_header = 14;
    std::array<uint8_t, 128> bytes{};
    if (from.read(bytes.data(), file_header + 4) != file_header + 4)
        return false;
    pixels_start = read_number(&bytes[10], 4);
    const uint32_t size = read_number(&bytes[file_header], 4);
    if (size < 12 || size > 124)
        return false;
    // From here on places count from the second header.
    std::array<uint8_t, 140> header{};
    if (!from.seek(file_header, 0) || from.read(header.data(), size) != size)
        return false;

    const bool old = size == 12;
    if (old) { // It has three of the later header's numbers, in two bytes each.
        const auto short_numbers = std::exchange(header, {});
        std::copy_n(&short_numbers[4], 2, &header[4]);
        std::copy_n(&short_numbers[6], 2, &header[8]);
        std::copy_n(&short_numbers[10], 2, &header[14]);
    }
    const int32_t width = int32_t(read_number(&header[4], 4));
    int32_t height = int32_t(read_number(&header[8], 4));
    top_down = height < 0;
    if (height == INT32_MIN)
        return false;
    height = std::abs(height);
    bits = int(read_number(&header[14], 2));
    compression = read_number(&header[16], 4);
    const uint32_t colours = read_number(&header[32], 4);
    describe("BMP", width, height, read_number(&header[24], 4) / 1000.0,
             read_number(&header[28], 4) / 1000.0);

    // Masks may stand behind a header that is too short for them.
    const bool masked = compression == Compression::masks || compression == masks_with_opacity;
    if (masked && size == 40 &&
        from.read(&header[40], compression == masks_with_opacity ? 16 : 12) < 12)
        return false;
    choose_masks(header.data(), size);
    info.has_opacity = masks[3].bits != 0;
    properties = {{"compression", compression == runs8 || compression == runs4 ? "rle" : "none"}};
    read_profile(from, header.data(), size);

    const bool known =
        (bits == 1 || bits == 4 || bits == 8 || bits == 16 || bits == 24 || bits == 32);
    const bool fits = compression == plain || (compression == runs8 && bits == 8) ||
                      (compression == runs4 && bits == 4) || (masked && bits >= 16 && size != 64);
    if (!known || !fits)
        return false;
    return has_masks() ||
           (from.seek(file_header + size, 0) && read_palette(from, old ? 3 : 4, colours));
}

void bmp_picture::choose_masks(const uint8_t* header, uint32_t size) {
    if (compression == Compression::masks || compression == masks_with_opacity) {
        for (size_t i = 0; i < 3; i++)
            masks[i].bits = read_number(header + 40 + i * 4, 4);
        if (size >= 56 || compression == masks_with_opacity)
            masks[3].bits = read_number(header + 52, 4);
    } else if (bits == 16) {
        masks = {Mask{0x7C00}, Mask{0x03E0}, Mask{0x001F}, Mask{}};
    } else {
        masks = {Mask{0xFF0000}, Mask{0xFF00}, Mask{0xFF}, Mask{}};
    }
}

bool bmp_picture::read_palette(stream& from, int entry_size, uint32_t count) {
    const uint32_t most = 1u << bits;
    if (count == 0 || count > most)
        count = most;
    palette.fill(0xFF000000);
    for (uint32_t i = 0; i < count; i++) {
        uint8_t entry[4] = {};
        if (from.read(entry, size_t(entry_size)) != size_t(entry_size))
            return false;
        palette[i] = entry[2] | uint32_t(entry[1]) << 8 | uint32_t(entry[0]) << 16 | 0xFF000000;
    }
    return true;
}

void bmp_picture::read_profile(stream& from, const uint8_t* header, uint32_t size) {
    constexpr uint32_t embedded = 0x4D424544, longest = 16 << 20;
    if (size < 124 || read_number(header + 56, 4) != embedded)
        return;
    const uint32_t offset = read_number(header + 112, 4), length = read_number(header + 116, 4);
    if (length > longest || !from.seek(14 + int64_t(offset), 0))
        return;
    profile.resize(length);
    profile.resize(from.read(profile.data(), length));
}

// ---- Rows ---------------------------------------------------------------------------------------

class bmp_decoder final : public img_decoder {
public:
    bmp_decoder(Core& core, Ref<const bmp_picture> picture, std::unique_ptr<stream> from)
        : core(core), picture(std::move(picture)), file(std::move(from)) {}

    bool start();
    bool read(int32_t row, uint32_t* pixels) override;

private:
    bool expand_runs();
    int64_t row_in_file(int32_t row) const { return picture->top_down ? row : height - 1 - row; }
    void unpack_indices(const uint8_t* bytes, uint32_t* pixels) const;
    void unpack_words(const uint8_t* bytes, uint32_t* pixels) const;

    Core& core;
    const Ref<const bmp_picture> picture;
    const std::unique_ptr<stream> file;
    pool_vector<uint8_t> line;
    pool_vector<pool_vector<uint8_t>> expanded; // rows with a byte a pixel, in the file's order
};

bool bmp_decoder::start() {
    width = columns = picture->info.width;
    height = picture->info.height;
    any_order = true;
    line.resize(size_t(picture->row_bytes()));
    const bool runs = picture->compression == runs8 || picture->compression == runs4;
    return !runs || expand_runs();
}

// Runs can begin anywhere, so all rows are expanded at once. Rows that the file jumps over cost
// nothing. What a damaged file has up to the damage is shown.
bool bmp_decoder::expand_runs() {
    const bool nibbles = picture->compression == runs4;
    expanded.resize(size_t(height));
    if (!file->seek(picture->pixels_start, 0))
        return img_damaged(core, picture->file.name, "it ends too early");
    int64_t memory = 0;
    int32_t x = 0, y = 0;
    const auto put = [&](uint8_t index) {
        if (x < width)
            expanded[size_t(y)][size_t(x)] = index;
        x++;
    };
    const auto put_from = [&](int byte, int i) {
        put(uint8_t(nibbles ? (i & 1 ? byte & 15 : byte >> 4) : byte));
    };
    while (y < height) {
        if (expanded[size_t(y)].empty()) {
            memory += width;
            if (memory > img_most_memory)
                return error_no_memory(core);
            expanded[size_t(y)].resize(size_t(width));
        }
        const int count = file->get(), value = file->get();
        if (count < 0 || value < 0)
            break;
        if (count > 0) {
            for (int i = 0; i < count; i++)
                put_from(value, i);
            continue;
        }
        if (value == 0) { // the end of the row
            x = 0;
            y++;
        } else if (value == 1) { // the end of the picture
            break;
        } else if (value == 2) { // a jump
            x = std::clamp(x + file->get(), 0, width);
            y += std::max(file->get(), 0);
        } else { // pixels as they are, with an even number of bytes
            const int bytes = nibbles ? (value + 1) / 2 : value;
            for (int i = 0, byte = 0; i < value; i++) {
                if (!nibbles || i % 2 == 0)
                    byte = file->get();
                put_from(byte, i);
            }
            if (bytes % 2)
                file->get();
        }
    }
    return true;
}

bool bmp_decoder::read(int32_t row, uint32_t* pixels) {
    if (!expanded.empty()) {
        const auto& indices = expanded[size_t(row_in_file(row))];
        for (size_t i = 0; i < size_t(width); i++)
            pixels[i] = picture->palette[indices.empty() ? 0 : indices[i]];
        return true;
    }
    if (!file->seek(picture->pixels_start + row_in_file(row) * picture->row_bytes(), 0) ||
        file->read(line.data(), line.size()) != line.size())
        return img_damaged(core, picture->file.name, "it ends too early");
    if (picture->has_masks())
        unpack_words(line.data(), pixels);
    else
        unpack_indices(line.data(), pixels);
    return true;
}

void bmp_decoder::unpack_indices(const uint8_t* bytes, uint32_t* pixels) const {
    const int bits = picture->bits, in_byte = 8 / bits;
    for (int32_t i = 0; i < width; i++) {
        const int shift = 8 - bits * (i % in_byte + 1);
        pixels[i] = picture->palette[bytes[i / in_byte] >> shift & ((1 << bits) - 1)];
    }
}

void bmp_decoder::unpack_words(const uint8_t* bytes, uint32_t* pixels) const {
    const auto& masks = picture->masks;
    if (picture->bits == 24) {
        for (int32_t i = 0; i < width; i++, bytes += 3)
            pixels[i] = bytes[2] | uint32_t(bytes[1]) << 8 | uint32_t(bytes[0]) << 16 | 0xFF000000;
        return;
    }
    const int size = picture->bits / 8;
    const bool usual = size == 4 && masks[0].bits == 0xFF0000 && masks[1].bits == 0xFF00 &&
                       masks[2].bits == 0xFF && (!masks[3].bits || masks[3].bits == 0xFF000000);
    const uint32_t opaque = masks[3].bits ? 0 : 0xFF000000;
    for (int32_t i = 0; i < width; i++, bytes += size) {
        const uint32_t word = read_number(bytes, size);
        if (usual)
            pixels[i] = (word & 0xFF00FF00) | (word >> 16 & 255) | (word & 255) << 16 | opaque;
        else
            pixels[i] = masks[0].read(word) | masks[1].read(word) << 8 | masks[2].read(word) << 16 |
                        masks[3].read(word) << 24 | opaque;
    }
}

std::unique_ptr<img_decoder> bmp_picture::decode(Core& core, const img_need&) const {
    auto from = file.open(core);
    if (!from)
        return nullptr;
    auto decoder = std::make_unique<bmp_decoder>(core, Ref(this), std::move(from));
    return decoder->start() ? std::move(decoder) : nullptr;
}

} // namespace

bool bmp_recognises(std::span<const uint8_t> start) {
    // The second header's size tells a picture from a text that begins with "BM".
    return start.size() > 18 && img_starts_with(start, "BM") && start[14] >= 12 &&
           start[14] <= 124 && start[15] == 0 && start[16] == 0 && start[17] == 0;
}

Ref<const img_picture> bmp_read_header(Core& core, const std::string& name,
                                       std::unique_ptr<stream> file) {
    auto picture = make_counted<bmp_picture>();
    picture->file = {name, *file};
    if (!picture->read(*file)) {
        img_damaged(core, name, "its header is wrong");
        return nullptr;
    }
    return picture;
}
