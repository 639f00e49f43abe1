// A text leaf on its way to the screen: each character has its font at the right size and
// direction, and its place in whole pixels.
#pragma once

#include <memory>

#include "albumist/screen/node.h"
#include "albumist/screen/surface.h"

struct vwd_glyph_run;
struct vwd_glyph_run_deleter {
    void operator()(vwd_glyph_run* run) const;
};
using vwd_glyph_run_ref = std::unique_ptr<vwd_glyph_run, vwd_glyph_run_deleter>;

// `device` maps the text's positions to the output. `coverage` becomes the pixels that the text can
// touch; it is empty when there is nothing to draw. `as_rows` says whether a command surface suits
// the text; otherwise an image surface does.
vwd_glyph_run_ref vwd_text_build_glyph_run(vwd_context& context, const vwd_text& text,
                                           const vwd_matrix& device, bool antialias,
                                           vwd_area& coverage, bool& as_rows);

// The surface is new, locked, and covers the box around the coverage, which reaches from x0 to x1.
void vwd_text_draw_glyph_run(vwd_context& context, const vwd_glyph_run& run, const vwd_text& text,
                             int x0, int x1, vwd_surface& surface);
void vwd_text_get_glyph_run_memory_usage(const vwd_glyph_run& run, vwd_memory_usage& usage,
                                         bool with_record);

// The paint's first colour as a finished pixel.
uint32_t vwd_premultiply_paint(const vwd_paint& paint);
