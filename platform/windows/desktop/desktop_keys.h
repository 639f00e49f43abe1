// Keys as the window layer numbers them.
#pragma once

#include <QKeyEvent>
#include <string>

namespace platform {

uint32_t KeyOf(const QKeyEvent& event);
std::string TextOf(const QKeyEvent& event);                                 // What it types.
uint32_t KeysOf(Qt::MouseButtons buttons, Qt::KeyboardModifiers modifiers); // MK_ bits.

} // namespace platform
