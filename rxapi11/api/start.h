// Start and end of the library on a thread.
//
// Modules make what they need on first use, so starting means little more than registering the
// devices. A thread that never called RX_init is started by its first other call.
#pragma once

#include "rxapi11/general/core.h"

// The core of the calling thread, started.
Core& started_core();
