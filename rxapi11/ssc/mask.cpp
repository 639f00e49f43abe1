#include "rxapi11/ssc/mask.h"

#include "rxapi11/ssc/path_scanner.h"
#include "rxapi11/ssc/sweep.h"

bool ssc_make_mask(Core& core, const ssc_path_shape& shape, const ssc_area& area, ssc_mask& mask) {
    if (!ssc_check_shape(core, shape))
        return false;
    auto& memory = core.state<ssc_trace_memory>();
    struct Tracer final : ssc_outline_sink {
        Tracer(int32_t row, const ssc_area& area, ssc_trace_memory& memory)
            : row(row), tracer(row, area, memory) {}
        void outline(std::span<const rip_point> points) override { tracer.trace(points, row); }

        const int32_t row;
        ssc_tracer tracer;
    } all(shape.start_row, area, memory);
    ssc_outlines(core, shape, false).take_until(area.end_row, all);

    mask.pitch = ssc_mask::header + area.end_column - area.first_column;
    const auto rows = size_t(area.end_row - shape.start_row);
    mask.bytes.assign(rows * size_t(mask.pitch) + ssc_mask::padding, 0);
    ssc_sweep_mask(all.tracer, shape.start_row, shape.draw_style == rip_draw_style::odd_even,
                   core.state<ssc_sweep_work>(), mask);
    if (memory.room > ssc_trace_memory::usual_room)
        memory = {};
    return true;
}
