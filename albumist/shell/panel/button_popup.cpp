#include "albumist/shell/panel/button_popup.h"

#include "albumist/toolkit/look/services.h"
#include "albumist/views/album_view.h"
#include "platform/classes/exception.h"
#include "platform/shell/execute.h"

using namespace platform;

AB_ButtonPopupDlg::AB_ButtonPopupDlg(unsigned template_id, AB_AlbumView& view, WindowHandle button)
    : VQK_Dialog(template_id), view_(view), button_(button) {}

const MessageMap& AB_ButtonPopupDlg::GetMessageMap() const {
    static constexpr MessageEntry entries[] = {
        OnMessage<WM_ACTIVATE, &AB_ButtonPopupDlg::OnActivate>(),
        OnMessage<WM_HELP, &AB_ButtonPopupDlg::OnHelpInfo>(),
    };
    static const MessageMap map = {entries, &VQK_Dialog::GetMessageMap()};
    return map;
}

void AB_ButtonPopupDlg::Open() {
    if (!window() && !Create(template_id(), GetAncestor(button_, Ancestor::root)))
        throw CResourceException();
    // So a message belongs to the frame, and stays when this closes.
    SetWindowExStyle(window(), GetWindowExStyle(window()) | WS_EX_TOOLWINDOW);
    ShowWindow(window(), SW_SHOW);
}

// A person goes on working with the album while this is open, so its keys go on working too.
bool AB_ButtonPopupDlg::PreTranslateMessage(Message& message) {
    CFrameWnd* frame = CFrameWnd::Around(button_);
    const bool is_key = message.message >= WM_KEYFIRST && message.message <= WM_KEYLAST;
    return (is_key && frame && frame->PreTranslateMessage(message)) ||
           VQK_Dialog::PreTranslateMessage(message);
}

AB_AlbumDoc& AB_ButtonPopupDlg::album() const {
    return view_.document();
}

void AB_ButtonPopupDlg::MoveTo(Point corner) {
    SetWindowPos(window(), HWND_TOP, corner.x, corner.y, 0, 0, SWP_NOSIZE | SWP_NOACTIVATE);
    SendMessage(DM_REPOSITION);
}

void AB_ButtonPopupDlg::OnActivate(uint32_t kind, WindowHandle) {
    Default();
    if (kind == WA_INACTIVE && !(GetWindowStyle(window()) & WS_CAPTION))
        PostMessage(window(), WM_CLOSE);
}

bool AB_ButtonPopupDlg::OnHelpInfo() {
    VQK_GetServices().ShowHelp(template_id(), HH_HELP_CONTEXT);
    return true;
}
