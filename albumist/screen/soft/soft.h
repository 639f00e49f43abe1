// The software back end, as `vwd_installer` needs it.
#pragma once

#include "albumist/screen/backend.h"

bool vwd_soft_install(vwd_context& context, vwd_backend_table& table);
void vwd_soft_teardown(vwd_context& context);
