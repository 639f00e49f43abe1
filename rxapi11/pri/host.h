// The library knows no printers and no windows. The program that hosts it lends its devices the few
// operations that they need, as tables of functions (RX_Host in the public header).
#pragma once

#include "rxapi11/rxapi11.h"

void pri_set_host(const RX_Host* host);
// Its tables are null until a host is set.
RX_Host pri_host();
