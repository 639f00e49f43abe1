// The engine's worker: one thread of low priority that runs jobs in the order in which they came.
// It has its own state in the composition library, so it renders beside every other thread.
//
// A job for another document cancels the one that runs, unless that renders a file or a script:
// whoever asked for it has moved on.
#pragma once

#include <condition_variable>
#include <deque>
#include <memory>
#include <mutex>
#include <optional>
#include <thread>

#include "albumist/LustraEffects/Lfx/render_job.h"
#include "platform/windows/messages.h"
#include "platform/windows/types.h"

constexpr uint32_t LFX_WM_THUMBNAIL = platform::WM_USER + 107; // With the document.
constexpr uint32_t LFX_WM_PROGRESS = platform::WM_USER + 115;  // The record has changed.

struct LFX_ProgressRecord {
    std::mutex mutex; // The render thread writes while the window's thread reads.
    int percent = 0;
    std::string text; // At most 63 bytes.
};

struct LFX_JobStatus {
    LFX_JobKind kind;
    int percent;
    LFX_State state;
};

class LFX_RenderThread {
public:
    ~LFX_RenderThread() { Stop(); }

    void Start(); // Again is harmless.
    // Waits for the job that runs. Those that wait end in the state `queued`.
    void Stop();

    // These answer null when the thread does not run. A job that has ended is freed when the next
    // is queued; from then on its address only names it.
    LFX_RenderJob* QueueGenerate(LFX_ImageInfoInterface* images, LFX_EffectDocument& document,
                                 int layer, LFX_JobCallback callback);
    LFX_RenderJob* QueueRender(LFX_EffectDocument& document, int layer, LFX_JobKind kind,
                               LFX_RenderParameters parameters, bool draw_outline,
                               LFX_JobCallback callback);
    LFX_RenderJob* QueueScript(RC_Ptr<LFX_TextBuffer> script, LFX_RenderParameters parameters,
                               LFX_JobCallback callback);
    // Whether it waits or runs; nothing happens to one that has ended.
    void Cancel(const LFX_RenderJob* job);
    void WaitUntilIdle();
    std::optional<LFX_JobStatus> GetStatus() const; // Of the job that runs.

    void SetNotifyWindow(platform::WindowHandle window) { notify_window_ = window; }
    platform::WindowHandle GetNotifyWindow() const { return notify_window_; }
    void SetProgressSink(platform::WindowHandle window, LFX_ProgressRecord* record);

private:
    LFX_RenderJob* Append(std::unique_ptr<LFX_RenderJob> job);
    void Work();
    void Run(LFX_RenderJob& job);
    void Finish(LFX_RenderJob& job);
    void Report(LFX_RenderJob& job, int percent, std::string_view text);

    mutable std::mutex mutex_;
    std::condition_variable changed_;
    std::deque<std::unique_ptr<LFX_RenderJob>> pending_;
    std::unique_ptr<LFX_RenderJob> running_;
    std::vector<std::unique_ptr<LFX_RenderJob>> finished_;
    bool accepting_ = false;
    platform::WindowHandle progress_window_ = 0;
    LFX_ProgressRecord* progress_record_ = nullptr;
    std::atomic<platform::WindowHandle> notify_window_ = 0;
    std::thread thread_;
};
