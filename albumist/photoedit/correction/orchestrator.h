// The service that corrects photos automatically. The scripts tell it which files are in use; it
// has the image worker make a small picture of each, analyses that, and keeps one analysis a file.
// Whoever needs a correction before its turn has come waits for it a moment: the file may lie on a
// drive that does not answer.
//
// All of it belongs to the program's thread: the worker shares nothing but the future of a picture.
// Without the library it does nothing, and every correction is empty.
#pragma once

#include <functional>
#include <future>
#include <map>
#include <set>

#include "albumist/foundation/message_requester.h"
#include "albumist/photoedit/correction/analyser.h"

class PZ_Orchestrator : public AS_MessageRequester {
public:
    // The first function answers the printer's media type of the moment. The second hears that some
    // photos have been analysed: once for several of them, and by a message of the program's loop.
    explicit PZ_Orchestrator(
        std::function<int()> media, std::function<void()> on_analyses = [] {})
        : ask_media_(std::move(media)), on_analyses_(std::move(on_analyses)) {}
    ~PZ_Orchestrator() override { UnloadCorrectionLibrary(); }

    bool LoadCorrectionLibrary(std::string_view path) { return analyser_.Load(path); }
    void UnloadCorrectionLibrary();
    bool IsLoaded() const { return analyser_.IsLoaded(); }

    // These two count. Another time of the last change has the file analysed again.
    void ConsiderPath(const std::string& path, int modified);
    void ForgetPath(const std::string& path);

    // A colour table, or nothing. The first is made for the printer's paper, the second for none.
    std::string GetAdjustment(const std::string& path);
    std::string GetAdjustmentForFile(const std::string& path);
    bool IsAdjustmentKnown(const std::string& path) const; // So that nobody has to wait for it.
    // Waits for all of them behind a progress dialog. False when the person gave up.
    bool PreparePaths(std::span<const std::string> paths);
    bool CheckMediaTypeChanged();

    static bool IsExif22(std::string_view path) { return PZ_Analyser::ReadExifInfo(path).exif22; }

private:
    friend class PZ_RenderReply;
    struct PZ_PathEntry {
        int modified = 0;
        int references = 0;
        std::optional<PZ_Analysis> analysis;
        TonixExifInfo exif = {};
        uint64_t request = 0; // The one whose picture is awaited; 0 for none.
        std::future<PZ_Picture> picture;

        bool HasPicture() const;
    };
    using PZ_PathMap = std::map<std::string, PZ_PathEntry>;
    static bool IsRequestFor(const AS_Message& message, uint64_t number);

    PZ_PathEntry* Find(const std::string& path); // Complains of a path that is not in use.
    void StartAnalysis(const std::string& path, PZ_PathEntry& entry, bool urgent);
    void Withdraw(PZ_PathEntry& entry);
    uint64_t TakeRequest(PZ_PathEntry& entry);
    void Analyse(const std::string& path, PZ_PathEntry& entry); // Waits for the picture.
    void OnRenderReply(const std::string& path, uint64_t request);
    void StopWaitingFor(const std::string& path);
    // With its analysis. Null for a photo that is not in use or cannot be analysed.
    const PZ_PathEntry* NeedAnalysis(const std::string& path);
    std::string BuildTable(const std::string& path, int media);
    void TellOfAnalyses();

    const std::function<int()> ask_media_;
    const std::function<void()> on_analyses_;
    size_t untold_analyses_ = 0;
    std::optional<int> media_; // What the corrections so far were made for.
    PZ_Analyser analyser_;
    PZ_PathMap entries_;
    uint64_t last_request_ = 0;
    size_t requests_ = 0; // How many entries await a picture.
    std::set<std::string> awaited_;
    std::function<void()> on_arrival_; // While the progress dialog is open.
};
