// Drawing things, putting drawings together, and asking where they are.
#include "rxapi11/ici/clipart.h"
#include "rxapi11/ici/functions.h"
#include "rxapi11/ici/job.h"
#include "rxapi11/rip/state.h"
#include "rxapi11/sur/extent.h"

namespace {

using ici::Call;
using ici::Value;

Value gob(Call& call, rip_node_ref node) {
    return rx_make_object(call.ici, need(call, std::move(node)));
}

Value draw(Call& call) {
    call.take("o");
    return rx_object<const rip_node>(call[0])
               ? call[0]
               : rx_make_object(call.ici, rx_object_to_gob(call.ici, call[0]));
}

Value page_fill(Call& call) {
    call.take("");
    return gob(call, rip_draw_page(core_of(call)));
}

Value composite(Call& call) {
    std::string_view name;
    call.take("-s-", name);
    Core& core = core_of(call);
    const int32_t operation = rip_op_code(name);
    if (operation < 0)
        rx_fail(core, 1301147, name);
    const rip_node_ref first = rx_object_to_gob(call.ici, call[0]);
    const rip_node_ref second = rx_object_to_gob(call.ici, call[2]);
    return gob(call,
               rip_composite(core, first, operation, second, rip_current_gc(core).space.space));
}

// The largest x and y on the page, then the smallest.
Value corners(Call& call, const rip_matrix& to_page, const rip_box& extent) {
    const rip_double_box box = rip_map_box(to_page, extent);
    return call.ici.make_array({box.x1, box.y1, box.x0, box.y0});
}

// Both answer NULL for what paints nothing.
Value bounding_box(Call& call) {
    call.take("o");
    const rip_matrix to_page = page_matrix(call);
    const auto extent = rip_node_extent(*rx_object_to_gob(call.ici, call[0]), unbounded_box);
    if (!extent)
        return {};
    const bool infinite = *extent == unbounded_box;
    const Value result = call.ici.make_struct();
    call.ici.define(result, "infinite", infinite ? 1 : 0);
    if (!infinite)
        call.ici.define(result, "bounds", corners(call, to_page, *extent));
    return result;
}

Value drawing_area(Call& call) {
    call.take("o");
    const rip_matrix to_page = page_matrix(call);
    // Clip-art may be drawn before there is a device, and then there is no page either.
    const pri_device* device = rip_current_device(core_of(call));
    const rip_box page = {0, 0, device ? float(device->width) : 0,
                          device ? float(device->height) : 0};
    const auto extent = rip_node_extent(*rx_object_to_gob(call.ici, call[0]), page);
    return extent ? corners(call, to_page, *extent) : Value();
}

Value render(Call& call) {
    call.take("o");
    Core& core = core_of(call);
    need(call, rx_render_page(core, rx_object_to_gob(call.ici, call[0])));
    const int32_t next = rip_current_pages(core).page_number + 1;
    rip_set_page(core, next, std::to_string(next));
    return {};
}

Value clear_render_info(Call& call) {
    call.take("");
    rip_clear_render_info(core_of(call));
    return {};
}

Value number_pages_printed(Call& call) {
    call.take("");
    return int32_t(rip_current_device(core_of(call))->pages_printed());
}

Value load_clipart(Call& call) {
    std::string_view name;
    call.take("s", name);
    Core& core = core_of(call);
    // The drawing belongs to the page from now on and runs whenever the page wants.
    static_cast<rx_script&>(call.ici).may_write_files = false;
    ErrorsAside aside(core);
    const auto clipart = clipart_load(core, std::string(name), nullptr);
    if (!clipart) {
        if (core.errors.number == 601012)
            throw ici::Error("could not open \"" + std::string(name) + "\"");
        rx_fail(core);
    }
    return clipart->scope;
}

constexpr rx_function table[] = {
    {"draw", draw},
    {"d", draw},
    {"page_fill", page_fill},
    {"composite", composite},
    {"co", composite},
    {"gob_bounding_box", bounding_box},
    {"gob_drawing_area", drawing_area},
    {"render", render, 0, in_unstructured},
    {"clear_render_info", clear_render_info, 0, in_unstructured},
    {"number_pages_printed", number_pages_printed, 0, in_unstructured},
    {"load_clipart", load_clipart},
};

} // namespace

constinit const std::span<const rx_function> drawing_functions = table;
