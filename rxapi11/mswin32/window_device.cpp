#include "rxapi11/mswin32/window_device.h"

#include "rxapi11/pri/host.h"
#include "rxapi11/pri/parameters.h"
#include "rxapi11/pri/registry.h"
#include "rxapi11/scr/dither.h"

#include <algorithm>
#include <bit>
#include <cmath>

namespace {

constexpr uint32_t mask_colours[] = {0xFFFFFF, 0x000000};

int bits_for_display(const RX_DisplayCaps& caps, bool force_true_colour) {
    if (force_true_colour)
        return 24;
    if (caps.colours == 16)
        return 4;
    if (caps.palette_size == 256)
        return 8;
    return caps.bits_per_pixel == 16 ? 16 : 24;
}

// Rows from the bottom up, each a whole number of words.
struct window_bitmap {
    void make(int width, int rows, int bits) {
        stride = (size_t(width) * size_t(bits) + 31) / 32 * 4;
        bytes.assign(stride * size_t(rows), 0);
        shown.width = width;
        shown.height = rows;
        shown.bits_per_pixel = bits;
        shown.bytes = bytes.data();
    }
    uint8_t* cleared_row(int from_top) {
        uint8_t* row = &bytes[size_t(shown.height - 1 - from_top) * stride];
        std::fill_n(row, stride, 0);
        return row;
    }

    RX_Bitmap shown = {};
    size_t stride = 0;
    pool_vector<uint8_t> bytes;
};

// Into a row that is cleared.
void put_pixel(const uint8_t* pixel, int bits, int x, int y, uint8_t* row) {
    const auto level = [&](int channel, int top) {
        return scr_quantise(pixel[channel], top, scr_threshold(x, y));
    };
    const auto at = size_t(x);
    if (bits == 24) {
        std::reverse_copy(pixel, pixel + 3, row + at * 3);
    } else if (bits == 16) {
        const int word = level(0, 31) << 11 | level(1, 63) << 5 | level(2, 31);
        row[at * 2] = uint8_t(word);
        row[at * 2 + 1] = uint8_t(word >> 8);
    } else if (bits == 8) {
        row[at] = uint8_t(level(0, 5) * 35 + level(1, 6) * 5 + level(2, 4));
    } else {
        row[at / 2] |= uint8_t(scr_nearest_of_sixteen(pixel, x, y) << (at % 2 ? 0 : 4));
    }
}

class window_device final : public pri_device {
public:
    window_device(Core& core, const RX_Windows& host, const RX_WindowTarget& target)
        : core(core), host(host), target(target) {}

    bool open(RX_WindowTarget& answers);
    bool begin_page(bool, std::string_view) override;
    bool write_band(img_buffer band) override;
    bool end_page(bool& again) override {
        again = false;
        return target.draw_rows_at_once || draw(top);
    }
    int pages_printed() const override { return 0; }
    bool abort_page() override { return true; }

private:
    bool place(RX_WindowTarget& answers);
    void blend(std::array<uint8_t, 4>& pixel) const;
    bool draw(int y);

