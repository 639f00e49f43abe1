// Lays all pictures of the skins out on one sheet, in the order of their numbers:
//
//     show_skins OUTPUT.png [DENSITY]
//
// The sheet is sand-coloured, so that one sees what is transparent.

#include <png.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <cstring>

#include "albumist/foundation/picture.h"
#include "albumist/skins/container.h"
#include "platform/base/module.h"

namespace {

constexpr uint32_t sand = 0xFFEADFC8;

class Sheet {
public:
    explicit Sheet(int width) : width_(width) {}

    void Add(std::span<const uint8_t> bytes, int width, int height) {
        constexpr int gap = 3;
        if (x_ + width > width_) {
            x_ = 0;
            y_ = height_;
        }
        height_ = std::max(height_, y_ + height + gap);
        pixels_.resize(static_cast<size_t>(width_ * height_), sand);
        for (int i = 0; i < width * height; i++)
            Blend(&bytes[static_cast<size_t>(i) * 4], x_ + i % width, y_ + i / width);
        x_ += width + gap;
    }

    bool Write(const char* path) {
        png_image picture = {};
        picture.version = PNG_IMAGE_VERSION;
        picture.width = static_cast<png_uint_32>(width_);
        picture.height = static_cast<png_uint_32>(height_);
        picture.format = PNG_FORMAT_BGRA;
        return png_image_write_to_file(&picture, path, 0, pixels_.data(), 0, nullptr) != 0;
    }

private:
    void Blend(const uint8_t* pixel, int x, int y) {
        auto* below = reinterpret_cast<uint8_t*>(&pixels_[static_cast<size_t>(y * width_ + x)]);
        for (int channel = 0; channel < 3; channel++)
            below[channel] =
                static_cast<uint8_t>(pixel[channel] + below[channel] * (255 - pixel[3]) / 255);
    }

    int width_;
    int height_ = 0;
    int x_ = 0;
    int y_ = 0;
    std::vector<uint32_t> pixels_;
};

void AddPictures(Sheet& sheet, const platform::Resources& resources,
                 const platform::ResourceName& type) {
    constexpr size_t header_size = 16;
    for (const platform::ResourceName& id : resources.Ids(type)) {
        const platform::ResourceData data = *resources.Find(type, id);
        if (const auto image = IM_JpegImage(data).Decode(false))
            sheet.Add(image->pixels(), image->width(), image->height());
        else
            sheet.Add(data.subspan(header_size), data[8] | data[9] << 8, data[10] | data[11] << 8);
    }
}

} // namespace

int main(int argument_count, char** arguments) {
    if (argument_count < 2) {
        std::fprintf(stderr, "usage: show_skins OUTPUT.png [DENSITY]\n");
        return 2;
    }
    const int density = argument_count > 2 && std::atoi(arguments[2]) > 1 ? 2 : 1;
    std::error_code error;
    const auto module = platform::Module::Load(skins::module_name, error);
    if (!module) {
        std::fprintf(stderr, "The skins cannot be read: %s\n", error.message().c_str());
        return 1;
    }
    Sheet sheet(760 * density);
    AddPictures(sheet, *module->resources(), skins::PictureType(density));
    AddPictures(sheet, *module->resources(), skins::JfifType(density));
    if (!sheet.Write(arguments[1])) {
        std::fprintf(stderr, "%s cannot be written.\n", arguments[1]);
        return 1;
    }
    return 0;
}
