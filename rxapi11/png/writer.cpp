#include "rxapi11/png/library.h"
#include "rxapi11/png/png.h"

#include "rxapi11/ira/pixels.h"

#include <algorithm>
#include <cmath>

namespace {

class png_writer final : public img_writer {
public:
    png_writer()
        : png(png_create_write_struct(PNG_LIBPNG_VER_STRING, &errors, png_errors::leave,
                                      png_errors::ignore)),
          info(png ? png_create_info_struct(png) : nullptr) {
        if (!info) {
            png_destroy_write_struct(&png, nullptr);
            throw std::bad_alloc();
        }
    }
    ~png_writer() override { png_destroy_write_struct(&png, &info); }

    bool begin(stream& file, const img_page& page) override;
    bool write(const uint32_t* pixels) override {
        return errors.attempt(
            [&] { png_write_row(png, reinterpret_cast<const uint8_t*>(pixels)); });
    }
    bool end() override {
        return errors.attempt([&] { png_write_end(png, info); });
    }

private:
    static void put(png_structp png, png_bytep bytes, size_t size) {
        if (static_cast<stream*>(png_get_io_ptr(png))->write(bytes, size) != size)
            png_error(png, "the file cannot be written");
    }
    static void flush(png_structp) {}

    png_errors errors;
    png_structp png;
    png_infop info;
};

bool png_writer::begin(stream& file, const img_page& page) {
    const bool opacity = page.opacity != img_opacity::none;
    const auto per_metre = [](double resolution) {
        return png_uint_32(std::clamp(std::round(resolution * 1000), 1.0, 2e9));
    };
    return errors.attempt([&] {
        png_set_write_fn(png, &file, put, flush);
        png_set_user_limits(png, PNG_UINT_31_MAX, PNG_UINT_31_MAX);
        png_set_IHDR(png, info, png_uint_32(page.width), png_uint_32(page.height), 8,
                     opacity ? PNG_COLOR_TYPE_RGB_ALPHA : PNG_COLOR_TYPE_RGB, PNG_INTERLACE_NONE,
                     PNG_COMPRESSION_TYPE_DEFAULT, PNG_FILTER_TYPE_DEFAULT);
        png_set_pHYs(png, info, per_metre(page.x_resolution), per_metre(page.y_resolution),
                     PNG_RESOLUTION_METER);
        // Higher levels take several times as long for a few percent.
        png_set_compression_level(png, 3);
        png_set_filter(png, PNG_FILTER_TYPE_BASE, PNG_FILTER_SUB | PNG_FILTER_UP);
        png_write_info(png, info);
        if (!opacity)
            png_set_filler(png, 0, PNG_FILLER_AFTER);
    });
}

} // namespace

std::unique_ptr<img_writer> png_new_writer(Core&) {
    return std::make_unique<png_writer>();
}
