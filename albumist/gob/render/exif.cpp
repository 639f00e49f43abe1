#include "albumist/gob/render/exif.h"

#include <algorithm>
#include <functional>
#include <variant>
#include <vector>

#include "platform/base/file_reader.h"
#include "platform/base/text.h"

namespace {

using Record = PZ_ExifRecord;
// Fills the buffer from a place in the file. False when the file does not hold that much.
using ByteSource = std::function<bool(uint64_t offset, std::span<uint8_t> buffer)>;

constexpr size_t longest_text = 63;
constexpr size_t code_length = 4;
constexpr size_t most_directories = 10;
// Segments before the Exif data and entries in its directories, together. No camera writes a tenth
// of it, and each can send the reader to another end of a large file.
constexpr int most_steps = 2000;
constexpr uint32_t exif_directory_tag = 34665;
constexpr uint32_t file_source_tag = 41728;

enum FieldType : uint32_t {
    short_type = 3,
    long_type = 4,
    rational_type = 5,
    undefined_type = 7,
    signed_long_type = 9,
    signed_rational_type = 10
};

struct TextField {
    std::string Record::*member;
    size_t longest = longest_text;
};
struct Field {
    uint32_t tag;
    std::variant<TextField, PZ_Rational Record::*, uint16_t Record::*, uint32_t Record::*> place;
};
constexpr Field exif_fields[] = {
    {271, TextField{&Record::maker}},
    {272, TextField{&Record::model}},
    {274, &Record::orientation},
    {282, &Record::x_resolution},
    {283, &Record::y_resolution},
    {296, &Record::resolution_unit},
    {306, TextField{&Record::date_time}},
    {531, &Record::ycbcr_positioning},
    {33434, &Record::exposure_time},
    {33437, &Record::f_number},
    {34855, &Record::iso_speed},
    {36864, TextField{&Record::exif_version, code_length}},
    {36867, TextField{&Record::shooting_time}},
    {36868, TextField{&Record::digitised_time}},
    {37121, TextField{&Record::components, code_length}},
    {37122, &Record::bits_per_pixel},
    {37377, &Record::shutter_speed},
    {37378, &Record::aperture},
    {37380, &Record::exposure_bias},
    {37381, &Record::maximum_aperture},
    {37382, &Record::subject_distance},
    {37383, &Record::metering_mode},
    {37385, &Record::flash},
    {37386, &Record::focal_length},
    {37390, &Record::focal_plane_x_resolution},
    {37391, &Record::focal_plane_y_resolution},
    {37392, &Record::focal_plane_unit},
    {37500, TextField{&Record::maker_note}},
    {37510, TextField{&Record::user_comment}},
    {40960, TextField{&Record::flashpix_version, code_length}},
    {40961, &Record::colour_space},
    {40962, &Record::pixel_width},
    {40963, &Record::pixel_height},
    {41486, &Record::focal_plane_x_resolution},
    {41487, &Record::focal_plane_y_resolution},
    {41488, &Record::focal_plane_unit},
    {41495, &Record::sensing_method},
    {41985, &Record::custom_rendered},
    {41986, &Record::exposure_mode},
    {41987, &Record::white_point},
    {41989, &Record::focal_length_35mm},
    {41990, &Record::scene_capture_type},
};

class ExifReader {
public:
    explicit ExifReader(ByteSource source) : source_(std::move(source)) {}

    Record Read() {
        try {
            if (Number(0, 1) == 0xFF)
                base_ = FindInJpeg();
            ReadTiff();
        } catch (const Malformed&) {
            // What was read so far stays.
        }
        return record_;
    }

private:
    struct Malformed {};
    struct Entry {
        uint32_t type;
        uint32_t count;
        uint64_t value_at;
    };

    static void Require(bool condition) {
        if (!condition)
            throw Malformed();
    }
    void CountStep() { Require(steps_++ < most_steps); }

    std::string Bytes(uint64_t at, size_t count) const {
        std::string bytes(count, '\0');
        Require(source_(base_ + at, {reinterpret_cast<uint8_t*>(bytes.data()), count}));
        return bytes;
    }

    uint32_t Number(uint64_t at, size_t size) const { return Number(at, size, big_endian_); }
    uint32_t Number(uint64_t at, size_t size, bool big_endian) const {
        std::string bytes = Bytes(at, size);
        if (!big_endian)
            std::ranges::reverse(bytes);
        uint32_t number = 0;
        for (const char byte : bytes)
            number = number << 8 | uint8_t(byte);
        return number;
    }

    static bool IsSkipped(uint32_t marker) {
        return (marker >= 0xC0 && marker <= 0xC2) || marker == 0xC4 ||
               (marker >= 0xDA && marker <= 0xDD) || (marker >= 0xE0 && marker <= 0xEF) ||
               marker == 0xFE;
    }

