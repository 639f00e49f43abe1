// The buttons and modifier keys as the window layer has heard of them. There is one pointer, so
// there is one such state, whichever window an event comes to.
#pragma once

#include <QMouseEvent>

#include "platform/windows/host.h"

namespace platform {

void ReportModifiers(Qt::KeyboardModifiers now); // As every event says them.
// Tells the layer how the buttons of an event differ from what it knows, and the modifiers.
void ReportButtons(WindowHandle window, Point on_screen, const QMouseEvent& event);
// After the desktop had the pointer for a while and kept the release to itself.
void ReleaseAllButtons();
bool IsLeftButtonDown();

// Counts presses of keys and buttons; any thread may ask whether somebody is at work.
void CountPress();
uint64_t PressCount();

} // namespace platform
