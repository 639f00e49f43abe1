// Where finished frames go. The output of a window has a buffer of its own that keeps the last
// frame, so that what was covered can be shown again without drawing. A callback context has no
// buffer: its functions get the pixels.
//
// On a dense screen a window's buffer has `density` pixels for each plain one, and the back end
// scales the root by that. Rectangles from callers are plain; areas in here count the buffer's
// pixels.
#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "albumist/screen/area.h"
#include "albumist/screen/pixel_formats.h"

// What the functions below report. Neither is an error.
enum vwd_output_flag {
    VWD_OUTPUT_LOST = 2, // What was shown is gone: draw everything.
    VWD_OUTPUT_BUSY = 4, // Nothing can be drawn now: give up this frame and try again later.
};

struct vwd_output_frame {
    const vwd_area* area = nullptr; // All that the output covers.
    void* target = nullptr;         // Its first pixel is (0, 0).
    int format = VWD_FORMAT_BGRA;
    int flags = 0;
};

// A frame: begin, draw into the target, end, present what was drawn. False after an error.
bool vwd_output_begin(vwd_context& context, vwd_output_frame& frame);
bool vwd_output_end_drawing(vwd_context& context, int& flags);
bool vwd_output_present(vwd_context& context, const vwd_area& area, int& flags);

bool vwd_output_expose(vwd_context& context, std::span<const vwd_rect> rects, int& needs_render);
bool vwd_output_resize(vwd_context& context, std::span<const vwd_rect> rects);
void vwd_output_close(vwd_context& context);
void vwd_output_get_memory_usage(vwd_context& context, vwd_memory_usage& usage, bool with_record);

// For a back end that shows its frames by itself: the output then only knows its place.
void vwd_output_take_window(vwd_context& context, vwd_window window, int flags);
void vwd_output_cover(vwd_context& context, std::span<const vwd_rect> rects);
vwd_area vwd_output_exposed_area(vwd_context& context, std::span<const vwd_rect> rects);
// The area's part of the output, widened to whole plain pixels.
std::vector<vwd_rect> vwd_output_rects_to_show(vwd_context& context, const vwd_area& area);

// For the core.
bool vwd_output_open(vwd_context& context, vwd_window window, std::span<const vwd_rect> rects,
                     int flags);
void vwd_output_set_callback_area(vwd_context& context, std::span<const vwd_rect> rects,
                                  void* user_value);
void vwd_output_set_paint_dc(vwd_context& context, platform::DeviceContext* device);
vwd_window vwd_output_get_window(vwd_context& context);

// The way a buffer reaches the window.
struct vwd_presenter;
struct vwd_presenter_deleter {
    void operator()(vwd_presenter* presenter) const;
};

struct vwd_output {
    std::unique_ptr<vwd_presenter, vwd_presenter_deleter> presenter; // None: a callback context.
    const vwd_palette* palette = nullptr; // Held for as long as there is a presenter.
    vwd_window window = 0;
    platform::DeviceContext* paint_dc = nullptr;
    int density = 1;
    int origin_x = 0; // Of the area's corner in the window.
    int origin_y = 0;
    vwd_area area;                     // From (0, 0) on.
    bool valid = false;                // The buffer holds a whole frame.
    bool full_present_pending = false; // The next frame is shown as a whole.
    void* user_value = nullptr;        // Of a callback context.
};
