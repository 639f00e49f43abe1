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
    return exported(
        [&](Core& core) { return rip_move(core, x, y) && rip_rect(core, width, height); });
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
            const std::vector<double> curves = rip_edge_curves(*edges[i], *matrix);
            if (open)
                open[i] = edges[i]->open;
            if (segments)
                segments[i] = int(curves.size() / 6);
            if (points)
                std::ranges::copy(curves, points[i]);
        }
        return true;
    });
}
