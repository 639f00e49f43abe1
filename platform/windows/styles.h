// How a window looks and behaves by the bits of its styles. The low 16 bits of a style belong to
// the window's class.
#pragma once

#include <cstdint>

namespace platform {

using WindowStyle = uint32_t;
constexpr WindowStyle WS_OVERLAPPED = 0;
constexpr WindowStyle WS_POPUP = 0x80000000;
constexpr WindowStyle WS_CHILD = 0x40000000;
constexpr WindowStyle WS_MINIMIZE = 0x20000000;
constexpr WindowStyle WS_VISIBLE = 0x10000000;
constexpr WindowStyle WS_DISABLED = 0x08000000;
constexpr WindowStyle WS_CLIPSIBLINGS = 0x04000000;
constexpr WindowStyle WS_CLIPCHILDREN = 0x02000000; // Drawing leaves out the children.
constexpr WindowStyle WS_MAXIMIZE = 0x01000000;
constexpr WindowStyle WS_BORDER = 0x00800000;
constexpr WindowStyle WS_DLGFRAME = 0x00400000;
constexpr WindowStyle WS_CAPTION = WS_BORDER | WS_DLGFRAME;
constexpr WindowStyle WS_VSCROLL = 0x00200000;
constexpr WindowStyle WS_HSCROLL = 0x00100000;
constexpr WindowStyle WS_SYSMENU = 0x00080000;
constexpr WindowStyle WS_THICKFRAME = 0x00040000; // Can be sized by its edges.
constexpr WindowStyle WS_GROUP = 0x00020000;   // Of a control: a group of arrow keys starts here.
constexpr WindowStyle WS_TABSTOP = 0x00010000; // Of a control: the Tab key stops here.
constexpr WindowStyle WS_MINIMIZEBOX = 0x00020000; // Of a window with a caption, like the next one.
constexpr WindowStyle WS_MAXIMIZEBOX = 0x00010000;

using ExtendedStyle = uint32_t;
constexpr ExtendedStyle WS_EX_DLGMODALFRAME = 0x00000001;
constexpr ExtendedStyle WS_EX_NOPARENTNOTIFY = 0x00000004;
constexpr ExtendedStyle WS_EX_TOPMOST = 0x00000008;
constexpr ExtendedStyle WS_EX_TRANSPARENT = 0x00000020; // Painted after its siblings.
constexpr ExtendedStyle WS_EX_TOOLWINDOW = 0x00000080;
constexpr ExtendedStyle WS_EX_CLIENTEDGE = 0x00000200;
constexpr ExtendedStyle WS_EX_CONTEXTHELP = 0x00000400;
constexpr ExtendedStyle WS_EX_CONTROLPARENT = 0x00010000;
constexpr ExtendedStyle WS_EX_STATICEDGE = 0x00020000;
// Never gets the focus: menus, drop-down lists, tool tips.
constexpr ExtendedStyle WS_EX_NOACTIVATE = 0x08000000;

using DialogStyle = uint32_t;
constexpr DialogStyle DS_MODALFRAME = 0x0080;
constexpr DialogStyle DS_CONTROL = 0x0400;
constexpr DialogStyle DS_CENTER = 0x0800;
constexpr DialogStyle DS_CONTEXTHELP = 0x2000;

} // namespace platform
