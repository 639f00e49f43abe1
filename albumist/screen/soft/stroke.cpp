// Strokes: the line is flattened in the pen's space, cut into dashes, and each piece gets an
// outline.
#include "albumist/screen/bounds.h"
#include "albumist/screen/soft/outline.h"

namespace {

using Points = std::vector<vwd_float_point>;

// What follows from the pen before any line is known.
struct PenShape {
    double half_width = 0;
    double tolerance = 0; // The flatness in the pen's space.
    int arc_points = 2;   // Steps on a half circle.
    bool miter_usable = false;
    double miter_cosine2 = 0;
    double straight_tangent2 = 0; // Below it a corner is none.

    PenShape(const vwd_pen& pen, const vwd_matrix2& to_pen);
};

// The smallest factor by which a matrix changes lengths.
double SmallestScale(const vwd_matrix2& m) {
    const double g = (m.a * m.a + m.b * m.b + m.c * m.c + m.d * m.d) / 2;
    const double determinant = m.a * m.d - m.b * m.c;
    const double q = g * g - determinant * determinant;
    return q <= 0 ? std::sqrt(g) : std::sqrt(g - std::sqrt(q));
}

PenShape::PenShape(const vwd_pen& pen, const vwd_matrix2& to_pen)
    : half_width(pen.width / 2),
      tolerance(std::max(vwd_flatness * SmallestScale(to_pen), 0.00001)) {
    constexpr double most_arc_points = 1000;
    const int steps = static_cast<int>(
        std::min(std::sqrt(std::max(pen.width, 0.0) / tolerance), most_arc_points));
    arc_points = steps > 0 ? steps + steps % 2 : 2;
    const double miter = 1 - 2 / (pen.miter_limit * pen.miter_limit);
    miter_usable = miter >= 0;
    miter_cosine2 = miter * miter;
    constexpr double eighth_turn = 0.7071067811865476;
    const double cosine = pen.width != 0 ? 1 - tolerance / pen.width : 0;
    const double cosine2 = cosine > eighth_turn ? cosine * cosine : eighth_turn * eighth_turn;
    straight_tangent2 = (1 - cosine2) / cosine2;
}

// Also the far side of the stroke has to look round, so that wide pens take shorter lines.
struct IsFlatForPen {
    const PenShape& shape;

    bool operator()(const vwd_curve& curve) const {
        const auto& p = curve.points;
        const auto from_start = [&](vwd_point q) { return vwd_point{q.x - p[0].x, q.y - p[0].y}; };
        const vwd_point chord = from_start(p[3]);
        const vwd_point first = from_start(p[1]);
        const vwd_point second = from_start(p[2]);
        const auto is_short = [](vwd_point v) {
            return std::fabs(v.x) < 0.0625 && std::fabs(v.y) < 0.0625;
        };
        if (is_short(chord))
            return is_short(first) && is_short(second);
        const double length2 = chord.x * chord.x + chord.y * chord.y;
        const double along1 = chord.x * first.x + chord.y * first.y;
        const double along2 = chord.x * second.x + chord.y * second.y;
        if (along1 < 0 || along1 > length2 || along2 < 0 || along2 > length2)
            return false;
        const double across1 = std::fabs(chord.x * first.y - chord.y * first.x);
        const double across2 = std::fabs(chord.x * second.y - chord.y * second.x);
        const double room =
            shape.tolerance -
            (1 - Straightness(along1, across1, length2 - along2, across2)) * shape.half_width;
        const double across = std::max(across1, across2);
        return room >= 0 && length2 * room * room >= across * across;
    }

private:
    // 1 where the curve leaves and arrives along the line between its ends.
    static double Straightness(double along1, double across1, double along2, double across2) {
        constexpr double no_length = 0.03125;
        const bool leaves = along1 + across1 >= no_length;
        const bool arrives = along2 + across2 >= no_length;
        const double leaving = leaves ? along1 / (along1 + across1) : 1;
        const double arriving = arrives ? along2 / (along2 + across2) : 1;
        return std::min(leaving, arriving);
    }
};

// ---- Corners

// The part of a half turn that a corner turns by, closely enough to choose a number of points.
double TurnFraction(double dot, double cross) {
    constexpr double linear = 0.34150635095;
    constexpr double square = 0.09150635095;
    const double ahead = -dot;
    const double side = std::fabs(cross);
    if (ahead > 1.0 / 64)
        return side < ahead ? side / ahead * (linear - square * side / ahead)
                            : 0.5 - ahead / side * (linear - square * ahead / side);
    if (ahead < -1.0 / 64)
        return dot >= side ? 1 + side / ahead * (linear + square * side / ahead)
                           : 0.5 - ahead / side * (linear + square * ahead / side);
    return 0.5;
}

class Stroker {
public:
    Stroker(vwd_context& context, const vwd_pen& pen, const vwd_matrix2& matrix,
            vwd_dash_view& view, std::vector<vwd_polygon>& out)
        : work_(context.stroker), pen_(pen), matrix_(matrix), to_pen_(vwd_mx_invert2(matrix)),
          shape_(pen, to_pen_), view_(view), out_(out) {
        constexpr double smoothing = 2;
        const double margin = vwd_reach_of_pen(pen);
        for (const double x : {view.box.x0 - smoothing, view.box.x1 + smoothing})
            for (const double y : {view.box.y0 - smoothing, view.box.y1 + smoothing}) {
                const vwd_point p = vwd_mx_apply2(to_pen_, {x, y});
                seen_ = {std::min(seen_.x0, p.x - margin), std::min(seen_.y0, p.y - margin),
                         std::max(seen_.x1, p.x + margin), std::max(seen_.y1, p.y + margin)};
            }
    }

