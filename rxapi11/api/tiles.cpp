// Tiles: a piece of page that is drawn once and then fills shapes again and again.
#include "rxapi11/api/gob.h"
#include "rxapi11/api/guard.h"
#include "rxapi11/lr/tile_page.h"

int RX_new_tile(double width, double height) {
    return exported([&](Core& core) { return rx_begin_tile(core, width, height); });
}

tile_image* RX_render_tile(RX_Gob* gob) {
    return exported([&](Core& core) -> tile_image* {
        if (!rx_draws_tile(core)) {
            error_issue(core, 1202011);
            return nullptr;
        }
        const auto material = Ref<RX_Gob>::adopt(gob);
        rip_node_ref drawing = material ? rip_draw(core, material->payload) : nullptr;
        if (drawing && drawing->not_colour_data) {
            error_issue(core, 1202005);
            drawing = nullptr;
        }
        return rx_end_tile(core, drawing).release();
    });
}

int RX_drop_tile(tile_image* tile) {
    Ref<tile_image>::adopt(tile);
    return 1;
}
