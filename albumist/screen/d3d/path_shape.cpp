// A path is a fan when it is convex and else a list of triangles. Strokes and smooth edges are
// beyond the device: they are drawn from a mask that the software back end's scanner makes.
#include "albumist/screen/d3d/leaves.h"
#include "albumist/screen/d3d/polygons.h"
#include "albumist/screen/rects.h"
#include "albumist/screen/soft/quad_area.h"
#include "albumist/screen/soft/reach.h"
#include "albumist/screen/soft/scanner.h"

namespace {

class PathShape final : public vwd_d3d_shape {
public:
    PathShape(vwd_d3d_context& d3d, const vwd_node& leaf, const vwd_d3d_placement& place)
        : vwd_d3d_shape(d3d, leaf, place), path_(std::get<vwd_path>(leaf.content)),
          smooth_((leaf.render_flags & VWD_RENDER_ANTIALIAS) != 0),
          convex_(!path_.pen && vwd_soft_path_is_convex(path_)) {
        if (path_.pen)
            return;
        SetPolygons(vwd_outline_fill(path_, place.local()));
        if (!uses_mask() && !convex_)
            triangles_ = vwd_soft_triangulate(polygons_, even_odd());
    }

    vwd_d3d_areas AreasIn(const vwd_rect& view) override {
        constexpr int64_t worth_hiding_things = 1000; // Pixels
        if (path_.pen)
            Stroke(vwd_moved(view, -place_.x, -place_.y));
        const vwd_paint& paint = path_.paint;
        const bool fades = (paint.flags & VWD_PAINT_ALPHA_GRADIENT) != 0;
        const vwd_rect box = vwd_common(vwd_moved(bounds_, place_.x, place_.y), view);
        if (box.empty() || (paint.alpha == 0 && (!fades || paint.alpha2 == 0)))
            return {};
        vwd_d3d_areas areas = {vwd_area_of(box), {}};
        if (convex_ && paint.alpha == 255 && !fades &&
            vwd_pixel_count(bounds_) > worth_hiding_things) {
            std::vector<vwd_point> corners;
            for (const vwd_float_point& p : polygons_[0])
                corners.push_back({double{p.x} + place_.x, double{p.y} + place_.y});
            areas.covered = vwd_area_of_convex_inner(d3d_.core, corners, grain, box);
        }
        return areas;
    }

    void Draw(const vwd_d3d_painter& painter) override {
        vwd_d3d_paint paint = path_.paint;
        paint.colour_segment = vwd_matrix_transform_segment(paint.colour_segment, place_.world);
        paint.alpha_segment = vwd_matrix_transform_segment(paint.alpha_segment, place_.world);
        if (uses_mask()) {
            const vwd_rect needed =
                vwd_common(vwd_moved(painter.clip(), -place_.x, -place_.y), bounds_);
            if (vwd_soft_path_coverage_cached(d3d_.core, mask_, polygons_, even_odd(), smooth_,
                                              bounds_, needed) ||
                !texture_) {
                texture_.reset();
                texture_ = d3d_.textures.EntryFor(*mask_.image);
            }
            painter.ImageAtOffset(texture_, mask_.box.x0 + place_.x, mask_.box.y0 + place_.y,
                                  paint);
        } else if (convex_) {
            const std::span corners(polygons_[0].data(), polygons_[0].size() - 1);
            painter.Polygon(
                vwd_d3d_points(platform::D3DPT_TRIANGLEFAN, corners, place_.x, place_.y), paint);
        } else {
            painter.Triangles(
                vwd_d3d_points(platform::D3DPT_TRIANGLELIST, triangles_, place_.x, place_.y),
                paint);
        }
    }

    int TexturesNeeded(int mode) const override {
        const bool clears = vwd_d3d_mode_clears(mode);
        if (uses_mask())
            return 1;
        if (convex_)
            return clears ? TexturesOfPass() : 0;
        const bool in_pass = mode != vwd_d3d_copy && (clears || vwd_d3d_has_gradient(path_.paint));
        return in_pass + vwd_d3d_needs_two_passes(path_.paint);
    }

    void AddMemoryUsage(vwd_memory_usage& usage) const override {
        size_t points = triangles_.size();
        for (const vwd_polygon& polygon : polygons_)
            points += polygon.size();
        usage.backend += sizeof *this + points * sizeof(vwd_float_point);
        usage.images += mask_.image ? vwd_img_memory_share(*mask_.image) : 0;
    }

private:
    bool even_odd() const { return !path_.pen && path_.fill_rule == VWD_FILL_EVEN_ODD; }
    bool uses_mask() const { return path_.pen || smooth_; }

    // Counted from the origin, as the polygons are.
    void Stroke(const vwd_rect& view) {
        if (dashes_.all || vwd_covers(dashes_.box, view))
            return;
        vwd_dash_view dashes = {vwd_reach_for(view, true)};
        SetPolygons(vwd_outline_stroke(d3d_.core, path_, place_.local(), place_.pen, dashes));
        dashes_ = dashes;
        mask_ = {};
    }

    void SetPolygons(std::vector<vwd_polygon> polygons) {
        polygons_ = std::move(polygons);
        bounds_ = vwd_scanner(polygons_, even_odd(), true).box();
    }

    const vwd_path& path_;
    const bool smooth_, convex_;
    vwd_dash_view dashes_ = {{}, false};
    std::vector<vwd_polygon> polygons_;
    vwd_rect bounds_;
    std::vector<vwd_float_point> triangles_;
    vwd_coverage_mask mask_;
    vwd_d3d_texture_ref texture_;
};

} // namespace

vwd_d3d_shape_ref vwd_d3d_make_path_shape(vwd_d3d_context& d3d, const vwd_node& leaf,
                                          const vwd_d3d_placement& place) {
    return std::make_unique<PathShape>(d3d, leaf, place);
}
