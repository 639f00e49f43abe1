// "win_dev" draws pages into a device context of the hosting program (RX_WindowTarget in the public
// header), in as many colours as its display has.
#pragma once

struct Core;

bool dcpri_register(Core& core);
