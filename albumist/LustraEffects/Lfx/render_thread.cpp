#include "albumist/LustraEffects/Lfx/render_thread.h"

#include <sys/resource.h>
#include <unistd.h>

#include "platform/base/text.h"
#include "platform/windows/message_queue.h"
#include "rxapi11/rxapi11.h"

namespace {

constexpr int worker_niceness = 5;
constexpr size_t longest_progress_text = 63;

// Whatever goes wrong, the job must still end and say so.
LFX_State DoJob(LFX_RenderJob& job, const LFX_Progress& progress) {
    try {
        return job.kind == LFX_JobKind::generate ? LFX_GenerateLayers(job, progress)
                                                 : LFX_Render(job, progress);
    } catch (const std::bad_alloc&) {
        LFX_Errors().Set(LFX_error_out_of_memory);
    } catch (...) {
        LFX_Errors().Set(LFX_error_general);
    }
    return LFX_State::failed;
}

// Unless the job was cancelled meanwhile.
bool Advance(LFX_RenderJob& job, LFX_State from, LFX_State to) {
    return job.state.compare_exchange_strong(from, to);
}

} // namespace

void LFX_RenderThread::Start() {
    const std::lock_guard lock(mutex_);
    if (thread_.joinable())
        return;
    thread_ = std::thread([this] { Work(); });
    accepting_ = true;
}

void LFX_RenderThread::Stop() {
    {
        const std::lock_guard lock(mutex_);
        accepting_ = false;
    }
    changed_.notify_all();
    if (thread_.joinable())
        thread_.join();
}

LFX_RenderJob* LFX_RenderThread::QueueGenerate(LFX_ImageInfoInterface* images,
                                               LFX_EffectDocument& document, int layer,
                                               LFX_JobCallback callback) {
    auto job = std::make_unique<LFX_RenderJob>();
    job->images = images;
    job->document = &document;
    job->layer = layer;
    job->callback = std::move(callback);
    return Append(std::move(job));
}

LFX_RenderJob* LFX_RenderThread::QueueRender(LFX_EffectDocument& document, int layer,
                                             LFX_JobKind kind, LFX_RenderParameters parameters,
                                             bool draw_outline, LFX_JobCallback callback) {
    auto job = std::make_unique<LFX_RenderJob>();
    job->kind = kind;
    job->document = &document;
    job->layer = layer;
    job->parameters = std::move(parameters);
    job->draw_outline = draw_outline;
    job->callback = std::move(callback);
    return Append(std::move(job));
}

LFX_RenderJob* LFX_RenderThread::QueueScript(RC_Ptr<LFX_TextBuffer> script,
                                             LFX_RenderParameters parameters,
                                             LFX_JobCallback callback) {
    auto job = std::make_unique<LFX_RenderJob>();
    job->kind = LFX_JobKind::script;
    job->script = std::move(script);
    job->parameters = std::move(parameters);
    job->callback = std::move(callback);
    return Append(std::move(job));
}

LFX_RenderJob* LFX_RenderThread::Append(std::unique_ptr<LFX_RenderJob> job) {
    std::vector<std::unique_ptr<LFX_RenderJob>> ended; // Freed after the lock is gone.
    const std::lock_guard lock(mutex_);
    if (!accepting_)
        return nullptr;
    ended.swap(finished_);
    if (running_ && running_->kind != LFX_JobKind::file && running_->kind != LFX_JobKind::script &&
        running_->document != job->document)
        Advance(*running_, LFX_State::running, LFX_State::cancelled);
    changed_.notify_all();
    return pending_.emplace_back(std::move(job)).get();
}

void LFX_RenderThread::Cancel(const LFX_RenderJob* job) {
    const std::lock_guard lock(mutex_);
    if (running_ && running_.get() == job)
        Advance(*running_, LFX_State::running, LFX_State::cancelled);
    for (const auto& waiting : pending_)
        if (waiting.get() == job)
            waiting->state = LFX_State::cancelled;
}

void LFX_RenderThread::WaitUntilIdle() {
    std::unique_lock lock(mutex_);
    changed_.wait(lock, [&] { return !running_ && pending_.empty(); });
}

std::optional<LFX_JobStatus> LFX_RenderThread::GetStatus() const {
    const std::lock_guard lock(mutex_);
    if (!running_)
        return {};
    return LFX_JobStatus{running_->kind, running_->progress, running_->state};
}

void LFX_RenderThread::SetProgressSink(platform::WindowHandle window, LFX_ProgressRecord* record) {
    const std::lock_guard lock(mutex_);
    progress_window_ = window;
    progress_record_ = record;
}

void LFX_RenderThread::Work() {
    setpriority(PRIO_PROCESS, static_cast<id_t>(gettid()), worker_niceness);
    RX_init(0);
    std::unique_lock lock(mutex_);
    for (;;) {
        changed_.wait(lock, [&] { return !accepting_ || !pending_.empty(); });
        if (pending_.empty())
            break;
        running_ = std::move(pending_.front());
        pending_.pop_front();
        LFX_RenderJob& job = *running_;
        const bool wanted = accepting_ && Advance(job, LFX_State::queued, LFX_State::running);
        lock.unlock();
        if (wanted)
            Run(job);
        Finish(job);
        lock.lock();
        finished_.push_back(std::move(running_));
        changed_.notify_all();
    }
    lock.unlock();
    RX_exit();
}

void LFX_RenderThread::Run(LFX_RenderJob& job) {
    const LFX_Progress progress = [&](int percent, std::string_view text) {
        // The end of a generator is not yet the end of the job.
        if (percent != LFX_progress_end)
            Report(job, (percent + job.steps_done * 100) / job.steps, text);
        return job.state != LFX_State::cancelled;
    };
    progress(0, "Rendering image...");
    Advance(job, LFX_State::running, DoJob(job, progress));
}

void LFX_RenderThread::Finish(LFX_RenderJob& job) {
    if (job.callback && !job.callback(job, job.state))
        job.state = LFX_State::cancelled;
    Report(job, LFX_progress_end, {});
}

void LFX_RenderThread::Report(LFX_RenderJob& job, int percent, std::string_view text) {
    // Generators ask far more often whether to go on than they have news.
    if (job.progress.exchange(percent) == percent && text.empty())
        return;
    const std::lock_guard lock(mutex_);
    if (!progress_window_ || !progress_record_)
        return;
    const std::lock_guard record_lock(progress_record_->mutex);
    progress_record_->percent = percent;
    if (!text.empty())
        progress_record_->text = platform::CutText(text, longest_progress_text);
    platform::PostMessage(progress_window_, LFX_WM_PROGRESS);
}
