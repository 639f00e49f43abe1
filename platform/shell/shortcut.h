// Shortcut files (".lnk"), as disks from other machines carry them: where they point to.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace platform {

struct Shortcut {
    std::string target;   // `C:\Photos\a.jpg` or `\\server\photos\a.jpg`; may be empty.
    std::string relative; // The way from the shortcut to its target; may be empty.
};

// None when the bytes are no shortcut, or a damaged one.
std::optional<Shortcut> ReadShortcut(std::string_view bytes);

// The path that a shortcut file stands for. When there is nothing at the path that it names, but
// its relative path leads somewhere, it was moved together with its target. Nothing is searched.
std::optional<std::string> ResolveShortcut(std::string_view path);

} // namespace platform
