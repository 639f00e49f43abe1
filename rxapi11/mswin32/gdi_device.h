// The device "gdi_print": one print job for each time that it is opened. Its argument may be the
// address of a print-dialog record.
//
// A page is rendered at the resolution that the job asks for and stretched to the printer's dots. A
// job that fails or is stopped, also between two pages, is taken back from the printer.
#pragma once

#include "rxapi11/general/core.h"

bool gdipri_register(Core& core);
