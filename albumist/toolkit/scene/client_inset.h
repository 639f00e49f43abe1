// Makes the plain control under a skin count in the same pixels as the skin.
#pragma once

#include "platform/windows/types.h"

// From now on the window's client area is the window less a margin on every side, and less the
// strip of a vertical scroll bar while it has one.
void VQK_InsetClientArea(platform::WindowHandle window, int margin);
