// The numbers that name classes and interfaces, written `{6F367ED8-67E4-11D2-A24A-0060979C8AB8}`.
#pragma once

#include <array>
#include <compare>
#include <cstdint>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>

namespace platform {

struct Guid {
    std::array<uint8_t, 16> bytes = {}; // In the order of the digits.

    constexpr Guid() = default;
    // A constant; one that is written wrong does not compile.
    explicit consteval Guid(const char* text) {
        const std::optional<Guid> guid = Parse(text);
        if (!guid)
            throw std::invalid_argument("This is no class or interface number.");
        *this = *guid;
    }

    static constexpr std::optional<Guid> Parse(std::string_view text);
    std::string ToString() const;

    constexpr explicit operator bool() const { return *this != Guid(); }
    constexpr auto operator<=>(const Guid&) const = default;
};

constexpr std::optional<Guid> Guid::Parse(std::string_view text) {
    if (text.size() != 38 || text.front() != '{' || text.back() != '}')
        return std::nullopt;
    Guid guid;
    size_t digits = 0;
    for (size_t i = 1; i < 37; i++) {
        const char c = text[i];
        if (i == 9 || i == 14 || i == 19 || i == 24) {
            if (c != '-')
                return std::nullopt;
            continue;
        }
        int digit = -1;
        if (c >= '0' && c <= '9')
            digit = c - '0';
        else if (c >= 'A' && c <= 'F')
            digit = c - 'A' + 10;
        else if (c >= 'a' && c <= 'f')
            digit = c - 'a' + 10;
        if (digit < 0)
            return std::nullopt;
        uint8_t& byte = guid.bytes[digits++ / 2];
        byte = static_cast<uint8_t>(byte << 4 | digit);
    }
    return guid;
}

inline std::string Guid::ToString() const {
    std::string text = "{";
    for (size_t i = 0; i < bytes.size(); i++) {
        if (i == 4 || i == 6 || i == 8 || i == 10)
            text += '-';
        text += "0123456789ABCDEF"[bytes[i] >> 4];
        text += "0123456789ABCDEF"[bytes[i] & 15];
    }
    return text + "}";
}

} // namespace platform
