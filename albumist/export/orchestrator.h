// Runs the export of an album. It proposes a folder, keeps what the person chooses and what the
// wizard shows, starts the chosen exporter, and clears up after a failure. An earlier export in the
// folder is set aside and goes when the new one stands.
//
//     EW_Orchestrator job(document);
//     job.SetExporterIndex(EW_Orchestrator::pictures);
//     job.StartExport(); // It goes on in the program's loop for as long as IsStarted.
#pragma once

#include <array>
#include <functional>
#include <memory>

#include "albumist/export/folder.h"
#include "albumist/export/progress_client.h"

class AB_AlbumDoc;
class EW_EarlierExport;
class EW_Exporter;
struct EW_Traces;

class EW_ProgressView {
public:
    virtual void RefreshProgress() = 0;

protected:
    ~EW_ProgressView() = default;
};

class EW_Orchestrator : private EW_ExporterProgressClient {
public:
    enum Kind { web_album, web_pages, pictures, kind_count };

    explicit EW_Orchestrator(AB_AlbumDoc& document);
    ~EW_Orchestrator() override;

    // ---- What the person chooses
    Kind GetExporterIndex() const { return kind_; }
    void SetExporterIndex(Kind kind) { kind_ = kind; }
    const std::string& GetFolder() const { return folder_; }
    void SetFolder(std::string folder) { folder_ = std::move(folder); }
    int GetLevel() const { return level_; } // Of quality: its row in EW_qualities.
    void SetLevel(int level) { level_ = level; }
    bool IsOverwriteConfirmed() const { return overwrite_confirmed_; }
    void ConfirmOverwrite() { overwrite_confirmed_ = true; }

    // ---- The folder
    static bool GetSavedExportFolder(std::string& folder); // That of the last export.
    struct FolderFacts {
        EW_FolderState state = EW_FolderState::unanswered;
        bool holds_export = false; // Only when it is usable.
        std::string example = {};  // One of that export's files, which may be the person's own.
    };
    FolderFacts ValidateCurrentFolder() const;
    std::string GetNearestExistingFolder() const; // Empty when the disk does not tell.

    // ---- The job
    bool StartExport(); // When it cannot, it has said why.
    // It ends when its disk has answered. Nobody needs to wait for that.
    void Cancel();
    bool IsStarted() const { return started_; }
    bool IsCancelled() const { return cancelled_; }

    // ---- What the person is shown
    void SetProgressView(EW_ProgressView* view) { view_ = view; }
    int GetPercent() const { return percent_; }
    const std::string& GetStatusText() const { return status_text_; }
    const std::vector<std::string>& GetInfoLines() const { return info_lines_; }

private:
    void ProposeFolder();
    void MakeUniqueFolder(const std::string& last_folder);
    void AwaitCancelledExport() const;
    void DoInFolder(std::function<void(const std::string& folder)> work) const;
    bool TryToStart();
    bool MakeFolder();
    bool StartExporter();
    bool MakeRoomForExporter();
    void Succeed();
    void Fail(const BGD_Failure& failure);
    bool RemoveEarlierExport() const;
    bool GiveUp(unsigned info_line);
    void ShowGivenUp(unsigned info_line, const std::vector<std::string>& stuck);
    void ShowEnd(int percent);

    void OnProgress(const std::vector<std::string>& lines) override { info_lines_ = lines; }
    void OnStatus(int percent, const char* text) override;
    void OnFinished(const std::optional<BGD_Failure>& failure) override;

    AB_AlbumDoc& document_;
    EW_ProgressView* view_ = nullptr;
    const std::array<std::unique_ptr<EW_Exporter>, kind_count> exporters_;
    const std::shared_ptr<const EW_EarlierExport> earlier_;

    Kind kind_ = web_album;
    std::string folder_;
    int level_ = 1;
    bool overwrite_confirmed_ = false;

    int percent_ = 0;
    std::string status_text_;
    std::vector<std::string> info_lines_;

    bool started_ = false;
    bool cancelled_ = false;
    std::shared_ptr<EW_Traces> traces_;
    std::shared_ptr<std::vector<std::string>> stuck_; // What a cancelled export could not put back.
};