    Core& core;
    const RX_Windows& host;
    const RX_WindowTarget target;
    int bits = 24;
    int left = 0, top = 0; // of the picture in the window
    int rows_done = 0;
    window_bitmap picture, mask;
};

bool window_device::open(RX_WindowTarget& answers) {
    RX_DisplayCaps caps = {};
    host.describe(target.device_context, &caps);
    name = "win_dev";
    x_resolution = float(pri_number_param(core, "resolution_x", caps.x_resolution));
    y_resolution = float(pri_number_param(core, "resolution_y", caps.y_resolution));
    if (!place(answers))
        return false;
    colour_space = csc_rgb;
    if (const char* tag = nullptr; pri_get_param(core, "output_color_tag", &tag, nullptr))
        if (colour_space = csc_standard_space_index(tag); !colour_space)
            return error_issue(core, 1301012, tag);
    pri_set_fineness(core, *this, false);

    bits = bits_for_display(caps, target.force_true_color);
    const std::span<const uint32_t> colours = bits == 8 ? std::span<const uint32_t>(scr_palette)
                                              : bits == 4
                                                  ? std::span<const uint32_t>(scr_sixteen_colours)
                                                  : std::span<const uint32_t>();
    picture.shown.colors = colours.data();
    picture.shown.color_count = int(colours.size());
    mask.shown.colors = mask_colours;
    mask.shown.color_count = 2;
    answers.palette = bits == 8 ? scr_palette.data() : nullptr;
    return true;
}

bool window_device::place(RX_WindowTarget& answers) {
    double x0, y0, x1, y1;
    if (!pri_get_param(core, "image_area_min_x", nullptr, &x0) ||
        !pri_get_param(core, "image_area_min_y", nullptr, &y0) ||
        !pri_get_param(core, "image_area_max_x", nullptr, &x1) ||
        !pri_get_param(core, "image_area_max_y", nullptr, &y1))
        return error_issue(core, 701001);
    if (!target.area_in_pixels) {
        x0 *= x_resolution, x1 *= x_resolution;
        y0 = target.height - y0 * y_resolution, y1 = target.height - y1 * y_resolution;
    }
    if (!(std::fabs(x0) + std::fabs(y0) + std::fabs(x1) + std::fabs(y1) < 1e9))
        return error_issue(core, 701001);
    const auto nearest = [](double value) { return int(std::floor(value + 0.5)); };
    left = nearest(std::min(x0, x1));
    top = nearest(std::min(y0, y1));
    matrix = {x_resolution,
              0,
              0,
              -y_resolution,
              -double(std::max(left, 0)),
              double(target.height) - std::max(top, 0)};
    if (target.clip_to_window) {
        const auto within = [](int value, int size) { return std::max(std::min(value, size), 0); };
        left = within(left, target.width);
        top = within(top, target.height);
        width = within(nearest(std::max(x0, x1)), target.width) - left;
        height = within(nearest(std::max(y0, y1)), target.height) - top;
    } else {
        left = top = 0;
        width = int(std::fabs(x1 - x0));
        height = int(std::fabs(y1 - y0));
    }
    if (width <= 0 || height <= 0) { // Something is rendered all the same, where nobody sees it.
        left = target.width, top = target.height;
        width = height = 1;
    }
    answers.x_resolution = x_resolution;
    answers.y_resolution = y_resolution;
    answers.window_height = target.height;
    answers.visible_pixels = {left, top, left + width, top + height};
    answers.visible_area = {
        float(left) / x_resolution, float(target.height - top - height) / y_resolution,
        float(left + width) / x_resolution, float(target.height - top) / y_resolution};
    return true;
}

bool window_device::begin_page(bool, std::string_view) {
    const int rows = target.draw_rows_at_once ? 1 : height;
    picture.make(width, rows, bits);
    mask.make(target.transparent ? width : 0, rows, 1);
    rows_done = 0;
    return true;
}

void window_device::blend(std::array<uint8_t, 4>& pixel) const {
    const auto part = [](int share, int value) { return (share * value + 127) / 255; };
    for (size_t i = 0; i < 3; i++)
        pixel[i] = uint8_t(part(pixel[3], pixel[i]) + part(255 - pixel[3], target.blend_color[i]));
    pixel[3] = 255;
}

bool window_device::write_band(img_buffer band) {
    const int y = top + rows_done++;
    const int row = target.draw_rows_at_once ? 0 : y - top;
    uint8_t* colours = picture.cleared_row(row);
    uint8_t* opaque = target.transparent ? mask.cleared_row(row) : nullptr;
    for (int x = 0; x < width; x++) {
        auto pixel = std::bit_cast<std::array<uint8_t, 4>>(band.row(0)[x]);
        if (opaque) {
            if (target.blend && pixel[3] != 0)
                blend(pixel);
            if ((bits == 4 ? scr_blue_threshold(x, y) : scr_threshold(x, y)) + pixel[3] < 255)
                continue;
            opaque[x / 8] |= uint8_t(0x80 >> x % 8);
        }
        put_pixel(pixel.data(), bits, x, y, colours);
    }
    return !target.draw_rows_at_once || draw(y);
}

// The mask blackens what the picture covers, and the picture is black elsewhere.
bool window_device::draw(int y) {
    const auto show = [&](const window_bitmap& bitmap, RX_Drawing how) {
        return host.draw(target.device_context, left, y, &bitmap.shown, how) != 0;
    };
    const bool drawn = target.transparent ? show(mask, RX_DRAW_AND) && show(picture, RX_DRAW_OR)
                                          : show(picture, RX_DRAW_COPY);
    return drawn || error_issue(core, 1302012);
}

std::unique_ptr<pri_device> open_window(Core& core, bool, void* argument) {
    const RX_Windows* host = pri_host().windows;
    auto* target = static_cast<RX_WindowTarget*>(argument);
    if (!target || !target->device_context || !host) {
        error_issue(core, 1301190);
        return nullptr;
    }
    auto device = std::make_unique<window_device>(core, *host, *target);
    if (!device->open(*target))
        return nullptr;
    return device;
}

} // namespace

bool dcpri_register(Core& core) {
    return pri_register_device(core, {"win_dev", "screen", open_window});
}