    void StrokeContour(const vwd_stored_contour& contour, const vwd_matrix& device) {
        Points line;
        const auto to_pen = [this](vwd_point p) { return vwd_mx_apply2(to_pen_, p); };
        const auto curves = vwd_contour_curves(contour, device, !contour.open);
        for (vwd_curve curve : curves) {
            std::transform(curve.points, curve.points + 4, curve.points, to_pen);
            vwd_flatten(curve, IsFlatForPen{shape_}, line);
        }
        const vwd_point end = to_pen(vwd_mx_apply(
            device, contour.open ? contour.points.back().at : contour.points.front().at));
        line.push_back({static_cast<float>(end.x), static_cast<float>(end.y)});
        if (HasDashes())
            StrokeDashes(line);
        else
            StrokeLine(line, contour.open);
    }

private:
    // Dashes too short to be seen are none.
    bool HasDashes() const { return DashSum() > shape_.tolerance; }
    double DashSum() const {
        double sum = 0;
        for (const double dash : pen_.dashes)
            sum += std::max(dash, 0.0);
        return sum;
    }

    // A closed line ends with its first point.
    void StrokeLine(Points& line, bool open) {
        vwd_drop_repeated_points(line);
        if (!open && line.size() > 1)
            line.pop_back();
        work_.joins.assign(line.size(), {});
        for (size_t i = 0; i < line.size(); ++i)
            if (!open || (i > 0 && i + 1 < line.size()))
                work_.joins[i] = Join(line[(i + line.size() - 1) % line.size()], line[i],
                                      line[(i + 1) % line.size()]);
        vwd_stroke_outline_build(line, work_.joins,
                                 {open, shape_.half_width, shape_.arc_points, pen_.cap}, work_.left,
                                 work_.right);
        // The two rings of a closed line go opposite ways, so that there is nothing inside.
        std::reverse(work_.right.begin(), work_.right.end());
        AddOutline(work_.left);
        AddOutline(work_.right);
    }

    void AddOutline(const Points& points) {
        if (points.size() < 3)
            return;
        vwd_polygon polygon;
        polygon.reserve(points.size());
        for (const vwd_float_point& p : points) {
            const vwd_point mapped = vwd_mx_apply2(matrix_, {p.x, p.y});
            polygon.push_back({static_cast<float>(mapped.x), static_cast<float>(mapped.y)});
        }
        vwd_drop_repeated_points(polygon);
        out_.push_back(std::move(polygon));
    }

    vwd_join_record Join(vwd_float_point before, vwd_float_point at, vwd_float_point next) const {
        const vwd_point u = {double{before.x} - at.x, double{before.y} - at.y};
        const vwd_point v = {double{next.x} - at.x, double{next.y} - at.y};
        const double dot = u.x * v.x + u.y * v.y;
        const double cross = u.y * v.x - u.x * v.y;
        if (dot < 0 && dot * dot * shape_.straight_tangent2 > cross * cross)
            return {};
        vwd_join_shape shape = VWD_CORNER_BEVEL;
        int16_t count = 1;
        if (pen_.join == VWD_JOIN_ROUND) {
            shape = VWD_CORNER_ROUND;
            count = static_cast<int16_t>(
                std::max(1, vwd_round_to_int(TurnFraction(dot, cross) * shape_.arc_points)));
        } else if (pen_.join == VWD_JOIN_MITER && !IsTooSharp(dot, cross)) {
            shape = VWD_CORNER_MITER;
        }
        if (cross > 0)
            return {VWD_CORNER_INNER, shape, 2, count};
        return {shape, VWD_CORNER_INNER, count, 2};
    }

