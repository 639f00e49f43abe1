#include "platform/print/device_mode.h"

#include <algorithm>
#include <cstring>

namespace platform {

std::optional<DEVMODE> ReadDeviceMode(std::string_view bytes) {
    constexpr size_t head = offsetof(DEVMODE, dmFields);
    if (bytes.size() < head)
        return std::nullopt;
    DEVMODE mode;
    char* const fields = reinterpret_cast<char*>(&mode);
    std::memcpy(fields, bytes.data(), head);
    const size_t size = mode.dmSize;
    const size_t extra = mode.dmDriverExtra;
    if (size < head || size + extra != bytes.size())
        return std::nullopt;

    std::memcpy(fields, bytes.data(), std::min<size_t>(size, DEVMODE::public_size));
    mode.dmDeviceName[sizeof mode.dmDeviceName - 1] = 0;
    mode.dmSize = DEVMODE::public_size;
    if (extra == sizeof mode.driver)
        std::memcpy(fields + DEVMODE::public_size, bytes.data() + size, extra);
    else
        mode.dmDriverExtra = 0;
    return mode;
}

} // namespace platform
