#include "printserver/task_queue.h"

#include <algorithm>
#include <utility>

#include "platform/classes/thread.h"

using namespace platform;

void RXPS_TaskQueue::Enqueue(Task task) {
    if (!shutting_down_)
        waiting_.push_back(std::move(task));
}

void RXPS_TaskQueue::RunAll() {
    if (current_ || waiting_.empty())
        return;
    const ApplicationLock until_told; // The last task may be the last that the server stays for.
    while (!waiting_.empty() && !shutting_down_) {
        current_ = std::move(waiting_.front());
        waiting_.pop_front();
        abort_ = false;
        current_->Run(*this);
        current_ = nullptr;
        TellFailures();
    }
}

int RXPS_TaskQueue::CountTasksOfClient(int32_t client) const {
    const auto counts = [&](const Task& task) {
        return task && task->client() == client && !task->finished();
    };
    return counts(current_) + static_cast<int>(std::ranges::count_if(waiting_, counts));
}

bool RXPS_TaskQueue::IsExecutingTaskOfClient(int32_t client) const {
    return current_ && current_->client() == client;
}

bool RXPS_TaskQueue::AbortCurrent() {
    abort_ = current_ != nullptr;
    return abort_;
}

int RXPS_TaskQueue::Remove(const std::function<bool(const RXPS_BackgroundTask&)>& meant) {
    int count = static_cast<int>(std::erase_if(waiting_, [&](const Task& t) { return meant(*t); }));
    if (current_ && meant(*current_))
        count += AbortCurrent();
    if (count > 0)
        view_.RefreshQueue();
    return count;
}

int RXPS_TaskQueue::RemoveById(int32_t id) {
    return Remove([id](const RXPS_BackgroundTask& task) { return task.id() == id; });
}

int RXPS_TaskQueue::RemoveByClient(int32_t client) {
    return Remove([client](const RXPS_BackgroundTask& task) { return task.client() == client; });
}

void RXPS_TaskQueue::Clear() {
    Remove([](const RXPS_BackgroundTask&) { return true; });
}

bool RXPS_TaskQueue::Pump() {
    for (Message message; !shutting_down_ && !abort_ && PeekMessage(message);) {
        if (message.message == WM_QUIT) {
            shutting_down_ = true;
            PostQuitMessage(static_cast<int>(message.wparam)); // It is meant for the main loop.
        } else if (!CWinThread::Current().PreTranslateMessage(message)) {
            TranslateMessage(message);
            DispatchMessage(message);
        }
    }
    return !shutting_down_ && !abort_;
}

void RXPS_TaskQueue::NoteFailure(const std::string& task_name, const std::string& reason) {
    untold_.Add(task_name, reason);
}

// While the person reads, other tasks may run, and fail.
void RXPS_TaskQueue::TellFailures() {
    if (telling_)
        return;
    telling_ = true;
    while (!untold_.names.empty() && (waiting_.empty() || !told_one_)) {
        told_one_ = true;
        view_.TellFailure(std::exchange(untold_, {}));
    }
    telling_ = false;
    if (waiting_.empty())
        told_one_ = false;
}
