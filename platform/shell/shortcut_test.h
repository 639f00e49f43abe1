// For tests: the bytes of a shortcut file.
#pragma once

#include <cstdint>
#include <string>

namespace platform {

inline std::string ShortcutNumber(uint32_t number, size_t size) {
    std::string bytes;
    for (size_t i = 0; i < size; i++)
        bytes += static_cast<char>(number >> (8 * i));
    return bytes;
}

inline std::string MakeShortcut(const std::string& target, const std::string& relative) {
    std::string file = ShortcutNumber(0x4C, 4) +
                       std::string("\1\x14\2\0\0\0\0\0\xC0\0\0\0\0\0\0\x46", 16) +
                       ShortcutNumber(1 | 2 | 8, 4);
    file.resize(0x4C);
    file += ShortcutNumber(2, 2) + std::string(2, '\0'); // An id list without ids.
    const auto size = static_cast<uint32_t>(28 + target.size() + 2);
    file += ShortcutNumber(size, 4) + ShortcutNumber(28, 4) + ShortcutNumber(1, 4) +
            ShortcutNumber(0, 4) + ShortcutNumber(28, 4) + ShortcutNumber(0, 4) +
            ShortcutNumber(size - 1, 4) + target + std::string(2, '\0');
    return file + ShortcutNumber(static_cast<uint32_t>(relative.size()), 2) + relative;
}

} // namespace platform
