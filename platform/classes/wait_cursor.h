// Shows that the program is busy for as long as this lives.
#pragma once

#include "platform/windows/input.h"

namespace platform {

class CWaitCursor {
public:
    CWaitCursor() : before_(SetCursor(CursorShape::wait)) {}
    ~CWaitCursor() { SetCursor(before_); }
    CWaitCursor(const CWaitCursor&) = delete;
    CWaitCursor& operator=(const CWaitCursor&) = delete;
    void Restore() { SetCursor(CursorShape::wait); } // After a dialog changed it.

private:
    CursorShape before_;
};

} // namespace platform
