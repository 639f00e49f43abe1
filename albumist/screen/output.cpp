#include "albumist/screen/output.h"

#include "albumist/screen/presenter.h"
#include "albumist/screen/vwd_int.h"
#include "platform/windows/window.h"

vwd_window_dc::vwd_window_dc(vwd_context& context) : device_(context.output.paint_dc) {
    if (device_)
        return;
    const vwd_window window = context.output.window;
    own_ = context.whole_window ? platform::GetWindowDC(window) : platform::GetDC(window);
    device_ = own_.get();
    if (!device_) {
        vwd_report_win32_error(context, "GetDC/GetWindowDC", "There is no such window.");
        throw vwd_failure();
    }
}

bool vwd_show_pixels(const vwd_output& output, const vwd_window_dc& device, const vwd_rect& rect,
                     platform::Point from, const platform::BitmapInfo& info, const void* bits) {
    const int density = output.density;
    const platform::Size size = {rect.x1 - rect.x0, rect.y1 - rect.y0};
    const platform::Rect to = platform::MakeRect(
        {(rect.x0 + output.origin_x) / density, (rect.y0 + output.origin_y) / density},
        {size.width / density, size.height / density});
    return device->StretchDIBits(to, platform::MakeRect(from, size), info, bits) != 0;
}

void vwd_presenter_deleter::operator()(vwd_presenter* presenter) const {
    delete presenter;
}

namespace {

struct Covered {
    vwd_area area; // From (0, 0) on.
    int origin_x = 0;
    int origin_y = 0;
    int width() const { return area.box.x1; }
    int height() const { return area.box.y1; }
};

std::vector<vwd_rect> InBufferPixels(const vwd_output& output, std::span<const vwd_rect> plain) {
    const auto scale = [&](int x) {
        constexpr int beyond_any_window = 1 << 28;
        return std::clamp(x, -beyond_any_window, beyond_any_window) * output.density;
    };
    std::vector<vwd_rect> rects;
    for (const vwd_rect& r : plain)
        rects.push_back({scale(r.x0), scale(r.y0), scale(r.x1), scale(r.y1)});
    return rects;
}

// A window takes whole plain pixels only.
vwd_rect ToWholePlainPixels(const vwd_rect& r, int density) {
    const auto down = [density](int x) { return x / density * density; };
    return {down(r.x0), down(r.y0), down(r.x1 + density - 1), down(r.y1 + density - 1)};
}

// The part of the window that the rectangles cover. They count the buffer's pixels.
Covered ComputeArea(vwd_context& context, std::span<const vwd_rect> rects) {
    const vwd_window window = context.output.window;
    const platform::Rect inside =
        context.whole_window ? platform::GetWindowRect(window) : platform::GetClientRect(window);
    const platform::Size size = platform::Scale(inside.size(), context.output.density);
    vwd_area whole;
    vwd_area_set_rect(whole, {0, 0, size.width, size.height});
    Covered covered;
    covered.area = vwd_area_intersect(context, vwd_area_from_rects(context, rects), whole);
    covered.origin_x = covered.area.box.x0;
    covered.origin_y = covered.area.box.y0;
    vwd_area_offset(covered.area, -covered.origin_x, -covered.origin_y);
    return covered;
}

void Take(vwd_output& output, Covered covered) {
    output.area = std::move(covered.area);
    output.origin_x = covered.origin_x;
    output.origin_y = covered.origin_y;
    output.valid = false;
}

void SetUp(vwd_context& context, std::span<const vwd_rect> rects, int flags) {
    vwd_output& output = context.output;
    const bool has_palette = vwd_window_dc(context)->GetDeviceCaps().bits_per_pixel <= 8;
    Take(output, ComputeArea(context, rects));
    const int width = output.area.box.x1;
    const int height = output.area.box.y1;
    output.presenter = (flags & VWD_CREATE_DIRECTDRAW) && !has_palette
                           ? vwd_make_direct_presenter(context, width, height,
                                                       (flags & VWD_CREATE_SYSTEM_MEMORY) != 0)
                           : vwd_make_memory_presenter(context, width, height);
}

// The display is not what it was: the same part of the window gets a new buffer.
void Recreate(vwd_context& context) {
    vwd_output& output = context.output;
    vwd_area in_window = output.area;
    vwd_area_offset(in_window, output.origin_x, output.origin_y);
    std::vector<vwd_rect> rects;
    vwd_area_get_rects(in_window, rects);
    output.presenter.reset();
    SetUp(context, rects, 0);
}

} // namespace

void vwd_output_take_window(vwd_context& context, vwd_window window, int flags) {
    context.surface_pack_format = flags & VWD_CREATE_PACKED ? VWD_PACK_RUNS : VWD_PACK_NONE;
    context.whole_window = (flags & VWD_CREATE_WHOLE_WINDOW) != 0;
    context.output.window = window;
    context.output.density = platform::GetDensity();
}

