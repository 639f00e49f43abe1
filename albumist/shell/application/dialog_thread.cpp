#include "albumist/shell/application/dialog_thread.h"

#include "albumist/shell/application/splash.h"
#include "platform/classes/dialog_object.h"

using namespace platform;

namespace {

class DialogThatStays : public CDialog {
    void OnOK() override {}
    void OnCancel() override {}
};

// Waits a moment. The other thread's window may be sending messages to this one's meanwhile.
bool HasEnded(const std::future<void>& thread) {
    Message left_in_queue;
    PeekMessage(left_in_queue, false, 0, WM_NULL, WM_CREATE);
    return !thread.valid() ||
           thread.wait_for(std::chrono::milliseconds(1)) == std::future_status::ready;
}

} // namespace

std::unique_ptr<CDialog> MakeDialogThatStays(unsigned template_id, const Rect& over) {
    auto dialog = std::make_unique<DialogThatStays>();
    if (!dialog->Create(template_id))
        return nullptr;
    CentreWindowIn(*dialog, over);
    return dialog;
}

DialogThread::DialogThread(std::function<std::unique_ptr<CDialog>()> make) {
    try {
        end_ = std::async(std::launch::async, [this, make = std::move(make)] {
            if (const std::unique_ptr<CDialog> dialog = make())
                Show(*dialog);
        });
    } catch (const std::system_error&) {
        // No thread can be started.
    }
}

DialogThread::~DialogThread() {
    Close();
    while (!HasEnded(end_)) {
    }
}

// Each side sets its own variable before it reads the other's, so a closing is never missed.
void DialogThread::Show(CDialog& dialog) {
    if (closed_)
        return;
    ShowWindow(dialog, SW_SHOWNOACTIVATE);
    UpdateWindow(dialog);
    window_ = dialog.window();
    for (Message message; !closed_ && GetMessage(message);)
        DispatchMessage(message);
    window_ = 0;
}

void DialogThread::WaitUntilShown() {
    while (!window_ && !HasEnded(end_)) {
    }
}

void DialogThread::Close() {
    closed_ = true;
    if (const WindowHandle shown = window_)
        PostMessage(shown, WM_NULL);
}
