// Messages between windows and threads.
//
// Every thread that makes windows has a queue. It fetches its messages one by one and dispatches
// them; while it waits for one it also answers what other threads send to its windows. Posted
// messages come first, then input, then painting, then timers.
#pragma once

#include <functional>
#include <string_view>
#include <thread>

#include "platform/windows/types.h"

namespace platform {

// Waits for a message and takes it out. False when it is WM_QUIT.
bool GetMessage(Message& message);
// For a loop within another one, such as that of a menu or a drag. WM_QUIT ends it as well, and
// comes again for the loop around it.
bool GetInnerMessage(Message& message);
// Does not wait; false when there is none. With `window`, only messages of it and its children.
bool PeekMessage(Message& message, bool remove = true, WindowHandle window = 0, uint32_t first = 0,
                 uint32_t last = 0);
// Waits until a message may have arrived, or for some milliseconds. False when the time ran out.
bool WaitMessage(int milliseconds = -1);
// Adds the WM_CHAR messages of a key message. Whoever used up the key does not call it.
bool TranslateMessage(const Message& message);
LResult DispatchMessage(const Message& message);

// To a window of another thread this waits until that thread has handled it; meanwhile the calling
// thread answers what is sent to its own windows. 0 when there is no such window any more.
LResult SendMessage(WindowHandle window, uint32_t message, WParam wparam = 0, LParam lparam = 0);
// False when there is no such window, its thread has ended, or its queue is full.
bool PostMessage(WindowHandle window, uint32_t message, WParam wparam = 0, LParam lparam = 0);
// The same for what may come in crowds, such as the replies of workers: after a few milliseconds of
// them, input and painting have their turn.
bool PostPatientMessage(WindowHandle window, uint32_t message, WParam wparam = 0);
// Messages without a window. The thread must have fetched a message or made a window before.
bool PostThreadMessage(std::thread::id thread, uint32_t message);
void PostQuitMessage(int exit_code);
// To all descendants, parents first.
void SendMessageToDescendants(WindowHandle window, uint32_t message, WParam wparam = 0,
                              LParam lparam = 0);
LResult SendDlgItemMessage(WindowHandle parent, uintptr_t id, uint32_t message, WParam wparam = 0,
                           LParam lparam = 0);

// The same number for the same name, for the whole process.
uint32_t RegisterWindowMessage(std::string_view name);

uint32_t GetMessageTime(); // Of the message that this thread fetched last.
Point GetMessagePos();

// A timer belongs to {window, id}: setting it again starts it anew. It ends with its window. The
// answer is the id, or 0 when there is no such window.
uintptr_t SetTimer(WindowHandle window, uintptr_t id, uint32_t milliseconds);
bool KillTimer(WindowHandle window, uintptr_t id);

// Runs `work` on a thread with a queue, the next time it fetches a message.
bool RunOnThread(std::thread::id thread, std::function<void()> work);

} // namespace platform
