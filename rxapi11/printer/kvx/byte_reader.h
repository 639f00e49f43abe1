// Reads the numbers of a data file, low byte first. Whatever lies outside the file is a failure.
#pragma once

#include "rxapi11/printer/kvx/failure.h"

#include <cstdint>
#include <span>

using kvx_bytes = std::span<const uint8_t>;

class kvx_byte_reader {
public:
    kvx_byte_reader(kvx_bytes bytes, kvx_code when_wrong, std::string_view name = {})
        : all(bytes), when_wrong(when_wrong), name(name) {}

    void require(bool sound) const {
        if (!sound)
            throw kvx_failure(when_wrong, name);
    }
    size_t size() const { return all.size(); }
    kvx_bytes bytes(uint64_t at, uint64_t count) const {
        require(at <= all.size() && count <= all.size() - at);
        return all.subspan(at, count);
    }
    uint8_t byte(uint64_t at) const { return bytes(at, 1)[0]; }
    uint16_t half(uint64_t at) const { return uint16_t(byte(at) | byte(at + 1) << 8); }
    uint32_t word(uint64_t at) const { return half(at) | uint32_t(half(at + 2)) << 16; }
    int word_within(uint64_t at, uint32_t least, uint32_t most) const {
        require(word(at) >= least && word(at) <= most);
        return int(word(at));
    }

private:
    kvx_bytes all;
    kvx_code when_wrong;
    std::string_view name;
};
