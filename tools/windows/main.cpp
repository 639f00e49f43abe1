// Shows what the window layer does: see README.md.

#include <chrono>
#include <cstdio>
#include <cstring>
#include <thread>

#include "platform/windows/desktop/desktop.h"
#include "platform/windows/memory_host.h"
#include "tools/windows/panes.h"

using namespace platform;

namespace {

WindowHandle MakePane(WindowHandle parent, std::string_view name, uintptr_t id,
                      uint32_t style = WS_BORDER) {
    return CreateWindow(
        {.class_name = name, .style = WS_CHILD | WS_VISIBLE | style, .parent = parent, .id = id});
}

void ArrangePanes(WindowHandle window) {
    const Rect client = Inflate(GetClientRect(window), -8, -8);
    const int middle = (client.left + client.right) / 2;
    const int line = client.top + 50;
    MoveWindow(GetDlgItem(window, 1), {client.left, line + 8, middle - 4, client.bottom});
    MoveWindow(GetDlgItem(window, 2), {client.left, client.top, client.right, line});
    MoveWindow(GetDlgItem(window, 3), {middle + 4, line + 8, client.right, client.bottom - 48});
}

// A small round-cornered window that closes with the next press anywhere.
void ShowPopup(WindowHandle owner, Point point) {
    const WindowHandle popup = CreateWindow({.class_name = "Popup",
                                             .style = WS_POPUP,
                                             .extended_style = WS_EX_NOACTIVATE,
                                             .x = point.x,
                                             .y = point.y,
                                             .width = 160,
                                             .height = 60,
                                             .parent = owner});
    const Region shape = CreateRoundRectRgn(0, 0, 161, 61, 16, 16);
    SetWindowRgn(popup, &shape, false);
    GrabPointer(popup, true);
    ShowWindow(popup, SW_SHOWNOACTIVATE);
    SetCapture(popup);
}

LResult PopupProcedure(WindowHandle window, uint32_t message, WParam wparam, LParam lparam) {
    if (message == WM_LBUTTONDOWN || message == WM_RBUTTONDOWN || message == WM_CANCELMODE)
        return PostMessage(window, WM_CLOSE);
    if (message != WM_PAINT)
        return DefWindowProc(window, message, wparam, lparam);
    const PaintStruct paint = BeginPaint(window);
    const Rect client = GetClientRect(window);
    paint.context->FillRect(client, GetSysColor(COLOR_INFOBK));
    paint.context->SetTransparent(true);
    paint.context->DrawText("A popup.\nIt closes with the next press.", Inflate(client, -10, -16),
                            DT_WORDBREAK);
    return 0;
}

// ---- A window of another thread, which goes on while the main one is busy.

LResult CounterProcedure(WindowHandle window, uint32_t message, WParam wparam, LParam lparam) {
    switch (message) {
    case WM_CREATE:
        SetTimer(window, 1, 100);
        return 0;
    case WM_TIMER: {
        const int count = GetPropAs<int>(window, "count") + 1;
        SetProp(window, "count", count);
        InvalidateRect(window);
        if (count % 20 == 0)
            demo::Log(GetOwner(window), "the other thread counted to " + std::to_string(count));
        return 0;
    }
    case WM_PAINT: {
        const PaintStruct paint = BeginPaint(window);
        const Rect client = GetClientRect(window);
        const int done = GetPropAs<int>(window, "count") % 100 * (client.width() - 20) / 100;
        paint.context->FillRect({10, 20, 10 + done, 34}, GetSysColor(COLOR_HIGHLIGHT));
        paint.context->FrameRect({10, 20, client.right - 10, 34},
                                 CreateSolidBrush(GetSysColor(COLOR_WINDOWFRAME)));
        return 0;
    }
    case WM_DESTROY:
        PostQuitMessage(0);
        return 0;
    default:
        return DefWindowProc(window, message, wparam, lparam);
    }
}

void RunLoop() {
    Message message;
    while (GetMessage(message)) {
        TranslateMessage(message);
        DispatchMessage(message);
    }
}

WindowHandle MakeCounter(WindowHandle owner) {
    const Rect place = GetWindowRect(owner);
    return CreateWindow({.class_name = "Counter",
                         .text = "Another thread",
                         .style = WS_POPUP | WS_CAPTION | WS_SYSMENU,
                         .x = place.right - 260,
                         .y = place.bottom - 90,
                         .width = 240,
                         .height = 76,
                         .parent = owner});
}

// ---- The main window

LResult MainProcedure(WindowHandle window, uint32_t message, WParam wparam, LParam lparam) {
    switch (message) {
    case WM_CREATE:
        MakePane(window, "Scribble", 1);
        MakePane(window, "Typing", 2);
        MakePane(window, "Log", 3);
        CreateWindow({.class_name = "Tile",
                      .style = WS_CHILD | WS_VISIBLE,
                      .x = 40,
                      .y = 40,
                      .width = 80,
                      .height = 30,
                      .parent = GetDlgItem(window, 1)});
        return 0;
    case WM_SIZE:
        ArrangePanes(window);
        return 0;
    case WM_GETMINMAXINFO:
        FromLParam<MinMaxInfo>(lparam)->minimum_track_size = {360, 260};
        return 0;
    case WM_CONTEXTMENU:
        ShowPopup(window, PointOf(lparam));
        return 0;
    case WM_DESTROY:
        PostQuitMessage(0);
        return 0;
    default:
        return DefWindowProc(window, message, wparam, lparam);
    }
}

WindowHandle MakeMainWindow() {
    demo::RegisterPanes();
    const BrushHandle face = CreateSolidBrush(GetSysColor(COLOR_BTNFACE));
    RegisterClass({.name = "Main", .procedure = MainProcedure, .background = face});
    RegisterClass({.name = "Popup", .procedure = PopupProcedure});
    RegisterClass({.name = "Counter", .procedure = CounterProcedure, .background = face});
    return CreateWindow({.class_name = "Main",
                         .text = "Windows",
                         .style = WS_CAPTION | WS_SYSMENU | WS_THICKFRAME | WS_MINIMIZEBOX |
                                  WS_MAXIMIZEBOX | WS_VISIBLE,
                         .x = 60,
                         .y = 60,
                         .width = 640,
                         .height = 420});
}

int RunDemo() {
    const WindowHandle window = MakeMainWindow();
    std::thread counter([window] {
        const WindowHandle other = MakeCounter(window);
        ShowWindow(other, SW_SHOWNOACTIVATE);
        RunLoop();
    });
    RunLoop();
    counter.join();
    return 0;
}

// What a person would do, without a display.
int SaveDemoPicture(const char* path) {
    MemoryHost& host = MemoryHost::Install({760, 540});
    const WindowHandle window = MakeMainWindow();
    const WindowHandle counter = MakeCounter(window);
    ShowWindow(counter, SW_SHOWNOACTIVATE);
    host.AdvanceClock(4200);
    host.Click({200, 120});
    host.Type("Grüße, Привет, Γειά");
    host.RunUntilIdle();
    host.Drag({120, 250}, {260, 350});
    host.RunUntilIdle();
    host.Drag({130, 200}, {250, 230});
    host.RunUntilIdle();
    host.DropFrom({500, 200}, {{MakeFileDrop({"C:\\home\\me\\a.jpg"})}});
    host.Click({300, 300}, host_event::Button::right);
    host.RunUntilIdle();
    const bool saved = host.SavePicture(path);
    DestroyWindow(window);
    std::printf(saved ? "Saved %s\n" : "Cannot write %s\n", path);
    return saved ? 0 : 1;
}

} // namespace

int main(int argc, char** argv) {
    if (argc == 3 && std::strcmp(argv[1], "--picture") == 0)
        return SaveDemoPicture(argv[2]);
    return RunOnDesktop(argc, argv, RunDemo);
}
