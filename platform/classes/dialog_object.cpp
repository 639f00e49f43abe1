#include "platform/classes/dialog_object.h"

#include "platform/base/scoped_value.h"
#include "platform/classes/thread.h"
#include "platform/classes/usual_parent.h"

namespace platform {

namespace {

bool TakesInputFor(WindowHandle window, WindowHandle main) {
    if (!IsWindowVisible(window) || !IsWindowEnabled(window) ||
        GetWindowExStyle(window) & (WS_EX_TOOLWINDOW | WS_EX_NOACTIVATE))
        return false;
    while (window && window != main)
        window = GetOwner(window);
    return window == main;
}

} // namespace

WindowHandle UsualParent() {
    const WindowHandle active = GetActiveWindow();
    if (GetWindowThread(active) == std::this_thread::get_id())
        return GetWindowExStyle(active) & WS_EX_TOOLWINDOW ? GetOwner(active) : active;
    const CWnd* main = CWinThread::Current().main_window();
    if (!main)
        return 0;
    // Another program is in use, and the main window may be waiting for one of its own.
    for (const WindowHandle other : EnumWindows())
        if (!IsWindowEnabled(main->window()) && TakesInputFor(other, main->window()))
            return other;
    return main->window();
}

const MessageMap& CDialog::GetMessageMap() const {
    static constexpr MessageEntry entries[] = {
        OnMessage<WM_INITDIALOG, &CDialog::OnInitDialogMessage>(),
        OnCommand<&CDialog::OnOK>(IDOK),
        OnCommand<&CDialog::OnCancel>(IDCANCEL),
    };
    static const MessageMap map = {entries, &CWnd::GetMessageMap()};
    return map;
}

void CDialog::InitModalIndirect(DialogTemplate dialog, WindowHandle parent) {
    template_ = std::move(dialog);
    parent_ = parent;
}

intptr_t CDialog::DoModal() {
    const auto dialog = template_ ? template_ : LoadDialog(template_id_);
    if (!dialog)
        return -1;
    // The dialog is the first to see its keys, and other windows of the thread see theirs.
    const auto filter = [](Message& message) {
        return CWinThread::Current().PreTranslateMessage(message);
    };
    const ModalLoop loop = {.filter = filter, .idle = CWinThread::OnIdleBehindDialog};
    const ScopedValue modal(modal_, true);
    return DialogBox(
        *dialog, {.parent = parent_ ? parent_ : UsualParent(), .procedure = MakeProcedure()}, loop);
}

bool CDialog::Create(unsigned template_id, WindowHandle parent) {
    template_id_ = template_id;
    const auto dialog = LoadDialog(template_id);
    return dialog && CreateIndirect(*dialog, parent);
}

bool CDialog::CreateIndirect(const DialogTemplate& dialog, WindowHandle parent) {
    return CreateDialog(dialog, {.parent = parent ? parent : UsualParent(),
                                 .procedure = MakeProcedure()}) != 0;
}

void CDialog::EndDialog(intptr_t result) {
    platform::EndDialog(window(), result);
}

LResult CDialog::OnInitDialogMessage(WParam, LParam) {
    try {
        return OnInitDialog();
    } catch (...) {
        EndDialog(-1); // A dialog that is half ready is not shown to anybody.
        throw;
    }
}

bool CDialog::OnInitDialog() {
    UpdateData(false);
    return true;
}

void CDialog::OnOK() {
    if (UpdateData())
        EndDialog(IDOK);
}

void CDialog::OnCancel() {
    if (modal_)
        EndDialog(IDCANCEL);
    else if (!(GetWindowStyle(window()) & WS_CHILD))
        DestroyNow();
}

bool CDialog::UpdateData(bool save) {
    DataExchange data(window(), save);
    try {
        DoDataExchange(data);
        return true;
    } catch (const DataRefused&) {
        return false;
    }
}

bool CDialog::PreTranslateMessage(Message& message) {
    return CWnd::PreTranslateMessage(message) || IsDialogMessage(window(), message);
}

} // namespace platform
