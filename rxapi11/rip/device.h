// The open output device and the page that is being made for it.
//
// While a tile is drawn, its device lies on top of the one that it was begun on.
#pragma once

#include "rxapi11/pri/device.h"
#include "rxapi11/rip/state.h"

#include <functional>
#include <memory>
#include <string>
#include <vector>

// Whether a page is to be rendered at all.
using rip_page_filter = std::function<bool(int32_t number, const std::string& name)>;

struct rip_pages {
    std::vector<std::unique_ptr<pri_device>> devices; // the last one is the current one
    int32_t page_number = 0;
    std::string page_name;                // goes to the device and to the progress callback
    std::vector<rip_page_filter> filters; // all of them have to agree
    Ref<const Counted> default_font;
};

rip_pages& rip_current_pages(Core& core);
// The current device, or none.
pri_device* rip_current_device(Core& core);
// Whether what is drawn now gets smooth edges.
bool rip_is_antialiased(Core& core);

// Opens a registered device and makes its colours known. The graphics state begins anew.
bool rip_open_device(Core& core, std::string_view name, bool with_pages, void* open_argument);
// Closes all devices and forgets the page filters, the path and the graphics state. False when the
// device failed to finish its work; true when none was open.
bool rip_close_device(Core& core);
// Graphics state, matrix and path as after opening the device.
void rip_clear_render_info(Core& core);

void rip_set_page(Core& core, int32_t number, std::string name);
bool rip_is_page_wanted(Core& core);
