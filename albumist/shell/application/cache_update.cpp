#include "albumist/shell/application/cache_update.h"

#include "albumist/language/application.h"
#include "platform/classes/dialog_object.h"
#include "platform/controls/progress_bar.h"

using namespace platform;

APP_CacheUpdateDlg::APP_CacheUpdateDlg(const CWnd* main_window)
    : main_window_(main_window ? main_window->window() : 0),
      was_enabled_(main_window_ && !EnableWindow(main_window_, false)),
      thread_(std::bind_front(MakeDialogThatStays, IDD_ART_CACHE,
                              main_window_ ? GetWindowRect(main_window_) : GetWorkArea())) {
    thread_.WaitUntilShown();
}

APP_CacheUpdateDlg::~APP_CacheUpdateDlg() {
    if (was_enabled_)
        EnableWindow(main_window_, true);
}

void APP_CacheUpdateDlg::ShowProgress(int percent) {
    if (const WindowHandle bar = GetDlgItem(thread_.window(), IDC_ART_CACHE_BAR))
        PostMessage(bar, PBM_SETPOS, static_cast<WParam>(percent));
    if (percent >= 100 && main_window_)
        thread_.Close();
}
