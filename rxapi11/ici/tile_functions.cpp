// Drawing tiles in the middle of a page.
#include "rxapi11/ici/functions.h"
#include "rxapi11/lr/tile_page.h"

namespace {

using ici::Call;
using ici::Value;

Value new_tile(Call& call) {
    double width, height;
    call.take("nn", width, height);
    need(call, rx_begin_tile(core_of(call), width, height));
    return {};
}

// The tile ends also when its drawing cannot be rendered.
Value render_tile(Call& call) {
    call.take("o");
    Core& core = core_of(call);
    if (!rx_draws_tile(core))
        rx_fail(core, 202009);
    rip_node_ref drawing;
    try {
        drawing = rx_object_to_gob(call.ici, call[0]);
    } catch (...) {
        rx_end_tile(core, nullptr);
        throw;
    }
    if (drawing->not_colour_data) {
        error_issue(core, 1301154);
        drawing = nullptr;
    }
    return rx_make_object(call.ici, need(call, rx_end_tile(core, drawing)));
}

constexpr rx_function table[] = {{"new_tile", new_tile}, {"render_tile", render_tile}};

} // namespace

constinit const std::span<const rx_function> tile_functions = table;
