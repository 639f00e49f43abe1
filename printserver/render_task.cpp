#include "printserver/render_task.h"

#include <algorithm>
#include <atomic>

#include "platform/base/file.h"
#include "platform/base/text.h"
#include "platform/objects/threads.h"
#include "platform/print/spooler.h"
#include "printserver/task_queue.h"
#include "rxapi11/rxapi11.h"

using namespace platform;

namespace {

constexpr int cancelled_in_spooler = 400007;

} // namespace

RXPS_RenderTask::RXPS_RenderTask(const Order& order)
    : RXPS_BackgroundTask(order.client), name_(order.name), script_file_(order.script_file),
      delete_when_done_(order.delete_when_done), progress_step_(std::max(order.progress_step, 1)),
      callback_(Dispatch<RXPC_IJobPrintCallback>(order.callback)) {}

RXPS_RenderTask::~RXPS_RenderTask() {
    std::error_code error; // Somebody else may have cleared the folder.
    if (delete_when_done_)
        DeleteFile(script_file_, error);
}

void RXPS_RenderTask::Run(RXPS_TaskQueue& queue) {
    queue_ = &queue;
    queue.view().TaskStarted(name_);
    TellProgress();
    std::string error = Render();
    if (aborted_)
        error.clear();

    finished_ = true;
    queue.view().TaskEnded(error);
    bool is_told = error.empty();
    try {
        if (callback_ && !printed_file_.empty())
            callback_->PrintJobSaved(id(), printed_file_);
        if (callback_)
            is_told |=
                callback_->PrintJobComplete(id(), name_, percent_, error) == RXPC_client_tells;
    } catch (const std::exception&) {
        // What becomes of a client does not stop the queue.
    }
    if (!is_told)
        queue.NoteFailure(name_, std::string(WithoutLineNumber(error)));
}

// The disk of a photo can fall silent. So the library works aside, and the server goes on answering
// its clients.
std::string RXPS_RenderTask::Render() {
    struct Work {
        const std::string script_file;
        const int client;
        const std::thread::id server = std::this_thread::get_id();
        std::atomic<int> percent = 0;
        std::atomic<bool> goes_on = true;
        std::string error = {};
        std::string printed_file = {};
        const ApplicationLock until_over = {};
    };
    const std::shared_ptr<Work> work(new Work{script_file_, client()});
    static thread_local Work* running = nullptr; // The library's callback carries nothing of ours.
    const auto render = [work] {
        running = work.get();
        PrintForProcess(work->client);
        RX_clear_error();
        RX_set_callback([](int percent, const char*) -> int {
            running->percent = percent;
            RunOnThread(running->server, [] {}); // It looks at the report.
            return running->goes_on;
        });
        const bool done = RX_parse_file(work->script_file.c_str(), 0);
        RX_set_callback(nullptr);
        if (RX_errored() && !done && RX_error_num() != cancelled_in_spooler)
            work->error = RX_error();
        work->printed_file = TakePrintedFile();
    };
    const auto report = [&] { work->goes_on = Progress(work->percent); };
    report(); // A small page would be printed before it hears that its job is cancelled.
    if (!work->goes_on)
        return {};
    bool is_over = false;
    {
        const WhileWaiting reporting(report);
        DoAside([&] {
            is_over = queue_->render_thread().Do(render, [&] { return work->goes_on.load(); });
        });
    }
    if (!is_over)
        return {};
    report(); // The last one may have come too late.
    printed_file_ = work->printed_file;
    return work->error;
}

bool RXPS_RenderTask::Progress(int percent) {
    // The library repeats itself every few milliseconds, so that it can be stopped.
    if (!has_progress_ || percent != percent_) {
        has_progress_ = true;
        percent_ = static_cast<int16_t>(percent);
        queue_->view().ShowPercent(percent);
        if (percent % progress_step_ == 0)
            TellProgress();
    }
    aborted_ = aborted_ || !queue_->Pump();
    return !aborted_;
}

void RXPS_RenderTask::TellProgress() {
    try {
        if (callback_ && !client_is_silent_)
            callback_->PrintJobProgress(id(), name_, percent_);
    } catch (const ObjectError& error) {
        // A client that hangs would hold up each report for as long again.
        client_is_silent_ = error.status() == RPC_E_TIMEOUT;
    } catch (const std::exception&) {
        // What becomes of a client does not stop its job.
    }
}
