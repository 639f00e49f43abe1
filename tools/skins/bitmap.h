// Finished pixels, and the kinds of files that the container holds them in.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

namespace skins {

// 0xAARRGGBB with the colour multiplied by alpha, rows from the top down.
struct Bitmap {
    int width = 0;
    int height = 0;
    std::vector<uint32_t> pixels;

    uint32_t at(int x, int y) const { return pixels[static_cast<size_t>(y * width + x)]; }
    Bitmap Part(int x, int y, int part_width, int part_height) const;
    // Each pixel is the mean of `factor` times `factor` of this one's.
    Bitmap Reduced(int factor) const;
};

std::string SkinPictureFile(const Bitmap& bitmap);
std::string JpegFile(const Bitmap& bitmap);
std::string IconFile(std::span<const Bitmap> sizes);

} // namespace skins
