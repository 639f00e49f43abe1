// Building paths and reading them back.
#include "rxapi11/api/gob.h"
#include "rxapi11/api/guard.h"
#include "rxapi11/rip/pen.h"
#include "rxapi11/rip/state.h"

namespace {

// From the device back to the page; nothing with an error pending.
std::optional<rip_matrix> to_page(Core& core) {
    const auto inverse = rip_inverse(rip_current_matrix(core));
    if (!inverse)
        error_issue(core, 1202010);
    return inverse;
}

// Writes an edge as curves: for each segment its start and two control points, then the last end.
void write_points(const rip_edge& edge, size_t segments, const rip_matrix& matrix, double* out) {
    const auto write = [&](rip_point p) {
        const rip_double_point mapped = rip_map(matrix, p.x, p.y);
        *out++ = mapped.x;
        *out++ = mapped.y;
    };
    const rip_point* p = edge.points().data();
    for (rip_segment segment : edge.segments().first(segments)) {
        const bool curve = segment == rip_segment::cubic;
        write(p[0]);
        write(curve ? p[1] : p[0]);
        write(curve ? p[2] : p[1]);
        p += curve ? 3 : 1;
    }
    write(*p);
}

} // namespace

int RX_move(double x, double y) {
    return exported([&](Core& core) { return rip_move(core, x, y); });
}
int RX_rmove(double dx, double dy) {
    return exported([&](Core& core) { return rip_move(core, dx, dy, true); });
}
int RX_line(double x, double y) {
    return exported([&](Core& core) { return rip_line(core, x, y); });
}
int RX_rline(double dx, double dy) {
    return exported([&](Core& core) { return rip_line(core, dx, dy, true); });
}
int RX_curve(double x1, double y1, double x2, double y2, double x3, double y3) {
    return exported([&](Core& core) { return rip_curve(core, {{x1, y1}, {x2, y2}, {x3, y3}}); });
}
int RX_rcurve(double dx1, double dy1, double dx2, double dy2, double dx3, double dy3) {
    return exported([&](Core& core) {
        return rip_curve(core, {{dx1, dy1}, {dx2, dy2}, {dx3, dy3}}, true);
    });
}
int RX_arc(double cx, double cy, double radius, double start, double end, int backwards) {
    return exported([&](Core& core) {
        rip_draw_arc(core, {cx, cy, radius, start, end, backwards != 0});
        return true;
    });
}
int RX_rect(double x, double y, double width, double height) {
    return exported([&](Core& core) { return rip_move(core, x, y) && rip_rect(core, width, height); });
}
int RX_end_edge(int open) {
    // Only the low byte of the flag counts.
    return exported([&](Core& core) { return rip_end_edge(core, (open & 0xFF) != 0); });
}

RX_Gob* RX_path() {
    return exported([](Core& core) { return make_counted<RX_Gob>(rip_take_path(core)).release(); });
}

RX_Gob* RX_reverse_path(RX_Gob* gob) {
    const auto material = Ref<RX_Gob>::adopt(gob);
    return exported([&](Core& core) -> RX_Gob* {
        if (!material)
            return nullptr;
        if (!material->path()) {
            error_issue(core, 1201007);
            return nullptr;
        }
        return make_counted<RX_Gob>(rip_path_reverse(**material->path())).release();
    });
}

int RX_current_point(float* x, float* y) {
    return exported([&](Core& core) {
        const rip_pen& pen = rip_current_pen(core);
        if (!pen.has_point)
            return error_issue(core, 1202009);
        const auto matrix = to_page(core);
        if (!matrix)
            return false;
        const rip_double_point point = rip_map(*matrix, pen.point.x, pen.point.y);
        *x = float(point.x);
        *y = float(point.y);
        return true;
    });
}

int RX_edges(RX_Gob* gob, int* count, int* open, int* segments, double** points) {
    return exported([&](Core& core) {
        const auto matrix = to_page(core);
        if (!matrix)
            return false;
        if (!gob || !gob->path())
            return error_issue(core, 1201005);
        const auto& edges = (*gob->path())->edges;
        *count = int(edges.size());
        for (size_t i = 0; i < edges.size(); i++) {
            const rip_edge& edge = *edges[i];
            // The line that only closes an open edge is not the client's.
            const size_t shown = edge.segments().size() - (edge.open && edge.added_line);
            if (open)
                open[i] = edge.open;
            if (segments)
                segments[i] = int(shown);
            if (points)
                write_points(edge, shown, *matrix, points[i]);
        }
        return true;
    });
}
