// Shows how far the reading of the art folder is, for as long as it lives. Nothing that a person
// does closes it, and the main window, if there is one, takes no input meanwhile.
#pragma once

#include "albumist/shell/application/dialog_thread.h"

namespace platform {
class CWnd;
}

class APP_CacheUpdateDlg {
public:
    explicit APP_CacheUpdateDlg(const platform::CWnd* main_window); // Returns when it is shown.
    ~APP_CacheUpdateDlg();

    void ShowProgress(int percent);

private:
    const platform::WindowHandle main_window_;
    const bool was_enabled_;
    DialogThread thread_;
};
