#include "rxapi11/general/stream.h"

int stream::refill() {
    uint8_t byte;
    return read(&byte, 1) == 1 ? byte : -1;
}

bool stream::put_slowly(uint8_t byte) {
    return write(&byte, 1) == 1;
}

bool stream::put(std::string_view text) {
    return write(text.data(), text.size()) == text.size();
}

std::optional<std::vector<uint8_t>> stream_load(Core& core, stream& file) {
    std::vector<uint8_t> bytes;
    // Most files fit the first step; the room doubles from there.
    for (size_t step = 65536;; step = bytes.size()) {
        size_t filled = bytes.size();
        bytes.resize(filled + step);
        size_t count = file.read(bytes.data() + filled, step);
        bytes.resize(filled + count);
        if (count < step)
            break;
    }
    if (file.check_error(core))
        return std::nullopt;
    return bytes;
}

std::optional<std::vector<uint8_t>> stream_load(Core& core, std::string_view name) {
    auto file = stream_open(core, name, "rb");
    if (!file)
        return std::nullopt;
    return stream_load(core, *file);
}
