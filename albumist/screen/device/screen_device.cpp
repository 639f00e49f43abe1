#include "albumist/screen/device/screen_device.h"

#include <algorithm>
#include <climits>
#include <cmath>
#include <cstring>
#include <new>

#include "rxapi11/rxapi11.h"

namespace {

// The render that this thread is at.
struct OpenDevice {
    VWDX_Pixels* client = nullptr;
    int width = 0;
    int height = 0;
    int next_row = 0;
};
thread_local OpenDevice open_device;

int Fail(const char* text) {
    RX_error_set(text);
    return 0;
}

int FailForMemory() {
    return Fail("-1#Ran out of memory");
}

double RoundToPixels(double length, double resolution) {
    return std::floor(length * resolution + 0.5);
}

int Open(RX_RasterInfo* info, void* client, double x0, double y0, double x1, double y1) {
    double resolution_x = 0;
    double resolution_y = 0;
    const char* text = nullptr;
    if (!RX_get_dev_param("resolution_x", &text, &resolution_x) ||
        !RX_get_dev_param("resolution_y", &text, &resolution_y))
        return Fail("-1#No resolution passed to the device driver.");
    const double width = RoundToPixels(x1 - x0, resolution_x);
    const double height = RoundToPixels(y1 - y0, resolution_y);
    if (!(std::abs(width) < INT_MAX && std::abs(height) < INT_MAX))
        return FailForMemory();
    info->width = static_cast<int>(width);
    info->height = static_cast<int>(height);
    info->x_resolution = static_cast<float>(resolution_x);
    info->y_resolution = static_cast<float>(resolution_y);
    // A page's y grows upwards, rows go down. The area's corner is the picture's, wherever the page
    // begins: what is drawn would else lie up to half a pixel beside its place.
    const double matrix[] = {
        resolution_x, 0, 0, -resolution_y, -x0 * resolution_x, y0 * resolution_y + height};
    std::copy(std::begin(matrix), std::end(matrix), info->matrix);
    open_device = {static_cast<VWDX_Pixels*>(client), info->width, info->height};
    return 1;
}

int BeginPage() {
    open_device.next_row = 0;
    try {
        *open_device.client = VWDX_Pixels(open_device.width, open_device.height);
    } catch (const std::bad_alloc&) {
        return FailForMemory();
    }
    return 1;
}

int WriteRow(const void* row) {
    const VWDX_Pixels& pixels = *open_device.client;
    if (open_device.next_row < pixels.height())
        VWDX_PremultiplyRow(static_cast<const uint8_t*>(row), pixels.row(open_device.next_row++));
    return 1;
}

int Succeed() {
    return 1;
}

// Four pixels, or their eight even or odd bytes, in one register.
using PixelLanes = uint32_t __attribute__((vector_size(16)));
using ByteLanes = uint16_t __attribute__((vector_size(16)));
constexpr size_t lane_count = sizeof(PixelLanes) / sizeof(uint32_t);

// (c * alpha + 127) / 255 in each half of a lane, without dividing.
PixelLanes Multiply(PixelLanes colours, PixelLanes alphas) {
    const ByteLanes product = ByteLanes(colours) * ByteLanes(alphas) + 128;
    return PixelLanes((product + (product >> 8)) >> 8);
}

inline PixelLanes Premultiplied(PixelLanes pixels) {
    const PixelLanes alpha = pixels >> 24;
    const PixelLanes red_blue = Multiply(pixels & 0x00FF00FF, alpha | alpha << 16);
    const PixelLanes green = Multiply(pixels >> 8 & 0xFF, alpha);
    return alpha << 24 | red_blue << 16 | green << 8 | red_blue >> 16;
}

} // namespace

void VWDX_PremultiplyRow(const uint8_t* from, std::span<uint32_t> to) {
    size_t x = 0;
    for (; x + lane_count <= to.size(); x += lane_count) {
        PixelLanes pixels;
        std::memcpy(&pixels, from + 4 * x, sizeof pixels);
        pixels = Premultiplied(pixels);
        std::memcpy(&to[x], &pixels, sizeof pixels);
    }
    for (; x < to.size(); ++x) {
        uint32_t pixel;
        std::memcpy(&pixel, from + 4 * x, sizeof pixel);
        to[x] = Premultiplied(PixelLanes{pixel})[0];
    }
}

bool VWDX_RegisterScreenDevice() {
    return RX_register_raster_output_device(VWDX_screen_device, "screen", Open, BeginPage, WriteRow,
                                            Succeed, Succeed) != 0;
}
