// Paths: their outline row by row, painted with a colour or with gradients.
#include "albumist/screen/soft/composite.h"
#include "albumist/screen/soft/gradient.h"
#include "albumist/screen/soft/leaf_drawing.h"
#include "albumist/screen/soft/run_writer.h"
#include "albumist/screen/soft/scanner.h"

namespace {

bool IsVisible(const vwd_paint& paint) {
    return paint.alpha != 0 || ((paint.flags & VWD_PAINT_ALPHA_GRADIENT) && paint.alpha2 != 0);
}

// Writes the path in one paint, whose gradients lie along one line.
class Painter {
public:
    // All numbers are counted from the origin.
    Painter(const vwd_paint& paint, const vwd_rect& box, const vwd_origin& origin,
            bool uses_coverage)
        : paint_(paint), box_(box), origin_(origin), uses_coverage_(uses_coverage) {
        const auto rows = static_cast<size_t>(box.y1 - box.y0);
        const size_t words = std::max<size_t>(rows * (paint.flags ? 40 : 24), 100);
        surface_ =
            vwd_surface_create_commands(box.y0 + origin.y, box.y1 - box.y0, words, words / 4);
        if (paint.flags)
            stepper_ = MakeStepper();
    }

    void WriteRow(int y, std::span<const vwd_coverage_span> spans) {
        vwd_run_writer row(*surface_, y + origin_.y);
        int x = box_.x0;
        for (const vwd_coverage_span& span : spans) {
            if (span.x > x)
                row.Empty(x + origin_.x);
            if (stepper_)
                WriteGradient(row, span);
            else
                row.Flat(span.x + origin_.x, Colour(CoverageOf(span)));
            x = span.x + span.length;
        }
        if (x < box_.x1)
            row.Empty(x + origin_.x);
        row.EndSegment(box_.x1 + origin_.x);
        if (stepper_)
            stepper_->NextRow();
    }

    const std::shared_ptr<vwd_command_surface>& surface() const { return surface_; }

private:
    double CoverageOf(const vwd_coverage_span& span) const {
        return uses_coverage_ ? span.coverage : 1;
    }

    uint32_t Colour(double coverage) const {
        vwd_paint part = paint_;
        part.alpha = static_cast<uint8_t>(vwd_round_to_int(paint_.alpha * coverage));
        return vwd_premultiply_paint(part);
    }

    std::optional<vwd_gradient_stepper> MakeStepper() const {
        const vwd_paint& p = paint_;
        const bool fades = (p.flags & VWD_PAINT_ALPHA_GRADIENT) != 0;
        const bool shades = (p.flags & VWD_PAINT_COLOUR_GRADIENT) != 0;
        const vwd_segment& line = fades ? p.alpha_segment : p.colour_segment;
        vwd_gradient_end first = {{line.x1, line.y1}, {p.blue, p.green, p.red, p.alpha}};
        vwd_gradient_end second = {{line.x2, line.y2}, first.colour};
        if (shades)
            second.colour = {p.blue2, p.green2, p.red2, p.alpha};
        if (fades)
            second.colour[3] = p.alpha2;
        return vwd_gradient_stepper(first, second, box_);
    }

    void WriteGradient(vwd_run_writer& row, const vwd_coverage_span& span) {
        const double coverage = CoverageOf(span);
        int x = span.x + origin_.x;
        for (const vwd_gradient_piece& piece : stepper_->Pieces(span.x, span.length)) {
            const vwd_ramp ramp = coverage < 1 ? Scale(piece.ramp, coverage) : piece.ramp;
            row.Ramp(x, ramp, ramp.values[3] >= vwd_ramp_full && ramp.firsts[3] == 0);
            x += piece.length;
        }
    }

    static vwd_ramp Scale(const vwd_ramp& ramp, double coverage) {
        const auto scale = [coverage](int64_t x) {
            return static_cast<int64_t>(std::floor(static_cast<double>(x) * coverage + 0.5));
        };
        vwd_ramp scaled = ramp;
        for (size_t i = 0; i < 4; ++i) {
            scaled.values[i] = scale(ramp.values[i]);
            scaled.firsts[i] = scale(ramp.firsts[i]);
            scaled.seconds[i] = scale(ramp.seconds[i]);
        }
        if (ramp.is_flat()) // A plain colour is rounded, not cut.
            for (size_t i = 0; i < 3; ++i)
                scaled.values[i] += int64_t{1} << (vwd_ramp_bits - 1);
        return scaled;
    }

    const vwd_paint paint_;
    vwd_rect box_;
    const vwd_origin& origin_;
    bool uses_coverage_;
    std::shared_ptr<vwd_command_surface> surface_;
    std::optional<vwd_gradient_stepper> stepper_;
};

// Finds the large upright blocks that a path covers wholly. Pages, masks and panels are such
// blocks, and nothing has to be blended with what is known to be opaque.
class SolidBlocks {
public:
    // Smaller ones would only make the areas' lists longer.
    static bool IsLarge(const vwd_rect& block) {
        constexpr int least = 16;
        return block.x1 - block.x0 >= least && block.y1 - block.y0 >= least;
    }

    void Add(int y, std::span<const vwd_coverage_span> spans, int origin_x) {
        vwd_coverage_span longest;
        for (const vwd_coverage_span& span : spans)
            if (span.coverage == 1 && span.length > longest.length)
                longest = span;
        const int x = longest.x + origin_x;
        if (block_.x0 != x || block_.x1 != x + longest.length || block_.y1 != y) {
            EndBlock();
            block_ = {x, y, x + longest.length, y};
        }
        ++block_.y1;
    }

