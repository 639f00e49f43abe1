#include "albumist/photoedit/correction/orchestrator.h"

#include <algorithm>

#include "albumist/gob/render/image_worker.h"
#include "albumist/language/photo_editor.h"
#include "albumist/photoedit/correction/render_request.h"
#include "albumist/toolkit/plain/message_boxes.h"
#include "albumist/toolkit/plain/progress_dialog.h"
#include "platform/base/scoped_value.h"
#include "platform/classes/wait_cursor.h"

// A photo is read in much less. One whose disk does not answer must not stop the windows.
constexpr std::chrono::seconds longest_wait(2);

class PZ_RenderReply : public AS_Message {
public:
    PZ_RenderReply(std::string path, uint64_t request)
        : AS_Message(0), path_(std::move(path)), request_(request) {}
    void Process(AS_Handler& service) override {
        static_cast<PZ_Orchestrator&>(service).OnRenderReply(path_, request_);
    }

private:
    const std::string path_;
    const uint64_t request_;
};

void PZ_Orchestrator::UnloadCorrectionLibrary() {
    for (auto& [path, entry] : entries_)
        Withdraw(entry);
    entries_.clear();
    analyser_.Unload();
    media_.reset();
}

void PZ_Orchestrator::ConsiderPath(const std::string& path, int modified) {
    if (!IsLoaded() || path.empty())
        return;
    PZ_PathEntry& entry = entries_[path];
    if (++entry.references > 1 && entry.modified == modified)
        return;
    entry.modified = modified;
    entry.analysis.reset();
    StartAnalysis(path, entry, awaited_.contains(path));
}

void PZ_Orchestrator::ForgetPath(const std::string& path) {
    const auto found = entries_.find(path);
    if (found == entries_.end() || --found->second.references > 0)
        return;
    Withdraw(found->second);
    entries_.erase(found);
    StopWaitingFor(path);
}

std::string PZ_Orchestrator::GetAdjustment(const std::string& path) {
    if (!media_)
        media_ = ask_media_();
    return BuildTable(path, ask_media_());
}

std::string PZ_Orchestrator::GetAdjustmentForFile(const std::string& path) {
    return BuildTable(path, PZ_Analyser::no_media);
}

bool PZ_Orchestrator::IsAdjustmentKnown(const std::string& path) const {
    const auto found = entries_.find(path);
    return !IsLoaded() || (found != entries_.end() && found->second.analysis);
}

const PZ_Orchestrator::PZ_PathEntry* PZ_Orchestrator::NeedAnalysis(const std::string& path) {
    PZ_PathEntry* entry = Find(path);
    if (!entry)
        return nullptr;
    if (!entry->analysis) {
        const platform::CWaitCursor waiting;
        if (!entry->HasPicture())
            StartAnalysis(path, *entry, true);
        if (entry->picture.wait_for(longest_wait) != std::future_status::ready)
            return nullptr;
        Analyse(path, *entry);
    }
    const auto analysed = entries_.find(path); // A message may have let others run.
    return analysed != entries_.end() && analysed->second.analysis ? &analysed->second : nullptr;
}

std::string PZ_Orchestrator::BuildTable(const std::string& path, int media) {
    const PZ_PathEntry* entry = NeedAnalysis(path);
    if (!entry)
        return "";
    std::optional<std::string> table =
        analyser_.BuildColourTable(*entry->analysis, entry->exif, media);
    if (!table)
        ShowErrorMessage(IDS_CORRECTION_FAILED);
    return std::move(table).value_or("");
}

