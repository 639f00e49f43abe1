#include "rxapi11/api/memory_image.h"

#include "rxapi11/general/samples.h"
#include "rxapi11/pri/parameters.h"
#include "rxapi11/pri/registry.h"
#include "rxapi11/rxapi11.h"

#include <algorithm>
#include <cmath>

namespace {

class memory_image_device final : public pri_device {
public:
    memory_image_device(const RX_MemoryImage& image, int threshold)
        : image(image), threshold(threshold) {}

    bool begin_page(bool, std::string_view) override {
        next_row = 0;
        return true;
    }
    img_buffer next_band(int32_t rows) override {
        if (!keeps_pixels())
            return pri_device::next_band(rows);
        return {reinterpret_cast<uint32_t*>(output_row()), width, rows};
    }
    bool write_band(img_buffer band) override {
        for (int32_t row = 0; row < band.rows() && next_row < height; row++, next_row++)
            if (!keeps_pixels())
                write_row(band.row(row));
        return true;
    }
    bool end_page(bool& again) override {
        again = false;
        return true;
    }
    bool abort_page() override { return true; }

private:
    void write_row(uint32_t* pixels);
    uint8_t* output_row() const {
        return static_cast<uint8_t*>(image.rows) + int64_t(next_row) * image.bytes_per_row;
    }
    // Whether the image has its pixels as the renderer makes them, row behind row.
    bool keeps_pixels() const {
        return image.channels == 3 && image.bits == 8 && image.alpha == RX_ALPHA_STRAIGHT &&
               image.bytes_per_row == 4 * width && uintptr_t(image.rows) % alignof(uint32_t) == 0;
    }

    const RX_MemoryImage image;
    const int threshold;
    int32_t next_row = 0;
};

void premultiply(std::span<uint32_t> pixels) {
    for (uint32_t& pixel : pixels) {
        uint32_t opacity = pixel >> 24;
        uint32_t result = opacity << 24;
        for (int shift = 0; shift < 24; shift += 8)
            result |= ((pixel >> shift & 255) * opacity + 127) / 255 << shift;
        pixel = result;
    }
}

void memory_image_device::write_row(uint32_t* pixels) {
    if (image.alpha == RX_ALPHA_PREMULTIPLIED)
        premultiply({pixels, size_t(width)});
    auto* source = reinterpret_cast<const uint8_t*>(pixels);
    uint8_t* const output = output_row();
    const bool opacity = image.alpha != RX_ALPHA_NONE;
    if (image.bits > 8) {
        gen_expand_samples(source, output, width, image.channels, opacity, 0, image.bits);
        return;
    }
    gen_packing packing;
    packing.source = source;
    packing.outputs = {&output, 1};
    packing.input_width = packing.output_width = width;
    packing.channels = image.channels + opacity;
    packing.opacity = opacity;
    packing.bits = image.bits;
    packing.threshold = threshold;
    gen_pack_samples(packing);
}

std::unique_ptr<pri_device> open_memory_image(Core& core, bool, void* open_argument) {
    if (!open_argument) {
        error_issue(core, 1201015, "open_arg");
        return nullptr;
    }
    const auto& image = *static_cast<const RX_MemoryImage*>(open_argument);
    const int space = csc_standard_space_index(image.colour_space ? image.colour_space : "");
    if (!space) {
        error_issue(core, 1201039, image.colour_space);
        return nullptr;
    }
    auto threshold = int(std::clamp(pri_number_param(core, "threshold", 128), 0.0, 255.0));
    auto device = std::make_unique<memory_image_device>(image, threshold);
    device->name = "memory_image";
    device->width = std::max(image.width, 1);
    device->height = std::max(image.height, 1);
    device->x_resolution = float(image.x_resolution);
    device->y_resolution = float(image.y_resolution);
    device->matrix = {image.x_resolution, 0, 0, -image.y_resolution, 0, double(device->height)};
    device->colour_space = space;
    device->colour_quantum = std::ldexp(1.0f, -std::max(image.bits, 8));
    pri_set_fineness(core, *device, true);
    return device;
}

} // namespace

bool register_memory_image_device(Core& core) {
    return pri_register_device(core, {"memory_image", "screen", open_memory_image});
}
