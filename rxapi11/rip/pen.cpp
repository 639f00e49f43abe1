#include "rxapi11/rip/pen.h"

#include "rxapi11/rip/state.h"

#include <cmath>

namespace {

constexpr double pi = 3.14159265358979323846;

rip_point to_float(rip_double_point p) {
    return {float(p.x), float(p.y)};
}

rip_double_point place(Core& core, const rip_pen& pen, double x, double y, bool relative) {
    const rip_matrix& matrix = rip_current_matrix(core);
    if (!relative)
        return rip_map(matrix, x, y);
    const rip_double_point moved = rip_map_vector(matrix, x, y);
    return {pen.point.x + moved.x, pen.point.y + moved.y};
}

void start_edge(rip_pen& pen) {
    if (!pen.edge_started) {
        pen.builder.move_to(to_float(pen.point));
        pen.edge_started = true;
    }
}

void line_to(rip_pen& pen, rip_double_point p) {
    start_edge(pen);
    pen.builder.line_to(to_float(p));
    pen.point = p;
}

void curve_to(rip_pen& pen, const rip_curve_points& c) {
    start_edge(pen);
    pen.builder.curve_to(to_float(c.control1), to_float(c.control2), to_float(c.end));
    pen.point = c.end;
}

} // namespace

rip_pen& rip_current_pen(Core& core) {
    return core.state<rip_pen>();
}

bool rip_move(Core& core, double x, double y, bool relative) {
    rip_pen& pen = rip_current_pen(core);
    if (relative && !pen.has_point)
        return error_issue(core, 1202009);
    if (pen.edge_started)
        pen.builder.end_edge(true);
    pen.edge_started = false;
    pen.point = place(core, pen, x, y, relative);
    pen.has_point = true;
    return true;
}

bool rip_line(Core& core, double x, double y, bool relative) {
    rip_pen& pen = rip_current_pen(core);
    if (!pen.has_point)
        return error_issue(core, 1202009);
    line_to(pen, place(core, pen, x, y, relative));
    return true;
}

bool rip_curve(Core& core, const rip_curve_points& points, bool relative) {
    rip_pen& pen = rip_current_pen(core);
    if (!pen.has_point)
        return error_issue(core, 1202009);
    const auto placed = [&](rip_double_point p) { return place(core, pen, p.x, p.y, relative); };
    curve_to(pen, {placed(points.control1), placed(points.control2), placed(points.end)});
    return true;
}

void rip_draw_arc(Core& core, const rip_arc& arc) {
    rip_pen& pen = rip_current_pen(core);
    const rip_matrix& matrix = rip_current_matrix(core);
    // Falling angles are rising ones on the mirrored circle.
    const double mirror = arc.falling ? -1 : 1;
    double from = mirror * arc.start;
    double to = mirror * arc.end;
    if (to < from)
        to += 2 * pi * std::ceil((from - to) / (2 * pi));
    // Nobody sees whether an arc goes round a hundred times or a billion times.
    constexpr double longest = 100 * 2 * pi;
    if (to - from > longest)
        to = from + longest + std::fmod(to - from, 2 * pi);

    const auto on_circle = [&](double angle, double along) {
        const double x = std::cos(angle), y = std::sin(angle);
        return rip_map(matrix, arc.x + arc.radius * (x - along * y),
                       arc.y + mirror * arc.radius * (y + along * x));
    };
    const rip_double_point start = on_circle(from, 0);
    if (!pen.has_point)
        pen.point = start;
    pen.has_point = true;
    start_edge(pen);
    if (pen.point != start)
        line_to(pen, start);

    while (from < to) {
        const double next = to - from > pi / 2 ? from + pi / 2 : to;
        const double reach = 4.0 / 3 * std::tan((next - from) / 4);
        curve_to(pen, {on_circle(from, reach), on_circle(next, -reach), on_circle(next, 0)});
        from = next;
    }
}

bool rip_rect(Core& core, double width, double height) {
    return rip_line(core, width, 0, true) && rip_line(core, 0, height, true) &&
           rip_line(core, -width, 0, true) && rip_end_edge(core, false);
}

bool rip_end_edge(Core& core, bool open) {
    rip_pen& pen = rip_current_pen(core);
    if (!pen.has_point)
        return false;
    start_edge(pen);
    pen.builder.end_edge(open);
    pen.has_point = false;
    pen.edge_started = false;
    return true;
}

Ref<const rip_path> rip_take_path(Core& core) {
    rip_end_edge(core, true);
    return rip_current_pen(core).builder.take();
}
