#include "rxapi11/lr/page.h"

#include "rxapi11/lr/render.h"
#include "rxapi11/rip/device.h"

namespace {

// Takes the page to the device's colours. A device that makes its inks from "Lab" gets "Lab" as it
// is, and so does a tile, which becomes paint of another page.
bool convert_page(Core& core, const pri_device& device, rip_node_ref& page, bool& converted) {
    converted = false;
    if (device.colour_mode == pri_colour_mode::tile)
        return true;
    const bool as_it_is = device.colour_mode == pri_colour_mode::separates_itself &&
                          csc_render_space_index(core) == csc_lab;
    Ref<csc_map> map;
    if (!csc_get_device_map(core, map, converted, !as_it_is))
        return false;
    if (map)
        page = rip_node_new_cmap(core, std::move(page), std::move(map), false);
    return true;
}

} // namespace

bool rx_render_page_gob(Core& core, const rip_node_ref& page) {
    if (!rip_current_device(core))
        return error_issue(core, 202008, "");
    pri_device& device = *rip_current_device(core);
    if (device.colour_mode != pri_colour_mode::tile && !rip_is_page_wanted(core))
        return true;
    rip_node_ref converted_page = page;
    bool converted = false;
    if (!convert_page(core, device, converted_page, converted))
        return false;
    const auto list = sur_build_render_list(core, *converted_page, device);
    return list &&
           lr_render_page(core, *list, device, converted, rip_current_pages(core).page_name);
}
