// Rendering a page: from its render list to rows of pixels on the device.
//
// The renderer goes down the page one scanline after the other. Objects whose rows begin become
// active, all active objects paint in order, objects whose rows are over leave.
#pragma once

#include "rxapi11/sur/list.h"

#include <string>

// Renders the page as often as the device asks for it. `converted` tells the device whether the
// rows will be in its own colours; `page_name` goes to the device and with each progress report.
// False with an error pending; the device was then told to abort a page that it had begun.
bool lr_render_page(Core& core, const sur_render_list& list, pri_device& device, bool converted,
                    const std::string& page_name);

// What the renderer is doing, for the library's status text; nothing below detail level 5.
std::string lr_status_text(Core& core, int detail);
