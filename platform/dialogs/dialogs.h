// Dialogs, menus, accelerators and message boxes.
#pragma once

#include "platform/dialogs/accelerators.h"
#include "platform/dialogs/data_exchange.h"
#include "platform/dialogs/dialog.h"
#include "platform/dialogs/menu.h"
#include "platform/dialogs/menu_bar.h"
#include "platform/dialogs/message_box.h"
#include "platform/dialogs/resource_module.h"
#include "platform/dialogs/track_menu.h"
