// Drawing, composing, and asking where things paint.
#include "rxapi11/api/gob.h"
#include "rxapi11/api/guard.h"
#include "rxapi11/rip/device.h"
#include "rxapi11/rip/draw.h"
#include "rxapi11/sur/extent.h"

#include <algorithm>

namespace {

// The outlines of a path or a text, or nothing with an error pending.
Ref<const rip_path> outlines(Core& core, const RX_Gob& gob) {
    if (gob.path())
        return *gob.path();
    if (gob.text())
        return rip_text_to_path(**gob.text());
    error_issue(core, 1201043);
    return nullptr;
}

// Where the gob paints inside the limits, which are pixels: the largest x and y, then the smallest,
// in the page's coordinates; four zeros when it paints nothing. An answer as large as the limits is
// only told by `all`, when the caller asks for that.
bool area_of(Core& core, const RX_Gob& gob, const rip_box& limits, int* all, double* area) {
    const auto matrix = rip_inverse(rip_current_matrix(core));
    if (!matrix)
        return error_issue(core, 1202010);
    const rip_node_ref node = rip_draw(core, gob.payload);
    if (!node)
        return false;
    const auto extent = rip_node_extent(*node, limits);
    if (all) {
        *all = extent == limits;
        if (*all)
            return true;
    }
    std::fill_n(area, 4, 0.0);
    if (!extent)
        return true;
    const rip_double_box box = rip_map_box(*matrix, *extent);
    area[0] = box.x1;
    area[1] = box.y1;
    area[2] = box.x0;
    area[3] = box.y0;
    return true;
}

} // namespace

RX_Gob* RX_draw(RX_Gob* gob) {
    auto material = Ref<RX_Gob>::adopt(gob);
    return exported([&](Core& core) {
        if (!material || material->node())
            return material.release();
        return new_gob(rip_draw(core, material->payload));
    });
}

RX_Gob* RX_page_fill() {
    return exported([](Core& core) { return new_gob(rip_draw_page(core)); });
}

RX_Gob* RX_composite(RX_Gob* a, int operation, RX_Gob* b) {
    const auto first = Ref<RX_Gob>::adopt(a), second = Ref<RX_Gob>::adopt(b);
    return exported([&](Core& core) -> RX_Gob* {
        if (!first || !second)
            return nullptr;
        if (operation < RX_OP_OVER || operation > RX_OP_R2_WHITE) {
            error_issue(core, 1301147, operation);
            return nullptr;
        }
        const rip_node_ref source = rip_draw(core, first->payload);
        const rip_node_ref destination = source ? rip_draw(core, second->payload) : nullptr;
        if (!destination)
            return nullptr;
        return new_gob(rip_composite(core, source, operation, destination, working_space(core)));
    });
}

RX_Gob* RX_over(RX_Gob* a, RX_Gob* b) {
    return RX_composite(a, RX_OP_OVER, b);
}
RX_Gob* RX_in(RX_Gob* a, RX_Gob* b) {
    return RX_composite(a, RX_OP_IN, b);
}
RX_Gob* RX_out(RX_Gob* a, RX_Gob* b) {
    return RX_composite(a, RX_OP_OUT, b);
}
RX_Gob* RX_atop(RX_Gob* a, RX_Gob* b) {
    return RX_composite(a, RX_OP_ATOP, b);
}
RX_Gob* RX_xor(RX_Gob* a, RX_Gob* b) {
    return RX_composite(a, RX_OP_XOR, b);
}
RX_Gob* RX_plusc(RX_Gob* a, RX_Gob* b) {
    return RX_composite(a, RX_OP_PLUSC, b);
}
RX_Gob* RX_plusw(RX_Gob* a, RX_Gob* b) {
    return RX_composite(a, RX_OP_PLUSW, b);
}

RX_Gob* RX_concat_gobs(RX_Gob* a, RX_Gob* b) {
    const auto first = Ref<RX_Gob>::adopt(a), second = Ref<RX_Gob>::adopt(b);
    return exported([&](Core& core) -> RX_Gob* {
        if (!first || !second)
            return nullptr;
        if (first->text() && second->text())
            return make_counted<RX_Gob>(rip_text_concat(**first->text(), **second->text()))
                .release();
        const Ref<const rip_path> head = outlines(core, *first);
        const Ref<const rip_path> tail = head ? outlines(core, *second) : nullptr;
        return tail ? make_counted<RX_Gob>(rip_path_concat(*head, *tail)).release() : nullptr;
    });
}

RX_Gob* RX_inc_ref_gob(RX_Gob* gob) {
    return Ref<RX_Gob>(gob).release();
}

int RX_dec_ref_gob(RX_Gob* gob) {
    Ref<RX_Gob>::adopt(gob);
    return 1;
}

int RX_gob_bounding_box(RX_Gob* gob, int* unbounded_gob, double* box) {
    return exported(
        [&](Core& core) { return gob && area_of(core, *gob, unbounded_box, unbounded_gob, box); });
}

int RX_gob_drawing_area(RX_Gob* gob, double* box) {
    return exported([&](Core& core) {
        const pri_device* device = rip_current_device(core);
        const rip_box page = {0, 0, device ? float(device->width) : 0,
                              device ? float(device->height) : 0};
        return gob && area_of(core, *gob, page, nullptr, box);
    });
}
