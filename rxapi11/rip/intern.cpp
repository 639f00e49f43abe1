// Equal paints are one object each, so that the passes over a page compare them by their addresses.
#include "rxapi11/general/interning.h"
#include "rxapi11/rip/paint.h"

namespace {

struct PaintTraits {
    static size_t hash(const rip_paint& p) {
        InternHash hash;
        hash.add(uint32_t(p.colour_kind)).add(uint32_t(p.opacity_kind));
        hash.add(p.colour[0])
            .add(p.colour[1])
            .add(p.colour[2])
            .add(p.colour_from)
            .add(p.opacity)
            .add(p.opacity_from);
        return hash.add(p.tile_origin).value();
    }

    static bool equal(const rip_paint& a, const rip_paint& b) {
        return a.colour_kind == b.colour_kind && a.opacity_kind == b.opacity_kind &&
               a.colour_space == b.colour_space && a.colour == b.colour &&
               a.end_colour == b.end_colour && a.colour_from == b.colour_from &&
               a.colour_to == b.colour_to && a.opacity == b.opacity &&
               a.end_opacity == b.end_opacity && a.opacity_from == b.opacity_from &&
               a.opacity_to == b.opacity_to && a.tile == b.tile && a.tile_origin == b.tile_origin;
    }

    // Resets what the paint's kinds do not use, so that it cannot tell equal paints apart.
    static void normalize(rip_paint& p) {
        const auto colour = p.colour_kind, opacity = p.opacity_kind;
        if (colour == rip_paint_kind::tile) {
            p.colour_space = 0;
            p.colour = {};
        } else {
            p.tile = nullptr;
            p.tile_origin = {};
        }
        if (colour == rip_paint_kind::flat || colour == rip_paint_kind::tile)
            p.end_colour = {};
        if (colour != rip_paint_kind::blend)
            p.colour_from = p.colour_to = {};
        if (opacity == rip_paint_kind::tile)
            p.opacity = 1;
        if (opacity == rip_paint_kind::flat || opacity == rip_paint_kind::tile)
            p.end_opacity = 1;
        if (opacity != rip_paint_kind::blend)
            p.opacity_from = p.opacity_to = {};
    }
};

using PaintTable = InternTable<rip_paint, PaintTraits>;

} // namespace

Ref<const rip_paint> rip_intern_paint(Core& core, const rip_paint& paint) {
    return core.state<PaintTable>().find_or_add(paint);
}

void rip_purge_paints(Core& core) {
    core.state<PaintTable>().purge();
}
