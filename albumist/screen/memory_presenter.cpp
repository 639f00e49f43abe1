#include "albumist/screen/presenter.h"
#include "albumist/screen/vwd_int.h"

namespace {

constexpr int palette_bits = 8;

bool HasPalette(vwd_context& context) {
    return vwd_window_dc(context)->GetDeviceCaps().bits_per_pixel == palette_bits;
}

class MemoryPresenter final : public vwd_presenter {
public:
    MemoryPresenter(vwd_context& context, int width, int height) {
        format = HasPalette(context) ? VWD_FORMAT_PALETTE : VWD_FORMAT_BGRA;
        Resize(context, width, height);
    }

    int Begin(vwd_context& context) override {
        outdated = HasPalette(context) != (format == VWD_FORMAT_PALETTE);
        return outdated ? VWD_OUTPUT_LOST : 0;
    }

    int End(vwd_context&) override { return 0; }

    int Present(vwd_context& context, std::span<const vwd_rect> rects) override {
        const vwd_window_dc device(context);
        if ((device->GetDeviceCaps().bits_per_pixel == palette_bits) !=
            (format == VWD_FORMAT_PALETTE))
            return VWD_OUTPUT_LOST;
        if (Copy(context, device, rects))
            return 0;
        vwd_report_win32_error(context, "SetDIBitsToDevice", "The picture cannot be shown.");
        throw vwd_failure();
    }

    void Resize(vwd_context& context, int width, int height) override {
        platform::BitmapInfo info;
        info.width = width;
        info.height = -height;
        if (format == VWD_FORMAT_PALETTE) {
            info.bits_per_pixel = palette_bits;
            info.colours = context.output.palette->colours;
        }
        buffer_ = std::vector<uint8_t>(info.stride() * static_cast<size_t>(height));
        info_ = info;
        target = {buffer_.data(), static_cast<ptrdiff_t>(info.stride())};
    }

    size_t MemoryUsage() const override { return sizeof *this + buffer_.size(); }

private:
    bool Copy(vwd_context& context, const vwd_window_dc& device, std::span<const vwd_rect> rects) {
        const vwd_output& output = context.output;
        for (const vwd_rect& rect : rects)
            if (!vwd_show_pixels(output, device, rect, {rect.x0, rect.y0}, info_, buffer_.data()))
                return false;
        return true;
    }

    platform::BitmapInfo info_;
    std::vector<uint8_t> buffer_;
};

} // namespace

vwd_presenter_ref vwd_make_memory_presenter(vwd_context& context, int width, int height) {
    return vwd_presenter_ref(new MemoryPresenter(context, width, height));
}
