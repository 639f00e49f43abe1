#include "rxapi11/lr/tile_page.h"

#include "rxapi11/lr/page.h"
#include "rxapi11/rip/device.h"
#include "rxapi11/tile/device.h"

bool rx_begin_tile(Core& core, double width, double height) {
    const pri_device* parent = rip_current_device(core);
    if (!parent)
        return error_issue(core, 202008, "");
    auto device = tile_create(core, *parent, rip_current_matrix(core), width, height);
    if (!device)
        return false;
    rip_save_matrix(core);
    rip_gc_save(core);
    rip_set_matrix(core, device->matrix);
    rip_gc_default(core, 0);
    rip_current_pages(core).devices.push_back(std::move(device));
    return true;
}

bool rx_draws_tile(Core& core) {
    const pri_device* device = rip_current_device(core);
    return device && device->colour_mode == pri_colour_mode::tile;
}

namespace {

// The tile's device while it is rendered. In the end the page below goes on, whatever happened.
class LastTile {
public:
    explicit LastTile(Core& core) : core(core) {}
    ~LastTile() { end(); }
    LastTile(const LastTile&) = delete;

    // Nothing, with an error pending, when saves and restores do not match.
    Ref<tile_image> end() {
        if (ended)
            return nullptr;
        ended = true;
        auto& devices = rip_current_pages(core).devices;
        Ref<tile_image> tile = static_cast<tile_device&>(*devices.back()).tile;
        devices.pop_back();
        const bool states = rip_gc_restore(core);
        return rip_restore_matrix(core) && states ? tile : nullptr;
    }

private:
    Core& core;
    bool ended = false;
};

} // namespace

Ref<tile_image> rx_end_tile(Core& core, const rip_node_ref& drawing) {
    LastTile tile(core);
    return drawing && rx_render_page_gob(core, drawing) ? tile.end() : nullptr;
}
