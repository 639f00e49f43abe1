// Drawing into device contexts.
#include "platform/draw/bitmap_rows.h"
#include "platform/draw/device_context.h"
#include "platform/print/devices/printer_devices.h"

namespace platform {
namespace {

void DescribeDisplay(void* device_context, RX_DisplayCaps* described) {
    constexpr double inch = 25.4;
    const DeviceCaps caps = static_cast<DeviceContext*>(device_context)->GetDeviceCaps();
    *described = {caps.dots_per_inch_x / inch, caps.dots_per_inch_y / inch, caps.bits_per_pixel,
                  caps.bits_per_pixel == 4 ? 16 : -1, caps.bits_per_pixel == 8 ? 256 : 0};
}

void ReadBitmapRow(const RX_Bitmap& bitmap, int row, std::span<uint32_t> pixels) {
    const BitmapInfo info = {bitmap.width,
                             bitmap.height,
                             bitmap.bits_per_pixel,
                             {bitmap.colors, static_cast<size_t>(bitmap.color_count)}};
    if (bitmap.bits_per_pixel != 16)
        return ReadPixels(info, bitmap.bytes, 0, row, bitmap.width, pixels.data());
    const uint8_t* from =
        bitmap.bytes + static_cast<size_t>(bitmap.height - 1 - row) * info.stride();
    for (uint32_t& pixel : pixels) {
        const uint32_t word = from[0] | from[1] << 8;
        pixel = (word >> 11) * 255 / 31 << 16 | (word >> 5 & 63) * 255 / 63 << 8 |
                (word & 31) * 255 / 31;
        from += 2;
    }
}

// Row by row through a copy of what is there, which has the target's density.
int DrawBitmap(void* device_context, int x, int y, const RX_Bitmap* bitmap, RX_Drawing how) {
    constexpr uint32_t opaque = 0xFF000000;
    DeviceContext& target = *static_cast<DeviceContext*>(device_context);
    const int density = target.density();
    const auto copy = DeviceContext::CreateCompatible(bitmap->width, 1, density);
    Surface& surface = *copy->surface();
    std::vector<uint32_t> pixels(static_cast<size_t>(bitmap->width));
    for (int row = 0; row < bitmap->height; ++row) {
        ReadBitmapRow(*bitmap, row, pixels);
        if (how != RX_DRAW_COPY)
            copy->BitBlt({0, 0, bitmap->width, 1}, target, {x, y + row});
        for (int line = 0; line < surface.height(); ++line)
            for (int i = 0; i < surface.width(); ++i) {
                uint32_t& there = surface.row(line)[i];
                const uint32_t own = pixels[static_cast<size_t>(i / density)] | opaque;
                there = how == RX_DRAW_AND ? there & own : how == RX_DRAW_OR ? there | own : own;
            }
        target.BitBlt(MakeRect({x, y + row}, {bitmap->width, 1}), *copy, {0, 0});
    }
    return 1;
}

} // namespace

const RX_Windows* WindowsForDevices() {
    static constexpr RX_Windows table = {DescribeDisplay, DrawBitmap};
    return &table;
}

} // namespace platform
