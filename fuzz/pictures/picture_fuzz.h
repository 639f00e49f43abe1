// Feeds a picture to its reader and draws parts of it, at sizes that the last bytes choose.
#pragma once

#include "rxapi11/general/core.h"
#include "rxapi11/general/memory_files.h"
#include "rxapi11/ira/file_source.h"
#include "rxapi11/ira/reader.h"

#include <algorithm>
#include <array>

inline int fuzz_picture(const img_reader& reader, const uint8_t* data, size_t size) {
    if (size < 4 || !reader.recognises({data, size}))
        return 0;
    Core& core = current_core();
    csc_set_render_color_space(core, "RGB", nullptr, nullptr);
    const std::array pieces = {std::as_bytes(std::span(data, size))};
    const std::string name = register_memory_file(core, pieces);
    const auto picture = reader.read_header(core, name, stream_open(core, name, "rb"));
    const img_info info = picture ? picture->info : img_info();
    // Larger ones are refused or only take longer.
    if (info.width > 0 && info.height > 0 && info.width < 4000 && info.height < 4000) {
        const auto source = img_new_file_source(core, picture);
        const double reduction = 1 + data[size - 1] % 20 * 0.7;
        img_access access{info.x_resolution / reduction, info.y_resolution / reduction};
        access.order = data[size - 2] % 2 ? img_row_order::up : img_row_order::down;
        if (data[size - 3] % 2)
            access.area = {info.width / 3, info.height / 4, info.width / 2 + 1,
                           info.height / 2 + 1};
        source->set_access(access);
        img_info loaded;
        std::vector<uint32_t> row;
        if (source->get_info_loaded(loaded)) {
            row.resize(size_t(loaded.width));
            for (int32_t i = 0, step = std::max(loaded.height / 50, 1); i < loaded.height;
                 i += step) {
                const bool up = access.order == img_row_order::up;
                if (!source->read_row(up ? loaded.height - 1 - i : i, loaded.width / 3,
                                      loaded.width / 3 + 1, row.data()))
                    break;
            }
        }
    }
    remove_memory_file(core, name);
    error_clear(core);
    return 0;
}
