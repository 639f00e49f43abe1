#include "rxapi11/icc/profile.h"

#include <algorithm>

namespace {

// Reads big-endian numbers one after the other. Whoever uses it has checked the size.
class BigEndian {
public:
    explicit BigEndian(const uint8_t* at) : at(at) {}

    uint8_t byte() { return *at++; }
    uint16_t word() {
        const int high = byte();
        return uint16_t(high << 8 | byte());
    }
    uint32_t number() {
        const uint32_t high = word();
        return high << 16 | word();
    }
    double fixed() { return int32_t(number()) / 65536.0; }

private:
    const uint8_t* at;
};

class TagReader {
public:
    TagReader(std::span<const uint8_t> bytes, const icc_warning& warning)
        : bytes(bytes), warning(warning) {}

    icc_xyz xyz() const;
    icc_curve curve() const;
    icc_text description() const;
    icc_text text() const;
    // 0, or the number of the error.
    int lut(icc_lut& lut) const;

private:
    void warn(std::string_view text) const {
        if (warning)
            warning(text);
    }
    BigEndian from(size_t offset) const { return BigEndian(bytes.data() + offset); }

    std::span<const uint8_t> bytes;
    const icc_warning& warning;
};

icc_xyz TagReader::xyz() const {
    icc_xyz tag;
    tag.values.resize((bytes.size() - 8) / 12);
    if ((bytes.size() - 8) % 12)
        warn("Unused bytes at end of XYZ array tag");
    BigEndian in = from(8);
    for (auto& value : tag.values)
        for (double& channel : value)
            channel = in.fixed();
    return tag;
}

icc_curve TagReader::curve() const {
    BigEndian in = from(8);
    size_t count = in.number();
    if (bytes.size() < 2 * count + 12) {
        warn("Curve tag is not long enough for its entry count - truncated");
        count = (bytes.size() - 12) / 2;
    }
    icc_curve tag;
    tag.entries.resize(count);
    for (auto& entry : tag.entries)
        entry = in.word();
    return tag;
}

icc_text TagReader::description() const {
    size_t count = from(8).number();
    if (bytes.size() < count + 12) {
        warn("Description tag is not long enough for its character count - truncated");
        count = bytes.size() - 12;
    } else if (count + 12 < bytes.size()) {
        warn("Unused space at end of description tag ignored");
    }
    if (count == 0)
        return {};
    if (bytes[11 + count] != 0)
        warn("Description must end in NULL. Last character replaced by NULL");
    return {std::string(reinterpret_cast<const char*>(&bytes[12]), count - 1)};
}

icc_text TagReader::text() const {
    const std::string text(reinterpret_cast<const char*>(bytes.data()) + 8, bytes.size() - 8);
    return {text.substr(0, text.find('\0'))};
}

int TagReader::lut(icc_lut& lut) const {
    const size_t tables = lut.wide ? 52 : 48;
    if (bytes.size() < tables)
        return 605223;
    BigEndian in = from(8);
    lut.inputs = in.byte();
    lut.outputs = in.byte();
    lut.nodes = in.byte();
    in.byte();
    for (double& element : lut.matrix)
        element = in.fixed();
    lut.input_entries = lut.wide ? in.word() : 256;
    lut.output_entries = lut.wide ? in.word() : 256;
    if (lut.inputs < 1 || lut.inputs > 8 || lut.outputs < 1 || lut.outputs > 8 || lut.nodes < 2 ||
        lut.input_entries < 2 || lut.output_entries < 2)
        return 605231;

    // Neither the grid nor the sum may outgrow 64 bits, so the tag's size stops the product early.
    const uint64_t values = (bytes.size() - tables) / (lut.wide ? 2 : 1);
    uint64_t grid = uint64_t(lut.outputs);
    for (int i = 0; i < lut.inputs && grid <= values; i++)
        grid *= uint64_t(lut.nodes);
    const uint64_t curves =
        uint64_t(lut.inputs) * lut.input_entries + uint64_t(lut.outputs) * lut.output_entries;
    if (grid + curves > values)
        return 605223;
    if (grid + curves != values)
        warn(lut.wide ? "16 bit LUT tag length error" : "8 bit LUT tag length error");

    const auto read = [&](std::vector<uint16_t>& table, uint64_t count) {
        table.resize(count);
        for (auto& value : table)
            value = lut.wide ? in.word() : in.byte();
    };
    read(lut.input_tables, uint64_t(lut.inputs) * lut.input_entries);
    read(lut.grid, grid);
    read(lut.output_tables, uint64_t(lut.outputs) * lut.output_entries);
    return 0;
}

std::optional<std::vector<uint8_t>> read_part(const icc_profile& profile, int64_t offset,
                                              int64_t size) {
    if (offset > profile.size || size > profile.size - offset ||
        !profile.file->seek(profile.offset + offset, 0))
        return std::nullopt;
    std::vector<uint8_t> bytes(size_t(size), 0);
    if (profile.file->read(bytes.data(), bytes.size()) != bytes.size())
        return std::nullopt;
    return bytes;
}

bool read_connection_space(icc_profile& profile, uint32_t signature) {
    const auto& white = profile.illuminant;
    if (signature == icc_signature("Lab ")) {
        profile.connection_space = csc_lab;
        profile.connection_ranges = {{{0, 100}, {-128, 127}, {-128, 127}}};
    } else if (signature == icc_signature("RGB ")) {
        profile.connection_space = csc_srgb;
        profile.connection_ranges = {{{0, 1}, {0, 1}, {0, 1}}};
    } else if (signature == icc_signature("XYZ ")) {
        profile.connection_space = csc_xyz;
        profile.connection_ranges = {{{0, white[0]}, {0, white[1]}, {0, white[2]}}};
        return std::ranges::all_of(white, [](float value) { return value > 0; });
    } else {
        return false;
    }
    return true;
}

} // namespace

