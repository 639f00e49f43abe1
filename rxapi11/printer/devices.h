// Each registers one device, and answers false with an error pending when it cannot.
#pragma once

struct Core;

bool pri_inkvop_register(Core& core);
bool pri_selex_register(Core& core);
bool pri_kvx_register(Core& core);
bool pri_eps_register(Core& core);
bool pri_scitex_register(Core& core);
