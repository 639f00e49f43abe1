// Building paths, and looking at them.
#include "rxapi11/ici/functions.h"
#include "rxapi11/rip/pen.h"
#include "rxapi11/rip/state.h"

namespace {

using ici::Call;
using ici::Value;

enum Variant : intptr_t { absolute = 0, relative = 1 };

Value move(Call& call) {
    double x, y;
    call.take("nn", x, y);
    need(call, rip_move(core_of(call), x, y, call.native.variant == relative));
    return {};
}

Value line(Call& call) {
    Core& core = core_of(call);
    if (call.count() < 2)
        rx_fail(core, 1301151);
    if (call.count() % 2)
        rx_fail(core, 1301152);
    for (size_t i = 0; i < call.count(); i += 2) {
        const double x = number_at(call, i), y = number_at(call, i + 1);
        need(call, rip_line(core, x, y, call.native.variant == relative));
    }
    return {};
}

Value curve(Call& call) {
    Core& core = core_of(call);
    if (call.count() < 6)
        rx_fail(core, 1301149);
    if (call.count() % 6)
        rx_fail(core, 1301150);
    const auto point = [&](size_t i) {
        return rip_double_point{number_at(call, i), number_at(call, i + 1)};
    };
    for (size_t i = 0; i < call.count(); i += 6)
        need(call, rip_curve(core, {point(i), point(i + 2), point(i + 4)},
                             call.native.variant == relative));
    return {};
}

Value arc(Call& call) {
    rip_arc arc;
    call.take("nnnnn", arc.x, arc.y, arc.radius, arc.start, arc.end);
    arc.falling = call.native.variant;
    rip_draw_arc(core_of(call), arc);
    return {};
}

Value rectangle(Call& call) {
    Core& core = core_of(call);
    double x, y, width, height;
    if (call.count() > 2) {
        call.take("nnnn", x, y, width, height);
        need(call, rip_move(core, x, y));
    } else {
        call.take("nn", width, height);
    }
    need(call, rip_rect(core, width, height));
    return {};
}

Value end_edge(Call& call) {
    call.take("");
    rip_end_edge(core_of(call), call.native.variant); // without a current point nothing ends
    return {};
}

Value path(Call& call) {
    call.take("");
    return rx_make_object(call.ici, rip_take_path(core_of(call)));
}

Value reverse_path(Call& call) {
    call.take("o");
    return rx_make_object(call.ici, rip_path_reverse(*rx_argument<const rip_path>(call, 0)));
}

Value edges(Call& call) {
    call.take("o");
    const auto drawn = rx_argument<const rip_path>(call, 0);
    const rip_matrix matrix = page_matrix(call);
    const Value all = call.ici.make_array(drawn->edges.size());
    for (const auto& edge : drawn->edges) {
        const std::vector<double> numbers = rip_edge_curves(*edge, matrix);
        const Value coordinates = call.ici.make_array(numbers.size());
        for (double number : numbers)
            call.ici.push(coordinates, number);
        const Value one = call.ici.make_struct();
        call.ici.define(one, "open", edge->open ? 1 : 0);
        call.ici.define(one, "coords", coordinates);
        call.ici.push(all, one);
    }
    return all;
}

Value current_point(Call& call) {
    call.take("pp");
    const rip_pen& pen = rip_current_pen(core_of(call));
    if (!pen.has_point)
        rx_fail(core_of(call), 1202009);
    const rip_double_point point = rip_map(page_matrix(call), pen.point.x, pen.point.y);
    call.store(0, double(float(point.x)));
    call.store(1, double(float(point.y)));
    return {};
}

constexpr rx_function table[] = {
    {"move", move},
    {"rmove", move, relative},
    {"line", line},
    {"rline", line, relative},
    {"curve", curve},
    {"rcurve", curve, relative},
    {"arc_acw", arc},
    {"arc_cw", arc, 1},
    {"rect", rectangle},
    {"close_edge", end_edge},
    {"finish_edge", end_edge, 1},
    {"path", path},
    {"reverse_path", reverse_path},
    {"edges", edges},
    {"current_point", current_point},
    // Short names, for pages that draw a lot.
    {"m", move},
    {"rm", move, relative},
    {"l", line},
    {"rl", line, relative},
    {"c", curve},
    {"rc", curve, relative},
    {"ce", end_edge},
    {"fe", end_edge, 1},
    {"p", path},
};

} // namespace

constinit const std::span<const rx_function> path_functions = table;
