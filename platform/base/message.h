// Texts with numbered inserts, whose order a translator may change: "Page %1 of %2",
// "%1!u!.%2!02u!".
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <variant>

namespace platform {

using MessageValue = std::variant<std::string_view, int64_t>;

// Replaces %1 to %99 by the values. Between exclamation marks may stand how a value is written,
// with the flags, width and letter of printf (d, i, u, x, X, c, s). %% is a percent sign, %n a line
// break, and %0 ends the text. An insert without a value stays as it stands.
std::string FormatMessage(std::string_view text, std::span<const MessageValue> values);

} // namespace platform
