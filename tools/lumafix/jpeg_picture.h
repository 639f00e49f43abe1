// Pictures in memory, from and to JPEG files.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

struct Picture {
    uint32_t width = 0;
    uint32_t height = 0;
    std::vector<uint8_t> pixels; // R, G, B, rows packed one after the other
};

// Both throw std::runtime_error with a text for people.
Picture readJpeg(const std::string& path);
void writeJpeg(const Picture& picture, const std::string& path);
