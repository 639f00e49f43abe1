#include "rxapi11/rip/device.h"

#include "rxapi11/pri/registry.h"
#include "rxapi11/rip/pen.h"
#include "rxapi11/rip/progress.h"

#include <algorithm>

rip_pages& rip_current_pages(Core& core) {
    return core.state<rip_pages>();
}

pri_device* rip_current_device(Core& core) {
    const auto& devices = rip_current_pages(core).devices;
    return devices.empty() ? nullptr : devices.back().get();
}

bool rip_is_antialiased(Core& core) {
    const pri_device* device = rip_current_device(core);
    return device && device->antialias_samples > 0 && rip_current_gc(core).antialiased;
}

bool rip_open_device(Core& core, std::string_view name, bool with_pages, void* open_argument) {
    auto& devices = rip_current_pages(core).devices;
    devices.reserve(devices.size() + 1); // Once a device is open, it has to reach the list.
    auto device = pri_open_device(core, name, with_pages, open_argument);
    if (!device)
        return false;
    // Places on a page are single-precision numbers, which cannot tell pixels apart beyond this.
    constexpr int32_t largest_page = 1 << 24;
    if (device->width > largest_page || device->height > largest_page) {
        error_no_memory(core);
        device->close();
        return false;
    }
    bool known = false;
    try {
        known = csc_set_device_color_map(core, device->colour_space, device->colour_map);
    } catch (const std::exception& failure) {
        error_of_exception(core, failure);
    }
    devices.push_back(std::move(device));
    if (!known) {
        rip_close_device(core);
        return false;
    }
    rip_clear_render_info(core);
    return true;
}

bool rip_close_device(Core& core) {
    rip_pages& pages = rip_current_pages(core);
    bool complete = true;
    while (!pages.devices.empty()) {
        const auto device = std::move(pages.devices.back());
        pages.devices.pop_back();
        try {
            complete &= device->close();
        } catch (const std::exception& failure) {
            complete = error_of_exception(core, failure);
        }
    }
    pages = rip_pages();
    rip_current_pen(core) = rip_pen();
    rip_render_info_free(core);
    return complete;
}

void rip_clear_render_info(Core& core) {
    const pri_device* device = rip_current_device(core);
    rip_render_info_init(core, device ? device->matrix : rip_matrix(),
                         rip_current_pages(core).default_font);
    rip_current_pen(core) = rip_pen();
}

void rip_set_page(Core& core, int32_t number, std::string name) {
    rip_pages& pages = rip_current_pages(core);
    pages.page_number = number;
    pages.page_name = std::move(name);
    rip_start_progress(core, pages.page_name);
}

bool rip_is_page_wanted(Core& core) {
    const rip_pages& pages = rip_current_pages(core);
    return std::all_of(pages.filters.begin(), pages.filters.end(), [&](const auto& wants) {
        return wants(pages.page_number, pages.page_name);
    });
}
