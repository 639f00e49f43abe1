// Paths as addresses: `file:///home/me/a%20b.jpg`.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace platform {

std::string FileUri(std::string_view path);
// The path, in the program's form, of an address of this machine; none for any other.
std::optional<std::string> PathOfUri(std::string_view uri);

} // namespace platform
