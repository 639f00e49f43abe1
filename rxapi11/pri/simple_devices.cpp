#include "rxapi11/pri/simple_devices.h"

#include "rxapi11/general/stream.h"
#include "rxapi11/pri/file_page.h"
#include "rxapi11/pri/parameters.h"
#include "rxapi11/pri/registry.h"

#include <algorithm>
#include <array>
#include <cmath>

bool pri_set_file_page(Core& core, pri_device& device) {
    constexpr double dots_72 = 72 / 25.4;
    double x = pri_number_param(core, "resolution_x", dots_72);
    double y = pri_number_param(core, "resolution_y", dots_72);
    pri_area area;
    if (!pri_image_area(core, area))
        return false;
    // What is left over by rounding does not cost a pixel.
    double width = std::floor((area.max_x - area.min_x) * x + 0.01);
    double height = std::floor((area.max_y - area.min_y) * y + 0.01);
    if (!(width < INT32_MAX && height < INT32_MAX))
        return error_no_memory(core);
    device.width = std::max(int32_t(width), 1);
    device.height = std::max(int32_t(height), 1);
    device.x_resolution = float(x);
    device.y_resolution = float(y);
    device.matrix = {x, 0, 0, -y, -area.min_x * x, area.min_y * y + device.height};
    return true;
}

namespace {

class null_device final : public pri_device {
public:
    bool begin_page(bool, std::string_view) override { return true; }
    bool write_band(img_buffer) override { return true; }
    bool end_page(bool& again) override {
        again = false;
        return true;
    }
    bool abort_page() override { return true; }
};

std::unique_ptr<pri_device> open_null(Core& core, bool with_pages, void*) {
    auto device = std::make_unique<null_device>();
    if (!with_pages || !pri_set_file_page(core, *device))
        return nullptr;
    device->name = "null";
    device->flatness = 1;
    if (pri_number_param(core, "antialias", 0) != 0) {
        double samples = std::min(pri_number_param(core, "antialias_samples", 3), 10.0);
        device->antialias_samples = samples > 1 ? int32_t(samples) : 0;
    }
    device->colour_space = csc_rgb;
    return device;
}

class ppm_device final : public pri_device {
public:
    explicit ppm_device(Core& core) : core(core) {}

    bool open();
    bool begin_page(bool converted, std::string_view page_name) override;
    bool write_band(img_buffer band) override;
    bool end_page(bool& again) override {
        again = false;
        return close_file();
    }
    bool abort_page() override {
        file = nullptr;
        return true;
    }
    bool close() override { return !file || close_file(); }

private:
    bool load_maps();
    bool close_file();

    Core& core;
    std::string pattern = "rxn%s.ppm";
    Ref<csc_map> printer_map;
    std::string printer_map_name = "RGB";
    int channels = 3;
    pool_vector<uint8_t> row;
    std::unique_ptr<stream> file;
};

bool ppm_device::open() {
    if (!pri_set_file_page(core, *this))
        return false;
    const char* text = nullptr;
    if (pri_get_param(core, "render_filename", &text, nullptr))
        pattern = text;
    name = "ppm";
    pri_set_fineness(core, *this, true);
    colour_space = csc_rgb;
    if (!load_maps())
        return false;
    row.resize(size_t(width) * size_t(channels));
    return true;
}

bool ppm_device::load_maps() {
    const char* text = nullptr;
    if (pri_get_param(core, "output_color_map", &text, nullptr)) {
        colour_map = csc_load_map(core, text);
        if (!colour_map)
            return error_issue(core, 702048, "output_color_map", text);
        if (csc_map_input_space(*colour_map) != csc_lab)
            return error_issue(core, 702049, "output_color_map", text);
        colour_space = csc_none;
    }
    if (!pri_get_param(core, "printer_color_map", &text, nullptr)) {
        printer_map = csc_standard_map(core, csc_rgb, csc_rgb);
        return bool(printer_map);
    }
    printer_map = csc_load_map(core, text);
    if (!printer_map)
        return error_issue(core, 702050, "printer_color_map", text);
    printer_map_name = text;
    channels = csc_map_output_count(*printer_map);
    return channels >= 3 || error_issue(core, 702051, "printer_color_map", text);
}

bool ppm_device::begin_page(bool, std::string_view page_name) {
    std::string file_name = pri_format_name(pattern, page_name);
    file = stream_open(core, file_name, "wb");
    if (!file)
        return error_issue(core, 601025, file_name);
    std::string header = "P" + std::to_string(channels + 3) + "\n#" + printer_map_name + "\n" +
                         std::to_string(width) + " " + std::to_string(height) + "\n255\n";
    return file->put(header) || error_issue(core, 604000, file_name);
}

bool ppm_device::write_band(img_buffer band) {
    auto* pixels = reinterpret_cast<const uint8_t*>(band.row(0));
    std::array<const uint8_t*, 4> inputs;
    std::array<uint8_t*, 8> outputs;
    for (size_t i = 0; i < inputs.size(); i++)
        inputs[i] = pixels + i;
    for (size_t i = 0; i < outputs.size(); i++)
        outputs[i] = row.data() + std::min(i, size_t(channels) - 1);
    if (!csc_convert_8bit_runs(core, *printer_map, width, inputs.data(), outputs.data(), 4,
                               channels))
        return false;
    return file->write(row.data(), row.size()) == row.size() || error_issue(core, 604000, "");
}

bool ppm_device::close_file() {
    bool written = file->close();
    file = nullptr;
    return written || error_issue(core, 604000, "");
}

} // namespace

bool register_null_device(Core& core) {
    return pri_register_device(core, {"null", "file", open_null});
}

bool register_ppm_device(Core& core) {
    return pri_register_device(core, {"ppm", "file", pri_opener<ppm_device>});
}
