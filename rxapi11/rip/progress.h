// The client's progress callback.
#pragma once

#include "rxapi11/general/core.h"

// Takes the percentage that is done and the page's text; 0 stops the work.
using rip_progress = int (*)(int percent, const char* text);

// Installs the callback of the calling thread's renders, none for no reports, and answers the one
// before it.
rip_progress rip_set_progress(Core& core, rip_progress callback);
bool rip_reports_progress(Core& core);
// Reports a percentage, limited to 0 to 100. False with error 100001 when the client wants to stop.
bool rip_report_progress(Core& core, int percent, const char* text);
