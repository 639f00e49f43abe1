// The tasks of all clients, which run one after the other.
//
// A running task handles messages now and then (`Pump`). So everything here can be called from the
// middle of a task, and a task is never stopped from outside: it is told to stop at its next pump.
#pragma once

#include <deque>
#include <functional>
#include <memory>
#include <vector>

#include "platform/print/job_names.h"
#include "printserver/render_thread.h"
#include "printserver/task.h"

// Where the work is shown. This one shows nothing.
class RXPS_QueueView {
public:
    virtual ~RXPS_QueueView() = default;

    virtual void RefreshQueue() {}
    virtual void TaskStarted(const std::string& /*name*/) {}
    virtual void ShowPercent(int /*percent*/) {}
    virtual void TaskEnded(const std::string& /*error*/) {}
    // Returns when the person has read it. Meanwhile `RunAll` may be called again.
    virtual void TellFailure(const platform::LostJobs&) {}
};

class RXPS_TaskQueue {
public:
    using Task = std::unique_ptr<RXPS_BackgroundTask>;

    explicit RXPS_TaskQueue(RXPS_QueueView& view) : view_(view) {}

    RXPS_QueueView& view() const { return view_; }
    const RXPS_BackgroundTask* current() const { return current_.get(); }
    const std::deque<Task>& waiting() const { return waiting_; }

    void Enqueue(Task task); // While the server is ending, this is the task's end.
    void RunAll();           // Does nothing from inside a task.

    int CountTasksOfClient(int32_t client) const; // Those that are not finished.
    bool IsExecutingTaskOfClient(int32_t client) const;

    bool AbortCurrent(); // False when no task runs.
    // These answer how many tasks were removed or told to stop.
    int RemoveById(int32_t id);
    int RemoveByClient(int32_t client);
    void Clear();

    // ---- For the running task
    // Handles the messages that wait. False when the task is to stop.
    bool Pump();
    RXPS_RenderThread& render_thread() { return render_thread_; }
    // It is told when the task is over, so that no client waits until the person has read it. An
    // album's pages are many tasks, which mostly fail together. The first failure is told at once,
    // and the others in one message when nothing waits any more.
    void NoteFailure(const std::string& task_name, const std::string& reason);

private:
    void TellFailures();
    int Remove(const std::function<bool(const RXPS_BackgroundTask&)>& meant);

    RXPS_QueueView& view_;
    std::deque<Task> waiting_;
    Task current_;
    bool abort_ = false;
    bool shutting_down_ = false;
    platform::LostJobs untold_;
    bool told_one_ = false; // Since the queue was last empty.
    bool telling_ = false;
    RXPS_RenderThread render_thread_;
};
