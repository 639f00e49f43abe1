// Makes the photos of the sample pages: `make_photos FOLDER`. Nobody took them and they show no
// place on earth, but they compress and scale like photos.
#include "platform/jpeg/encode.h"
#include "tools/photos/noise.h"
#include "tools/photos/scene.h"

#include <algorithm>
#include <cstddef>
#include <cstdio>
#include <fstream>
#include <string>
#include <vector>

constexpr Scene scenes[] = {
    {"alps",
     1200,
     800,
     11,
     {0.16f, 0.36f, 0.68f},
     {0.72f, 0.84f, 0.94f},
     {1, 0.96f, 0.86f},
     0.8f,
     0.1f,
     0.52f,
     0.62f,
     4,
     0.42f,
     {0.36f, 0.37f, 0.36f},
     0.55f,
     Ground::meadow,
     {0.36f, 0.5f, 0.17f}},
    {"evening",
     1200,
     800,
     25,
     {0.2f, 0.2f, 0.42f},
     {0.96f, 0.58f, 0.36f},
     {1, 0.8f, 0.5f},
     0.62f,
     0.46f,
     0.5f,
     0.56f,
     3,
     0.2f,
     {0.2f, 0.16f, 0.2f},
     2,
     Ground::water,
     {0.1f, 0.12f, 0.22f}},
    {"fjord",
     1200,
     800,
     37,
     {0.3f, 0.45f, 0.6f},
     {0.82f, 0.87f, 0.9f},
     {1, 0.97f, 0.9f},
     0.25f,
     -0.3f,
     0.62f,
     0.58f,
     5,
     0.5f,
     {0.25f, 0.3f, 0.24f},
     0.72f,
     Ground::water,
     {0.08f, 0.2f, 0.24f}},
    {"dunes",
     1200,
     800,
     43,
     {0.22f, 0.42f, 0.7f},
     {0.93f, 0.83f, 0.68f},
     {1, 0.93f, 0.75f},
     0.2f,
     0.2f,
     0.3f,
     0.45f,
     2,
     0.12f,
     {0.6f, 0.42f, 0.27f},
     2,
     Ground::sand,
     {0.88f, 0.6f, 0.34f}},
    {"poppies",
     800,
     1200,
     58,
     {0.24f, 0.46f, 0.76f},
     {0.8f, 0.89f, 0.93f},
     {1, 0.97f, 0.88f},
     0.7f,
     0.08f,
     0.5f,
     0.46f,
     3,
     0.12f,
     {0.25f, 0.36f, 0.2f},
     2,
     Ground::meadow,
     {0.42f, 0.55f, 0.18f}},
    {"dawn",
     1200,
     800,
     64,
     {0.36f, 0.42f, 0.62f},
     {0.98f, 0.78f, 0.7f},
     {1, 0.86f, 0.7f},
     0.35f,
     0.5f,
     0.42f,
     0.7f,
     6,
     0.34f,
     {0.24f, 0.26f, 0.34f},
     2,
     Ground::water,
     {0.2f, 0.22f, 0.34f}},
    {"winter",
     1200,
     800,
     79,
     {0.2f, 0.3f, 0.55f},
     {0.85f, 0.85f, 0.92f},
     {1, 0.9f, 0.8f},
     0.75f,
     0.3f,
     0.45f,
     0.66f,
     4,
     0.36f,
     {0.34f, 0.36f, 0.42f},
     0.12f,
     Ground::sand,
     {0.84f, 0.88f, 0.97f}},
    {"storm",
     800,
     1200,
     83,
     {0.2f, 0.24f, 0.32f},
     {0.7f, 0.72f, 0.7f},
     {0.95f, 0.93f, 0.82f},
     0.4f,
     -0.3f,
     0.64f,
     0.55f,
     2,
     0.08f,
     {0.16f, 0.2f, 0.2f},
     2,
     Ground::water,
     {0.1f, 0.16f, 0.19f}},
};

static uint8_t exposed(float light, float grain) {
    // Bright places never burn out, and the middle has more contrast than both ends.
    const float film = std::min(1.12f * (1 - std::exp(-std::max(light, 0.0f) * 1.75f)), 1.0f);
    const float print = 0.35f * film + 0.65f * film * film * (3 - 2 * film);
    return uint8_t(std::clamp(print * 252 + grain, 0.0f, 255.0f));
}

static std::vector<uint8_t> photograph(const Scene& scene) {
    std::vector<uint8_t> pixels;
    pixels.reserve(size_t(scene.width) * size_t(scene.height) * 3);
    for (int row = 0; row < scene.height; row++)
        for (int column = 0; column < scene.width; column++) {
            Colour light = {0, 0, 0};
            for (int sample = 0; sample < 4; sample++) {
                const float x = float(column) + 0.25f + 0.5f * float(sample % 2);
                const float y = float(row) + 0.25f + 0.5f * float(sample / 2);
                light = light +
                        light_at(scene, x / float(scene.height), y / float(scene.height)) * 0.25f;
            }
            const float grain = (random_at(column, row, 1) + random_at(column, row, 2) - 1) * 7;
            for (const float part : {light.r, light.g, light.b})
                pixels.push_back(exposed(part, grain));
        }
    return pixels;
}

static bool write_jpeg(const std::string& name, const Scene& scene, std::vector<uint8_t> pixels) {
    const platform::JpegSettings settings = {.width = scene.width,
                                             .height = scene.height,
                                             .quality = 84,
                                             .smallest = true,
                                             .unit = platform::JpegSettings::Unit::inch,
                                             .pixels_per_unit = 254}; // 10 a millimetre
    std::ofstream file(name, std::ios::binary);
    file << platform::EncodeJpeg(
        settings, [&](int y) { return &pixels[size_t(y) * size_t(scene.width) * 3]; });
    return file.flush().good();
}

int main(int argc, char** argv) {
    if (argc != 2) {
        std::fprintf(stderr, "usage: make_photos FOLDER\n");
        return 1;
    }
    for (const Scene& scene : scenes) {
        const std::string name = std::string(argv[1]) + "/" + scene.name + ".jpg";
        if (!write_jpeg(name, scene, photograph(scene))) {
            std::fprintf(stderr, "%s could not be written\n", name.c_str());
            return 1;
        }
    }
    return 0;
}
