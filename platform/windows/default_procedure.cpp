// What every window does with the messages that nobody else wanted.

#include <cstring>

#include "platform/base/text.h"
#include "platform/windows/accessible.h"
#include "platform/windows/context_help.h"
#include "platform/windows/frame.h"
#include "platform/windows/host.h"
#include "platform/windows/input_state.h"
#include "platform/windows/message_queue.h"
#include "platform/windows/move_size.h"
#include "platform/windows/painting.h"
#include "platform/windows/place.h"
#include "platform/windows/system.h"

namespace platform {
namespace {

void SetText(WindowHandle handle, const char* text) {
    bool top_level = false;
    {
        const TreeLock tree;
        WindowRecord* window = tree.Find(handle);
        if (!window)
            return;
        window->text = text ? text : "";
        top_level = IsTopLevel(*window);
    }
    if (top_level)
        GetHost().SetTitle(handle, text ? text : "");
    if (GetWindowStyle(handle) & WS_DLGFRAME)
        InvalidateFrame(handle);
}

std::string TextOf(WindowHandle handle) {
    const TreeLock tree;
    const WindowRecord* window = tree.Find(handle);
    return window ? window->text : std::string();
}

void SetFont(WindowHandle handle, FontHandle font, bool redraw) {
    {
        const TreeLock tree;
        if (WindowRecord* window = tree.Find(handle))
            window->font = font;
    }
    if (redraw)
        InvalidateRect(handle);
}

FontHandle FontOf(WindowHandle handle) {
    const TreeLock tree;
    const WindowRecord* window = tree.Find(handle);
    return window ? window->font : nullptr;
}

std::shared_ptr<const WindowClass> ClassOf(WindowHandle handle) {
    const TreeLock tree;
    const WindowRecord* window = tree.Find(handle);
    return window ? window->window_class : nullptr;
}

void SetRedraw(WindowHandle handle, bool redraw) {
    const TreeLock tree;
    if (WindowRecord* window = tree.Find(handle))
        window->redraw = redraw;
}

bool EraseBackground(WindowHandle handle, DeviceContext& context) {
    const auto window_class = ClassOf(handle);
    if (!window_class || !window_class->background)
        return false;
    context.FillRect(context.GetClipBox(), window_class->background);
    return true;
}

// A window that can be sized keeps to its own limits, whoever places it.
void KeepLimits(WindowPos& pos) {
    if (pos.flags & SWP_NOSIZE || !(GetWindowStyle(pos.window) & WS_THICKFRAME) ||
        GetWindowStyle(pos.window) & (WS_CHILD | WS_MAXIMIZE))
        return;
    const MinMaxInfo limits = AskLimits(pos.window);
    pos.width = std::max(limits.minimum_track_size.width,
                         std::min(pos.width, limits.maximum_track_size.width));
    pos.height = std::max(limits.minimum_track_size.height,
                          std::min(pos.height, limits.maximum_track_size.height));
}

void TellPlace(const WindowPos& pos) {
    if (!(pos.flags & SWP_NOCLIENTMOVE))
        SendMove(pos.window);
    if (!(pos.flags & SWP_NOCLIENTSIZE))
        SendSize(pos.window);
}

// True when a parent set the cursor already.
bool ChooseCursor(WindowHandle window, WParam under, LParam what) {
    const int hit_code = static_cast<int16_t>(LowWord(static_cast<uintptr_t>(what)));
    const WindowHandle parent = GetAncestor(window, Ancestor::parent);
    if (GetWindowStyle(window) & WS_CHILD && SendMessage(parent, WM_SETCURSOR, under, what))
        return true;
    if (window != under)
        return false; // The window itself asked first and decides.
    CursorShape shape = CursorShape::arrow;
    switch (hit_code) {
    case HTCLIENT:
        if (const auto window_class = ClassOf(window))
            shape = window_class->cursor;
        break;
    case HTLEFT:
    case HTRIGHT:
        shape = CursorShape::size_we;
        break;
    case HTTOP:
    case HTBOTTOM:
        shape = CursorShape::size_ns;
        break;
    case HTTOPLEFT:
    case HTBOTTOMRIGHT:
        shape = CursorShape::size_nwse;
        break;
    case HTTOPRIGHT:
    case HTBOTTOMLEFT:
        shape = CursorShape::size_nesw;
        break;
    default:
        break;
    }
    SetCursor(shape);
    return false;
}

void DoSystemCommand(WindowHandle window, uint32_t command) {
    const uint32_t detail = command & 0xF;
    switch (command & 0xFFF0) {
    case SC_MOVE:
        if (!IsIconic(window))
            RunMoveSize(window, 0);
        break;
    case SC_SIZE: // From a menu it names no edge.
        if (detail <= WMSZ_BOTTOMRIGHT && !IsZoomed(window))
            RunMoveSize(window, detail ? detail : WMSZ_BOTTOMRIGHT);
        break;
    case SC_MINIMIZE:
        ShowWindow(window, SW_MINIMIZE);
        break;
    case SC_MAXIMIZE:
        ShowWindow(window, SW_MAXIMIZE);
        break;
    case SC_RESTORE:
        ShowWindow(window, SW_RESTORE);
        break;
    case SC_CLOSE:
        SendMessage(window, WM_CLOSE);
        break;
    case SC_CONTEXTHELP:
        RunContextHelp(window);
        break;
    default:
        break;
    }
}

void HandleKey(WindowHandle window, uint32_t message, WParam key) {
    const WindowHandle top = GetAncestor(window, Ancestor::root);
    if (message == WM_KEYDOWN && key == VK_F1)
        SendMessage(window, WM_HELP);
    else if (message == WM_SYSKEYDOWN && key == VK_F4 && GetKeyState(VK_MENU) < 0)
        PostMessage(top, WM_SYSCOMMAND, SC_CLOSE);
    else if (message == WM_KEYUP && key == VK_APPS)
        SendMessage(window, WM_CONTEXTMENU, window, -1);
    else if (message == WM_SYSKEYDOWN && key == VK_F10 && GetKeyState(VK_SHIFT) < 0)
        SendMessage(window, WM_CONTEXTMENU, window, -1);
    else if (message == WM_SYSCHAR && key != VK_RETURN && key != VK_ESCAPE && key != VK_TAB)
        SendMessage(top, WM_SYSCOMMAND, SC_KEYMENU, static_cast<LParam>(key));
}

void DescribeWindow(WindowHandle window, Accessible& object) {
    object.name = GetWindowText(window);
    if (!(GetWindowStyle(window) & WS_CHILD))
        object.role = GetOwner(window) ? AccessibleRole::dialog : AccessibleRole::window;
}

BrushHandle ControlBackground(uint32_t message, DeviceContext& context) {
    const bool field = message == WM_CTLCOLOREDIT || message == WM_CTLCOLORLISTBOX;
    const Colour colour = GetSysColor(field ? COLOR_WINDOW : COLOR_BTNFACE);
    context.SetBkColor(colour);
    context.SetTextColor(GetSysColor(COLOR_BTNTEXT));
    return CreateSolidBrush(colour);
}

// These go up through the parents until one of them does something.
LResult AskParent(WindowHandle window, uint32_t message, WParam wparam, LParam lparam) {
    const WindowHandle parent = GetWindowStyle(window) & WS_CHILD ? GetParent(window) : 0;
    return parent ? SendMessage(parent, message, wparam, lparam) : 0;
}

// Messages about the window's own place, frame and activation.
std::optional<LResult> HandleFrame(WindowHandle window, uint32_t message, WParam wparam,
                                   LParam lparam) {
    switch (message) {
    case WM_NCCREATE:
        return 1;
    case WM_NCCALCSIZE: {
        Rect& rect = FromLParam<NcCalcSizeParams>(lparam)->client;
        ShapeFrame(window, rect.size());
        rect = InsideFrame(rect, GetWindowStyle(window), GetWindowExStyle(window));
        return 0;
    }
    case WM_NCHITTEST:
        return FrameHitTest(window, PointOf(lparam));
    case WM_NCPAINT:
        PaintDefaultFrame(window);
        return 0;
    case WM_NCACTIVATE:
        return 1;
    case WM_NCMOUSEMOVE:
    case WM_NCMOUSELEAVE:
        HoverFramePart(window, message == WM_NCMOUSEMOVE ? static_cast<int>(wparam) : HTNOWHERE);
        return 0;
    case WM_NCLBUTTONDOWN:
        PressFramePart(window, static_cast<int>(wparam), PointOf(lparam));
        return 0;
    case WM_NCLBUTTONDBLCLK:
        if (wparam == HTCAPTION && GetWindowStyle(window) & WS_MAXIMIZEBOX)
            SendMessage(window, WM_SYSCOMMAND, IsZoomed(window) ? SC_RESTORE : SC_MAXIMIZE, lparam);
        return 0;
    case WM_WINDOWPOSCHANGING:
        KeepLimits(*FromLParam<WindowPos>(lparam));
        return 0;
    case WM_WINDOWPOSCHANGED:
        TellPlace(*FromLParam<WindowPos>(lparam));
        return 0;
    case WM_SYSCOMMAND:
        DoSystemCommand(window, static_cast<uint32_t>(wparam));
        return 0;
    case WM_CLOSE:
        DestroyWindow(window);
        return 0;
    case WM_QUERYENDSESSION:
        return 1;
    case WM_GETOBJECT:
        DescribeWindow(window, *FromLParam<Accessible>(lparam));
        return 1;
    case WM_ACTIVATE:
        if (LowWord(wparam) != WA_INACTIVE && !IsIconic(window))
            SetFocus(window);
        return 0;
    case WM_CANCELMODE:
        if (GetCapture() == window)
            ReleaseCapture();
        return 0;
    default:
        return {};
    }
}

std::optional<LResult> HandleContent(WindowHandle window, uint32_t message, WParam wparam,
                                     LParam lparam) {
    switch (message) {
    case WM_PAINT:
        BeginPaint(window);
        return 0;
    case WM_ERASEBKGND:
        return EraseBackground(window, *reinterpret_cast<DeviceContext*>(wparam));
    case WM_SETREDRAW:
        SetRedraw(window, wparam != 0);
        return 0;
    case WM_SETTEXT:
        SetText(window, FromLParam<const char>(lparam));
        return 1;
    case WM_GETTEXTLENGTH:
        return static_cast<LResult>(TextOf(window).size());
    case WM_GETTEXT:
        return static_cast<LResult>(CopyText(FromLParam<char>(lparam), wparam, TextOf(window)));
    case WM_SETFONT:
        SetFont(window, reinterpret_cast<FontHandle>(wparam), lparam != 0);
        return 0;
    case WM_GETFONT:
        return AsLParam(FontOf(window));
    default:
        if (message >= WM_CTLCOLORMSGBOX && message <= WM_CTLCOLORSTATIC)
            return AsLParam(ControlBackground(message, *reinterpret_cast<DeviceContext*>(wparam)));
        return {};
    }
}

} // namespace

LResult DefWindowProc(WindowHandle window, uint32_t message, WParam wparam, LParam lparam) {
    if (const auto result = HandleFrame(window, message, wparam, lparam))
        return *result;
    if (const auto result = HandleContent(window, message, wparam, lparam))
        return *result;
    switch (message) {
    case WM_SETCURSOR:
        return ChooseCursor(window, wparam, lparam);
    case WM_MOUSEACTIVATE: {
        const LResult answer = AskParent(window, message, wparam, lparam);
        return answer ? answer : MA_ACTIVATE;
    }
    case WM_RBUTTONUP:
        return SendMessage(window, WM_CONTEXTMENU, window,
                           MakeLong(ClientToScreen(window, PointOf(lparam))));
    case WM_NCRBUTTONUP:
        return SendMessage(window, WM_CONTEXTMENU, window, lparam);
    case WM_CONTEXTMENU:
    case WM_MOUSEWHEEL:
    case WM_PARENTNOTIFY:
        return AskParent(window, message, wparam, lparam);
    case WM_HELP: // A message box leaves this to its owner.
        return SendMessage(GetParent(window), message, wparam, lparam);
    case WM_KEYDOWN:
    case WM_KEYUP:
    case WM_SYSKEYDOWN:
    case WM_SYSCHAR:
        HandleKey(window, message, wparam);
        return 0;
    default:
        return 0;
    }
}

} // namespace platform