    bool IsTooSharp(double dot, double cross) const {
        const double limit = (cross * cross + dot * dot) * shape_.miter_cosine2;
        return shape_.miter_usable ? dot >= 0 && dot * dot >= limit
                                   : dot >= 0 || dot * dot <= limit;
    }

    // ---- Dashes

    struct DashState {
        const std::vector<double>& dashes;
        size_t next = 0;
        bool on = false;
        double rest = 0; // Up to the next change.

        void Toggle() {
            rest += std::max(dashes[next], 0.0);
            next = (next + 1) % dashes.size();
            on = !on;
        }
    };

    // How far it is on the line from p to q from one place to the next that is looked at, or to q.
    double UnseenFrom(double at, vwd_float_point p, vwd_float_point q, double length) const {
        double first = 0;
        double last = 1;
        const auto clip = [&](double from, double to, double low, double high) {
            const double way = to - from;
            if (way == 0 && low <= from && from <= high)
                return;
            const auto [enter, leave] = std::minmax({(low - from) / way, (high - from) / way});
            first = std::max(first, enter);
            last = std::min(last, leave);
        };
        clip(p.x, q.x, seen_.x0, seen_.x1);
        clip(p.y, q.y, seen_.y0, seen_.y1);
        if (!(first < last) || at > last * length)
            return length - at;
        return std::max(first * length - at, 0.0);
    }

    // The length of whole rounds of dashes that need not be drawn. Short lines are drawn as they
    // are, for their picture may be looked at elsewhere later.
    double UnseenRounds(double at, vwd_float_point p, vwd_float_point q, double length,
                        double round) const {
        constexpr double many = 1000;
        if (!(length - at > many * round))
            return 0;
        const double unseen = UnseenFrom(at, p, q, length);
        if (!(unseen > many * round))
            return 0;
        view_.all = false;
        return std::floor(unseen / round) * round;
    }

    void StrokeDashes(const Points& line) {
        // An odd number of dashes swaps on and off each time round.
        const double round = 2 * DashSum();
        DashState state = {pen_.dashes};
        state.rest = -std::fmod(pen_.dash_offset, round);
        while (state.rest < 0)
            state.Toggle();
        Points piece;
        const auto end_piece = [&] {
            StrokeLine(piece, true);
            piece.clear();
        };
        if (state.rest == 0)
            state.Toggle();
        if (state.on)
            piece.push_back(line[0]);
        for (size_t i = 0; i + 1 < line.size(); ++i) {
            const vwd_float_point p = line[i];
            const vwd_float_point q = line[i + 1];
            const double length = vwd_hypot(double{q.x} - p.x, double{q.y} - p.y);
            double at = 0;
            const auto add_place = [&] {
                const double part = length > 1.0 / 32 ? at / length : 0;
                piece.push_back({static_cast<float>(p.x + part * (double{q.x} - p.x)),
                                 static_cast<float>(p.y + part * (double{q.y} - p.y))});
            };
            while (state.rest < length - at) {
                at += state.rest;
                state.rest = 0;
                if (state.on) {
                    add_place();
                    end_piece();
                }
                state.Toggle();
                at += UnseenRounds(at, p, q, length, round);
                if (state.on)
                    add_place();
            }
            state.rest -= length - at;
            if (state.on)
                piece.push_back(q);
        }
        if (state.on && !piece.empty())
            end_piece();
    }

    vwd_stroker& work_;
    const vwd_pen& pen_;
    vwd_matrix2 matrix_;
    vwd_matrix2 to_pen_;
    PenShape shape_;
    vwd_dash_view& view_;
    vwd_real_rect seen_ = {DBL_MAX, DBL_MAX, -DBL_MAX, -DBL_MAX}; // In the pen's space.
    std::vector<vwd_polygon>& out_;
};

} // namespace

std::vector<vwd_polygon> vwd_outline_stroke(vwd_context& context, const vwd_path& path,
                                            const vwd_matrix& device, const vwd_matrix2& pen,
                                            vwd_dash_view& view) {
    if (!vwd_is_matrix2_invertible(&pen)) {
        vwd_report_error(context, VWD_ERROR_SINGULAR_MATRIX);
        throw vwd_failure();
    }
    std::vector<vwd_polygon> polygons;
    Stroker stroker(context, *path.pen, pen, view, polygons);
    for (const vwd_stored_contour& contour : path.contours)
        stroker.StrokeContour(contour, device);
    return polygons;
}
