#include "rxapi11/bi/blend.h"

#include <algorithm>
#include <cmath>

static bi_axis make_axis(const std::optional<bi_ends>& ends, int first_slot, int slots,
                         int32_t first_column, int32_t end_column, float tolerance,
                         int32_t first_row) {
    bi_axis axis;
    if (!ends)
        return axis;
    axis.first_slot = first_slot;
    axis.slots = slots;
    float largest = 0;
    for (int i = 0; i < slots; i++) {
        axis.first[size_t(first_slot + i)] = ends->first[size_t(i)];
        axis.last[size_t(first_slot + i)] = ends->last[size_t(i)];
        largest = std::max(largest, std::fabs(ends->last[size_t(i)] - ends->first[size_t(i)]));
    }

    double dx = double(ends->to.x) - ends->from.x;
    double dy = double(ends->to.y) - ends->from.y;
    double length2 = dx * dx + dy * dy;
    if (length2 <= 1e-16) {
        axis.kind = bi_axis::step;
        auto switch_row = int32_t(std::floor((double(ends->from.y) + ends->to.y + 1) / 2));
        axis.rows_past_switch = first_row - switch_row;
        return axis;
    }
    axis.row_step = dy / length2;
    double to_row = first_row + 0.5 - ends->from.y;
    if (length2 * tolerance > largest * std::fabs(dx) * (end_column - first_column)) {
        axis.kind = bi_axis::row_constant;
        double middle = (double(first_column) + end_column) / 2;
        axis.parameter = dx * (middle - ends->from.x) / length2 + axis.row_step * to_row;
        return axis;
    }
    axis.kind = bi_axis::linear;
    axis.column_step = dx / length2;
    axis.columns_per_unit = length2 / dx;
    axis.parameter = to_row * dy / length2 + (0.5 - ends->from.x) * dx / length2;
    return axis;
}

static void put_values(const bi_axis& axis, double parameter, bi_span_point& point) {
    for (int i = axis.first_slot; i < axis.first_slot + axis.slots; i++) {
        float first = axis.first[size_t(i)];
        float last = axis.last[size_t(i)];
        point.values[size_t(i)] = parameter <= 0   ? first
                                  : parameter >= 1 ? last
                                                   : float(first + parameter * (last - first));
    }
}

// The parameter of an axis that has one value for the whole row.
static double row_parameter(const bi_axis& axis) {
    if (axis.kind == bi_axis::step)
        return axis.rows_past_switch < 0 ? 0 : 1;
    return axis.parameter;
}

// Fills the points of one axis along the columns [begin, end) and answers how many there are.
template <typename Points>
static int axis_points(const bi_axis& axis, Points& points, int32_t begin, int32_t end) {
    if (axis.kind != bi_axis::linear) {
        double parameter = row_parameter(axis);
        put_values(axis, parameter, points[0]);
        put_values(axis, parameter, points[1]);
        points[0].x = begin;
        points[1].x = end;
        return 2;
    }

    double at_begin = axis.parameter + begin * axis.column_step;
    double at_last = axis.parameter + (end - 1) * axis.column_step;
    int count = 0;
    auto add = [&](double parameter, int32_t x) {
        put_values(axis, parameter, points[size_t(count)]);
        points[size_t(count++)].x = x;
    };
    add(at_begin, begin);
    bool outside = (at_begin <= 0 && at_last <= 0) || (at_begin >= 1 && at_last >= 1);
    if (outside) {
        add(at_last, end);
        return count;
    }
    // The columns where the blend starts and ends, as far as they lie inside the span.
    auto crosses = [&](double parameter) {
        return std::min(at_begin, at_last) < parameter && parameter < std::max(at_begin, at_last);
    };
    auto column_at = [&](double parameter) {
        return int32_t(std::floor((parameter - axis.parameter) * axis.columns_per_unit + 0.5));
    };
    const double left_end = axis.column_step > 0 ? 0 : 1;
    const double right_end = 1 - left_end;
    const bool starts = crosses(left_end);
    const bool ends = crosses(right_end);
    int32_t first = starts ? column_at(left_end) : begin;
    int32_t last = ends ? column_at(right_end) : end;
    if (starts && ends && last <= first) {
        // Shorter than a pixel: the values change where the middle of the blend lies.
        last = int32_t(std::floor((0.5 - axis.parameter) * axis.columns_per_unit + 1));
        first = last - 1;
    }
    if (starts && first > begin)
        add(left_end, first);
    // Without a point of its own the end would become a ramp over the rest of the span.
    last = std::max(last, points[size_t(count - 1)].x + 1);
    if (ends && last < end)
        add(right_end, last);
    add(at_last, end);
    return count;
}

bi_blend::bi_blend(const std::optional<bi_ends>& colour, const std::optional<bi_ends>& opacity,
                   int32_t first_column, int32_t end_column, float tolerance, int32_t first_row)
    : colour_axis(make_axis(colour, 0, 3, first_column, end_column, tolerance, first_row)),
      opacity_axis(make_axis(opacity, 3, 1, first_column, end_column, tolerance, first_row)),
      points{} {
    bool same_course = colour && opacity && colour_axis.kind == opacity_axis.kind &&
                       colour->from == opacity->from && colour->to == opacity->to;
    if (same_course) {
        colour_axis.first[3] = opacity_axis.first[3];
        colour_axis.last[3] = opacity_axis.last[3];
        colour_axis.slots = 4;
        opacity_axis.kind = bi_axis::none;
    }
}

std::span<const bi_span_point> bi_blend::span_colors(int32_t x, int32_t count) {
    int32_t end = x + count;
    int used = 0;
    if (colour_axis.kind == bi_axis::linear && opacity_axis.kind == bi_axis::linear) {
        Points colour{}, opacity{};
        axis_points(colour_axis, colour, x, end);
        axis_points(opacity_axis, opacity, x, end);
        used = merge(colour, opacity, end);
    } else {
        bool by_opacity = colour_axis.kind == bi_axis::none || opacity_axis.kind == bi_axis::linear;
        const bi_axis& along = by_opacity ? opacity_axis : colour_axis;
        const bi_axis& constant = by_opacity ? colour_axis : opacity_axis;
        used = axis_points(along, points, x, end);
        if (constant.kind != bi_axis::none) {
            for (int i = 0; i < used; i++)
                put_values(constant, row_parameter(constant), points[size_t(i)]);
        }
    }
    return {points.data(), size_t(used)};
}

// Both lists run over the same columns; the result has the points of both.
int bi_blend::merge(const Points& colour, const Points& opacity, int32_t end) {
    auto between = [](const bi_span_point* next, int32_t x, size_t slot) {
        const bi_span_point& a = next[-1];
        const bi_span_point& b = next[0];
        return a.values[slot] +
               float(x - a.x) / float(b.x - a.x) * (b.values[slot] - a.values[slot]);
    };
    const bi_span_point* c = colour.data();
    const bi_span_point* o = opacity.data();
    int used = 0;
    while (true) {
        bi_span_point& point = points[size_t(used++)];
        point.x = std::min(c->x, o->x);
        for (size_t slot = 0; slot < 3; slot++)
            point.values[slot] = c->x == point.x ? c->values[slot] : between(c, point.x, slot);
        point.values[3] = o->x == point.x ? o->values[3] : between(o, point.x, 3);
        if (point.x == end)
            return used;
        c += c->x == point.x;
        o += o->x == point.x;
    }
}

void bi_blend::next_row() {
    for (bi_axis* axis : {&colour_axis, &opacity_axis}) {
        axis->parameter += axis->row_step;
        axis->rows_past_switch++;
    }
}
