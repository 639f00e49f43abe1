#include "printserver/application.h"

#include <algorithm>

#include "platform/base/module.h"
#include "platform/base/text.h"
#include "platform/classes/frame_window.h"
#include "platform/dialogs/dialogs.h"
#include "platform/print/job_names.h"
#include "printcom/translated_text.h"
#include "printserver/progress_window.h"
#include "printserver/server_object.h"
#include "printserver/texts.h"
#include "rxapi11/rxapi11.h"

using namespace platform;

namespace {

std::string ServerText(unsigned id) {
    return TranslatedText(*GetResourceModule(), id);
}

// What follows the "-" or "/" of a switch; empty for anything else.
std::string_view SwitchName(std::string_view argument) {
    return argument.starts_with('-') || argument.starts_with('/') ? argument.substr(1) : "";
}

bool IsAutomationSwitch(std::string_view argument) {
    return EqualNoCase(SwitchName(argument), "Embedding") ||
           EqualNoCase(SwitchName(argument), "Automation");
}

// Takes the server's commands while it has no window to show.
class HiddenFrame : public CFrameWnd {
public:
    explicit HiddenFrame(std::function<void()> on_timer) : on_timer_(std::move(on_timer)) {}

protected:
    LResult WindowProc(uint32_t message, WParam wparam, LParam lparam) override {
        if (message == WM_TIMER && KillTimer(window(), wparam))
            on_timer_();
        return CFrameWnd::WindowProc(message, wparam, lparam);
    }

private:
    std::function<void()> on_timer_;
};

} // namespace

RxPrintServerApp::RxPrintServerApp() = default;
RxPrintServerApp::~RxPrintServerApp() = default;

const MessageMap& RxPrintServerApp::GetMessageMap() const {
    static constexpr MessageEntry entries[] = {
        OnCommand<&RxPrintServerApp::OnExecuteTasks>(ID_EXECUTE_TASKS),
    };
    static const MessageMap map = {entries, &CWinApp::GetMessageMap()};
    return map;
}

// ---- Start and end

bool RxPrintServerApp::InitInstance() {
    std::error_code error;
    SetResourceModule(Resources::Load(GetProgramFolder() + "RxPrintServer.res", error));
    if (!GetResourceModule() || !RX_init(0)) {
        AfxMessageBox("Failed to init Rendrix RIP");
        return false;
    }
    name = ServerText(IDR_MAINFRAME);
    name.resize(std::min(name.find('\n'), name.size()));
    if (!OleInitialize()) {
        AfxMessageBox(ServerText(IDS_OLE_INIT_FAILED));
        return false;
    }
    for_automation_ = std::ranges::any_of(arguments(), IsAutomationSwitch);
    if (!(for_automation_ ? StartForClient() : StartForPerson()))
        return false;
    registration_.emplace(RXPS_IPrintServer::class_id,
                          [this] { return std::make_shared<RxPrintServerOle>(*this); });
    return true;
}

bool RxPrintServerApp::StartForClient() {
    auto frame = std::make_unique<HiddenFrame>([this] { awaiting_client_.reset(); });
    if (!frame->LoadFrame(IDR_MAINFRAME))
        return false;
    SetMainWindow(frame.get());
    // The client that started the server may be killed before it has come.
    constexpr uint32_t patience = 60'000;
    awaiting_client_.emplace();
    SetTimer(*frame, 1, patience);
    CWnd::GiveToWindow(std::move(frame));
    ApplicationLock::WhenUnused([this] {
        registration_.reset(); // From now on a client gets a new server.
        PostQuitMessage(0);
        return false;
    });
    return true;
}

bool RxPrintServerApp::StartForPerson() {
    const ClassEntry entry = {RXPS_IPrintServer::class_id, RXPS_IPrintServer::prog_id,
                              RXPS_IPrintServer::prog_id};
    std::error_code error;
    if (!RegisterServer(entry, ServerKind::program, GetModuleFileName(), error))
        AfxMessageBox(
            FormatInOrder(ServerText(IDS_CANNOT_REGISTER), {{DescribeWriteReason(error)}}));
    if (!arguments().empty() && SwitchName(arguments().front()).starts_with('r'))
        return false;
    if (!ShowProgressWindow())
        return false;
    SetMainWindow(dialog_.get());
    return true;
}

int RxPrintServerApp::ExitInstance() {
    ApplicationLock::WhenUnused({});
    registration_.reset();
    queue_.Clear();
    CWnd* const main = main_window();
    SetMainWindow(nullptr);
    if (main)
        DestroyWindow(*main);
    dialog_ = nullptr;
    RX_exit();
    return CWinApp::ExitInstance();
}

void RxPrintServerApp::CountObjects(int change) {
    objects_ += change;
    awaiting_client_.reset();
    if (RxPrintServerDlg* window = progress_window())
        window->UpdateClose();
}

// ---- The queue

bool RxPrintServerApp::PostExecuteTasks() {
    return main_window() && PostMessage(*main_window(), WM_COMMAND, ID_EXECUTE_TASKS);
}

void RxPrintServerApp::OnExecuteTasks() {
    RefreshQueue();
    queue_.RunAll();
}

// ---- The window

RxPrintServerDlg* RxPrintServerApp::progress_window() const {
    return dialog_ && dialog_->window() ? dialog_.get() : nullptr;
}

bool RxPrintServerApp::ShowProgressWindow() {
    if (!dialog_)
        dialog_ = std::make_unique<RxPrintServerDlg>(*this);
    return progress_window() || dialog_->Show();
}

bool RxPrintServerApp::MakeVisible(bool show) {
    if (for_automation_ && show)
        ShowProgressWindow();
    else if (for_automation_ && progress_window())
        DestroyWindow(*dialog_);
    return for_automation_;
}

void RxPrintServerApp::RefreshQueue() {
    if (RxPrintServerDlg* window = progress_window())
        window->RefreshQueue();
}

void RxPrintServerApp::TaskStarted(const std::string& task_name) {
    if (RxPrintServerDlg* window = progress_window()) {
        window->ShowPercent(0);
        window->ShowName(task_name);
        window->ShowStatus("");
        window->RefreshQueue();
        window->EnableKill(true);
    }
}

void RxPrintServerApp::ShowPercent(int percent) {
    if (RxPrintServerDlg* window = progress_window())
        window->ShowPercent(percent);
}

void RxPrintServerApp::TaskEnded(const std::string& error) {
    if (RxPrintServerDlg* window = progress_window()) {
        window->ShowStatus(std::string(WithoutLineNumber(error)));
        window->EnableKill(false);
    }
}

void RxPrintServerApp::TellFailure(const LostJobs& jobs) {
    PostExecuteTasks(); // The other tasks go on behind the message.
    const std::string text =
        FormatInOrder(ServerText(IDS_JOB_FAILED), {{jobs.ListReasons()}}) + "\n\n" +
        FormatInOrder(ServerText(IDS_PRINT_AGAIN), {{ListJobNames(jobs.names)}});
    MessageBox(main_window() ? main_window()->window() : 0, text, name,
               MB_ICONERROR | MB_SYSTEMMODAL);
}
