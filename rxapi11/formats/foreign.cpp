#include "rxapi11/formats/foreign.h"

#include "rxapi11/ira/reader.h"

#include <algorithm>
#include <cstdio>

namespace {

using namespace std::string_view_literals;

struct Mark {
    size_t offset;
    std::string_view bytes;
};

constexpr Mark marks[] = {
    // HEIC and AVIF, WebP, JPEG XL bare and in its box, JPEG 2000.
    {4, "ftyp"},
    {8, "WEBP"},
    {0, "\xFF\x0A"},
    {4, "JXL \r\n"},
    {4, "jP  \r\n"},
    // Raw files of several makes.
    {0, "II*\0\x10\0\0\0CR"sv},
    {6, "HEAPCCDR"},
    {0, "IIRO"},
    {0, "IIRS"},
    {0, "MMOR"},
    {0, "IIU\0"sv},
    {8, "CCD-RAW"},
    {0, "\0MRM"sv},
    {0, "FOVb"},
};

// Most raw files are TIFF files whose first picture is only a small preview. The data of the sensor
// stand in a directory that the first one points to.
class TiffDirectories {
public:
    TiffDirectories(stream& file, bool high_first) : file(file), high_first(high_first) {}

    bool have_sensor_data() {
        constexpr int64_t first_directory = 4;
        return holds_sensor_data(number_at(first_directory, 4), true);
    }

private:
    // 0 behind the end of the file.
    uint32_t number_at(int64_t offset, size_t size) {
        uint8_t bytes[4] = {};
        if (!file.seek(offset, SEEK_SET) || file.read(bytes, size) != size)
            return 0;
        uint32_t number = 0;
        for (size_t i = 0; i < size; i++)
            number = number << 8 | bytes[high_first ? i : size - 1 - i];
        return number;
    }

    bool holds_sensor_data(int64_t directory, bool look_below) {
        constexpr uint32_t photometric = 262, below = 330, raw_version = 50706;
        constexpr uint32_t colour_filter_array = 32803, linear_raw = 34892;
        constexpr uint32_t most_entries = 200, entry_size = 12;
        const uint32_t count = std::min(number_at(directory, 2), most_entries);
        for (uint32_t i = 0; i < count; i++) {
            const int64_t entry = directory + 2 + i * entry_size;
            const uint32_t tag = number_at(entry, 2);
            const uint32_t value = tag == photometric ? number_at(entry + 8, 2) : 0;
            if (tag == raw_version || value == colour_filter_array || value == linear_raw ||
                (tag == below && look_below && any_below_holds_sensor_data(entry)))
                return true;
        }
        return false;
    }

    // A single offset stands in the entry itself.
    bool any_below_holds_sensor_data(int64_t entry) {
        constexpr uint32_t most = 8;
        const uint32_t count = std::min(number_at(entry + 4, 4), most);
        const int64_t list = count == 1 ? entry + 8 : number_at(entry + 8, 4);
        for (uint32_t i = 0; i < count; i++)
            if (holds_sensor_data(number_at(list + 4 * i, 4), false))
                return true;
        return false;
    }

    stream& file;
    const bool high_first;
};

} // namespace

bool img_is_foreign(std::span<const uint8_t> start, stream& file) {
    const auto has = [&](const Mark& mark) {
        return start.size() > mark.offset &&
               img_starts_with(start.subspan(mark.offset), mark.bytes);
    };
    if (std::ranges::any_of(marks, has))
        return true;
    const bool high_first = has({0, "MM\0*"sv});
    return (high_first || has({0, "II*\0"sv})) &&
           TiffDirectories(file, high_first).have_sensor_data();
}
