#include "rxapi11/ssc/path_scanner.h"

#include <algorithm>

ssc_edge_table ssc_cull_edges(const rip_path& path, float margin, const rip_box* box) {
    ssc_edge_table table;
    table.reserve(path.edges.size());
    for (const Ref<const rip_edge>& edge : path.edges) {
        const rip_box& b = edge->box;
        if (box && (b.x0 - margin >= box->x1 || b.x1 + margin <= box->x0 ||
                    b.y0 - margin >= box->y1 || b.y1 + margin <= box->y0))
            continue;
        table.push_back({edge, ssc_floor(b.y0 - margin)});
    }
    const auto higher = [](const ssc_sorted_edge& a, const ssc_sorted_edge& b) {
        return a.first_row < b.first_row;
    };
    if (!std::is_sorted(table.begin(), table.end(), higher))
        std::stable_sort(table.begin(), table.end(), higher);
    return table;
}

ssc_outlines::ssc_outlines(Core& core, const ssc_path_shape& shape, bool as_they_are)
    : state(core.state<ssc_state>()), edges(*shape.edges), flatness(shape.flatness),
      offset(shape.offset), row_offset(ssc_floor(shape.offset.y)), as_they_are(as_they_are) {
    if (shape.draw_style == rip_draw_style::stroked) {
        pen = ssc_stroke_setup(*shape.stroke, shape.flatness);
        pen->core = &core;
        if (shape.painted)
            ssc_limit_stroke(*pen, *shape.painted);
    }
}

namespace {

// Wild matrices and pens take points beyond all numbers. An outline with such a point has no inside
// that could be painted, and the scanners count on numbers.
struct FiniteOutlines final : ssc_outline_sink {
    explicit FiniteOutlines(ssc_outline_sink& sink) : sink(sink) {}
    void outline(std::span<const rip_point> points) override {
        const auto finite = [](rip_point p) { return std::isfinite(p.x) && std::isfinite(p.y); };
        if (std::ranges::all_of(points, finite))
            sink.outline(points);
    }
    ssc_outline_sink& sink;
};

} // namespace

void ssc_outlines::take_until(int32_t row, ssc_outline_sink& receiver) {
    FiniteOutlines sink(receiver);
    for (; position < edges.size() && edges[position].first_row <= row - row_offset; position++) {
        const rip_edge& edge = *edges[position].edge;
        if (edge.points().empty())
            continue;
        if (as_they_are) {
            sink.outline(edge.points().first(edge.segments().size() + 1));
        } else if (pen) {
            ssc_stroke_edge(edge, *pen, offset, state.strokes, sink);
        } else {
            ssc_vectorise_edge(edge, flatness, offset, state.outline);
            sink.outline(state.outline);
        }
    }
}

bool ssc_check_shape(Core& core, const ssc_path_shape& shape) {
    if (shape.draw_style != rip_draw_style::stroked || ssc_can_stroke(shape.stroke->matrix))
        return true;
    return error_issue(core, 1301099);
}

ssc_path_scanner::ssc_path_scanner(Core& core, const ssc_path_shape& shape, int32_t samples,
                                   bool as_they_are)
    : state(core.state<ssc_state>()), shape(shape), samples(std::max(samples, 1)),
      row(shape.start_row), outlines(core, shape, as_they_are),
      sides(this->samples, shape.start_row) {}

ssc_path_scanner_ptr ssc_path_scanner_new(Core& core, const ssc_path_shape& shape,
                                          int32_t samples) {
    if (!ssc_check_shape(core, shape))
        return nullptr;
    return ssc_path_scanner_ptr(new ssc_path_scanner(core, shape, samples, false));
}

ssc_path_scanner_ptr ssc_blend_path_scanner_new(Core& core, const ssc_path_shape& shape) {
    return ssc_path_scanner_ptr(new ssc_path_scanner(core, shape, 1, true));
}

void ssc_path_scanner_free(ssc_path_scanner* scanner) {
    delete scanner;
}

void ssc_edges_step(ssc_path_scanner& scanner, ssc_span_buffer& spans) {
    struct Sink final : ssc_outline_sink {
        explicit Sink(ssc_sides& sides) : sides(sides) {}
        void outline(std::span<const rip_point> points) override { sides.add(points); }
        ssc_sides& sides;
    } sink(scanner.sides);
    scanner.outlines.take_until(scanner.row, sink);
    scanner.sides.sort_new();
    for (ssc_span_list& list : spans.make_room(size_t(scanner.samples)))
        scanner.sides.walk(list);
    scanner.row++;
}

void ssc_path_scanner_step(ssc_path_scanner& scanner, ssc_span_buffer& spans) {
    const ssc_path_shape& shape = scanner.shape;
    ssc_edges_step(scanner, spans);
    ssc_apply_fill_rule(shape.draw_style, spans.in_use());
    if (shape.range)
        ssc_clip_span_buffer_range(shape.range->x_min, shape.range->x_max, spans);
    if (shape.clips)
        ssc_clip_span_buffer(*shape.clips, spans);
}

ssc_runs ssc_scanner_first_runs(ssc_path_scanner& scanner) {
    ssc_span_buffer& spans = scanner.state.spans;
    ssc_path_scanner_step(scanner, spans);
    ssc_runs_keep_thin(spans.in_use()[0], scanner.runs);
    return scanner.runs;
}

ssc_runs ssc_scanner_centre_runs(ssc_path_scanner& scanner) {
    ssc_span_buffer& spans = scanner.state.spans;
    ssc_path_scanner_step(scanner, spans);
    ssc_runs_centre(spans.in_use()[0], scanner.runs);
    return scanner.runs;
}
