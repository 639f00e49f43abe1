// Shows that the program is busy, on the thread that has the windows.
#pragma once

namespace platform {

// The wait cursor stands from the first begin to the last end. CWaitCursor pairs them on every
// path.
void BeginWaitCursor();
void EndWaitCursor();

class CWaitCursor {
public:
    CWaitCursor() { BeginWaitCursor(); }
    ~CWaitCursor() { EndWaitCursor(); }
    CWaitCursor(const CWaitCursor&) = delete;
};

} // namespace platform
