// A JPEG file for benchmarks.
#pragma once

#include <cmath>
#include <cstdint>
#include <cstdio>
#include <jpeglib.h>
#include <string>
#include <vector>

// As large as files of cameras, which depends on how much there is to see.
inline void write_photo(const std::string& name, int photo_width, int photo_height) {
    FILE* file = std::fopen(name.c_str(), "wb");
    jpeg_compress_struct jpeg;
    jpeg_error_mgr errors;
    jpeg.err = jpeg_std_error(&errors);
    jpeg_create_compress(&jpeg);
    jpeg_stdio_dest(&jpeg, file);
    jpeg.image_width = JDIMENSION(photo_width);
    jpeg.image_height = JDIMENSION(photo_height);
    jpeg.input_components = 3;
    jpeg.in_color_space = JCS_RGB;
    jpeg_set_defaults(&jpeg);
    jpeg_set_quality(&jpeg, 92, TRUE);
    jpeg_start_compress(&jpeg, TRUE);
    std::vector<uint8_t> row(size_t(photo_width) * 3);
    uint32_t noise = 1;
    for (int y = 0; y < photo_height; y++) {
        for (int x = 0; x < photo_width; x++) {
            noise = noise * 1664525 + 1013904223;
            const double detail = std::sin(x * 0.3) * std::sin(y * 0.2) * 20;
            const auto channel = [&](double wave) {
                return uint8_t(120 + 80 * std::sin(wave) + detail + (noise >> 29));
            };
            row[size_t(x) * 3] = channel(x * 0.002);
            row[size_t(x) * 3 + 1] = channel(y * 0.003);
            row[size_t(x) * 3 + 2] = channel((x + y) * 0.001);
        }
        JSAMPROW rows[] = {row.data()};
        jpeg_write_scanlines(&jpeg, rows, 1);
    }
    jpeg_finish_compress(&jpeg);
    jpeg_destroy_compress(&jpeg);
    std::fclose(file);
}
