// JPEG files.
#pragma once

#include "rxapi11/ira/reader.h"
#include "rxapi11/ira/writer.h"

bool jpeg_recognises(std::span<const uint8_t> start);
Ref<const img_picture> jpeg_read_header(Core& core, const std::string& name,
                                        std::unique_ptr<stream> file);

struct jpeg_settings {
    int quality = 85;              // 0 to 100
    bool full_colour_size = false; // else colours are stored at half the size
};
std::unique_ptr<img_writer> jpeg_new_writer(Core& core, const jpeg_settings& settings);
