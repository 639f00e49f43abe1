#include <bit>
#include <cstring>

#include "albumist/screen/direct_draw.h"
#include "albumist/screen/presenter.h"
#include "albumist/screen/vwd_int.h"

namespace {

uint32_t Call(const char* function) {
    const auto& fault = vwd_get_direct_display().fault;
    return fault ? fault(function) : static_cast<uint32_t>(DD_OK);
}

[[noreturn]] void Fail(vwd_context& context, const char* function, uint32_t code) {
    vwd_report_error(context, VWD_ERROR_DIRECTDRAW, vwd_direct_error_text(code), function);
    throw vwd_failure();
}

void Check(vwd_context& context, const char* function) {
    if (const uint32_t code = Call(function); code != DD_OK)
        Fail(context, function, code);
}

int DisplayFormat(vwd_context& context) {
    const int format = vwd_direct_pixel_format(vwd_get_direct_display().format);
    if (format < 0) {
        vwd_report_error(context, VWD_ERROR_DIRECTDRAW_FORMAT);
        throw vwd_failure();
    }
    return format;
}

// Any pixel that the display can hold, as the renderer's own.
uint32_t ReadPixel(const uint8_t* from, const vwd_direct_format& format) {
    uint32_t value = 0;
    std::memcpy(&value, from, static_cast<size_t>(format.bits / 8));
    const auto channel = [value](uint32_t mask) {
        const uint32_t highest = mask >> std::countr_zero(mask);
        return ((value & mask) >> std::countr_zero(mask)) * 255 / highest;
    };
    return 0xFF000000 | channel(format.red_mask) << 16 | channel(format.green_mask) << 8 |
           channel(format.blue_mask);
}

class DirectPresenter final : public vwd_presenter {
public:
    DirectPresenter(vwd_context& context, int width, int height, bool system_memory)
        : system_memory_(system_memory) {
        for (const char* function : {"DirectDrawCreate", "SetCooperativeLevel", "CreateSurface",
                                     "CreateClipper", "SetHWnd", "SetClipper", "CreateSurface"})
            Check(context, function);
        Allocate(context, width, height);
    }

    int Begin(vwd_context& context) override {
        int flags = 0;
        if (!CreateMissing(context, flags))
            return flags;
        Check(context, "GetSurfaceDesc");
        const int display = DisplayFormat(context);
        for (int surface = 0; surface < 2; ++surface) { // The primary one, then the other.
            if (Call("IsLost") != DDERR_SURFACELOST)
                continue;
            flags |= VWD_OUTPUT_LOST;
            const uint32_t restored = Call("Restore");
            if (restored == DD_OK)
                continue;
            if (restored != DDERR_WRONGMODE)
                return flags | VWD_OUTPUT_BUSY;
            if (display == VWD_FORMAT_4_BIT || display == VWD_FORMAT_PALETTE) {
                outdated = true; // Frames go through memory from now on.
                return flags;
            }
            RestoreSurfaces(context, flags);
            if (flags & VWD_OUTPUT_BUSY)
                return flags;
        }
        const uint32_t locked = Call("Lock");
        if (locked == DDERR_SURFACELOST)
            return flags | VWD_OUTPUT_BUSY;
        if (locked != DD_OK)
            Fail(context, "Lock", locked);
        return flags;
    }

    int End(vwd_context& context) override {
        if (no_surface_)
            return VWD_OUTPUT_LOST;
        for (const char* function : {"GetSurfaceDesc", "Unlock"}) {
            const uint32_t code = Call(function);
            if (code == DDERR_SURFACELOST)
                return VWD_OUTPUT_LOST;
            if (code != DD_OK)
                Fail(context, function, code);
        }
        return 0;
    }

