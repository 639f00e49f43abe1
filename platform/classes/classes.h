// The document/view classes.
#pragma once

#include "platform/classes/application.h"
#include "platform/classes/colour_dialog.h"
#include "platform/classes/command_ids.h"
#include "platform/classes/control_bar.h"
#include "platform/classes/control_objects.h"
#include "platform/classes/dialog_object.h"
#include "platform/classes/document.h"
#include "platform/classes/document_template.h"
#include "platform/classes/exception.h"
#include "platform/classes/frame_window.h"
#include "platform/classes/menu_object.h"
#include "platform/classes/scroll_view.h"
#include "platform/classes/splitter_window.h"
#include "platform/classes/view.h"
#include "platform/classes/wait_cursor.h"
