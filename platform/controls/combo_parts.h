// For those who give a combo box another look: the way to its list.
#pragma once

#include "platform/controls/combo_box.h"

namespace platform {

constexpr ComboBoxMessage CB_GETCOMBOBOXINFO = 0x0164; // The window of the list.

} // namespace platform