void vwd_output_cover(vwd_context& context, std::span<const vwd_rect> rects) {
    Take(context.output, ComputeArea(context, InBufferPixels(context.output, rects)));
}

vwd_area vwd_output_exposed_area(vwd_context& context, std::span<const vwd_rect> rects) {
    const vwd_output& output = context.output;
    if (rects.empty())
        return output.area;
    vwd_area exposed = vwd_area_from_rects(context, InBufferPixels(output, rects));
    vwd_area_offset(exposed, -output.origin_x, -output.origin_y);
    return exposed;
}

std::vector<vwd_rect> vwd_output_rects_to_show(vwd_context& context, const vwd_area& area) {
    std::vector<vwd_rect> rects;
    vwd_area_get_rects(vwd_area_intersect(context, area, context.output.area), rects);
    for (vwd_rect& rect : rects)
        rect = ToWholePlainPixels(rect, context.output.density);
    return rects;
}

bool vwd_output_open(vwd_context& context, vwd_window window, std::span<const vwd_rect> rects,
                     int flags) {
    vwd_output& output = context.output;
    char reason[vwd_error_text_size];
    output.palette = vwd_acquire_palette(reason);
    if (!output.palette) {
        vwd_report_error(context, VWD_ERROR_PALETTE, reason);
        return false;
    }
    vwd_output_take_window(context, window, flags);
    try {
        SetUp(context, InBufferPixels(output, rects), flags);
    } catch (...) {
        vwd_output_close(context);
        throw;
    }
    return true;
}

void vwd_output_set_callback_area(vwd_context& context, std::span<const vwd_rect> rects,
                                  void* user_value) {
    context.output.area = vwd_area_from_rects(context, rects);
    context.output.user_value = user_value;
}

void vwd_output_close(vwd_context& context) {
    if (context.output.palette)
        vwd_release_palette();
    context.output = {};
}

bool vwd_output_begin(vwd_context& context, vwd_output_frame& frame) {
    vwd_output& output = context.output;
    frame = {&output.area, output.user_value, VWD_FORMAT_CALLBACK, 0};
    if (!output.presenter)
        return true;
    output.valid = false; // Until the frame is finished.
    frame.flags = output.presenter->Begin(context);
    if (output.presenter->outdated) {
        Recreate(context);
        frame.flags |= output.presenter->Begin(context);
    }
    frame.target = &output.presenter->target;
    frame.format = output.presenter->format;
    return true;
}

bool vwd_output_end_drawing(vwd_context& context, int& flags) {
    vwd_output& output = context.output;
    flags = output.presenter ? output.presenter->End(context) : 0;
    output.valid = flags == 0;
    return true;
}

bool vwd_output_present(vwd_context& context, const vwd_area& area, int& flags) {
    vwd_output& output = context.output;
    flags = 0;
    if (!output.presenter)
        return true;
    const std::vector<vwd_rect> rects =
        vwd_output_rects_to_show(context, output.full_present_pending ? output.area : area);
    if (!rects.empty())
        flags = output.presenter->Present(context, rects);
    output.full_present_pending = false;
    return true;
}

bool vwd_output_expose(vwd_context& context, std::span<const vwd_rect> rects, int& needs_render) {
    vwd_output& output = context.output;
    needs_render = 0;
    if (!output.presenter)
        return true;
    if (!output.valid) {
        needs_render = VWD_OUTPUT_LOST;
        return true;
    }
    return vwd_output_present(context, vwd_output_exposed_area(context, rects), needs_render);
}

bool vwd_output_resize(vwd_context& context, std::span<const vwd_rect> rects) {
    vwd_output& output = context.output;
    if (!output.presenter) {
        output.area = vwd_area_from_rects(context, rects);
        return true;
    }
    output.valid = false;
    Covered covered = ComputeArea(context, InBufferPixels(output, rects));
    if (covered.width() != output.area.box.x1 || covered.height() != output.area.box.y1)
        output.presenter->Resize(context, covered.width(), covered.height());
    Take(output, std::move(covered));
    return true;
}

void vwd_output_set_paint_dc(vwd_context& context, platform::DeviceContext* device) {
    if (std::exchange(context.output.paint_dc, device) != device)
        context.output.full_present_pending = true;
}

vwd_window vwd_output_get_window(vwd_context& context) {
    return context.output.window;
}

void vwd_output_get_memory_usage(vwd_context& context, vwd_memory_usage& usage, bool with_record) {
    const vwd_output& output = context.output;
    vwd_area_get_memory_usage(output.area, usage, false);
    usage.fixed += (with_record ? sizeof output : 0) +
                   (output.presenter ? output.presenter->MemoryUsage() : 0);
}
