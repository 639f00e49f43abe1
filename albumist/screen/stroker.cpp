#include "albumist/screen/stroker.h"

#include <array>
#include <cmath>
#include <numbers>

namespace {

struct Vector {
    double x = 0;
    double y = 0;
};
Vector operator+(Vector a, Vector b) {
    return {a.x + b.x, a.y + b.y};
}
Vector operator-(Vector a) {
    return {-a.x, -a.y};
}
Vector At(const vwd_float_point& p) {
    return {p.x, p.y};
}

// One step on an arc. `sine` has the direction's sign.
struct Turn {
    double sine = 0;
    double cosine = 1;
    Vector Apply(Vector v) const { return {v.x * cosine - v.y * sine, v.x * sine + v.y * cosine}; }
    Turn Back() const { return {-sine, cosine}; }
};

constexpr int largest_listed_arc = 40;

// The angle between the points of a half circle of `points` steps.
Turn ArcStep(int points) {
    static const auto listed = [] {
        std::array<Turn, largest_listed_arc / 2 + 1> steps;
        for (size_t i = 1; i < steps.size(); ++i) {
            const double angle = std::numbers::pi / (2 * static_cast<double>(i));
            steps[i] = {std::sin(angle), std::cos(angle)};
        }
        return steps;
    }();
    if (points <= largest_listed_arc)
        return listed[static_cast<size_t>(std::max(points / 2, 1))];
    const double x = std::numbers::pi / points; // So small that two terms of the series do.
    return {x * (1 - x * x / 6), 1 - x * x / 2};
}

class Outline {
public:
    explicit Outline(std::vector<vwd_float_point>& points) : points_(points) { points_.clear(); }

    void Add(Vector p) { points_.push_back({static_cast<float>(p.x), static_cast<float>(p.y)}); }
    // Points around `centre`, each one step further than the last.
    void AddArc(Vector centre, Vector from, Turn step, int count) {
        for (int i = 0; i < count; ++i, from = step.Apply(from))
            Add(centre + from);
    }
    void AddReversed(const std::vector<vwd_float_point>& points) {
        points_.insert(points_.end(), points.rbegin(), points.rend());
    }
    void Close() { points_.push_back(points_.front()); }

private:
    std::vector<vwd_float_point>& points_;
};

// Half of the line's width, across a piece.
Vector Normal(const vwd_float_point& p, const vwd_float_point& q, double half_width) {
    const double dx = static_cast<double>(q.x) - p.x;
    const double dy = static_cast<double>(q.y) - p.y;
    const double length = std::sqrt(dx * dx + dy * dy);
    return length > 0 ? Vector{-dy * half_width / length, dx * half_width / length} : Vector();
}

// Where the edges beside two pieces meet.
Vector MiterPoint(Vector p, Vector n1, Vector n2) {
    const double cross = n1.x * n2.y - n1.y * n2.x;
    if (std::fabs(cross) <= 0.00048828125)
        return p;
    const double square1 = n1.x * n1.x + n1.y * n1.y;
    const double square2 = n2.x * n2.x + n2.y * n2.y;
    return p + Vector{(n2.y * square1 - n1.y * square2) / cross,
                      (n1.x * square2 - n2.x * square1) / cross};
}

void AddJoin(Outline& out, Vector p, Vector n1, Vector n2, vwd_join_shape shape, int count,
             Turn step) {
    switch (shape) {
    case VWD_CORNER_ROUND:
        out.AddArc(p, n1, step, count);
        break;
    case VWD_CORNER_MITER:
        out.Add(MiterPoint(p, n1, n2));
        break;
    case VWD_CORNER_BEVEL:
        out.Add(p + n1);
        break;
    case VWD_CORNER_INNER:
        out.Add(p + n1);
        out.Add(p);
        break;
    case VWD_CORNER_STRAIGHT:
        break;
    }
}

// Everything of a cap but its last point, which the next side begins with.
void AddCap(Outline& out, Vector p, Vector v, const vwd_stroke_shape& shape) {
    const Vector ahead = {v.y, -v.x};
    switch (shape.cap) {
    case VWD_CAP_ROUND:
        out.AddArc(p, v, ArcStep(shape.arc_points).Back(), shape.arc_points);
        break;
    case VWD_CAP_SQUARE:
        out.Add(p + v);
        out.Add(p + v + ahead);
        out.Add(p + -v + ahead);
        break;
    default:
        out.Add(p + v);
        break;
    }
}

// Builds one side of the line, from its start on.
class Side {
public:
    Side(std::span<const vwd_float_point> line, std::span<const vwd_join_record> joins,
         const vwd_stroke_shape& shape, bool left)
        : line_(line), joins_(joins), half_width_(left ? shape.half_width : -shape.half_width),
          left_(left), step_(left ? ArcStep(shape.arc_points).Back() : ArcStep(shape.arc_points)) {}

    void Build(Outline& out, bool open) const {
        const size_t count = line_.size();
        Vector normal = Normal(line_[0], line_[1], half_width_);
        if (!open)
            AddCorner(out, 0, Normal(line_[count - 1], line_[0], half_width_), normal);
        out.Add(At(line_[0]) + normal);
        for (size_t i = 1; i < count; ++i) {
            if (open && i + 1 == count)
                return;
            const Vector next = Normal(line_[i], line_[(i + 1) % count], half_width_);
            AddCorner(out, i, normal, next);
            out.Add(At(line_[i]) + next);
            normal = next;
        }
        out.Close();
    }

private:
    void AddCorner(Outline& out, size_t i, Vector n1, Vector n2) const {
        const vwd_join_record& join = joins_[i];
        AddJoin(out, At(line_[i]), n1, n2, left_ ? join.left : join.right,
                left_ ? join.left_count : join.right_count, step_);
    }

    std::span<const vwd_float_point> line_;
    std::span<const vwd_join_record> joins_;
    double half_width_;
    bool left_;
    Turn step_;
};

// A line of one point shows only with round ends.
void BuildDot(Outline& out, Vector p, const vwd_stroke_shape& shape) {
    if (shape.cap != VWD_CAP_ROUND) {
        out.Add({});
        return;
    }
    AddCap(out, p, {shape.half_width, 0}, shape);
    AddCap(out, p, {-shape.half_width, 0}, shape);
    out.Close();
}

} // namespace

void vwd_stroke_outline_build(std::span<const vwd_float_point> line,
                              std::span<const vwd_join_record> joins, const vwd_stroke_shape& shape,
                              std::vector<vwd_float_point>& left,
                              std::vector<vwd_float_point>& right) {
    Outline first(left);
    Outline second(right);
    if (line.empty())
        return;
    if (line.size() == 1) {
        BuildDot(first, At(line[0]), shape);
        if (!shape.open)
            second.Add({});
        return;
    }
    if (!shape.open) {
        Side(line, joins, shape, true).Build(first, false);
        Side(line, joins, shape, false).Build(second, false);
        return;
    }
    const size_t last = line.size() - 1;
    AddCap(first, At(line[0]), -Normal(line[0], line[1], shape.half_width), shape);
    Side(line, joins, shape, true).Build(first, true);
    AddCap(first, At(line[last]), Normal(line[last - 1], line[last], shape.half_width), shape);
    Side(line, joins, shape, false).Build(second, true);
    first.Add(At(line[last]) + -Normal(line[last - 1], line[last], shape.half_width));
    first.AddReversed(right);
    right.clear();
}

void vwd_worklists_reserve(vwd_worklists& work, size_t n) {
    if (work.spare.size() < n)
        work.spare.resize(n);
    for (auto& list : work.spare)
        list.clear();
}
