// Texts, fills, and what the larger kinds of leaves share.
#include "albumist/screen/soft/leaf_drawing.h"

vwd_origin::vwd_origin(const vwd_matrix& device) : rest(device) {
    static constexpr double farthest = 1 << 29;
    const auto whole = [](double x) {
        return x > -farthest ? vwd_floor_to_int(std::min(x, farthest))
                             : -static_cast<int>(farthest);
    };
    x = whole(device.tx);
    y = whole(device.ty);
    rest.tx -= x;
    rest.ty -= y;
}

bool vwd_is_within(const vwd_rect& box, int farthest) {
    return box.x0 >= -farthest && box.y0 >= -farthest && box.x1 <= farthest && box.y1 <= farthest;
}

vwd_leaf_picture vwd_draw_fill(const vwd_paint& paint) {
    vwd_leaf_picture picture;
    vwd_paint flat = paint;
    flat.flags = 0;
    picture.surface = vwd_surface_create_paint(flat);
    const bool fades = (paint.flags & VWD_PAINT_ALPHA_GRADIENT) != 0;
    if (paint.alpha == 255 && !fades)
        picture.opaque = vwd_area_everything();
    else if (paint.alpha != 0 || fades)
        picture.translucent = vwd_area_everything();
    return picture;
}

vwd_leaf_picture vwd_draw_text(vwd_context& context, const vwd_text& text, const vwd_matrix& device,
                               bool antialias, vwd_rect& reach) {
    vwd_leaf_picture picture;
    bool as_rows = true;
    const vwd_glyph_run_ref run =
        vwd_text_build_glyph_run(context, text, device, antialias, picture.translucent, as_rows);
    vwd_area part;
    vwd_area_set_rect(part, vwd_part_within(vwd_area_get_bounds(picture.translucent), reach));
    vwd_area_intersect_in_place(context, picture.translucent, part);
    if (picture.translucent.empty())
        return picture;
    const vwd_rect box = vwd_area_get_bounds(picture.translucent);
    if (!vwd_is_within(box, vwd_farthest_pixel))
        vwd_fail_out_of_range(context, false);
    const int width = box.x1 - box.x0;
    const int height = box.y1 - box.y0;
    constexpr int64_t most_pixels = 1 << 22; // Rows of runs leave out what is empty.
    if (as_rows || int64_t{width} * height > most_pixels) {
        constexpr int most_words = 1 << 18; // At once.
        const auto words =
            static_cast<size_t>(std::clamp(height * (width / 4 + 8), 64, most_words));
        picture.surface = vwd_surface_create_commands(box.y0, height, words, words / 4);
    } else {
        picture.surface = vwd_surface_create(context, box.x0, box.y0, width, height, true);
        vwd_surface_set_area(vwd_as_image(*picture.surface), picture.translucent);
    }
    const vwd_surface_guard lock(*picture.surface);
    vwd_text_draw_glyph_run(context, *run, text, box.x0, box.x1, *picture.surface);
    return picture;
}

// ---- Areas of rows

void vwd_row_bands::Add(int y, int x0, int x1) {
    if (vwd_cell_start(y) != top_) {
        EndBand();
        top_ = vwd_cell_start(y);
    }
    x0_ = std::min(x0_, x0);
    x1_ = std::max(x1_, x1);
}

void vwd_row_bands::EndBand() {
    if (x0_ < x1_)
        rects_.push_back({std::max(vwd_cell_start(x0_), box_.x0), std::max(top_, box_.y0),
                          std::min(vwd_cell_end(x1_), box_.x1),
                          std::min(top_ + vwd_cell, box_.y1)});
    x0_ = INT_MAX;
    x1_ = INT_MIN;
}

vwd_area vwd_row_bands::Finish(vwd_context& context) {
    EndBand();
    return vwd_area_from_rects(context, rects_);
}
