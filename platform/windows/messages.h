// The messages that windows receive, with what they carry. "Point" is MakeLong(x, y), in the
// window's client coordinates or, for every WM_NC message, WM_CONTEXTMENU and WM_MOUSEWHEEL, on the
// screen. The records that messages point to are in message_records.h.
#pragma once

#include <cstdint>

namespace platform {

constexpr uint32_t WM_NULL = 0x0000;

// Life and geometry.
constexpr uint32_t WM_CREATE = 0x0001;  // l: CreateStruct. -1 refuses the window.
constexpr uint32_t WM_DESTROY = 0x0002; // Parents first.
constexpr uint32_t WM_MOVE = 0x0003;    // l: client corner; of a top-level window on the screen.
constexpr uint32_t WM_SIZE = 0x0005;    // w: SizeKind, l: client width and height.
constexpr uint32_t WM_ENABLE = 0x000A;  // w: enabled.
constexpr uint32_t WM_CLOSE = 0x0010;   // By default destroys the window.
// To main windows. The first: the program may be ended from outside from now on. 0 when a person
// has to decide about something before, which is safe until then. The second: nobody will.
constexpr uint32_t WM_QUERYENDSESSION = 0x0011;
constexpr uint32_t WM_ENDSESSION = 0x0016;
constexpr uint32_t WM_QUIT = 0x0012; // w: exit code. Ends message loops, belongs to no window.
constexpr uint32_t WM_SHOWWINDOW = 0x0018;        // w: shown.
constexpr uint32_t WM_GETMINMAXINFO = 0x0024;     // l: MinMaxInfo.
constexpr uint32_t WM_WINDOWPOSCHANGING = 0x0046; // l: WindowPos, which may be changed.
// l: WindowPos. By default sends WM_MOVE and WM_SIZE.
constexpr uint32_t WM_WINDOWPOSCHANGED = 0x0047;
constexpr uint32_t WM_NCCREATE = 0x0081;   // l: CreateStruct. 0 refuses the window.
constexpr uint32_t WM_NCDESTROY = 0x0082;  // The very last one; children first.
constexpr uint32_t WM_NCCALCSIZE = 0x0083; // l: NcCalcSizeParams.
// w: WM_CREATE or WM_DESTROY, the child's id above; l: child.
constexpr uint32_t WM_PARENTNOTIFY = 0x0210;
// w: SizingEdge, l: Rect on the screen, which may be changed.
constexpr uint32_t WM_SIZING = 0x0214;
constexpr uint32_t WM_MOVING = 0x0216; // l: Rect on the screen, which may be changed.
constexpr uint32_t WM_ENTERSIZEMOVE = 0x0231;
constexpr uint32_t WM_EXITSIZEMOVE = 0x0232;

// Activation and focus.
constexpr uint32_t WM_ACTIVATE = 0x0006;    // w: ActivateKind, l: the other window.
constexpr uint32_t WM_SETFOCUS = 0x0007;    // w: the window that lost it.
constexpr uint32_t WM_KILLFOCUS = 0x0008;   // w: the window that gets it.
constexpr uint32_t WM_ACTIVATEAPP = 0x001C; // w: whether the program became active.
constexpr uint32_t WM_CANCELMODE = 0x001F;  // Ends whatever holds the capture.
// w: top-level window, l: hit code and message. A MouseActivate.
constexpr uint32_t WM_MOUSEACTIVATE = 0x0021;
constexpr uint32_t WM_NCACTIVATE = 0x0086;     // w: whether to look active.
constexpr uint32_t WM_CAPTURECHANGED = 0x0215; // l: the window that has it now.

// Painting.
constexpr uint32_t WM_SETREDRAW = 0x000B; // w: whether changes are shown.
constexpr uint32_t WM_PAINT = 0x000F;
constexpr uint32_t WM_ERASEBKGND = 0x0014; // w: DeviceContext*. Non-zero when done.
constexpr uint32_t WM_SYSCOLORCHANGE = 0x0015;
// l: const char*, the section: "devices" for printers, null for screens.
constexpr uint32_t WM_SETTINGCHANGE = 0x001A;
// w: const Region* on the screen; 0 for the whole frame.
constexpr uint32_t WM_NCPAINT = 0x0085;
constexpr uint32_t WM_QUERYNEWPALETTE = 0x030F; // Never sent here, like the next one.
constexpr uint32_t WM_PALETTECHANGED = 0x0311;
constexpr uint32_t WM_PRINTCLIENT = 0x0318; // w: DeviceContext*.
// The family of colour questions. w: DeviceContext*, l: the control. The answer is a BrushHandle
// for its background, or 0.
constexpr uint32_t WM_CTLCOLORMSGBOX = 0x0132;
constexpr uint32_t WM_CTLCOLOREDIT = 0x0133;
constexpr uint32_t WM_CTLCOLORLISTBOX = 0x0134;
constexpr uint32_t WM_CTLCOLORBTN = 0x0135;
constexpr uint32_t WM_CTLCOLORDLG = 0x0136;
constexpr uint32_t WM_CTLCOLORSTATIC = 0x0138;

// Text, font, dialogs and controls.
constexpr uint32_t WM_SETTEXT = 0x000C; // l: const char*.
// w: bytes in the buffer with the closing 0, l: char*. The length.
constexpr uint32_t WM_GETTEXT = 0x000D;
constexpr uint32_t WM_GETTEXTLENGTH = 0x000E; // In bytes.
// w: control when l is 1, else 0 forward or 1 backward.
constexpr uint32_t WM_NEXTDLGCTL = 0x0028;
constexpr uint32_t WM_DRAWITEM = 0x002B;    // w: control id, l: DrawItem.
constexpr uint32_t WM_MEASUREITEM = 0x002C; // w: control id, l: MeasureItem.
constexpr uint32_t WM_DELETEITEM = 0x002D;  // w: control id, l: DeleteItem.
constexpr uint32_t WM_SETFONT = 0x0030;     // w: FontHandle, l: whether to redraw.
constexpr uint32_t WM_GETOBJECT = 0x003D;   // l: Accessible, of which the window knows more.
constexpr uint32_t WM_GETFONT = 0x0031;     // A FontHandle.
constexpr uint32_t WM_NOTIFY = 0x004E;      // w: control id, l: NotifyHeader and what follows it.
// w: the key asked about, l: const Message*. DialogCode bits.
constexpr uint32_t WM_GETDLGCODE = 0x0087;
constexpr uint32_t WM_INITDIALOG = 0x0110; // w: first control, l: the creator's own.
// w: id, notice above it; l: the control, 0 from a menu.
constexpr uint32_t WM_COMMAND = 0x0111;
constexpr uint32_t WM_TIMER = 0x0113; // w: id.
// w: ScrollCode, position above it; l: the control, 0 for a window's own bar.
constexpr uint32_t WM_HSCROLL = 0x0114;
constexpr uint32_t WM_VSCROLL = 0x0115;
constexpr uint32_t WM_CUT = 0x0300;
constexpr uint32_t WM_COPY = 0x0301;
constexpr uint32_t WM_PASTE = 0x0302;
constexpr uint32_t WM_CLEAR = 0x0303;

// The mouse. w: MouseKeys, l: point. WM_NC forms have w: HitCode.
// w: the window under the pointer, l: hit code, message above it.
constexpr uint32_t WM_SETCURSOR = 0x0020;
// w: the window, l: point on the screen, -1 from the keyboard.
constexpr uint32_t WM_CONTEXTMENU = 0x007B;
constexpr uint32_t WM_NCHITTEST = 0x0084; // l: point on the screen. A HitCode.
constexpr uint32_t WM_NCMOUSEMOVE = 0x00A0;
constexpr uint32_t WM_NCLBUTTONDOWN = 0x00A1;
constexpr uint32_t WM_NCLBUTTONUP = 0x00A2;
constexpr uint32_t WM_NCLBUTTONDBLCLK = 0x00A3;
constexpr uint32_t WM_NCRBUTTONDOWN = 0x00A4;
constexpr uint32_t WM_NCRBUTTONUP = 0x00A5;
constexpr uint32_t WM_NCRBUTTONDBLCLK = 0x00A6;
constexpr uint32_t WM_NCMBUTTONDOWN = 0x00A7;
constexpr uint32_t WM_NCMBUTTONUP = 0x00A8;
constexpr uint32_t WM_NCMBUTTONDBLCLK = 0x00A9;
constexpr uint32_t WM_MOUSEFIRST = 0x0200;
constexpr uint32_t WM_MOUSEMOVE = 0x0200;
constexpr uint32_t WM_LBUTTONDOWN = 0x0201;
constexpr uint32_t WM_LBUTTONUP = 0x0202;
constexpr uint32_t WM_LBUTTONDBLCLK = 0x0203;
constexpr uint32_t WM_RBUTTONDOWN = 0x0204;
constexpr uint32_t WM_RBUTTONUP = 0x0205;
constexpr uint32_t WM_RBUTTONDBLCLK = 0x0206;
constexpr uint32_t WM_MBUTTONDOWN = 0x0207;
constexpr uint32_t WM_MBUTTONUP = 0x0208;
constexpr uint32_t WM_MBUTTONDBLCLK = 0x0209;
// w: MouseKeys, turn above them (120 a notch, away is positive).
constexpr uint32_t WM_MOUSEWHEEL = 0x020A;
constexpr uint32_t WM_MOUSELAST = 0x020A;
constexpr uint32_t WM_NCMOUSELEAVE = 0x02A2;
constexpr uint32_t WM_MOUSELEAVE = 0x02A3;

// The keyboard. w: key code of keys.h, l: repeat count and bits of KeyBits.
constexpr uint32_t WM_KEYFIRST = 0x0100;
constexpr uint32_t WM_KEYDOWN = 0x0100;
constexpr uint32_t WM_KEYUP = 0x0101;
constexpr uint32_t WM_CHAR = 0x0102; // w: a whole character, as its Unicode code point.
// With the Alt key held, like the next two. F10 also comes so without it.
constexpr uint32_t WM_SYSKEYDOWN = 0x0104;
constexpr uint32_t WM_SYSKEYUP = 0x0105;
constexpr uint32_t WM_SYSCHAR = 0x0106;
constexpr uint32_t WM_KEYLAST = 0x0108;
constexpr uint32_t WM_HELP = 0x0053; // From F1; passed on to the parent or owner.
// l: the LanguageId of the new keyboard.
constexpr uint32_t WM_INPUTLANGCHANGEREQUEST = 0x0050;
constexpr uint32_t WM_IME_STARTCOMPOSITION = 0x010D;
constexpr uint32_t WM_IME_ENDCOMPOSITION = 0x010E;
// l: Composition. What it ends in comes as WM_CHAR.
constexpr uint32_t WM_IME_COMPOSITION = 0x010F;

// Menus.
constexpr uint32_t WM_SYSCOMMAND = 0x0112; // w: SystemCommand, l: point on the screen.
constexpr uint32_t WM_INITMENU = 0x0116;
constexpr uint32_t WM_INITMENUPOPUP = 0x0117; // w: the menu, l: its position in its parent.
// w: item id or position, flags above it; l: the menu.
constexpr uint32_t WM_MENUSELECT = 0x011F;
constexpr uint32_t WM_MENUCHAR = 0x0120; // w: character, kind of menu above it; l: the menu.
constexpr uint32_t WM_UNINITMENUPOPUP = 0x0125;
constexpr uint32_t WM_ENTERMENULOOP = 0x0211;
constexpr uint32_t WM_EXITMENULOOP = 0x0212;

// Between a frame, its views and its dialogs.
constexpr uint32_t WM_SETMESSAGESTRING = 0x0362; // w: id of the text for the status bar.
constexpr uint32_t WM_IDLEUPDATECMDUI = 0x0363; // w: whether to disable commands without a handler.
constexpr uint32_t WM_INITIALUPDATE = 0x0364;
constexpr uint32_t WM_HELPHITTEST = 0x0366; // l: point. A help context.
constexpr uint32_t WM_RECALCPARENT = 0x0368;

// From here on a window's class gives the numbers their meaning, and from 0xC000 on
// RegisterWindowMessage hands them out.
constexpr uint32_t WM_USER = 0x0400;
constexpr uint32_t WM_APP = 0x8000;

// Of dialogs.
constexpr uint32_t DM_GETDEFID = WM_USER; // The id below, and above it whether there is one.
constexpr uint32_t DM_SETDEFID = WM_USER + 1;
constexpr uint32_t DM_REPOSITION = WM_USER + 2; // Moves the dialog wholly onto the screen.

using SizeKind = uint32_t;
constexpr SizeKind SIZE_RESTORED = 0;
constexpr SizeKind SIZE_MINIMIZED = 1;
constexpr SizeKind SIZE_MAXIMIZED = 2;

using ActivateKind = uint32_t;
constexpr ActivateKind WA_INACTIVE = 0;
constexpr ActivateKind WA_ACTIVE = 1;
constexpr ActivateKind WA_CLICKACTIVE = 2;

using MouseActivate = uint32_t;
constexpr MouseActivate MA_ACTIVATE = 1;
constexpr MouseActivate MA_ACTIVATEANDEAT = 2;
constexpr MouseActivate MA_NOACTIVATE = 3;
constexpr MouseActivate MA_NOACTIVATEANDEAT = 4;

// What lies under a point of a window. Every code but HTNOWHERE, HTERROR, HTTRANSPARENT and
// HTCLIENT turns a mouse message into its WM_NC form. Codes from 100 on are the window's own.
using HitCode = int;
constexpr HitCode HTERROR = -2;
constexpr HitCode HTTRANSPARENT = -1; // Asks the window below, of the same thread.
constexpr HitCode HTNOWHERE = 0;
constexpr HitCode HTCLIENT = 1;
constexpr HitCode HTCAPTION = 2;
constexpr HitCode HTSYSMENU = 3;
constexpr HitCode HTMENU = 5;
constexpr HitCode HTHSCROLL = 6;
constexpr HitCode HTVSCROLL = 7;
constexpr HitCode HTMINBUTTON = 8;
constexpr HitCode HTMAXBUTTON = 9;
constexpr HitCode HTLEFT = 10;
constexpr HitCode HTRIGHT = 11;
constexpr HitCode HTTOP = 12;
constexpr HitCode HTTOPLEFT = 13;
constexpr HitCode HTTOPRIGHT = 14;
constexpr HitCode HTBOTTOM = 15;
constexpr HitCode HTBOTTOMLEFT = 16;
constexpr HitCode HTBOTTOMRIGHT = 17;
constexpr HitCode HTBORDER = 18;
constexpr HitCode HTCLOSE = 20;
constexpr HitCode HTHELP = 21;

// WM_SIZING, and what is added to SC_SIZE. Nine below the hit code of the same edge.
using SizingEdge = uint32_t;
constexpr SizingEdge WMSZ_LEFT = 1;
constexpr SizingEdge WMSZ_RIGHT = 2;
constexpr SizingEdge WMSZ_TOP = 3;
constexpr SizingEdge WMSZ_TOPLEFT = 4;
constexpr SizingEdge WMSZ_TOPRIGHT = 5;
constexpr SizingEdge WMSZ_BOTTOM = 6;
constexpr SizingEdge WMSZ_BOTTOMLEFT = 7;
constexpr SizingEdge WMSZ_BOTTOMRIGHT = 8;

// The low four bits say how the command was given: an edge or HTCAPTION.
using SystemCommand = uint32_t;
constexpr SystemCommand SC_SIZE = 0xF000;
constexpr SystemCommand SC_MOVE = 0xF010;
constexpr SystemCommand SC_MINIMIZE = 0xF020;
constexpr SystemCommand SC_MAXIMIZE = 0xF030;
constexpr SystemCommand SC_CLOSE = 0xF060;
constexpr SystemCommand SC_KEYMENU = 0xF100; // Its l is the character that was typed with Alt.
constexpr SystemCommand SC_RESTORE = 0xF120;
constexpr SystemCommand SC_CONTEXTHELP = 0xF180;

using MouseKeys = uint32_t;
constexpr MouseKeys MK_LBUTTON = 0x0001;
constexpr MouseKeys MK_RBUTTON = 0x0002;
constexpr MouseKeys MK_SHIFT = 0x0004;
constexpr MouseKeys MK_CONTROL = 0x0008;
constexpr MouseKeys MK_MBUTTON = 0x0010;

// Whatever a control wants to keep from the keyboard rules of its dialog.
using DialogCode = uint32_t;
constexpr DialogCode DLGC_WANTARROWS = 0x0001;
constexpr DialogCode DLGC_WANTTAB = 0x0002;
constexpr DialogCode DLGC_WANTALLKEYS = 0x0004;
constexpr DialogCode DLGC_HASSETSEL = 0x0008; // Gets its text selected with the focus.
constexpr DialogCode DLGC_DEFPUSHBUTTON = 0x0010;
constexpr DialogCode DLGC_UNDEFPUSHBUTTON = 0x0020;
constexpr DialogCode DLGC_RADIOBUTTON = 0x0040;
constexpr DialogCode DLGC_WANTCHARS = 0x0080;
constexpr DialogCode DLGC_STATIC = 0x0100;
constexpr DialogCode DLGC_BUTTON = 0x2000;

using KeyBits = uint32_t;
constexpr KeyBits key_extended = 1u << 24;
constexpr KeyBits key_alt_held = 1u << 29;
constexpr KeyBits key_was_down = 1u << 30;
constexpr KeyBits key_released = 1u << 31;

} // namespace platform
