#include "rxapi11/ssc/stroke.h"

#include "rxapi11/ssc/scanner.h"

#include <algorithm>
#include <numbers>

static ssc_vector transform(const rip_linear& m, ssc_vector p) {
    return {m.a * p.x + m.c * p.y, m.b * p.x + m.d * p.y};
}

static double determinant(const rip_linear& m) {
    return m.d * m.a - m.c * m.b;
}

// The squares of the largest and the smallest scale of a matrix are `mean` plus and minus `spread`.
struct Scales {
    explicit Scales(const rip_linear& m) {
        mean = (m.a * m.a + m.b * m.b + m.c * m.c + m.d * m.d) / 2;
        const double det = determinant(m);
        const double difference = mean * mean - det * det;
        spread = difference > 0 ? std::sqrt(difference) : 0;
    }
    double mean;
    double spread;
};

double ssc_stroke_extent(const rip_stroke_style* style) {
    if (!style)
        return 0;
    constexpr double half_diagonal = 0.7071067811865475;
    const bool projected = style->cap == rip_cap::projected;
    double factor = projected ? half_diagonal : 0.5;
    if (style->join == rip_join::miter && !(projected && style->miter_limit < std::numbers::sqrt2))
        factor = style->miter_limit * 0.5;
    const Scales scales(style->matrix);
    return factor * style->width * std::sqrt(scales.mean + scales.spread);
}

bool ssc_can_stroke(const rip_linear& matrix) {
    return std::abs(determinant(matrix)) > 1e-14;
}

// The points on half a circle of the given width: an even number, at least 2.
static int32_t arc_steps(double width, double tolerance) {
    constexpr double most = 4096;
    const auto steps = int32_t(std::min(std::sqrt(std::max(width, 0.0) / tolerance), most));
    return steps == 0 ? 2 : steps + steps % 2;
}

ssc_stroke_params ssc_stroke_setup(const rip_stroke_style& style, double flatness) {
    ssc_stroke_params pen;
    pen.style = &style;
    pen.matrix = style.matrix;
    const double det = determinant(style.matrix);
    pen.inverse = {style.matrix.d / det, -style.matrix.b / det, -style.matrix.c / det,
                   style.matrix.a / det};

    const Scales scales(pen.inverse);
    pen.tolerance = std::max(std::sqrt(scales.mean - scales.spread) * flatness, 1e-5);
    pen.half_width = style.width * 0.5;
    pen.arc_steps = arc_steps(style.width, pen.tolerance);
    const double step = std::numbers::pi / pen.arc_steps;
    pen.arc_sin = std::sin(step);
    pen.arc_cos = std::cos(step);

    const double limit = style.miter_limit;
    const double cosine = 1 - 2 / (limit * limit);
    pen.miter_beyond_right_angle = cosine >= 0;
    pen.miter_test = cosine * cosine;

    constexpr double widest = 0.5000000000000001;
    double ratio = widest;
    if (style.width != 0) {
        const double r = 1 - pen.tolerance / style.width;
        if (r > std::numbers::sqrt2 / 2)
            ratio = r * r;
    }
    pen.curve_ratio = (1 - ratio) / ratio;
    return pen;
}

void ssc_limit_stroke(ssc_stroke_params& pen, const rip_box& painted) {
    const double margin = ssc_stroke_extent(pen.style) + 1;
    if (!std::isfinite(margin))
        return;
    const double x[] = {painted.x0 - margin, painted.x1 + margin};
    const double y[] = {painted.y0 - margin, painted.y1 + margin};
    rip_box reach = {unbounded, unbounded, -unbounded, -unbounded};
    for (int corner = 0; corner < 4; corner++) {
        const rip_point p = ssc_point(transform(pen.inverse, {x[corner & 1], y[corner >> 1]}));
        reach = {std::min(reach.x0, p.x), std::min(reach.y0, p.y), std::max(reach.x1, p.x),
                 std::max(reach.y1, p.y)};
    }
    pen.reach = reach;
}

// The test for strokes: the wider the pen, the straighter a piece must be, for its far side bends
// more than its middle.
namespace {
struct stroke_flat_enough {
    bool operator()(const ssc_curve_part& part) const {
        constexpr double least = 1.0 / 32;
        const ssc_beside_chord beside(part);
        const auto tiny = [](ssc_pair v) {
            return std::abs(v[0]) < 1.0 / 16 && std::abs(v[1]) < 1.0 / 16;
        };
        if (tiny(beside.chord))
            return tiny(beside.a) && tiny(beside.b);
        const double length = beside.squared_length;
        const double along_a = beside.along[0];
        const double along_b = beside.along[1];
        if (!(0 <= along_a && along_a <= length && 0 <= along_b && along_b <= length))
            return false;
        const double across_a = std::abs(beside.across[0]);
        const double across_b = std::abs(beside.across[1]);
        // How nearly the curve starts and ends along its chord, 1 for exactly.
        const double rest = length - along_b;
        const double end = rest + across_b;
        double straight;
        if (along_a + across_a >= least) {
            straight = along_a / (along_a + across_a);
            if (end >= least)
                straight = std::min(straight, rest / end);
        } else if (end < least) {
            return true;
        } else {
            straight = rest / end;
        }
        const double allowed = tolerance - (1 - straight) * half_width;
        const double across = std::max(across_a, across_b);
        return allowed >= 0 && across * across < allowed * allowed * length;
    }

    double tolerance;
    double half_width;
};
} // namespace

static void flatten_stroke(const rip_edge& edge, const ssc_stroke_params& pen, rip_point offset,
                           ssc_stroke_work::Line& line) {
    const rip_linear& m = pen.inverse;
    const double to_pen_scale = std::abs(m.a) + std::abs(m.b) + std::abs(m.c) + std::abs(m.d);
    const double resolution = ssc_resolution(edge.box) * to_pen_scale + pen.half_width * 0x1p-20;
    const stroke_flat_enough flat_enough{std::max(pen.tolerance, resolution), pen.half_width};
    const auto to_pen = [&](ssc_vector p) { return transform(pen.inverse, p); };
    line.points.clear();
    line.runs.clear();
    const ssc_vector end = ssc_for_each_segment(
        edge, {offset.x, offset.y}, ssc_unstroked_segments(edge),
        [&](ssc_vector from) {
            line.points.push_back(ssc_point(to_pen(from)));
            line.runs.push_back(1);
        },
        [&](const ssc_curve& curve) {
            const size_t before = line.points.size();
            ssc_flatten_curve(
                {to_pen(curve.p0), to_pen(curve.p1), to_pen(curve.p2), to_pen(curve.p3)},
                flat_enough, line.points);
            line.runs.push_back(int32_t(line.points.size() - before));
        });
    line.points.push_back(ssc_point(to_pen(end)));
}

void ssc_stroke_edge(const rip_edge& edge, const ssc_stroke_params& pen, rip_point offset,
                     ssc_stroke_work& work, ssc_outline_sink& sink) {
    flatten_stroke(edge, pen, offset, work.line);
    if (!ssc_dash_polyline(pen, work, sink))
        ssc_stroke_outline(work.line, pen, edge.open, work, sink);
}
