#include "rxapi11/ira/exif.h"

#include <algorithm>

namespace {

class Block {
public:
    explicit Block(std::span<const uint8_t> bytes)
        : bytes(bytes), little(bytes.size() > 1 && bytes[0] == 'I' && bytes[1] == 'I') {}

    // 0 beyond the end.
    uint32_t read(uint64_t at, int size) const {
        uint32_t value = 0;
        for (int i = 0; i < size; i++) {
            const uint64_t place = at + uint64_t(little ? size - 1 - i : i);
            value = value << 8 | (place < bytes.size() ? bytes[place] : 0u);
        }
        return value;
    }
    double read_fraction(uint64_t at) const {
        const uint32_t below = read(at + 4, 4);
        return below ? double(read(at, 4)) / below : 0;
    }
    bool is_valid() const {
        return little || (bytes.size() > 1 && bytes[0] == 'M' && bytes[1] == 'M');
    }

private:
    const std::span<const uint8_t> bytes;
    const bool little;
};

} // namespace

img_exif img_read_exif(std::span<const uint8_t> bytes) {
    enum Tag { orientation = 0x112, x_resolution = 0x11A, y_resolution = 0x11B, unit = 0x128 };
    constexpr int centimetres = 3;

    img_exif exif;
    const Block block(bytes);
    if (!block.is_valid())
        return exif;
    const uint64_t directory = block.read(4, 4);
    double millimetres = 25.4;
    for (uint32_t i = 0, count = block.read(directory, 2); i < count; i++) {
        const uint64_t entry = directory + 2 + i * 12;
        switch (block.read(entry, 2)) {
        case orientation:
            exif.orientation = block.read(entry + 8, 2);
            break;
        case x_resolution:
            exif.x_resolution = block.read_fraction(block.read(entry + 8, 4));
            break;
        case y_resolution:
            exif.y_resolution = block.read_fraction(block.read(entry + 8, 4));
            break;
        case unit:
            millimetres = block.read(entry + 8, 2) == centimetres ? 10 : 25.4;
            break;
        }
    }
    exif.x_resolution /= millimetres;
    exif.y_resolution /= millimetres;
    return exif;
}
