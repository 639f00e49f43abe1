// What the sections of a job do to the device and its pages. The scripts inside are run by parse.h.
//
// Functions answer false with an error pending.
#pragma once

#include "rxapi11/rip/device.h"
#include "rxapi11/rip/node.h"
#include "rxapi11/rip/pen.h"

struct rx_job {
    std::string device; // chosen by a section; it opens when the document begins
    std::string wanted; // what the job asked for, found or not
    // Depth of the sections. Files that scripts make for the job vanish with their section.
    int level = 0;
    std::vector<rip_pen> outer_pens; // of the pages around the current subpage
};
rx_job& rx_current_job(Core& core);

bool rx_start_job(Core& core);
// Ends the job and closes its device, also one that the client opened.
bool rx_end_job(Core& core);
bool rx_drop_job(Core& core); // the same without a device that was only chosen

// The sections "device" and "device_class" tell by `applies` whether their text is to be run.
bool rx_choose_device(Core& core, const std::string& argument, bool& applies);
bool rx_choose_device_class(Core& core, const std::string& argument, bool& applies);
// Opens the chosen device over the area that the argument gives as four numbers, unless one is
// open.
bool rx_open_job_device(Core& core, const std::string& argument);

bool rx_begin_page(Core& core, const std::string& name);
bool rx_end_page(Core& core, const rip_node_ref& page);
void rx_begin_subpage(Core& core);
bool rx_end_subpage(Core& core);

// The whole page in white, as pages and subpages begin.
rip_node_ref rx_initial_page_gob(Core& core, float opacity);
// Renders a drawing as a page of the current device.
bool rx_render_page(Core& core, const rip_node_ref& page);
