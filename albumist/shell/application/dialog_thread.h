// A dialog on a thread of its own, so that it is drawn while the program's thread is busy.
#pragma once

#include <atomic>
#include <functional>
#include <future>
#include <memory>

#include "platform/windows/types.h"

namespace platform {
class CDialog;
}

// One that only shows something: nothing that a person does closes it. Null without a template.
std::unique_ptr<platform::CDialog> MakeDialogThatStays(unsigned template_id,
                                                       const platform::Rect& over);

class DialogThread {
public:
    // `make` runs on the new thread and gives a dialog that has its window, or null. Without a
    // dialog or a thread the work just goes on unseen.
    explicit DialogThread(std::function<std::unique_ptr<platform::CDialog>()> make);
    ~DialogThread(); // Closes, and waits for the thread.
    DialogThread(const DialogThread&) = delete;

    void WaitUntilShown();
    platform::WindowHandle window() const { return window_; } // 0 before and after.
    void Close();                                             // Does not wait.

private:
    void Show(platform::CDialog& dialog);

    std::atomic<platform::WindowHandle> window_ = 0;
    std::atomic<bool> closed_ = false;
    std::future<void> end_;
};
