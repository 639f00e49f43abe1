#include "albumist/foundation/progress.h"

#include "platform/controls/calls.h"
#include "platform/controls/progress_bar.h"
#include "platform/windows/message_queue.h"
#include "platform/windows/window.h"

void UT_ProgressClient::AttachBar(platform::WindowHandle bar) {
    if (bar)
        platform::SetProgressRange(bar, 0, 100);
    const std::lock_guard lock(mutex_);
    bar_ = platform::IsWindow(bar) ? bar : 0;
    percent_ = -1;
}

void UT_ProgressClient::AttachText(platform::WindowHandle text) {
    if (text)
        platform::SetWindowText(text, "");
    const std::lock_guard lock(mutex_);
    text_window_ = text;
    text_.clear();
}

void UT_ProgressClient::Report(int percent, std::string_view library_text,
                               std::string_view own_text) {
    const std::string_view text = own_text.empty() ? library_text : own_text;
    const std::lock_guard lock(mutex_);
    if (bar_ && percent != percent_) {
        percent_ = percent;
        platform::PostMessage(bar_, platform::PBM_SETPOS, static_cast<platform::WParam>(percent));
    }
    if (text_window_ && text != text_) {
        text_ = text;
        platform::RunOnThread(
            platform::GetWindowThread(text_window_),
            [window = text_window_, text = text_] { platform::SetWindowText(window, text); });
    }
}
