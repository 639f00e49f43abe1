// A thread with windows: it fetches messages, shows each to the windows around its target before it
// is dispatched, and uses the time in between to bring commands up to date.
#pragma once

#include <vector>

#include "platform/classes/exception.h"
#include "platform/classes/window_object.h"

namespace platform {

class CFrameWnd;

class CWinThread : public CCmdTarget {
public:
    static constexpr std::string_view class_name = "CWinThread";

    CWinThread() = default;
    ~CWinThread() override;
    const RuntimeClass& GetRuntimeClass() const override { return RuntimeClassOf<CWinThread>(); }

    // Of the calling thread; one that nobody started gets a plain one.
    static CWinThread& Current();
    // Runs on a new thread: InitInstance, then Run. The object ends with it.
    static std::thread::id Start(std::unique_ptr<CWinThread> thread);
    // The same on the calling thread. Answers the exit code.
    int RunHere();
    // Only its beginning, for a caller that fetches the messages itself and ends with ExitInstance.
    bool StartHere();

    // The thread ends with this window.
    CWnd* main_window() const { return main_window_; }
    void SetMainWindow(CWnd* window) { main_window_ = window; }
    std::vector<CFrameWnd*> frames; // All of this thread, the newest last.

    virtual bool InitInstance() { return false; } // False: ends at once.
    virtual int Run();
    virtual int ExitInstance() { return exit_code_; }

    // What the loop does in between (platform/windows/idle_work.h).
    virtual bool OnIdle(int count);
    void UpdateCommands();
    // For the loops of dialogs: what is seen behind them goes on.
    static bool OnIdleBehindDialog(int count);
    virtual bool PreTranslateMessage(Message& message);

    // An exception left the handler of a message; the answer is that message's result. A window
    // that was being made is refused, one that painted counts as painted, and everything else is
    // reported.
    virtual LResult ProcessWndProcException(CException& error, const Message& message);

    // A window's last message has come.
    void ForgetWindow(const CWnd& window);

private:
    CWnd* main_window_ = nullptr;
    int exit_code_ = 0;
    bool updating_commands_ = false;
};

} // namespace platform
