// The formats of this room.
#pragma once

#include "rxapi11/ira/reader.h"
#include "rxapi11/ira/writer.h"

bool bmp_recognises(std::span<const uint8_t> start);
Ref<const img_picture> bmp_read_header(Core& core, const std::string& name,
                                       std::unique_ptr<stream> file);
std::unique_ptr<img_writer> bmp_new_writer(Core& core);

bool gif_recognises(std::span<const uint8_t> start);
Ref<const img_picture> gif_read_header(Core& core, const std::string& name,
                                       std::unique_ptr<stream> file);

bool tiff_recognises(std::span<const uint8_t> start);
Ref<const img_picture> tiff_read_header(Core& core, const std::string& name,
                                        std::unique_ptr<stream> file);
std::unique_ptr<img_writer> tiff_new_writer(Core& core);

bool fpx_recognises(std::span<const uint8_t> start);
Ref<const img_picture> fpx_read_header(Core& core, const std::string& name,
                                       std::unique_ptr<stream> file);
std::unique_ptr<img_writer> fpx_new_writer(Core& core);
