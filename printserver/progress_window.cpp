#include "printserver/progress_window.h"

#include <algorithm>

#include "platform/base/module.h"
#include "platform/base/profile.h"
#include "platform/base/temporary.h"
#include "platform/controls/list_box.h"
#include "platform/dialogs/dialogs.h"
#include "printserver/application.h"
#include "printserver/texts.h"

using namespace platform;

namespace {

// The server wears the icon of the album program, where that is installed.
std::vector<IconHandle> ProgramIcon() {
    std::error_code error;
    const auto skins = Resources::Load(GetProgramFolder() + "Skins.res", error);
    const auto file = skins ? skins->Find(resource_type::icon, IDR_MAINFRAME) : std::nullopt;
    return file ? ReadIconFile(*file) : std::vector<IconHandle>();
}

} // namespace

const MessageMap& RxPrintServerDlg::GetMessageMap() const {
    static constexpr MessageEntry entries[] = {
        OnCommand<&RxPrintServerDlg::OnRemove>(IDC_REMOVE),
        OnCommand<&RxPrintServerDlg::OnKill>(IDC_KILL),
        OnCommand<&RxPrintServerDlg::OnExecuteTasks>(ID_EXECUTE_TASKS),
        OnControl<&RxPrintServerDlg::UpdateRemove>(LBN_SELCHANGE, IDC_QUEUE),
        OnControl<&RxPrintServerDlg::UpdateRemove>(LBN_SELCANCEL, IDC_QUEUE),
        OnMessage<WM_LBUTTONDBLCLK, &RxPrintServerDlg::OnDoubleClick>(),
        OnMessage<WM_DESTROY, &RxPrintServerDlg::OnDestroy>(),
    };
    static const MessageMap map = {entries, &CDialog::GetMessageMap()};
    return map;
}

bool RxPrintServerDlg::Show() {
    if (!Create(IDD_PROGRESS))
        return false;
    SetWindowPos(window(), 0, 0, 0, 0, 0, SWP_NOSIZE | SWP_NOZORDER | SWP_SHOWWINDOW);
    return true;
}

bool RxPrintServerDlg::OnInitDialog() {
    SetWindowIcon(window(), ProgramIcon());
    const RXPS_BackgroundTask* running = app_.queue().current();
    SetDlgItemText(window(), IDC_PERCENT, "");
    ShowName(running ? running->Description() : "");
    ShowStatus("");
    RefreshQueue();
    EnableKill(running != nullptr);
    UpdateClose();
    return true;
}

void RxPrintServerDlg::Enable(unsigned control, bool enable) {
    EnableWindow(GetDlgItem(window(), control), enable);
}

void RxPrintServerDlg::ShowPercent(int percent) {
    SetDlgItemText(window(), IDC_PERCENT, std::to_string(percent) + "%");
}

void RxPrintServerDlg::ShowName(const std::string& name) {
    SetDlgItemText(window(), IDC_TASK_NAME, name);
}

void RxPrintServerDlg::ShowStatus(const std::string& text) {
    SetDlgItemText(window(), IDC_STATUS, text);
}

void RxPrintServerDlg::EnableKill(bool enable) {
    Enable(IDC_KILL, enable);
}

void RxPrintServerDlg::UpdateClose() {
    Enable(IDOK, !app_.HasObjects());
}

// The queue moves on while a person chooses from it, so what is selected stays selected.
void RxPrintServerDlg::RefreshQueue() {
    const std::vector<int32_t> selected = SelectedTasks();
    SendDlgItemMessage(window(), IDC_QUEUE, LB_RESETCONTENT);
    listed_.clear();
    for (const auto& task : app_.queue().waiting()) {
        const LResult line = SendDlgItemMessage(window(), IDC_QUEUE, LB_ADDSTRING, 0,
                                                AsLParam(task->Description().c_str()));
        if (std::ranges::count(selected, task->id()) != 0)
            SendDlgItemMessage(window(), IDC_QUEUE, LB_SETSEL, true, line);
        listed_.push_back(task->id());
    }
    Enable(IDC_QUEUE, !listed_.empty());
    UpdateRemove();
}

std::vector<int32_t> RxPrintServerDlg::SelectedTasks() const {
    std::vector<int32_t> tasks;
    for (size_t line = 0; line < listed_.size(); line++)
        if (SendDlgItemMessage(window(), IDC_QUEUE, LB_GETSEL, line) > 0)
            tasks.push_back(listed_[line]);
    return tasks;
}

void RxPrintServerDlg::UpdateRemove() {
    Enable(IDC_REMOVE, !SelectedTasks().empty());
}

void RxPrintServerDlg::OnRemove() {
    for (const int32_t task : SelectedTasks())
        app_.queue().RemoveById(task);
}

void RxPrintServerDlg::OnKill() {
    app_.queue().AbortCurrent();
}

void RxPrintServerDlg::OnExecuteTasks() {
    app_.OnExecuteTasks();
}

void RxPrintServerDlg::OnDoubleClick(uint32_t, Point point) {
    app_.PostExecuteTasks();
    const std::string status = GetDlgItemText(window(), IDC_STATUS);
    if (!status.empty() && GetPlaceInParent(GetDlgItem(window(), IDC_STATUS)).Contains(point))
        AfxMessageBox(status);
}

void RxPrintServerDlg::OnCancel() {
    DestroyWindow(window());
    PostQuitMessage(0);
}

void RxPrintServerDlg::OnDestroy() {
    const Rect place = GetWindowRect(window());
    const std::pair<const char*, int> sides[] = {
        {"left", place.left}, {"top", place.top}, {"right", place.right}, {"bottom", place.bottom}};
    ProfileFile profile(GetSettingsPath() + "RxPrintServer.ini");
    std::error_code error; // Nothing depends on them.
    for (const auto& [side, value] : sides)
        profile.Write("Main Window", side, std::to_string(value), error);
    Default();
}
