#include "rxapi11/formats/devices.h"

#include "rxapi11/formats/formats.h"
#include "rxapi11/ira/pixels.h"
#include "rxapi11/jpeg/jpeg.h"
#include "rxapi11/png/png.h"
#include "rxapi11/pri/file_page.h"
#include "rxapi11/pri/parameters.h"
#include "rxapi11/pri/registry.h"

#include <algorithm>

namespace {

struct Format {
    const char* device;
    const char* pattern; // of file names when none is given
    std::unique_ptr<img_writer> (*new_writer)(Core& core);
    img_opacity opacity;   // the most that it can store
    bool discards = false; // a file that was not finished
};

class picture_device final : public pri_device {
public:
    picture_device(Core& core, const Format& format) : core(core), format(format) {}
    ~picture_device() override { give_up_file(); }

    bool open();
    bool begin_page(bool converted, std::string_view page_name) override;
    bool write_band(img_buffer band) override;
    bool end_page(bool& again) override;
    bool abort_page() override {
        give_up_file();
        return true;
    }

private:
    bool read_opacity();
    void give_up_file();
    bool fail();

    Core& core;
    const Format& format;
    std::string pattern;
    img_page page;
    std::string file_name;
    std::unique_ptr<stream> file;
    std::unique_ptr<img_writer> writer;
};

bool picture_device::open() {
    if (!pri_set_file_page(core, *this))
        return false;
    const char* text = nullptr;
    pattern = pri_get_param(core, "render_filename", &text, nullptr) ? text : format.pattern;
    name = format.device;
    pri_set_fineness(core, *this, true);
    colour_space = csc_rgb;
    page = {width, height, double(x_resolution), double(y_resolution), img_opacity::none};
    return read_opacity();
}

bool picture_device::read_opacity() {
    const char* text = nullptr;
    if (!pri_get_param(core, "output_alpha", &text, nullptr))
        return true;
    constexpr std::string_view kinds[] = {"none", "unassociated", "associated"};
    static_assert(std::size(kinds) == size_t(img_opacity::count));
    const auto found = std::ranges::find(kinds, std::string_view(text));
    if (found == std::end(kinds))
        return error_issue(core, 702057, "output_alpha", text);
    page.opacity = std::min(img_opacity(found - kinds), format.opacity);
    return true;
}

bool picture_device::begin_page(bool, std::string_view page_name) {
    file_name = pri_format_name(pattern, page_name);
    file = stream_open(core, file_name, "wb");
    if (!file)
        return error_issue(core, 601025, file_name);
    writer = format.new_writer(core);
    return writer->begin(*file, page) || fail();
}

bool picture_device::write_band(img_buffer band) {
    for (int32_t row = 0; row < band.rows(); row++) {
        const std::span pixels(band.row(row), size_t(width));
        if (page.opacity == img_opacity::none)
            img_blend_on_white(pixels);
        else if (page.opacity == img_opacity::associated)
            img_premultiply(pixels);
        if (!writer->write(pixels.data()))
            return fail();
    }
    return true;
}

bool picture_device::end_page(bool& again) {
    again = false;
    const bool written = writer->end();
    writer = nullptr;
    if (!written || !file->close())
        return fail();
    file = nullptr;
    return true;
}

void picture_device::give_up_file() {
    writer = nullptr;
    if (file && format.discards)
        file->discard();
    file = nullptr;
}

bool picture_device::fail() {
    give_up_file();
    return error_issue(core, 604000, file_name);
}

// The quality of the page is also that of its file. Good ones keep fine coloured lines.
std::unique_ptr<img_writer> new_jpeg_writer(Core& core) {
    jpeg_settings settings;
    double value;
    if (pri_get_param(core, "quality", nullptr, &value))
        settings.quality = int(std::clamp(value, 1.0, 100.0));
    settings.full_colour_size = settings.quality >= 90;
    return jpeg_new_writer(core, settings);
}

constexpr Format formats[] = {
    {"tiff", "rxn%s.tif", tiff_new_writer, img_opacity::associated},
    {"bmp", "rxn%s.bmp", bmp_new_writer, img_opacity::straight},
    {"jfif", "rxn%s.jpg", new_jpeg_writer, img_opacity::none, true},
    {"flashpix", "rxn%s.fpx", fpx_new_writer, img_opacity::associated},
    {".fpx-format", "rxn%s.fpx", fpx_new_writer, img_opacity::associated},
    {"png", "rxn%s.png", png_new_writer, img_opacity::straight},
};

} // namespace

bool register_picture_devices(Core& core) {
    return std::ranges::all_of(
               formats,
               [&](const Format& format) {
                   const auto open = [&format](Core& opening, bool,
                                               void*) -> std::unique_ptr<pri_device> {
                       auto device = std::make_unique<picture_device>(opening, format);
                       return device->open() ? std::move(device) : nullptr;
                   };
                   return pri_register_device(core, {format.device, "file", open});
               }) &&
           pri_register_missing_device(core, "pcd", "file");
}
