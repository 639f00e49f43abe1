// A task that has the composition library render one job script, and reports to its client.
#pragma once

#include "printcom/printcom.h"
#include "printserver/task.h"

class RXPS_RenderTask : public RXPS_BackgroundTask {
public:
    struct Order {
        std::string name;
        std::string script_file;
        bool delete_when_done = false; // The task owns the file.
        int32_t client = 0;
        platform::ObjectRef callback = {};
        int progress_step = 1; // The client hears of percentages that are multiples of it.
    };

    explicit RXPS_RenderTask(const Order& order);
    ~RXPS_RenderTask() override;

    std::string Description() const override { return name_; }
    void Run(RXPS_TaskQueue& queue) override;

protected:
    // Answers why it failed, or nothing.
    virtual std::string Render();
    // Takes the library's report, and handles messages. False when the task is to stop.
    bool Progress(int percent);

private:
    void TellProgress();

    const std::string name_;
    const std::string script_file_;
    const bool delete_when_done_;
    const int progress_step_;
    const std::shared_ptr<RXPC_IJobPrintCallback> callback_;

    RXPS_TaskQueue* queue_ = nullptr; // While it runs.
    std::string printed_file_;        // Of a printer that makes files.
    int16_t percent_ = 0;
    bool has_progress_ = false;
    bool client_is_silent_ = false;
    bool aborted_ = false;
};
