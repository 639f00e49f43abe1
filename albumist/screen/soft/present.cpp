// Frames on their way to the output. Only what changed since the last one is drawn.
#include "albumist/screen/soft/operations.h"
#include "albumist/screen/soft/soft_node.h"

namespace {

// Draws what changed since the output was last complete. False when the output can take nothing
// now.
bool DrawFrame(vwd_context& context, const vwd_layer_ref& layer, vwd_area& drawn) {
    vwd_soft_context& record = vwd_soft(context);
    vwd_output_frame frame;
    if (!vwd_output_begin(context, frame))
        throw vwd_failure();
    if (frame.flags & VWD_OUTPUT_BUSY)
        return false;
    if (frame.flags & VWD_OUTPUT_LOST)
        record.shown = {};
    drawn = vwd_area_intersect(context, vwd_area_intersect(context, layer->area, *frame.area),
                               record.shown.DamageOf(layer));
    vwd_draw_layer(context, *layer, drawn, false, frame.format, 0, 0, frame.target);
    record.shown.See(layer);
    return true;
}

// A frame that was lost on the way is drawn again the next time, or, when the output is busy, as
// soon as the caller asks for it.
bool Finish(vwd_context& context, bool done, int flags) {
    if (!done)
        throw vwd_failure();
    if (flags != 0)
        vwd_soft(context).shown = {};
    return (flags & VWD_OUTPUT_BUSY) == 0;
}

bool ShowFrame(vwd_context& context, const vwd_layer_ref& layer) {
    vwd_area drawn;
    if (!DrawFrame(context, layer, drawn))
        return Finish(context, true, VWD_OUTPUT_BUSY);
    int flags = 0;
    bool done = vwd_output_end_drawing(context, flags);
    if (!Finish(context, done, flags))
        return false;
    done = vwd_output_present(context, drawn, flags);
    return Finish(context, done, flags);
}

} // namespace

bool vwd_soft_render_scene(vwd_context& context, vwd_node& root, int& redraw) {
    try {
        vwd_update_scene(context, root, context.output.area.box, context.output.density);
        redraw = ShowFrame(context, vwd_soft(root).layer) ? 0 : 1;
        return true;
    } catch (...) {
        vwd_soft(context).shown = {};
        throw;
    }
}

bool vwd_soft_update_scene(vwd_context& context, vwd_node& root) {
    vwd_update_scene(context, root, context.output.area.box, context.output.density);
    vwd_soft(context).shown = {};
    return true;
}

bool vwd_soft_read_pixels(vwd_context& context, vwd_node& root, void* pixels, const vwd_area& area,
                          int stride, int format, int& status) {
    status = 0;
    const vwd_rect box = vwd_area_get_bounds(area);
    vwd_update_scene(context, root, box, 1); // Callers count plain pixels.
    vwd_soft(context).shown = {};
    vwd_pixel_target memory = {static_cast<uint8_t*>(pixels), stride};
    vwd_draw_layer(context, *vwd_soft(root).layer, area, true, format, box.x0, box.y0,
                   format == VWD_FORMAT_CALLBACK ? pixels : &memory);
    return true;
}