bool PZ_Orchestrator::PreparePaths(std::span<const std::string> paths) {
    if (on_arrival_)
        return true;
    // A photo whose file was never found is not in use, and there is nothing to wait for.
    for (const std::string& path : paths) {
        const auto found = entries_.find(path);
        if (found == entries_.end() || found->second.analysis)
            continue;
        if (found->second.HasPicture())
            Analyse(path, found->second);
        else if (awaited_.insert(path).second)
            StartAnalysis(path, found->second, true);
    }
    if (awaited_.empty())
        return true;

    const auto progress = RC_Make<UT_ProgressClient>();
    DLG_ProgressDialog dialog(0, platform::LoadText(IDS_ENHANCING_TITLE),
                              platform::LoadText(IDS_ENHANCING_TEXT), progress);
    const std::function<void()> report = [&, total = awaited_.size()] {
        progress->Report(int(100 * (total - awaited_.size()) / total), "", "");
        if (awaited_.empty())
            dialog.EndDialog(platform::IDOK);
    };
    const platform::ScopedValue waiting(on_arrival_, report);
    const bool finished = dialog.DoModal() != platform::IDCANCEL;
    for (const std::string& path : std::exchange(awaited_, {}))
        StartAnalysis(path, entries_.at(path), false);
    return finished;
}

bool PZ_Orchestrator::CheckMediaTypeChanged() {
    if (!IsLoaded())
        return false;
    const int media = ask_media_();
    return std::exchange(media_, media) != media;
}

PZ_Orchestrator::PZ_PathEntry* PZ_Orchestrator::Find(const std::string& path) {
    if (const auto found = entries_.find(path); found != entries_.end())
        return &found->second;
    if (IsLoaded() && !path.empty())
        ShowErrorMessage(IDS_CORRECTION_FAILED);
    return nullptr;
}

void PZ_Orchestrator::StartAnalysis(const std::string& path, PZ_PathEntry& entry, bool urgent) {
    Withdraw(entry);
    entry.request = ++last_request_;
    ++requests_;
    auto request =
        std::make_unique<PZ_RenderRequest>(address(), path, entry.request, urgent,
                                           std::make_unique<PZ_RenderReply>(path, entry.request));
    entry.picture = request->Picture();
    if (BGD_PixreadHandler* worker = BGD_PixreadHandler::Current())
        worker->Post(std::move(request));
}

void PZ_Orchestrator::Withdraw(PZ_PathEntry& entry) {
    const uint64_t number = TakeRequest(entry);
    if (BGD_PixreadHandler* worker = BGD_PixreadHandler::Current(); worker && number)
        worker->CancelIf([number](const AS_Message& each) { return IsRequestFor(each, number); });
}

uint64_t PZ_Orchestrator::TakeRequest(PZ_PathEntry& entry) {
    requests_ -= entry.request != 0;
    return std::exchange(entry.request, 0);
}

bool PZ_Orchestrator::IsRequestFor(const AS_Message& message, uint64_t number) {
    const auto* request = dynamic_cast<const PZ_RenderRequest*>(&message);
    return request && request->number() == number;
}

bool PZ_Orchestrator::PZ_PathEntry::HasPicture() const {
    return request && picture.wait_for(std::chrono::seconds(0)) == std::future_status::ready;
}

void PZ_Orchestrator::Analyse(const std::string& path, PZ_PathEntry& entry) {
    const PZ_Picture picture = entry.picture.get();
    TakeRequest(entry);
    entry.analysis = analyser_.AnalyseImage(picture, ask_media_());
    entry.exif = picture.exif;
    ++untold_analyses_;
    StopWaitingFor(path);
    if (!entry.analysis && !picture.rgb.empty())
        ShowErrorMessage(IDS_CORRECTION_FAILED);
}

void PZ_Orchestrator::OnRenderReply(const std::string& path, uint64_t request) {
    const auto found = entries_.find(path);
    if (found != entries_.end() && found->second.request == request)
        Analyse(path, found->second);
    TellOfAnalyses();
}

// Whoever hears of it looks at the whole album again. A reply follows on each request, also when
// its picture was taken before, so none is forgotten.
void PZ_Orchestrator::TellOfAnalyses() {
    const size_t enough = std::max<size_t>(16, entries_.size() / 128);
    if (untold_analyses_ == 0 || (requests_ > 0 && untold_analyses_ < enough))
        return;
    untold_analyses_ = 0;
    on_analyses_();
}

void PZ_Orchestrator::StopWaitingFor(const std::string& path) {
    if (awaited_.erase(path) && on_arrival_)
        on_arrival_();
}
