// PNG files.
#pragma once

#include "rxapi11/ira/reader.h"
#include "rxapi11/ira/writer.h"

bool png_recognises(std::span<const uint8_t> start);
Ref<const img_picture> png_read_header(Core& core, const std::string& name,
                                       std::unique_ptr<stream> file);

std::unique_ptr<img_writer> png_new_writer(Core& core);
