// Images and texts. A text is an image too, which the software back end draws in its colours.
#include "albumist/screen/d3d/leaves.h"
#include "albumist/screen/soft/leaf_drawing.h"
#include "albumist/screen/soft/quad_area.h"
#include "albumist/screen/soft/reach.h"

namespace {

class ImageShape final : public vwd_d3d_shape {
public:
    using vwd_d3d_shape::vwd_d3d_shape;

    vwd_d3d_areas AreasIn(const vwd_rect& view) override {
        const vwd_image& image = *content().image;
        if (image.width < 1 || image.height < 1)
            return {};
        const vwd_quad quad =
            vwd_map_rect({0, 0, 1.0 * image.width, 1.0 * image.height}, place_.device);
        vwd_d3d_areas areas = {vwd_area_of_quad_outer(d3d_.core, quad, grain, view), {}};
        if (content().flags & VWD_IMAGE_OPAQUE)
            areas.covered = vwd_area_intersect(
                d3d_.core, vwd_area_of_quad_inner(d3d_.core, OpaquePart(), grain, view),
                areas.drawn);
        return areas;
    }

    void Draw(const vwd_d3d_painter& painter) override {
        ChooseLevel(painter);
        painter.ImageUnderMatrix(texture_, MatrixOf(level_));
    }

    int TexturesNeeded(int mode) const override { return TexturesOfImage(mode); }

    void AddMemoryUsage(vwd_memory_usage& usage) const override {
        usage.backend += sizeof *this;
        if (pyramid_)
            vwd_pyramid_get_memory_usage(*pyramid_, usage, true);
    }

private:
    const vwd_image_leaf& content() const { return std::get<vwd_image_leaf>(leaf_.content); }

    // Only large images are drawn from smaller versions of themselves.
    int WantedLevel() const {
        constexpr int64_t large = 1 << 20;
        const vwd_image& image = *content().image;
        const double scale = std::sqrt(std::fabs(vwd_get_matrix_determinant(&place_.device)));
        return int64_t{image.width} * image.height > large
                   ? std::max(vwd_mip_level_for_scale(scale), 0)
                   : 0;
    }

    // The last texels of a smaller version may reach beyond the image, and are then not opaque.
    vwd_quad OpaquePart() const {
        const int level = std::min(WantedLevel(), 30);
        const vwd_image& image = *content().image;
        return vwd_map_rect(
            {0, 0, 1.0 * (image.width >> level << level), 1.0 * (image.height >> level << level)},
            place_.device);
    }

    vwd_matrix MatrixOf(int level) const {
        const double scale = std::ldexp(1, level);
        return vwd_mx_multiply({.a = scale, .d = scale}, place_.device);
    }

    // A texture that is somewhat too fine stays while it has all that is needed.
    void ChooseLevel(const vwd_d3d_painter& painter) {
        constexpr int most_levels_too_fine = 2;
        int wanted = WantedLevel();
        if (wanted > 0 && !pyramid_)
            pyramid_ = vwd_img_prepare(d3d_.core, *content().image, true).pyramid;
        if (pyramid_)
            wanted = std::min(wanted, static_cast<int>(pyramid_->levels.size()) - 1);
        if (texture_ && wanted == level_)
            return;
        if (texture_ && texture_->texture && wanted > level_ &&
            wanted - level_ <= most_levels_too_fine &&
            vwd_covers(texture_->covered, painter.NeededOf(*texture_->image, MatrixOf(level_))))
            return;
        texture_ = d3d_.textures.EntryFor(
            wanted > 0 ? *pyramid_->levels[static_cast<size_t>(wanted)].image : *content().image);
        level_ = wanted;
    }

    vwd_pyramid_ref pyramid_;
    int level_ = 0;
    vwd_d3d_texture_ref texture_;
};

class TextShape final : public vwd_d3d_shape {
public:
    using vwd_d3d_shape::vwd_d3d_shape;

    vwd_d3d_areas AreasIn(const vwd_rect& view) override {
        if (!vwd_covers(vwd_moved_reach(reach_, place_.x, place_.y), view))
            Render(view);
        vwd_area drawn = area_;
        vwd_area_offset(drawn, place_.x, place_.y);
        return {vwd_area_intersect(d3d_.core, drawn, vwd_area_of(view)), {}};
    }

    void Draw(const vwd_d3d_painter& painter) override {
        vwd_d3d_paint white;
        white.red = white.green = white.blue = 255;
        painter.ImageAtOffset(texture_, area_.box.x0 + place_.x, area_.box.y0 + place_.y, white);
    }

    int TexturesNeeded(int mode) const override { return TexturesOfImage(mode); }

    void AddMemoryUsage(vwd_memory_usage& usage) const override {
        usage.backend += sizeof *this;
        usage.images += texture_ ? vwd_img_memory_share(*texture_->image) : 0;
        vwd_area_get_memory_usage(area_, usage, false);
    }

private:
    void Render(const vwd_rect& view) {
        vwd_rect reach = vwd_reach_for(view, false);
        vwd_leaf_picture picture =
            vwd_draw_text(d3d_.core, std::get<vwd_text>(leaf_.content), place_.device,
                          (leaf_.render_flags & VWD_RENDER_ANTIALIAS) != 0, reach);
        if (const vwd_rect& box = picture.translucent.box; !box.empty()) {
            const vwd_image_ref image =
                vwd_img_create(VWD_PACK_NONE, box.x1 - box.x0, box.y1 - box.y0);
            vwd_img_lock(*image, true, {});
            vwd_pixel_target target = {reinterpret_cast<uint8_t*>(image->pixels), image->stride};
            vwd_put_surface(vwd_get_pixel_functions(d3d_.core, VWD_FORMAT_BGRA), *picture.surface,
                            picture.translucent, box.x0, box.y0, &target);
            vwd_unlock_image(image.get());
            texture_ = d3d_.textures.EntryFor(*image);
        }
        area_ = std::move(picture.translucent);
        vwd_area_offset(area_, -place_.x, -place_.y);
        reach_ = vwd_moved_reach(reach, -place_.x, -place_.y);
    }

    vwd_rect reach_; // Where the picture misses nothing.
    vwd_area area_;
    vwd_d3d_texture_ref texture_;
};

} // namespace

vwd_d3d_shape_ref vwd_d3d_make_image_shape(vwd_d3d_context& d3d, const vwd_node& leaf,
                                           const vwd_d3d_placement& place) {
    return std::make_unique<ImageShape>(d3d, leaf, place);
}

vwd_d3d_shape_ref vwd_d3d_make_text_shape(vwd_d3d_context& d3d, const vwd_node& leaf,
                                          const vwd_d3d_placement& place) {
    return std::make_unique<TextShape>(d3d, leaf, place);
}
