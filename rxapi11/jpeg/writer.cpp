#include "rxapi11/jpeg/jpeg.h"

#include "rxapi11/jpeg/library.h"

#include <algorithm>
#include <cmath>
#include <optional>

namespace {

class jpeg_writer final : public img_writer {
public:
    explicit jpeg_writer(const jpeg_settings& settings) : settings(settings) {}
    ~jpeg_writer() override {
        if (output)
            jpeg_destroy_compress(&jpeg);
    }

    bool begin(stream& file, const img_page& page) override;
    bool write(const uint32_t* pixels) override;
    bool end() override {
        return errors.attempt([&] { jpeg_finish_compress(&jpeg); }) && output->complete;
    }

private:
    void describe(const img_page& page);

    const jpeg_settings settings;
    jpeg_errors errors;
    std::optional<jpeg_output> output;
    jpeg_compress_struct jpeg{};
};

void jpeg_writer::describe(const img_page& page) {
    jpeg.image_width = JDIMENSION(page.width);
    jpeg.image_height = JDIMENSION(page.height);
    jpeg.input_components = 4;
    jpeg.in_color_space = JCS_EXT_RGBX;
    jpeg_set_defaults(&jpeg);
    jpeg_set_quality(&jpeg, settings.quality, TRUE);
    if (settings.full_colour_size)
        jpeg.comp_info[0].h_samp_factor = jpeg.comp_info[0].v_samp_factor = 1;
    // Dots an inch are what other programs look for, unless they are no whole numbers.
    const auto is_whole = [](double x) { return std::fabs(x - std::round(x)) < 0.01; };
    const double x = page.x_resolution, y = page.y_resolution;
    const bool inches = is_whole(x * 25.4) && is_whole(y * 25.4);
    const double scale = inches || !(is_whole(x * 10) && is_whole(y * 10)) ? 25.4 : 10;
    const auto density = [&](double resolution) {
        return UINT16(std::clamp(std::round(resolution * scale), 1.0, 65535.0));
    };
    jpeg.density_unit = scale == 10 ? 2 : 1;
    jpeg.X_density = density(x);
    jpeg.Y_density = density(y);
}

bool jpeg_writer::begin(stream& file, const img_page& page) {
    output.emplace(file);
    jpeg.err = &errors;
    return errors.attempt([&] {
        jpeg_create_compress(&jpeg);
        jpeg.dest = &*output;
        describe(page);
        jpeg_start_compress(&jpeg, TRUE);
    });
}

bool jpeg_writer::write(const uint32_t* pixels) {
    // The library takes rows that it could change, but does not.
    auto* bytes = reinterpret_cast<uint8_t*>(const_cast<uint32_t*>(pixels));
    return errors.attempt([&] {
        JSAMPROW rows[] = {bytes};
        jpeg_write_scanlines(&jpeg, rows, 1);
    }) && output->complete;
}

} // namespace

std::unique_ptr<img_writer> jpeg_new_writer(Core&, const jpeg_settings& settings) {
    return std::make_unique<jpeg_writer>(settings);
}
