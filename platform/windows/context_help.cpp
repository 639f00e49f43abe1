#include "platform/windows/context_help.h"

#include "platform/windows/input.h"
#include "platform/windows/message_queue.h"

namespace platform {

void RunContextHelp(WindowHandle window) {
    const CursorShape before = SetCursor(CursorShape::help);
    SetCapture(window);
    WindowHandle asked = 0;
    for (Message message; GetCapture() == window && GetInnerMessage(message);) {
        if (message.message == WM_LBUTTONUP || message.message == WM_KEYDOWN) {
            // The press itself is over; what follows must not reach the control.
            if (message.message == WM_LBUTTONUP)
                asked = WindowFromPoint(message.point);
            ReleaseCapture();
        } else if (message.message < WM_MOUSEFIRST || message.message > WM_MOUSELAST) {
            DispatchMessage(message);
        }
    }
    SetCursor(before);
    if (asked == window || IsChild(window, asked))
        SendMessage(asked, WM_HELP);
}

} // namespace platform
