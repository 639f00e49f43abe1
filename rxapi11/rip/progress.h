// The client's progress callback, which is also how it stops the work of one thread.
//
// The rows of a page tell each percentage. Scripts, tiles and decoders have none to tell, and may
// take any time: while they run, `Core::aborted` repeats the last report every few milliseconds.
#pragma once

#include "rxapi11/general/core.h"

// Takes the percentage that is done and the page's text; 0 stops the work.
using rip_progress = int (*)(int percent, const char* text);

// Installs the callback of the calling thread's renders, none for no reports.
void rip_set_progress(Core& core, rip_progress callback);
// A page, or the part of a job before its first page, begins at 0 percent.
void rip_start_progress(Core& core, const std::string& text);
bool rip_reports_progress(Core& core);
// Reports a percentage, limited to 0 to 100. False with error 100001 when the client wants to stop.
bool rip_report_progress(Core& core, int percent, const char* text);
