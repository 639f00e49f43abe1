// How a client gets its print component, with or without an installation.
#pragma once

#include "printcom/printcom.h"

// The registered one, else that in the program folder. REGDB_E_CLASSNOTREG when there is neither.
platform::HRESULT CreatePrintComponent(platform::ObjectRef& component);
