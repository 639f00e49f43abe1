#include "albumist/toolkit/plain/progress_dialog.h"

#include "albumist/language/application.h"

using namespace platform;

DLG_ProgressDialog::DLG_ProgressDialog(WindowHandle parent, std::string title, std::string text,
                                       RC_Ptr<UT_ProgressClient> client)
    : UT_HelpfulDialog(IDD_PROGRESS, parent), title_(std::move(title)), text_(std::move(text)),
      client_(std::move(client)) {}

const MessageMap& DLG_ProgressDialog::GetMessageMap() const {
    static constexpr MessageEntry entries[] = {
        OnMessage<WM_DESTROY, &DLG_ProgressDialog::OnDestroy>(),
    };
    static const MessageMap map = {entries, &UT_HelpfulDialog::GetMessageMap()};
    return map;
}

bool DLG_ProgressDialog::OnInitDialog() {
    UT_HelpfulDialog::OnInitDialog();
    SetWindowText(window(), title_);
    SetDlgItemText(window(), IDC_PROGRESS_TITLE, text_);
    if (client_) {
        client_->AttachBar(GetDlgItem(window(), IDC_PROGRESS_BAR));
        client_->AttachText(GetDlgItem(window(), IDC_PROGRESS_TEXT));
    } else {
        // It keeps the focus, or the next blank of somebody who is typing would press "Cancel".
        MoveWindow(GetDlgItem(window(), IDC_PROGRESS_BAR), {});
    }
    return true;
}

// The worker may go on reporting.
void DLG_ProgressDialog::OnDestroy() {
    if (client_) {
        client_->AttachBar(0);
        client_->AttachText(0);
    }
    Default();
}
