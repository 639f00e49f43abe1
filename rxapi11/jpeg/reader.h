// An opened JPEG file, for its header and for its rows.
#pragma once

#include "rxapi11/jpeg/library.h"

#include <optional>

class jpeg_file {
public:
    jpeg_file(Core& core, std::unique_ptr<stream> from);
    ~jpeg_file() { jpeg_destroy_decompress(&jpeg); }
    jpeg_file(const jpeg_file&) = delete;

    Core& core;
    jpeg_errors errors;
    jpeg_input input;
    jpeg_decompress_struct jpeg{};

private:
    static void check(j_common_ptr jpeg);
    jpeg_progress_mgr progress{};
};
