#include "rxapi11/tile/device.h"

#include "platform/base/memory.h"

#include <algorithm>
#include <cmath>

static int64_t row_bytes(const tile_image& tile) {
    return int64_t(tile.width) * 4 * tile.height;
}

namespace {
struct SharedStatistics {
    const std::shared_ptr<tile_statistics> usage = std::make_shared<tile_statistics>();
};
} // namespace

tile_image::~tile_image() {
    if (!counted_in)
        return;
    counted_in->tiles--;
    counted_in->row_bytes -= row_bytes(*this);
}

const tile_statistics& tile_usage(Core& core) {
    return *core.state<SharedStatistics>().usage;
}

bool tile_device::begin_page(bool, std::string_view) {
    rows_written = 0;
    tile->rows.assign(size_t(tile->height), {});
    return true;
}

bool tile_device::write_band(img_buffer band) {
    if (rows_written < tile->rows.size())
        tile->rows[rows_written++] = std::move(band);
    return true;
}

bool tile_device::end_page(bool& again) {
    again = false;
    if (!tile->counted_in) {
        tile->counted_in = core.state<SharedStatistics>().usage;
        tile->counted_in->tiles++;
        tile->counted_in->row_bytes += row_bytes(*tile);
    }
    return true;
}

bool tile_device::abort_page() {
    tile->rows.clear();
    return true;
}

// Where the matrix puts the rectangle from (0, 0) to (width, height).
static void device_box(const rip_matrix& m, double width, double height, double (&origin)[2],
                       double (&size)[2]) {
    double xs[] = {0, m.a * width, m.c * height, m.a * width + m.c * height};
    double ys[] = {0, m.b * width, m.d * height, m.b * width + m.d * height};
    auto [x0, x1] = std::minmax_element(xs, xs + 4);
    auto [y0, y1] = std::minmax_element(ys, ys + 4);
    origin[0] = *x0 + m.e;
    origin[1] = *y0 + m.f;
    size[0] = *x1 - *x0;
    size[1] = *y1 - *y0;
}

static int32_t whole_pixels(double size) {
    return size < 1 ? 1 : int32_t(std::floor(size + 0.5));
}

std::unique_ptr<tile_device> tile_create(Core& core, const pri_device& parent,
                                         const rip_matrix& matrix, double width, double height) {
    if (width <= 0 && height <= 0) {
        error_issue(core, 1301041);
        return nullptr;
    }
    double origin[2], size[2];
    device_box(matrix, width, height, origin, size);
    if (!(size[0] >= 0.01 && size[1] >= 0.01)) {
        error_issue(core, 1301042);
        return nullptr;
    }
    constexpr double longest = 1e6; // pixels of a side
    static const double most_bytes = double(platform::GlobalMemoryStatus().total) / 2;
    if (size[0] > longest || size[1] > longest || size[0] * size[1] * 4 > most_bytes) {
        error_no_memory(core);
        return nullptr;
    }

    auto device = std::make_unique<tile_device>(core);
    device->name = "tile";
    device->colour_mode = pri_colour_mode::tile;
    device->x_resolution = parent.x_resolution;
    device->y_resolution = parent.y_resolution;
    device->dot_gain = parent.dot_gain;
    device->colour_quantum = parent.colour_quantum;
    device->antialias_samples = parent.antialias_samples;
    device->flatness = parent.flatness;
    device->quality = parent.quality;
    device->width = whole_pixels(size[0]);
    device->height = whole_pixels(size[1]);

    // The rectangle's box fills the pixels exactly, so that the repeated tile has no seams.
    double x_scale = device->width / size[0];
    double y_scale = device->height / size[1];
    const rip_matrix& m = matrix;
    device->matrix = {m.a * x_scale,
                      m.b * y_scale,
                      m.c * x_scale,
                      m.d * y_scale,
                      (m.e - origin[0]) * x_scale,
                      (m.f - origin[1]) * y_scale};

    device->tile = make_counted<tile_image>();
    device->tile->width = device->width;
    device->tile->height = device->height;
    return device;
}
