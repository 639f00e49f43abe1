#pragma once

#include "platform/windows/types.h"

namespace platform {

// The window that waits for a dialog or a message box, unless another is named. It is the one that
// a person is working with: the dialog in front, or the main window. A floating tool window counts
// as a part of its owner.
WindowHandle UsualParent();

} // namespace platform
