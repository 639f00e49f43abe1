#include "albumist/export/exporter.h"

#include <algorithm>
#include <new>
#include <utility>

#include "albumist/document/album_doc.h"
#include "albumist/document/album_pages.h"
#include "albumist/document/album_printing.h"
#include "albumist/export/disk_work.h"
#include "albumist/export/qualities.h"
#include "albumist/export/texts.h"
#include "albumist/gob/render/services.h"
#include "albumist/language/export.h"
#include "platform/base/clock.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/classes/exception.h"
#include "platform/dialogs/resource_module.h"
#include "platform/shell/execute.h"

namespace {

std::string StampOfNow() {
    const auto now = platform::ToLocalTime(platform::GetSystemTime());
    std::string stamp;
    for (const int number : {now.month, now.day, now.hour, now.minute, now.second})
        stamp += std::to_string(number);
    return stamp;
}

} // namespace

EW_Exporter::EW_Exporter(AB_AlbumDoc& document, EW_ExporterProgressClient& client,
                         std::vector<EW_FilePattern> own_files)
    : document_(document), client_(client), own_files_(std::move(own_files)) {}

void EW_Exporter::Setup(const std::string& folder, int level, std::shared_ptr<EW_Traces> traces) {
    folder_ = folder;
    traces_ = std::move(traces);
    level_ = level >= 0 && level < std::ssize(EW_qualities) ? level : 1;
    page_count_ = document_.printing().GetNumPrintablePages();
    stamp_ = StampOfNow();
    cancelled_ = std::make_shared<std::atomic<bool>>();
    progress_ = running_ = 0;
    percents_.clear();
}

bool EW_Exporter::Start() {
    client_.OnProgress({platform::LoadText(IDS_EXPORT_WRITING_TO), platform::DisplayPath(folder_),
                        EW_Text(IDS_EXPORT_LEVEL, EW_qualities[level_].name)});
    return true;
}

void EW_Exporter::OpenResult() const {
    platform::ShellExecute(result_path_);
}

// ---- Renders

void EW_Exporter::SubmitPage(int page, double resolution, const std::string& file) {
    const ici::Root pages = document_.pages().GetPages();
    SubmitRender(file, [&](const std::string& path) {
        return document_.GetAlbumScriptForRender(resolution, path,
                                                 pages->at(static_cast<size_t>(page - 1)));
    });
}

// A small page is done before the library reports anything, so each render counts from its start.
void EW_Exporter::SubmitRender(const std::string& file,
                               const std::function<std::string(const std::string&)>& make_job) {
    auto picture = std::make_unique<EW_PictureInMemory>();
    std::string job = make_job(picture->path());
    const int render = submitted();
    percents_.push_back(0);
    running_++;
    TellProgress();
    GOD_Manager::Current()->worker().Post(std::make_unique<EW_ExporterRenderRequest>(
        std::move(job), std::move(picture), folder_ + file, render, *this, cancelled_));
}

void EW_Exporter::OnJobProgress(int render, int percent) {
    SetProgress(render, std::min(percent, 99));
}

void EW_Exporter::SetProgress(int render, int percent) {
    progress_ += percent - std::exchange(percents_[static_cast<size_t>(render)], percent);
    TellProgress();
}

void EW_Exporter::TellProgress() {
    const int done = progress_ / 100;
    if (done < submitted())
        OnRenderProgress(progress_ % 100, done);
}

void EW_Exporter::OnRendered(int render, const Failure& failure, EW_SmallFile picture) {
    if (failure)
        return End(failure, [] {});
    std::vector<EW_SmallFile> files;
    files.push_back(std::move(picture));
    Write(std::move(files), render);
}

// One thread is left to the pictures on the screen. The others get their work little by little,
// since the window waits for the text of each page.
void EW_Exporter::SubmitMore() {
    constexpr int most_at_once = 2;
    const int most = std::max(BGD_RenderThreads() - 1, 1);
    for (int i = 0; i < most_at_once && running_ < most && !*cancelled_ && NextStep(); i++) {
    }
}

void EW_Exporter::TakeAnotherTurn() {
    Post(std::make_unique<EW_ExporterReply>(cancelled_, &EW_Exporter::GoOn));
}

// The person may cancel whenever the client hears something.
void EW_Exporter::GoOn() {
    try {
        SubmitMore();
        if (running_ == 0 && !*cancelled_)
            OnRenderDone();
    } catch (const platform::CException& exception) {
        End(BGD_Failure{exception.Tell()}, [] {});
    }
}

// ---- The disk

void EW_Exporter::StartDiskWork(std::function<Reply()> work, Reply without_memory,
                                EW_Flag is_void) {
    EW_StartDiskWork(folder_, [work = std::move(work), reply = std::move(without_memory),
                               is_void = std::move(is_void), exporter = address()]() mutable {
        try {
            reply = work();
        } catch (const std::bad_alloc&) {
            // Somebody still waits for an answer.
        }
        exporter.Post(std::make_unique<EW_ExporterReply>(is_void, std::move(reply)));
    });
}

void EW_Exporter::Write(std::vector<EW_SmallFile> files, std::optional<int> render) {
    const bool are_last = !render;
    auto write = [files = std::move(files), folder = folder_, traces = traces_,
                  cancelled = cancelled_, are_last] {
        for (const EW_SmallFile& file : files)
            if (!*cancelled && !EW_WriteFile(file, *cancelled, *traces))
                return file.path;
        std::error_code error;
        const bool waits_for_medium = are_last && !*cancelled;
        return waits_for_medium && !platform::FlushDisk(folder, error) ? folder : std::string();
    };
    StartDiskWork(
        [write = std::move(write), render] {
            return [unwritten = write(), render](EW_Exporter& self) {
                self.OnWritten(unwritten, render);
            };
        },
        [](EW_Exporter& self) { self.End(BGD_OutOfMemory(), [] {}); }, cancelled_);
}

void EW_Exporter::OnWritten(const std::string& unwritten, std::optional<int> render) {
    if (!unwritten.empty())
        return End(BGD_Failure{ExplainUnwritten(unwritten)}, [] {});
    if (!render)
        return client_.OnFinished({});
    running_--;
    SetProgress(*render, 100);
    GoOn();
}

void EW_Exporter::End(const Failure& failure, std::function<void()> last_work) {
    *cancelled_ = true;
    *end_is_void_ = true;
    end_is_void_ = std::make_shared<std::atomic<bool>>();
    const Reply tell = [failure](EW_Exporter& self) { self.client_.OnFinished(failure); };
    StartDiskWork(
        [last_work = std::move(last_work), tell] {
            last_work();
            return tell;
        },
        tell, end_is_void_);
}

std::string EW_Exporter::ExplainUnwritten(const std::string& path) const {
    return EW_Text(IDS_EXPORT_CANNOT_WRITE, platform::DisplayPath(path));
}
