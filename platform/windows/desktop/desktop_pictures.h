// Cursors and icons in the forms that the desktop takes.
#pragma once

#include <QCursor>
#include <QIcon>

#include "platform/windows/window.h"

namespace platform {

// The one of the person's cursor theme; what no theme has is drawn.
QCursor MakeCursor(CursorShape shape);
QIcon MakeIcon(const std::vector<IconHandle>& sizes);

} // namespace platform
