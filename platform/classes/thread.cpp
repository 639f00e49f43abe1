#include "platform/classes/thread.h"

#include <future>

#include "platform/base/scoped_value.h"
#include "platform/classes/frame_window.h"
#include "platform/dialogs/dialogs.h"
#include "platform/windows/idle_work.h"

namespace platform {
namespace {

thread_local CWinThread* current_thread = nullptr;

void UpdateCommandsOf(WindowHandle window) {
    if (!IsWindowVisible(window))
        return;
    SendMessage(window, WM_IDLEUPDATECMDUI, 1);
    SendMessageToDescendants(window, WM_IDLEUPDATECMDUI, 1);
}

} // namespace

CWinThread::~CWinThread() {
    if (current_thread == this)
        current_thread = nullptr;
}

CWinThread& CWinThread::Current() {
    if (current_thread)
        return *current_thread;
    thread_local CWinThread plain;
    return plain;
}

std::thread::id CWinThread::Start(std::unique_ptr<CWinThread> thread) {
    std::thread runner([owned = std::move(thread)] { owned->RunHere(); });
    const std::thread::id id = runner.get_id();
    runner.detach();
    return id;
}

int CWinThread::RunHere() {
    return StartHere() ? Run() : ExitInstance();
}

bool CWinThread::StartHere() {
    current_thread = this;
    bool started = false;
    try {
        started = InitInstance();
    } catch (const CException& error) {
        error.ReportError(MB_ICONEXCLAMATION);
    }
    if (!started && main_window_)
        DestroyWindow(*main_window_);
    return started;
}

int CWinThread::Run() {
    IdleWork idle([this](int count) { return OnIdle(count); });
    for (Message message;;) {
        while (idle.TakeTurn()) {
        }
        if (!GetMessage(message)) {
            exit_code_ = static_cast<int>(message.wparam);
            return ExitInstance();
        }
        idle.Renew(message);
        if (!PreTranslateMessage(message)) {
            TranslateMessage(message);
            DispatchMessage(message);
        }
    }
}

bool CWinThread::OnIdle(int count) {
    if (count > 0)
        return false;
    UpdateCommands();
    return true;
}

void CWinThread::UpdateCommands() {
    // The message about a command that fails here must not make it fail again.
    if (updating_commands_)
        return;
    const ScopedValue updating(updating_commands_, true);
    if (main_window_)
        UpdateCommandsOf(*main_window_);
    for (const CFrameWnd* frame : std::vector(frames))
        if (frame != main_window_)
            UpdateCommandsOf(*frame);
}

bool CWinThread::OnIdleBehindDialog(int) {
    Current().UpdateCommands();
    return false;
}

bool CWinThread::PreTranslateMessage(Message& message) {
    WindowHandle window = message.window;
    while (window) {
        CWnd* object = CWnd::FromHandle(window);
        if (object && object->PreTranslateMessage(message))
            return true;
        if (object && object == main_window_)
            return false;
        window = GetWindowStyle(window) & WS_CHILD ? GetParent(window) : 0;
    }
    // Windows beside the main one let it have its keys.
    return message.window && main_window_ && *main_window_ &&
           main_window_->PreTranslateMessage(message);
}

LResult CWinThread::ProcessWndProcException(CException& error, const Message& message) {
    if (message.message == WM_CREATE)
        return -1;
    if (message.message == WM_PAINT) {
        ValidateRect(message.window);
        return 0;
    }
    error.ReportError(MB_ICONEXCLAMATION);
    return message.message == WM_COMMAND;
}

void CWinThread::ForgetWindow(const CWnd& window) {
    if (&window != main_window_)
        return;
    main_window_ = nullptr;
    PostQuitMessage(0);
}

} // namespace platform
