#include "rxapi11/general/core.h"
#include "rxapi11/ira/exif.h"
#include "rxapi11/ira/pixels.h"
#include "rxapi11/png/library.h"
#include "rxapi11/png/png.h"

#include <algorithm>

namespace {

class png_file {
public:
    explicit png_file(std::unique_ptr<stream> from) : input(std::move(from)) {
        png = png_create_read_struct(PNG_LIBPNG_VER_STRING, &errors, png_errors::leave,
                                     png_errors::ignore);
        info = png ? png_create_info_struct(png) : nullptr;
        if (!info) {
            png_destroy_read_struct(&png, nullptr, nullptr);
            throw std::bad_alloc();
        }
        png_set_read_fn(png, input.get(), read);
    }
    ~png_file() { png_destroy_read_struct(&png, &info, nullptr); }
    png_file(const png_file&) = delete;

    png_errors errors;
    png_structp png;
    png_infop info;

private:
    static void read(png_structp png, png_bytep buffer, size_t size) {
        if (static_cast<stream*>(png_get_io_ptr(png))->read(buffer, size) != size)
            png_error(png, "it ends too early");
    }
    std::unique_ptr<stream> input;
};

class png_decoder final : public img_decoder {
public:
    png_decoder(Core& core, const std::string& name, std::unique_ptr<stream> from)
        : core(core), name(name), file(std::move(from)) {}

    bool start();
    bool read(int32_t row, uint32_t* pixels) override;

private:
    bool read_interlaced(int passes);
    bool read_next(uint32_t* pixels) {
        return file.errors.attempt([&] {
            png_read_row(file.png, reinterpret_cast<uint8_t*>(pixels), nullptr);
        }) || img_damaged(core, name, file.errors.text());
    }

    Core& core;
    const std::string name;
    png_file file;
    pool_vector<uint32_t> interlaced; // the whole picture when its rows don't come in order
    int32_t next_row = 0;
};

bool png_decoder::start() {
    int passes = 1;
    const bool complete = file.errors.attempt([&] {
        png_structp png = file.png;
        png_read_info(png, file.info);
        png_set_expand(png);
        png_set_scale_16(png);
        png_set_gray_to_rgb(png);
        png_set_add_alpha(png, 0xFF, PNG_FILLER_AFTER);
        passes = png_set_interlace_handling(png);
        png_read_update_info(png, file.info);
    });
    if (!complete)
        return img_damaged(core, name, file.errors.text());
    width = columns = int32_t(png_get_image_width(file.png, file.info));
    height = int32_t(png_get_image_height(file.png, file.info));
    return passes == 1 || read_interlaced(passes);
}

bool png_decoder::read_interlaced(int passes) {
    any_order = true;
    if (int64_t(width) * height * 4 > img_most_memory)
        return error_no_memory(core);
    interlaced.resize(size_t(width) * size_t(height), img_grey);
    for (int pass = 0; pass < passes; pass++) {
        for (int32_t row = 0; row < height; row++) {
            if (core.aborted())
                return error_aborted(core);
            auto* bytes = reinterpret_cast<uint8_t*>(&interlaced[size_t(row) * size_t(width)]);
            // What there is of a damaged picture can be shown, however coarse.
            if (!file.errors.attempt([&] { png_read_row(file.png, nullptr, bytes); }))
                return true;
        }
    }
    return true;
}

bool png_decoder::read(int32_t row, uint32_t* pixels) {
    if (!interlaced.empty()) {
        std::copy_n(&interlaced[size_t(row) * size_t(width)], width, pixels);
        return true;
    }
    for (; next_row <= row; next_row++) {
        if (core.aborted())
            return error_aborted(core);
        if (!read_next(pixels))
            return false;
    }
    return true;
}

class png_picture final : public img_picture {
public:
    std::unique_ptr<img_decoder> decode(Core& core, const img_need&) const override {
        auto from = file.open(core);
        if (!from)
            return nullptr;
        auto decoder = std::make_unique<png_decoder>(core, file.name, std::move(from));
        return decoder->start() ? std::move(decoder) : nullptr;
    }
    img_forecast forecast(const img_need&) const override { return {is_interlaced ? 0.0 : 1.0}; }
    void read(png_file& from);

private:
    bool is_interlaced = false;
    void read_opacity(png_file& from);
};

void png_picture::read_opacity(png_file& from) {
    const int type = png_get_color_type(from.png, from.info);
    png_bytep entries = nullptr;
    int count = 0;
    if (png_get_tRNS(from.png, from.info, &entries, &count, nullptr)) {
        info.has_opacity = true;
        info.one_bit_opacity = type != PNG_COLOR_TYPE_PALETTE ||
                               std::all_of(entries, entries + count, [](uint8_t entry) {
                                   return entry == 0 || entry == 255;
                               });
    }
    info.has_opacity |= (type & PNG_COLOR_MASK_ALPHA) != 0;
}

void png_picture::read(png_file& from) {
    png_structp png = from.png;
    png_infop about = from.info;
    img_exif exif;
    png_uint_32 size = 0;
    png_bytep block = nullptr;
    if (png_get_eXIf_1(png, about, &size, &block))
        exif = img_read_exif({block, size});
    png_uint_32 x = 0, y = 0;
    int unit = 0;
    if (png_get_pHYs(png, about, &x, &y, &unit) && unit == PNG_RESOLUTION_METER) {
        exif.x_resolution = x / 1000.0;
        exif.y_resolution = y / 1000.0;
    }
    describe("PNG", int32_t(png_get_image_width(png, about)),
             int32_t(png_get_image_height(png, about)), exif.x_resolution, exif.y_resolution,
             img_read_orientation(exif.orientation));
    const int type = png_get_color_type(png, about);
    info.bits_per_sample = type == PNG_COLOR_TYPE_PALETTE ? 8 : png_get_bit_depth(png, about);
    info.colour_channels = type & PNG_COLOR_MASK_COLOR ? 3 : 1;
    read_opacity(from);

    png_charp title = nullptr;
    png_bytep bytes = nullptr;
    int method = 0;
    if (png_get_iCCP(png, about, &title, &method, &bytes, &size))
        profile.assign(bytes, bytes + size);
    properties = {{"compression", "deflate"}};
    is_interlaced = png_get_interlace_type(png, about) != PNG_INTERLACE_NONE;
}

} // namespace

bool png_recognises(std::span<const uint8_t> start) {
    return img_starts_with(start, "\x89PNG\r\n\x1A\n");
}

Ref<const img_picture> png_read_header(Core& core, const std::string& name,
                                       std::unique_ptr<stream> from) {
    auto picture = make_counted<png_picture>();
    picture->file = {name, *from};
    png_file file(std::move(from));
    if (!file.errors.attempt([&] { png_read_info(file.png, file.info); })) {
        img_damaged(core, name, file.errors.text());
        return nullptr;
    }
    picture->read(file);
    return picture;
}
