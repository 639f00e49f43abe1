// Raster operations of three operands.
#include "rxapi11/rip/ternary.h"

#include "rxapi11/api/gob.h"
#include "rxapi11/api/guard.h"

RX_Gob* RX_composite_ternary(int code, RX_Gob* source, RX_Gob* pattern, RX_Gob* destination) {
    const auto s = Ref<RX_Gob>::adopt(source), p = Ref<RX_Gob>::adopt(pattern);
    auto d = Ref<RX_Gob>::adopt(destination);
    return exported([&](Core& core) -> RX_Gob* {
        const uint8_t operation = rip_ternary_in_code(code);
        if (operation == 0xAA) // Leaves the destination as it is.
            return d.release();
        const auto material = [](const Ref<RX_Gob>& gob) {
            return gob ? gob->payload : rip_material(rip_node_ref());
        };
        rip_node_ref node = rip_composite_ternary(core, operation, material(s), material(p),
                                                  material(d), working_space(core));
        return node ? make_counted<RX_Gob>(std::move(node)).release() : nullptr;
    });
}
