// The files of ICC profiles: a header, a table of tags, and the tags.
#pragma once

#include "rxapi11/general/stream.h"
#include "rxapi11/icc/load.h"

#include <array>
#include <variant>

constexpr uint32_t icc_signature(const char (&text)[5]) {
    uint32_t value = 0;
    for (int i = 0; i < 4; i++)
        value = value << 8 | uint8_t(text[i]);
    return value;
}

struct icc_tag_entry {
    uint32_t signature;
    uint32_t offset;
    uint32_t size;
};

struct icc_profile {
    std::string name; // for error texts
    std::unique_ptr<stream> file;
    int64_t offset; // of the profile in the file
    int64_t size;   // what the file holds from there on

    uint8_t major_version;
    uint8_t minor_version;
    uint32_t device_class;
    std::array<float, 3> illuminant;
    std::vector<icc_tag_entry> tags;
    // The space in which profiles meet, and the ranges that its channels have here.
    int connection_space;
    std::array<csc_range, 3> connection_ranges;

    bool has_tag(uint32_t signature) const;
};

struct icc_xyz {
    std::vector<std::array<double, 3>> values;
};
struct icc_curve {
    std::vector<uint16_t> entries;
};
struct icc_text {
    std::string text;
};
struct icc_lut {
    bool wide; // 16-bit values instead of 8-bit ones
    int inputs, outputs, nodes;
    std::array<double, 9> matrix;
    size_t input_entries, output_entries;
    std::vector<uint16_t> input_tables, grid, output_tables;
};
struct icc_other {};

// No tag is the first alternative.
using icc_tag = std::variant<std::monostate, icc_xyz, icc_curve, icc_text, icc_lut, icc_other>;

// Nothing when the file is no usable profile; without an error when it is no profile at all.
std::unique_ptr<icc_profile> icc_read_header(Core& core, std::unique_ptr<stream> file,
                                             std::string_view name, int64_t offset,
                                             bool& is_profile);

// The first tag with the signature; nothing with an error pending when it can't be read.
std::optional<icc_tag> icc_read_tag(Core& core, const icc_profile& profile, uint32_t signature,
                                    const icc_warning& warn);