bool icc_profile::has_tag(uint32_t signature) const {
    return std::ranges::find(tags, signature, &icc_tag_entry::signature) != tags.end();
}

std::unique_ptr<icc_profile> icc_read_header(Core& core, std::unique_ptr<stream> file,
                                             std::string_view name, int64_t offset,
                                             bool& is_profile) {
    is_profile = true;
    const auto fail = [&](int number) {
        error_issue(core, number, name);
        return nullptr;
    };
    auto profile = std::make_unique<icc_profile>();
    profile->name = name;
    profile->offset = offset;
    if (!file->seek(0, 2))
        return fail(605223);
    profile->size = file->tell() - offset;
    profile->file = std::move(file);

    const auto header = offset >= 0 ? read_part(*profile, 0, 132) : std::nullopt;
    if (!header)
        return fail(605223);
    const auto number = [&](size_t at) { return BigEndian(header->data() + at).number(); };
    if (number(36) != icc_signature("acsp")) {
        is_profile = false;
        return nullptr;
    }
    profile->major_version = (*header)[8];
    profile->minor_version = (*header)[9];
    profile->device_class = number(12);
    for (size_t i = 0; i < 3; i++)
        profile->illuminant[i] = float(BigEndian(header->data() + 68 + 4 * i).fixed());
    if (!read_connection_space(*profile, number(20)))
        return fail(605224);

    const auto table = read_part(*profile, 132, int64_t(number(128)) * 12);
    if (!table)
        return fail(605223);
    BigEndian in(table->data());
    profile->tags.resize(number(128));
    for (auto& tag : profile->tags) {
        tag.signature = in.number();
        tag.offset = in.number();
        tag.size = in.number();
    }
    return profile;
}

std::optional<icc_tag> icc_read_tag(Core& core, const icc_profile& profile, uint32_t signature,
                                    const icc_warning& warn) {
    const auto entry = std::ranges::find(profile.tags, signature, &icc_tag_entry::signature);
    if (entry == profile.tags.end())
        return std::monostate();
    const auto fail = [&](int number) {
        error_issue(core, number, profile.name);
        return std::nullopt;
    };
    const auto bytes = read_part(profile, entry->offset, entry->size);
    if (!bytes || bytes->size() < 8)
        return fail(605223);
    const TagReader reader(*bytes, warn);
    const uint32_t type = BigEndian(bytes->data()).number();
    const bool counted = type == icc_signature("curv") || type == icc_signature("desc");
    if (counted && bytes->size() < 12)
        return fail(605223);
    if (type == icc_signature("XYZ "))
        return reader.xyz();
    if (type == icc_signature("curv"))
        return reader.curve();
    if (type == icc_signature("desc"))
        return reader.description();
    if (type == icc_signature("text"))
        return reader.text();
    if (type != icc_signature("mft1") && type != icc_signature("mft2"))
        return icc_other();
    icc_lut lut{};
    lut.wide = type == icc_signature("mft2");
    const int error = reader.lut(lut);
    return error ? fail(error) : std::optional<icc_tag>(std::move(lut));
}
