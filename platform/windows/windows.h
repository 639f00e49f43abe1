// Everything that code with windows of its own usually needs. Read window.h first.
#pragma once

#include "platform/windows/data_object.h"
#include "platform/windows/input.h"
#include "platform/windows/message_queue.h"
#include "platform/windows/message_records.h"
#include "platform/windows/messages.h"
#include "platform/windows/painting.h"
#include "platform/windows/scroll.h"
#include "platform/windows/styles.h"
#include "platform/windows/system.h"
#include "platform/windows/window.h"