    int Present(vwd_context& context, std::span<const vwd_rect> rects) override {
        if (no_primary_ || no_surface_)
            return VWD_OUTPUT_LOST;
        const vwd_window_dc device(context);
        for (const vwd_rect& rect : rects) {
            const uint32_t code = Call("Blt");
            if (code == DDERR_SURFACELOST)
                return VWD_OUTPUT_LOST;
            if (code != DD_OK)
                Fail(context, "Blt", code);
            Show(context.output, device, rect);
        }
        return 0;
    }

    void Resize(vwd_context& context, int width, int height) override {
        const uint32_t code = Call("CreateSurface");
        if (code == DD_OK) {
            Allocate(context, width, height);
            return;
        }
        no_surface_ = Call("CreateSurface") != DD_OK; // At least the old size.
        Fail(context, "CreateSurface", code);
    }

    size_t MemoryUsage() const override {
        return sizeof *this + (system_memory_ ? pixels_.size() : 0);
    }

private:
    void Allocate(vwd_context& context, int width, int height) {
        layout_ = vwd_get_direct_display().format;
        format = DisplayFormat(context);
        const size_t pitch = (static_cast<size_t>(width * layout_.bits) + 31) / 32 * 4;
        pixels_ = std::vector<uint8_t>(pitch * static_cast<size_t>(height));
        width_ = width;
        height_ = height;
        target = {pixels_.data(), static_cast<ptrdiff_t>(pitch)};
    }

    // Makes the surfaces that an earlier frame could not make. False when it still cannot.
    bool CreateMissing(vwd_context& context, int& flags) {
        if (no_primary_) {
            flags |= VWD_OUTPUT_LOST;
            if (Call("CreateSurface") != DD_OK) {
                flags |= VWD_OUTPUT_BUSY;
                return false;
            }
            Check(context, "SetClipper");
            no_primary_ = false;
        }
        if (no_surface_) {
            flags |= VWD_OUTPUT_LOST;
            if (Call("CreateSurface") != DD_OK) {
                flags |= VWD_OUTPUT_BUSY;
                return false;
            }
            Allocate(context, width_, height_);
            no_surface_ = false;
        }
        return true;
    }

    // The display has another mode: both surfaces are made again.
    void RestoreSurfaces(vwd_context& context, int& flags) {
        flags |= VWD_OUTPUT_LOST;
        no_primary_ = no_surface_ = true;
        if (Call("CreateSurface") != DD_OK) {
            flags |= VWD_OUTPUT_BUSY;
            return;
        }
        const uint32_t attached = Call("SetClipper");
        if (attached == DDERR_SURFACELOST) {
            flags |= VWD_OUTPUT_BUSY;
            return;
        }
        if (attached != DD_OK)
            Fail(context, "SetClipper", attached);
        no_primary_ = false;
        CreateMissing(context, flags);
    }

    void Show(const vwd_output& output, const vwd_window_dc& device, const vwd_rect& rect) {
        const platform::BitmapInfo info = {.width = rect.x1 - rect.x0, .height = rect.y0 - rect.y1};
        std::vector<uint32_t> pixels;
        pixels.reserve(static_cast<size_t>(info.width) * static_cast<size_t>(info.rows()));
        const int pixel_size = layout_.bits / 8;
        for (int y = rect.y0; y < rect.y1; ++y)
            for (int x = rect.x0; x < rect.x1; ++x)
                pixels.push_back(
                    ReadPixel(target.pixels + y * target.stride + x * pixel_size, layout_));
        vwd_show_pixels(output, device, rect, {}, info, pixels.data());
    }

    bool system_memory_;
    bool no_primary_ = false;
    bool no_surface_ = false;
    vwd_direct_format layout_;
    std::vector<uint8_t> pixels_;
    int width_ = 0;
    int height_ = 0;
};

} // namespace

vwd_presenter_ref vwd_make_direct_presenter(vwd_context& context, int width, int height,
                                            bool system_memory) {
    return vwd_presenter_ref(new DirectPresenter(context, width, height, system_memory));
}
