// Raster devices of the client: the pages' rows go to functions of its own.
#include "rxapi11/api/guard.h"
#include "rxapi11/pri/parameters.h"
#include "rxapi11/pri/registry.h"

#include <algorithm>
#include <string>

namespace {

struct ClientFunctions {
    RX_RasterOpen open;
    RX_RasterStep begin_page;
    RX_RasterRow write_row;
    RX_RasterStep end_page;
    RX_RasterStep close;
};

class client_device final : public pri_device {
public:
    client_device(Core& core, const ClientFunctions& client) : core(core), client(client) {}

    bool take(const RX_RasterInfo& info);

    bool begin_page(bool, std::string_view) override {
        return client.begin_page() || error_issue(core, 1202013);
    }
    bool write_band(img_buffer band) override {
        for (int32_t row = 0; row < band.rows(); row++) {
            if (!client.write_row(band.row(row)))
                return error_issue(core, 1202014);
        }
        return true;
    }
    bool end_page(bool& again) override {
        again = false;
        return client.end_page() || error_issue(core, 1202015);
    }
    bool abort_page() override { return client.end_page(); }
    bool close() override { return client.close() || error_issue(core, 1202016); }

private:
    Core& core;
    const ClientFunctions client;
};

bool client_device::take(const RX_RasterInfo& info) {
    height = info.height;
    width = info.width;
    x_resolution = info.x_resolution;
    y_resolution = info.y_resolution;
    dot_gain = float(info.glyph_key);
    colour_quantum = info.colour_quantum;
    quality = info.quality;
    // The scanners' tables end at ten samples.
    antialias_samples = info.antialias_samples == -1
                            ? pri_antialias_samples(core, x_resolution, y_resolution, quality,
                                                    colour_quantum <= 1.0f / 16)
                            : std::clamp(info.antialias_samples, 0, 10);
    flatness = info.flatness != 0 ? info.flatness
                                  : pri_flatness_tolerance(core, x_resolution, y_resolution,
                                                           quality, antialias_samples);
    const float* m = info.matrix;
    matrix = {m[0], m[1], m[2], m[3], m[4], m[5]};
    colour_space = csc_standard_space_index(info.colour_space ? info.colour_space : "");
    return colour_space || error_issue(core, 1201039, info.colour_space);
}

std::unique_ptr<pri_device> open_client_device(Core& core, const std::string& name,
                                               const ClientFunctions& client, void* open_argument) {
    RX_RasterInfo info = {};
    info.colour_quantum = 1.0f / 256;
    info.antialias_samples = -1;
    info.quality = pri_quality(core);
    info.matrix[0] = info.matrix[3] = 1;
    info.colour_space = "RGB";
    pri_area area;
    if (!pri_image_area(core, area))
        return nullptr;
    auto device = std::make_unique<client_device>(core, client);
    device->name = name;
    if (!client.open(&info, open_argument, area.min_x, area.min_y, area.max_x, area.max_y)) {
        error_issue(core, 1202001);
        return nullptr;
    }
    if (!device->take(info)) {
        client.close();
        return nullptr;
    }
    return device;
}

} // namespace

int RX_register_raster_output_device(const char* name, const char* device_class, RX_RasterOpen open,
                                     RX_RasterStep begin_page, RX_RasterRow write_row,
                                     RX_RasterStep end_page, RX_RasterStep close) {
    return exported([&](Core& core) {
        ClientFunctions client = {open, begin_page, write_row, end_page, close};
        auto open_it = [client, name = std::string(name)](Core& opening, bool, void* argument) {
            return open_client_device(opening, name, client, argument);
        };
        return pri_register_client_device(core, {name, device_class, open_it});
    });
}