    vwd_area Finish(vwd_context& context) {
        EndBlock();
        return vwd_area_from_rects(context, blocks_);
    }

private:
    void EndBlock() {
        if (IsLarge(block_))
            blocks_.push_back(block_);
    }

    vwd_rect block_;
    std::vector<vwd_rect> blocks_;
};

// Pages, masks and panels in one colour need no rows.
vwd_leaf_picture DrawBlock(const vwd_paint& paint, const vwd_rect& block) {
    vwd_leaf_picture picture;
    if (block.empty())
        return picture;
    picture.surface = vwd_surface_create_paint(paint);
    const bool solid = paint.alpha == 255 && SolidBlocks::IsLarge(block);
    vwd_area_set_rect(solid ? picture.opaque : picture.translucent, block);
    return picture;
}

// Gradients follow everything but the path's own geometry.
vwd_paint MapPaint(const vwd_paint& paint, vwd_matrix world, const vwd_origin& origin) {
    world.tx -= origin.x;
    world.ty -= origin.y;
    vwd_paint mapped = paint;
    mapped.colour_segment = vwd_matrix_transform_segment(paint.colour_segment, world);
    mapped.alpha_segment = vwd_matrix_transform_segment(paint.alpha_segment, world);
    return mapped;
}

// A colour gradient and an alpha gradient along different lines are drawn apart and then put
// together.
std::vector<Painter> MakePainters(const vwd_paint& paint, const vwd_rect& box,
                                  const vwd_origin& origin, bool split) {
    std::vector<Painter> painters;
    if (!split) {
        painters.emplace_back(paint, box, origin, true);
        return painters;
    }
    vwd_paint colour = paint;
    colour.flags = VWD_PAINT_COLOUR_GRADIENT;
    colour.alpha = 255;
    vwd_paint alpha = paint;
    alpha.flags = VWD_PAINT_ALPHA_GRADIENT;
    painters.reserve(2);
    painters.emplace_back(colour, box, origin, true);
    painters.emplace_back(alpha, box, origin, false);
    return painters;
}

} // namespace

vwd_leaf_picture vwd_draw_path(vwd_context& context, const vwd_path& path, const vwd_matrix& device,
                               const vwd_matrix& world, const vwd_matrix2& pen, bool antialias,
                               vwd_rect& reach) {
    if (!vwd_is_matrix_invertible(&device) || path.contours.empty() || !IsVisible(path.paint))
        return {};
    const vwd_origin origin(device);
    vwd_dash_view dashes = {vwd_moved(reach, -origin.x, -origin.y)};
    const std::vector<vwd_polygon> polygons =
        path.pen ? vwd_outline_stroke(context, path, origin.rest, pen, dashes)
                 : vwd_outline_fill(path, origin.rest);
    vwd_scanner scanner(polygons, !path.pen && path.fill_rule == VWD_FILL_EVEN_ODD, antialias);
    const vwd_rect picture_box = vwd_moved(scanner.box(), origin.x, origin.y);
    const vwd_rect on_output =
        dashes.all ? vwd_part_within(picture_box, reach) : vwd_common(picture_box, reach);
    if (on_output.empty())
        return {};
    if (!vwd_is_within(on_output, vwd_farthest_pixel))
        vwd_fail_out_of_range(context, false);
    const std::optional<vwd_rect> block = scanner.Block();
    if (block && path.paint.flags == 0)
        return DrawBlock(path.paint, vwd_common(vwd_moved(*block, origin.x, origin.y), on_output));
    const vwd_rect box = vwd_moved(on_output, -origin.x, -origin.y);

    constexpr uint32_t both = VWD_PAINT_COLOUR_GRADIENT | VWD_PAINT_ALPHA_GRADIENT;
    const bool split =
        (path.paint.flags & both) == both && path.paint.colour_segment != path.paint.alpha_segment;
    std::vector<Painter> painters =
        MakePainters(MapPaint(path.paint, world, origin), box, origin, split);
    vwd_row_bands bands(on_output);
    const bool is_solid = path.paint.alpha == 255 && !(path.paint.flags & VWD_PAINT_ALPHA_GRADIENT);
    SolidBlocks solid;
    for (int y = box.y0; y < box.y1; ++y) {
        const std::span<const vwd_coverage_span> spans = scanner.Row(y, box.x0, box.x1);
        if (is_solid)
            solid.Add(y + origin.y, spans, origin.x);
        for (Painter& painter : painters)
            painter.WriteRow(y, spans);
        if (!spans.empty())
            bands.Add(y + origin.y, spans.front().x + origin.x,
                      spans.back().x + spans.back().length + origin.x);
    }
    vwd_leaf_picture picture;
    picture.translucent = bands.Finish(context);
    picture.surface = painters[0].surface();
    if (split && !picture.translucent.empty()) {
        vwd_blend blend;
        vwd_composite_surfaces(context, VWD_COMPOSE_IN, *picture.surface, *painters[1].surface(),
                               picture.translucent, picture.translucent, blend);
        picture.surface = std::move(blend.surface);
    }
    picture.opaque = solid.Finish(context);
    vwd_area_subtract_in_place(context, picture.translucent, picture.opaque);
    return picture;
}
