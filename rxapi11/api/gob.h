// Graphic objects as clients hold them.
//
// A bare pointer in the public header stands for one reference. Functions that use a gob up take it
// over at once, with `Ref<RX_Gob>::adopt`, so that every way out of them gives it back; a new gob
// leaves with `release`:
//
//     RX_Gob* RX_something(RX_Gob* gob) {
//         auto material = Ref<RX_Gob>::adopt(gob);
//         return exported([&](Core& core) { return something(core, material).release(); });
//     }
#pragma once

#include "rxapi11/rip/draw.h"
#include "rxapi11/rip/state.h"
#include "rxapi11/rxapi11.h"

#include <utility>

struct RX_Gob final : Counted {
    using Payload = rip_material;

    explicit RX_Gob(Payload payload) : payload(std::move(payload)) {}

    // What it holds, or nullptr when it is something else.
    const Ref<img_source>* image() const { return std::get_if<0>(&payload); }
    const Ref<const rip_path>* path() const { return std::get_if<1>(&payload); }
    const Ref<const rip_text>* text() const { return std::get_if<2>(&payload); }
    const rip_node_ref* node() const { return std::get_if<3>(&payload); }

    const Payload payload;
};

// A drawing for the client, or nothing when it failed.
inline RX_Gob* new_gob(rip_node_ref node) {
    return node ? make_counted<RX_Gob>(std::move(node)).release() : nullptr;
}

// The colour space in which operators and filters calculate: the one that colours are given in.
// Pages without a standard space of their own have nothing to convert from and stay as they are.
inline int32_t working_space(Core& core) {
    return csc_render_space_index(core) ? rip_current_gc(core).space.space : int32_t(csc_none);
}
