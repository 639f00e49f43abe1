// Shows how far a piece of work is. Workers report to it without ever waiting for a window; a
// window that is about to go is taken away with 0.
#pragma once

#include <mutex>
#include <string>
#include <string_view>

#include "albumist/foundation/reference.h"
#include "platform/windows/types.h"

class UT_ProgressClient : public RC_Base {
public:
    void AttachBar(platform::WindowHandle bar);   // Gets the range 0 to 100.
    void AttachText(platform::WindowHandle text); // Is emptied.

    // The text of whoever asked for the work is shown, or without one the library's.
    virtual void Report(int percent, std::string_view library_text, std::string_view own_text);

private:
    std::mutex mutex_;
    platform::WindowHandle bar_ = 0;
    platform::WindowHandle text_window_ = 0;
    int percent_ = -1; // What is shown, so that only news travels.
    std::string text_;
};
