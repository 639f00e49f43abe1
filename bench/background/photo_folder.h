// A temporary folder of 12-megapixel photos. The composition library must have been started.
#pragma once

#include <filesystem>
#include <random>
#include <string>
#include <unistd.h>
#include <vector>

#include "rxapi11/rxapi11.h"

constexpr int photo_count = 48;
constexpr int photo_width = 4000;
constexpr int photo_height = 3000;

// Soft colours with grain, which make a file as large as a camera's.
inline void WritePhoto(const std::string& path, int width = photo_width,
                       int height = photo_height) {
    std::vector<uint8_t> samples;
    std::minstd_rand grain;
    for (int y = 0; y < height; y++)
        for (int x = 0; x < width; x++) {
            const int light = static_cast<int>(grain() % 24);
            for (const int colour :
                 {200 * x / width, 200 * y / height, 200 * (x + y) / (width + height)})
                samples.push_back(static_cast<uint8_t>(colour + light));
        }
    const RX_MemoryImage image = {width, height,        10, 10, 3, 8, 3 * width, RX_ALPHA_NONE,
                                  "RGB", samples.data()};
    RX_set_dev_param("render_filename", path.c_str(), 0);
    RX_set_dev_param("resolution_x", nullptr, 10);
    RX_set_dev_param("resolution_y", nullptr, 10);
    RX_set_dev_param("quality", nullptr, 88);
    RX_set_render_color_space("device");
    RX_device("jfif", nullptr, 0, 0, width / 10.0, height / 10.0);
    RX_render(RX_load_image(&image));
    RX_close_device();
}

struct PhotoFolder {
    PhotoFolder() {
        std::filesystem::create_directories(place);
        for (int i = 0; i < photo_count; i++)
            photos.push_back(place / (std::to_string(i) + ".jpg"));
        WritePhoto(photos[0]);
        for (size_t i = 1; i < photos.size(); i++)
            std::filesystem::create_hard_link(photos[0], photos[i]);
    }
    ~PhotoFolder() { std::filesystem::remove_all(place); }

    const std::filesystem::path place =
        std::filesystem::temp_directory_path() / ("photos" + std::to_string(getpid()));
    std::vector<std::string> photos;
};
