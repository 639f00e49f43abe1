#include "albumist/screen/d3d/primitives.h"

#include "albumist/screen/rects.h"
#include "albumist/screen/soft/quad_area.h"

void vwd_d3d_painter::Draw(vwd_d3d_batch batch) const {
    vwd_d3d_set_composition_mode(d3d_, mode_);
    vwd_d3d_draw_primitive(d3d_, std::move(batch));
}

void vwd_d3d_painter::Combine(vwd_d3d_batch batch) const {
    const bool clears = vwd_d3d_mode_clears(mode_);
    if (batch.empty() && clears)
        vwd_d3d_painter(d3d_, clip_, vwd_d3d_copy).Draw(vwd_d3d_quad(clip_, 0));
    else if (clears || (batch.two_pass && mode_ != vwd_d3d_copy))
        InPass(vwd_d3d_copy, [&](const vwd_d3d_painter& inner) { inner.Draw(std::move(batch)); });
    else
        Draw(std::move(batch));
}

// Corners beyond this are too far out for the device.
vwd_rect vwd_d3d_painter::Reach() const {
    constexpr int farthest = 4096;
    return vwd_widened(clip_, farthest);
}

void vwd_d3d_painter::ImageAtOffset(const vwd_d3d_texture_ref& entry, int x, int y,
                                    const vwd_d3d_paint& paint) const {
    const vwd_rect shown =
        vwd_common(clip_, {x, y, x + entry->image->width, y + entry->image->height});
    if (shown.empty())
        return Combine({});
    vwd_d3d_batch batch =
        vwd_d3d_quad(shown, 0, d3d_.textures.TextureFor(entry, vwd_moved(shown, -x, -y)));
    vwd_d3d_apply_paint(batch, paint);
    if (batch.two_pass || !vwd_d3d_mode_clears(mode_))
        return Combine(std::move(batch));
    Draw(std::move(batch));
    const vwd_area around = vwd_area_subtract(d3d_.core, vwd_area_of(clip_), vwd_area_of(shown));
    vwd_d3d_painter(d3d_, clip_, vwd_d3d_copy).Draw(vwd_d3d_area_rects(around, 0));
}

vwd_rect vwd_d3d_painter::NeededOf(const vwd_image& image, const vwd_matrix& matrix) const {
    vwd_matrix inverse;
    vwd_invert_matrix(&matrix, &inverse);
    vwd_quad corners =
        vwd_map_rect({1.0 * clip_.x0, 1.0 * clip_.y0, 1.0 * clip_.x1, 1.0 * clip_.y1}, inverse);
    for (vwd_point& p : corners)
        p = {std::clamp<double>(p.x, 0, image.width), std::clamp<double>(p.y, 0, image.height)};
    return vwd_quad_box(corners);
}

void vwd_d3d_painter::ImageUnderMatrix(const vwd_d3d_texture_ref& entry,
                                       const vwd_matrix& matrix) const {
    const vwd_rect needed = NeededOf(*entry->image, matrix);
    if (needed.empty())
        return Combine({});
    vwd_d3d_batch batch =
        vwd_d3d_quad(needed, vwd_d3d_white, d3d_.textures.TextureFor(entry, needed));
    batch.Transform(matrix);
    batch.Clip(clip_);
    Combine(std::move(batch));
}

void vwd_d3d_painter::Fill(const vwd_d3d_paint& paint) const {
    Draw(vwd_d3d_quad(clip_, vwd_premultiply_paint(paint)));
}

void vwd_d3d_painter::Polygon(vwd_d3d_batch fan, const vwd_d3d_paint& paint) const {
    fan.Clip(clip_);
    vwd_d3d_apply_paint(fan, paint);
    Combine(std::move(fan));
}

// With a gradient the triangles are only a mask, which the paint is then put into.
void vwd_d3d_painter::Triangles(vwd_d3d_batch list, const vwd_d3d_paint& paint) const {
    const bool as_mask = vwd_d3d_has_gradient(paint);
    if (vwd_d3d_mode_clears(mode_) || (as_mask && mode_ != vwd_d3d_copy))
        return InPass(vwd_d3d_copy, [&](const vwd_d3d_painter& inner) {
            inner.Triangles(std::move(list), paint);
        });
    list.Clip(Reach());
    list.SetColour(as_mask ? vwd_d3d_white : vwd_premultiply_paint(paint));
    {
        const vwd_d3d_clip_viewport viewport(d3d_, clip_);
        Draw(std::move(list));
    }
    if (!as_mask)
        return;
    vwd_d3d_batch painted = vwd_d3d_quad(clip_, 0);
    vwd_d3d_apply_paint(painted, paint);
    const vwd_d3d_painter into_mask(d3d_, clip_, VWD_GROUP_IN_SWAPPED);
    painted.two_pass ? into_mask.Combine(std::move(painted)) : into_mask.Draw(std::move(painted));
}

// Triangles that cover each other can also go under the target one by one, the last one first.
void vwd_d3d_painter::Mesh(const vwd_d3d_mesh& mesh, int dx, int dy, int own_mode) const {
    if (mode_ == vwd_d3d_copy || mode_ == own_mode)
        vwd_d3d_painter(d3d_, clip_, own_mode).DrawMesh(mesh, dx, dy, false);
    else if (mode_ == VWD_GROUP_OVER && own_mode == VWD_GROUP_OVER_SWAPPED)
        DrawMesh(mesh, dx, dy, true);
    else
        InPass(own_mode,
               [&](const vwd_d3d_painter& inner) { inner.DrawMesh(mesh, dx, dy, false); });
}
