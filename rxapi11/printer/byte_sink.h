// Collects the bytes of a printer's commands.
#pragma once

#include <cstdint>
#include <initializer_list>
#include <span>
#include <string>
#include <string_view>

class byte_sink {
public:
    byte_sink& text(std::string_view characters) { return bytes_.append(characters), *this; }
    byte_sink& data(std::span<const uint8_t> bytes) {
        return text({reinterpret_cast<const char*>(bytes.data()), bytes.size()});
    }
    // The lowest eight bits of each.
    byte_sink& bytes(std::initializer_list<int64_t> values) {
        for (const int64_t value : values)
            bytes_.push_back(char(value));
        return *this;
    }
    byte_sink& high_first(int64_t value) { return bytes({value >> 8, value}); }
    byte_sink& low_first(int64_t value) { return bytes({value, value >> 8}); }
    // The start of an ink-jet printer's command, which `length` bytes follow.
    byte_sink& command(char letter, size_t length) {
        return bytes({0x1B, '(', letter}).low_first(int64_t(length));
    }

    std::string_view view() const { return bytes_; }
    void clear() { bytes_.clear(); }

private:
    std::string bytes_;
};

// What every job of an ink-jet printer begins with.
inline constexpr std::string_view ink_jet_reset("\x1B[K\x02\x00\x00\x0F", 7);
