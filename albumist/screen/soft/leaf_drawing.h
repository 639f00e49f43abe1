// Draws leaves. Each function turns one kind of content into a surface.
//
// Everything is drawn around an origin of its own and then put in place. So a leaf looks the same
// to the last bit wherever it stands, and whether it was moved there or drawn there.
#pragma once

#include "albumist/screen/soft/reach.h"
#include "albumist/screen/vwd_int.h"

struct vwd_leaf_picture {
    vwd_surface_ref surface; // None: nothing is to be seen.
    vwd_area opaque;         // The pixels that are known to be opaque,
    vwd_area translucent;    // and all others.
};

// The whole pixels of a matrix's translation, and the matrix without them.
struct vwd_origin {
    explicit vwd_origin(const vwd_matrix& device);
    int x;
    int y;
    vwd_matrix rest;
};

// Beyond this no run can tell where it lies.
constexpr int vwd_farthest_pixel = 32767;
bool vwd_is_within(const vwd_rect& box, int farthest);

// Each leaf is drawn as far as the reach goes, which becomes that of the picture.
//
// `device` maps the contours to the output. The paint has no part in the path's own geometry: it
// is mapped by `world`. The pen follows `pen` only.
vwd_leaf_picture vwd_draw_path(vwd_context& context, const vwd_path& path, const vwd_matrix& device,
                               const vwd_matrix& world, const vwd_matrix2& pen, bool antialias,
                               vwd_rect& reach);
vwd_leaf_picture vwd_draw_text(vwd_context& context, const vwd_text& text, const vwd_matrix& device,
                               bool antialias, vwd_rect& reach);
vwd_leaf_picture vwd_draw_fill(const vwd_paint& paint);
vwd_leaf_picture vwd_draw_mesh(vwd_context& context, const vwd_mesh& mesh, const vwd_matrix& device,
                               vwd_rect& reach);
vwd_leaf_picture vwd_draw_grid(vwd_context& context, const vwd_grid& grid, const vwd_matrix& device,
                               vwd_rect& reach);
// An image that needs no scaling is shown as it is. `device` then becomes the whole pixels where it
// stands.
vwd_leaf_picture vwd_draw_image(vwd_context& context, const vwd_image_source& source,
                                vwd_matrix& device, int render_flags, bool opaque, vwd_rect& reach);

// The area of rows that reach from x0 to x1, in cells that keep its list short.
class vwd_row_bands {
public:
    explicit vwd_row_bands(const vwd_rect& box) : box_(box) {}
    void Add(int y, int x0, int x1);
    vwd_area Finish(vwd_context& context);

private:
    void EndBand();

    vwd_rect box_;
    std::vector<vwd_rect> rects_;
    int top_ = INT_MIN; // Of the band so far,
    int x0_ = INT_MAX;  // and how far its rows reach.
    int x1_ = INT_MIN;
};
