// Feeds a picture to its reader and draws parts of it, at sizes that the last bytes choose.
#pragma once

#include "rxapi11/general/core.h"
#include "rxapi11/general/memory_files.h"
#include "rxapi11/ira/file_source.h"
#include "rxapi11/ira/reader.h"

#include <algorithm>
#include <array>

// Bytes that choose how a picture is drawn.
using fuzz_choices = std::span<const uint8_t, 3>;

inline void fuzz_draw(img_source& source, fuzz_choices choices) {
    img_info info;
    // Larger ones are refused or only take longer.
    if (!source.get_info(info) || info.width <= 0 || info.height <= 0 || info.width >= 4000 ||
        info.height >= 4000)
        return;
    const double reduction = 1 + choices[2] % 20 * 0.7;
    img_access access{info.x_resolution / reduction, info.y_resolution / reduction};
    access.order = choices[1] % 2 ? img_row_order::up : img_row_order::down;
    if (choices[0] % 2)
        access.area = {info.width / 3, info.height / 4, info.width / 2 + 1, info.height / 2 + 1};
    source.set_access(access);
    img_info loaded;
    if (!source.get_info_loaded(loaded))
        return;
    std::vector<uint32_t> row(size_t(loaded.width));
    for (int32_t i = 0, step = std::max(loaded.height / 50, 1); i < loaded.height; i += step) {
        const bool up = access.order == img_row_order::up;
        if (!source.read_row(up ? loaded.height - 1 - i : i, loaded.width / 3, loaded.width / 3 + 1,
                             row.data()))
            return;
    }
}

// `open` makes the picture of a file's name.
inline int fuzz_picture(std::span<const uint8_t> file, auto open) {
    if (file.size() < 4)
        return 0;
    Core& core = current_core();
    csc_set_render_color_space(core, "RGB", nullptr, nullptr);
    const std::array pieces = {std::as_bytes(file)};
    const std::string name = register_memory_file(core, pieces);
    if (const Ref<img_source> source = open(core, name))
        fuzz_draw(*source, file.last<3>());
    remove_memory_file(core, name);
    error_clear(core);
    return 0;
}

inline int fuzz_picture(const img_reader& reader, const uint8_t* data, size_t size) {
    if (!reader.recognises({data, size}))
        return 0;
    return fuzz_picture({data, size}, [&](Core& core, const std::string& name) {
        auto picture = reader.read_header(core, name, stream_open(core, name, "rb"));
        return picture ? img_new_file_source(core, std::move(picture)) : nullptr;
    });
}