    // Answers where the TIFF header is.
    uint64_t FindInJpeg() {
        constexpr uint32_t start_of_image = 0xD8;
        constexpr uint32_t exif_marker = 0xE1;
        Require(Number(1, 1) == start_of_image);
        for (uint64_t at = 2;; at += 2 + Number(at + 2, 2)) {
            CountStep();
            Require(Number(at, 1) == 0xFF);
            const uint32_t marker = Number(at + 1, 1);
            if (marker == exif_marker) {
                Require(Bytes(at + 4, 4) == "Exif");
                return at + 10;
            }
            Require(IsSkipped(marker));
        }
    }

    void ReadTiff() {
        constexpr uint32_t entry_size = 12;
        const std::string order = Bytes(0, 2);
        big_endian_ = order == "MM";
        Require((big_endian_ || order == "II") && Number(2, 2) == 42);
        directories_ = {Number(4, 4)};
        for (size_t next = 0; next < directories_.size(); ++next) {
            const uint64_t at = directories_[next];
            const uint32_t count = Number(at, 2);
            for (uint32_t index = 0; index < count; ++index)
                ReadEntry(at + 2 + index * entry_size);
        }
    }

    void ReadEntry(uint64_t at) {
        CountStep();
        const uint32_t tag = Number(at, 2);
        const Entry entry = {Number(at + 2, 2), Number(at + 4, 4), at + 8};
        if (tag == exif_directory_tag && directories_.size() < most_directories)
            directories_.push_back(Number(entry.value_at, 4));
        if (tag == file_source_tag) {
            Require(entry.type == undefined_type);
            record_.file_source = uint16_t(Number(entry.value_at, 1));
        }
        const auto field = std::ranges::find(exif_fields, tag, &Field::tag);
        if (field != std::end(exif_fields))
            std::visit([&](auto place) { Store(entry, place); }, field->place);
    }

    void Store(const Entry& entry, TextField field) {
        const uint64_t at = entry.count <= 4 ? entry.value_at : Number(entry.value_at, 4);
        const std::string text = Bytes(at, std::min<size_t>(entry.count, field.longest));
        record_.*field.member = text.substr(0, text.find('\0'));
    }
    void Store(const Entry& entry, PZ_Rational Record::*member) {
        Require(entry.type == rational_type || entry.type == signed_rational_type);
        Require(entry.count == 1);
        const uint64_t at = Number(entry.value_at, 4);
        record_.*member = {Number(at, 4), Number(at + 4, 4)};
    }
    void Store(const Entry& entry, uint16_t Record::*member) { record_.*member = Short(entry); }
    void Store(const Entry& entry, uint32_t Record::*member) {
        const bool is_long = entry.type == long_type || entry.type == signed_long_type;
        record_.*member = is_long && entry.count == 1 ? Number(entry.value_at, 4) : Short(entry);
    }
    uint16_t Short(const Entry& entry) const {
        Require((entry.type == short_type || entry.type == undefined_type) && entry.count == 1);
        return uint16_t(Number(entry.value_at, 2, big_endian_ && entry.type == short_type));
    }

    const ByteSource source_;
    uint64_t base_ = 0; // Offsets count from the TIFF header.
    bool big_endian_ = true;
    int steps_ = 0;
    std::vector<uint32_t> directories_;
    Record record_;
};

} // namespace

PZ_ExifRecord PZ_ParseExif(std::span<const uint8_t> file) {
    const auto read = [file](uint64_t offset, std::span<uint8_t> buffer) {
        if (offset + buffer.size() > file.size())
            return false;
        std::ranges::copy(file.subspan(offset, buffer.size()), buffer.begin());
        return true;
    };
    return ExifReader(read).Read();
}

PZ_ExifRecord PZ_ReadExif(std::string_view path) {
    std::error_code ignored;
    return PZ_ReadExif(path, ignored);
}

PZ_ExifRecord PZ_ReadExif(std::string_view path, std::error_code& error) {
    PZ_ExifRecord record;
    if (platform::FileReader file(path, error); file) {
        const auto read = [&](uint64_t offset, std::span<uint8_t> buffer) {
            return file.Seek(int64_t(offset), SEEK_SET, error) >= 0 &&
                   file.Read(buffer.data(), buffer.size(), error) == buffer.size();
        };
        record = ExifReader(read).Read();
        if (const auto info = file.Info())
            record.file_size = uint32_t(info->size);
    }
    record.file_name = platform::CutText(path.substr(path.find_last_of("\\/") + 1), longest_text);
    return record;
}
