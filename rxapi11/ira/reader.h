// What a picture format has to offer to be read.
#pragma once

#include "rxapi11/general/stream.h"
#include "rxapi11/ira/picture.h"

#include <span>

struct img_reader {
    const char* name;
    // Tells from the first bytes of a file, 4,096 when it has them, whether it is of this format.
    bool (*recognises)(std::span<const uint8_t> start);
    // Reads as much as is needed to tell what the picture is like. The stream stands at its start.
    // Nothing with an error pending when the file is damaged.
    Ref<const img_picture> (*read_header)(Core& core, const std::string& name,
                                          std::unique_ptr<stream> file);
};

// For formats that are known by their first bytes alone.
inline bool img_starts_with(std::span<const uint8_t> start, std::string_view bytes) {
    return std::string_view(reinterpret_cast<const char*>(start.data()), start.size())
        .starts_with(bytes);
}
