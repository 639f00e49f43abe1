// Windows: one tree of them in the process. A top-level window stands on the desktop, and
// everything below it is drawn into its pixels.
//
// A window belongs to the thread that made it: its procedures run only there, and only that thread
// can destroy it. Everything else may be asked and changed from any thread. No function fails badly
// on a window that is gone: it answers false, 0 or an empty value.
#pragma once

#include <any>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <thread>
#include <vector>

#include "platform/draw/font.h"
#include "platform/draw/region.h"
#include "platform/windows/message_records.h"
#include "platform/windows/messages.h"
#include "platform/windows/styles.h"
#include "platform/windows/types.h"

namespace platform {

enum class CursorShape {
    none,
    arrow,
    beam,
    wait,
    app_starting,
    cross,
    size_we,
    size_ns,
    size_nwse,
    size_nesw,
    size_all,
    no,
    hand,
    help,
    split_we, // The bars between two panes.
    split_ns,
    zoom_in,
    crop,
};

// ---- Classes

struct WindowClass {
    std::string name; // Without case.
    // Either one procedure for all windows of the class, or a function that makes one for each,
    // with whatever that window has to remember. A procedure lives until after WM_NCDESTROY.
    WindowProcedure procedure = {};
    std::function<WindowProcedure(WindowHandle)> make_procedure = {};
    CursorShape cursor = CursorShape::arrow;
    BrushHandle background = nullptr; // None: WM_ERASEBKGND leaves what is there.
};

// False when the name is taken.
bool RegisterClass(const WindowClass& window_class);
bool IsClassRegistered(std::string_view name);

// ---- Life

constexpr int default_place = INT32_MIN; // As x: wherever the desktop likes.

struct WindowCreation {
    std::string_view class_name = {};
    std::string_view text = {};
    uint32_t style = 0;
    uint32_t extended_style = 0;
    int x = 0; // Of a child in the parent's client area, else on the screen.
    int y = 0;
    int width = 0;
    int height = 0;
    // Of a popup the nearest top-level window around it becomes the owner.
    WindowHandle parent = 0;
    uintptr_t id = 0;
    void* parameter = nullptr;
    // Stands before the class's own from the very first message on, as if added by AddProcedure.
    WindowProcedure procedure = {};
};

// 0 when the class is not known or a handler refused the window.
WindowHandle CreateWindow(const WindowCreation& creation);
bool DestroyWindow(WindowHandle window);
bool IsWindow(WindowHandle window);
std::thread::id GetWindowThread(WindowHandle window);

// ---- Procedures. A window has a chain of them: the one that was added last gets a message first.

using ProcedureId = uint64_t; // 0: none.

ProcedureId AddProcedure(WindowHandle window, WindowProcedure procedure);
// May be called from within the procedure, which then runs to its end.
void RemoveProcedure(WindowHandle window, ProcedureId id);
// To be called by a procedure: hands the message, or a changed one, to the next in the chain.
LResult CallNextProcedure(WindowHandle window, uint32_t message, WParam wparam, LParam lparam);
// What every window does with a message that nobody else wanted.
LResult DefWindowProc(WindowHandle window, uint32_t message, WParam wparam, LParam lparam);

// ---- The tree

enum class Ancestor { parent, root, root_owner };

WindowHandle
GetDesktopWindow(); // The parent of all top-level windows; its rectangle is the screen.
WindowHandle GetParent(WindowHandle window); // Of a popup its owner, of other top-level windows 0.
WindowHandle GetOwner(WindowHandle window);
WindowHandle GetAncestor(WindowHandle window, Ancestor kind);
bool IsChild(WindowHandle parent, WindowHandle window);     // At any depth.
std::vector<WindowHandle> GetChildren(WindowHandle window); // The frontmost first.
WindowHandle GetPreviousSibling(WindowHandle window);
std::vector<WindowHandle> EnumWindows();                             // All top-level windows.
std::vector<WindowHandle> EnumThreadWindows(std::thread::id thread); // Those of one thread.
std::vector<WindowHandle> GetDescendants(WindowHandle window);       // Parents before children.
WindowHandle GetDlgItem(WindowHandle parent, uintptr_t id);
uintptr_t GetDlgCtrlID(WindowHandle window);
void SetDlgCtrlID(WindowHandle window, uintptr_t id);
std::string GetClassName(WindowHandle window);

// ---- Place and size

using SetWindowPosFlags = uint32_t;
constexpr SetWindowPosFlags SWP_NOSIZE = 0x0001;
constexpr SetWindowPosFlags SWP_NOMOVE = 0x0002;
constexpr SetWindowPosFlags SWP_NOZORDER = 0x0004;
constexpr SetWindowPosFlags SWP_NOREDRAW = 0x0008;
constexpr SetWindowPosFlags SWP_NOACTIVATE = 0x0010;
constexpr SetWindowPosFlags SWP_FRAMECHANGED = 0x0020; // Asks for the client area anew.
constexpr SetWindowPosFlags SWP_SHOWWINDOW = 0x0040;
constexpr SetWindowPosFlags SWP_HIDEWINDOW = 0x0080;
constexpr SetWindowPosFlags SWP_NOOWNERZORDER = 0x0200;
constexpr SetWindowPosFlags SWP_NOSENDCHANGING = 0x0400;
// Only in WM_WINDOWPOSCHANGED: the client area kept its size or place.
constexpr SetWindowPosFlags SWP_NOCLIENTSIZE = 0x0800;
constexpr SetWindowPosFlags SWP_NOCLIENTMOVE = 0x1000;

constexpr WindowHandle HWND_TOP = 0;
constexpr WindowHandle HWND_BOTTOM = 1;
constexpr WindowHandle HWND_TOPMOST = static_cast<WindowHandle>(-1);
constexpr WindowHandle HWND_NOTOPMOST = static_cast<WindowHandle>(-2);

Rect GetWindowRect(WindowHandle window);    // On the screen.
Rect GetClientRect(WindowHandle window);    // From (0, 0).
Rect GetPlaceInParent(WindowHandle window); // As SetWindowPos takes it.
Point ClientToScreen(WindowHandle window, Point point);
Point ScreenToClient(WindowHandle window, Point point);
Rect ClientToScreen(WindowHandle window, const Rect& rect);
Rect ScreenToClient(WindowHandle window, const Rect& rect);
// 0 stands for the screen.
Point MapWindowPoints(WindowHandle from, WindowHandle to, Point point);

bool SetWindowPos(WindowHandle window, WindowHandle insert_after, int x, int y, int width,
                  int height, uint32_t flags);
bool MoveWindow(WindowHandle window, const Rect& place, bool repaint = true);
bool BringWindowToTop(WindowHandle window);
// The window rectangle that has this client area, for windows with the layer's own frame.
Rect AdjustWindowRectEx(const Rect& client, uint32_t style, bool menu, uint32_t extended_style);

enum ShowCommand {
    SW_HIDE = 0,
    SW_SHOWNORMAL = 1,
    SW_SHOWMINIMIZED = 2,
    SW_SHOWMAXIMIZED = 3,
    SW_MAXIMIZE = 3,
    SW_SHOWNOACTIVATE = 4,
    SW_SHOW = 5,
    SW_MINIMIZE = 6,
    SW_SHOWNA = 8,
    SW_RESTORE = 9,
};

bool ShowWindow(WindowHandle window, int command); // Whether it was visible before.
bool IsWindowVisible(WindowHandle window);         // With all its parents.
bool IsZoomed(WindowHandle window);
bool IsIconic(WindowHandle window);

// Where a window is or would be when it is neither maximised nor minimised.
struct WindowPlacement {
    int show_command = SW_SHOWNORMAL;
    Rect normal_position = {};
};
WindowPlacement GetWindowPlacement(WindowHandle window);

// The shape of a top-level window or popup in its own coordinates; nothing takes it away. The
// layer clips drawing and input by it.
bool SetWindowRgn(WindowHandle window, const Region* region, bool redraw);
// Nothing when the window has no shape.
std::unique_ptr<Region> GetWindowRgn(WindowHandle window);

// ---- What a window knows

bool EnableWindow(WindowHandle window, bool enable); // Whether it was disabled before.
bool IsWindowEnabled(WindowHandle window);

uint32_t GetWindowStyle(WindowHandle window);
uint32_t GetWindowExStyle(WindowHandle window);
// Sets bits without any other effect; SWP_FRAMECHANGED shows what they change in the frame.
void SetWindowStyle(WindowHandle window, uint32_t style);
void SetWindowExStyle(WindowHandle window, uint32_t style);
bool ModifyStyle(WindowHandle window, uint32_t remove, uint32_t add);

std::string GetWindowText(WindowHandle window); // Through WM_GETTEXT.
bool SetWindowText(WindowHandle window, std::string_view text);
FontHandle GetWindowFont(WindowHandle window);

// What the desktop shows for a top-level window in its lists: one picture in several sizes. Windows
// without an icon of their own have the first one that was set.
void SetWindowIcon(WindowHandle window, const std::vector<IconHandle>& sizes);

// Anything that other code wants to remember with a window, by name; it goes with the window.
void SetProp(WindowHandle window, std::string_view name, std::any value);
std::any GetProp(WindowHandle window, std::string_view name);
std::any RemoveProp(WindowHandle window, std::string_view name);
template <typename T>
T GetPropAs(WindowHandle window, std::string_view name, T otherwise = {}) {
    const std::any value = GetProp(window, name);
    const T* held = std::any_cast<T>(&value);
    return held ? *held : otherwise;
}

} // namespace platform
