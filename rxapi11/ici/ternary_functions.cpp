// Raster operations of three operands.
#include "rxapi11/ici/functions.h"
#include "rxapi11/rip/ternary.h"

namespace {

using ici::Call;
using ici::Value;

// The operation by its name, its number, or a code that holds the number in bits 16 to 23.
uint8_t operation_at(Call& call, size_t index) {
    const Value& operation = call[index];
    if (operation.is(ici::Kind::String)) {
        const int32_t code = rip_ternary_code(operation.text());
        if (code < 0)
            rx_fail(core_of(call), 1301174, operation.text());
        return uint8_t(code);
    }
    const double number = number_at(call, index);
    if (!(number > -2147483649.0 && number < 4294967296.0))
        call.bad_argument(index);
    const auto code = int64_t(number);
    return code >= 0 && code <= 255 ? uint8_t(code) : rip_ternary_in_code(int32_t(code));
}

Value composite_ternary(Call& call) {
    if (call.count() < 4)
        call.bad_count(4);
    Core& core = core_of(call);
    const uint8_t operation = operation_at(call, 0);
    const rip_node_ref source = rx_object_to_gob(call.ici, call[1]);
    const rip_node_ref pattern = rx_object_to_gob(call.ici, call[2]);
    const rip_node_ref destination = rx_object_to_gob(call.ici, call[3]);
    return rx_make_object(
        call.ici, need(call, rip_composite_ternary(core, operation, source, pattern, destination,
                                                   rip_current_gc(core).space.space)));
}

constexpr rx_function table[] = {{"composite_ternary", composite_ternary}};

} // namespace

constinit const std::span<const rx_function> ternary_functions = table;
