// The mouse, the keyboard, the focus and the caret. There is one of each for the whole process.
#pragma once

#include <cstdint>

#include "platform/windows/keys.h"
#include "platform/windows/window.h"

namespace platform {

// ---- Activation and focus

// A top-level window of the program, or 0 while another program is in front.
WindowHandle GetActiveWindow();
void SetActiveWindow(WindowHandle window);
bool SetForegroundWindow(WindowHandle window);
WindowHandle GetFocus();
// The same, or the control that a dialog with the focus waits for, disabled or hidden as it is.
WindowHandle GetFocusedControl();
// Also activates the top-level window around it. 0 takes the focus away.
WindowHandle SetFocus(WindowHandle window);

// ---- The mouse

// All mouse messages go to one window, also from outside of it, as client messages. The display
// itself is never taken from other programs.
void SetCapture(WindowHandle window);
void ReleaseCapture();
WindowHandle GetCapture();
// While an open popup (a menu, a drop-down list) holds this, presses outside the program reach the
// window with the capture as well, wherever the desktop can do that. To be asked for before the
// popup is shown.
void GrabPointer(WindowHandle popup, bool grab);

Point GetCursorPos();
void SetCursorPos(Point point);
CursorShape SetCursor(CursorShape shape); // Until the next WM_SETCURSOR.
// The deepest visible and enabled window at a point of the screen; 0 for other programs'.
WindowHandle WindowFromPoint(Point point);

using TrackMouseFlags = uint32_t;
constexpr TrackMouseFlags TME_LEAVE = 0x00000002;
constexpr TrackMouseFlags TME_NONCLIENT = 0x00000010;
constexpr TrackMouseFlags TME_CANCEL = 0x80000000;
// Asks for one WM_MOUSELEAVE or WM_NCMOUSELEAVE. It comes at once when the mouse is elsewhere.
void TrackMouseEvent(WindowHandle window, uint32_t flags);

// True as soon as the mouse moved so far from `start` that it drags.
bool IsDragDistance(Point start, Point now);
// Whether the message that was fetched last came with a press of the mouse, or soon after one.
bool FollowsPress();

// ---- The keyboard

// Negative while the key is down: as of the message that was fetched last, and as of this moment.
// Neither tells whether VK_CAPITAL or VK_NUMLOCK is switched on.
int16_t GetKeyState(uint32_t key);
int16_t GetAsyncKeyState(uint32_t key);
uint32_t GetMouseKeys(); // MK_ bits of this moment.

// What an input method is still making up is typed as it stands. So a field that loses the focus,
// or whose caret is moved, keeps it.
void CommitComposition();

// ---- The caret: the blinking line where text is typed. It also tells input methods where to show
// their choices; a window without one gets no composed text.

void CreateCaret(WindowHandle window, int width, int height);
void DestroyCaret();
void SetCaretPos(Point point);       // In the client area.
void ShowCaret(WindowHandle window); // Counts: as often as it was hidden.
void HideCaret(WindowHandle window);

} // namespace platform
