#include "platform/classes/wait_cursor.h"

#include "platform/windows/input.h"

namespace platform {

namespace {

int waits = 0;
CursorShape cursor_before = CursorShape::arrow;

} // namespace

void BeginWaitCursor() {
    const CursorShape before = SetCursor(CursorShape::wait);
    if (waits++ == 0)
        cursor_before = before;
}

void EndWaitCursor() {
    if (--waits == 0)
        SetCursor(cursor_before);
}

} // namespace platform
