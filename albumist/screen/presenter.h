// The two ways to bring frames into a window: from a buffer in memory, or through a surface of the
// display. Both hand out memory to draw into and copy rectangles of it into the window.
#pragma once

#include <memory>
#include <span>
#include <vector>

#include "albumist/screen/output.h"
#include "albumist/screen/palette.h"
#include "platform/windows/painting.h"

// The device context to show something in: the one that the caller paints with, or the window's
// own for as long as this object lives.
class vwd_window_dc {
public:
    // Throws vwd_failure after reporting that there is none.
    explicit vwd_window_dc(vwd_context& context);
    platform::DeviceContext* operator->() const { return device_; }

private:
    platform::WindowContext own_;
    platform::DeviceContext* device_;
};

// Shows the part `from` of a bitmap as the rectangle `rect` of the output, which covers whole plain
// pixels.
bool vwd_show_pixels(const vwd_output& output, const vwd_window_dc& device, const vwd_rect& rect,
                     platform::Point from, const platform::BitmapInfo& info, const void* bits);

struct vwd_presenter {
    virtual ~vwd_presenter() = default;

    // Each answers flags of vwd_output_flag.
    virtual int Begin(vwd_context& context) = 0;
    virtual int End(vwd_context& context) = 0;
    virtual int Present(vwd_context& context, std::span<const vwd_rect> rects) = 0;
    // Throws when the new size cannot be had; the old one then stays.
    virtual void Resize(vwd_context& context, int width, int height) = 0;
    virtual size_t MemoryUsage() const = 0;

    // Whether the display changed so much that the output has to be set up anew.
    bool outdated = false;
    int format = VWD_FORMAT_BGRA;
    vwd_pixel_target target; // Valid from Begin to End.
};
using vwd_presenter_ref = std::unique_ptr<vwd_presenter, vwd_presenter_deleter>;

vwd_presenter_ref vwd_make_memory_presenter(vwd_context& context, int width, int height);
vwd_presenter_ref vwd_make_direct_presenter(vwd_context& context, int width, int height,
                                            bool system_memory);
