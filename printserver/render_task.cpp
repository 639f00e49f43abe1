#include "printserver/render_task.h"

#include <algorithm>

#include "platform/base/file.h"
#include "platform/base/text.h"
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
    if (!error.empty())
        queue.NoteFailure(name_, std::string(WithoutLineNumber(error)));
    const std::string file = TakePrintedFile();
    try {
        if (callback_ && !file.empty())
            callback_->PrintJobSaved(id(), file);
        if (callback_)
            callback_->PrintJobComplete(id(), name_, percent_, error);
    } catch (const std::exception&) {
        // What becomes of a client does not stop the queue.
    }
}

std::string RXPS_RenderTask::Render() {
    static RXPS_RenderTask* running = nullptr; // The library's callback carries nothing of ours.
    running = this;
    RX_clear_error();
    RX_set_callback([](int percent, const char*) -> int { return running->Progress(percent); });
    const bool done = RX_parse_file(script_file_.c_str(), 0);
    RX_set_callback(nullptr);
    const char* error = done || RX_error_num() == cancelled_in_spooler ? nullptr : RX_error();
    return error ? error : "";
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
