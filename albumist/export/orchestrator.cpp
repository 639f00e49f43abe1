#include "albumist/export/orchestrator.h"

#include <algorithm>
#include <fcntl.h>

#include "albumist/document/album_doc.h"
#include "albumist/document/album_printing.h"
#include "albumist/document/album_shell.h"
#include "albumist/export/disk_work.h"
#include "albumist/export/file_names.h"
#include "albumist/export/frame_exporter.h"
#include "albumist/export/texts.h"
#include "albumist/export/traces.h"
#include "albumist/export/web_exporter.h"
#include "albumist/foundation/files.h"
#include "albumist/foundation/preferences.h"
#include "albumist/language/export.h"
#include "albumist/language/system.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/classes/exception.h"
#include "platform/dialogs/resource_module.h"

namespace {

constexpr char last_folder_key[] = "export_dir";

template <class Exporter>
std::unique_ptr<EW_Exporter> MakeExporter(AB_AlbumDoc& document,
                                          EW_ExporterProgressClient& client) {
    return std::make_unique<Exporter>(document, client);
}

// Claims it, since a person may have less room than the disk. Nothing is written for that.
bool HasRoomForAPicture(const std::string& folder) {
    constexpr off_t largest_picture = 8 << 20;
    using platform::Open;
    const platform::OwnEnding ending;
    const std::string path = EW_WithBackslash(folder) + "room" + ending.text();
    std::error_code error, ignored;
    platform::File file(path, Open::writing | Open::create, error);
    platform::DeleteFile(path, ignored); // It lives on until it is closed.
    return file && posix_fallocate(file.handle(), 0, largest_picture) == 0;
}

// Of an export that was killed.
void SettleEarlierExport(const std::string& folder) {
    std::vector<std::string> subfolders;
    for (const char* subfolder : {EW_pages_folder, EW_photos_folder, EW_artwork_folder})
        subfolders.push_back(EW_WithBackslash(folder) + subfolder);
    platform::SettleLeftovers(folder, subfolders);
}

} // namespace

EW_Orchestrator::EW_Orchestrator(AB_AlbumDoc& document)
    : document_(document), exporters_{MakeExporter<EW_FrameExporter>(document, *this),
                                      MakeExporter<EW_WebExporter>(document, *this),
                                      MakeExporter<EW_ImageExporter>(document, *this)} {
    ProposeFolder();
}

EW_Orchestrator::~EW_Orchestrator() = default;

// ---- The folder

bool EW_Orchestrator::GetSavedExportFolder(std::string& folder) {
    return GetAlbumShell().GetPreferences().GetString(last_folder_key, folder);
}

// Beside the last export, or else among the person's documents.
void EW_Orchestrator::ProposeFolder() {
    std::string name;
    if (document_.GetTitleWithoutExtension(name) && !name.empty())
        name = EW_SafeFolderName(platform::ProgramName(name)) + "_export";

    if (!GetSavedExportFolder(folder_)) {
        folder_ =
            EW_WithBackslash(UT_GetPersonalFolder()) + platform::LoadText(IDS_APPLICATION_TITLE);
        if (!name.empty())
            folder_ += "\\" + name;
        return;
    }
    SettleEarlierExport(folder_);
    const size_t parent_end = folder_.rfind('\\', folder_.size() - 2);
    if (parent_end != folder_.npos) {
        folder_ = folder_.substr(0, parent_end + 1) + name;
        MakeUniqueFolder();
    }
}

void EW_Orchestrator::MakeUniqueFolder() {
    std::string folder = folder_;
    while (CheckExistingExport(folder))
        folder = EW_NextFolderName(folder);
    if (ValidateFolder(folder) == EW_FolderState::usable)
        folder_ = folder;
}

bool EW_Orchestrator::CheckExistingExport(const std::string& folder) const {
    if (ValidateFolder(folder) != EW_FolderState::usable)
        return false;
    SettleEarlierExport(folder);
    return std::ranges::any_of(exporters_, [&](const auto& exporter) {
        return exporter->HasPreviousExport(EW_WithBackslash(folder));
    });
}

bool EW_Orchestrator::SetAsidePreviousExports() {
    SettleEarlierExport(folder_);
    return std::ranges::all_of(exporters_, [&](const auto& exporter) {
        return exporter->SetAsidePreviousExport(EW_WithBackslash(folder_), traces_->earlier);
    });
}

void EW_Orchestrator::RemovePreviousExports() {
    const std::string folder = EW_WithBackslash(folder_);
    for (const auto& exporter : exporters_)
        if (exporter->HasPreviousExport(folder) && !exporter->RemovePreviousExport(folder))
            return;
}

// ---- The job

bool EW_Orchestrator::StartExport() {
    cancelled_ = false;
    traces_ = std::make_shared<EW_Traces>();
    if (!AwaitCancelledExport()) {
        GiveUp(IDS_EXPORT_CANCELLED);
        return false;
    }
    if (!folder_.empty() && CreateFolderPath(folder_, traces_->created_folders)) {
        if (!document_.WaitForImports() || !document_.printing().ConfirmMissingPhotos() ||
            !document_.PrepareCorrections()) {
            GiveUp(IDS_EXPORT_CANCELLED);
            return false;
        }
        started_ = StartExporter();
    }
    if (!started_)
        Fail({platform::LoadText(IDS_EXPORT_CANNOT_START)});
    return started_;
}

// One into the same folder, which may have been left behind there.
bool EW_Orchestrator::AwaitCancelledExport() {
    const std::shared_future<void> end = EW_EndOfDiskWork(EW_WithBackslash(folder_));
    return !end.valid() || GetAlbumShell().RunOnDisk(folder_, platform::LoadText(IDS_EXPORT_TITLE),
                                                     platform::LoadText(IDS_EXPORT_AWAITS_DISK),
                                                     [end] { end.wait(); });
}

bool EW_Orchestrator::StartExporter() {
    try {
        exporters_[kind_]->Setup(EW_WithBackslash(folder_), level_, traces_);
        return SetAsidePreviousExports() && exporters_[kind_]->Start();
    } catch (const platform::CException&) {
        GiveUp(IDS_EXPORT_FAILED);
        throw;
    }
}

void EW_Orchestrator::Cancel() {
    if (!started_ || std::exchange(cancelled_, true))
        return;
    stuck_ = std::make_shared<std::vector<std::string>>();
    exporters_[kind_]->Cancel([traces = traces_, stuck = stuck_] { *stuck = traces->TakeBack(); });
    info_lines_ = {platform::LoadText(IDS_EXPORT_CANCELLING), " ",
                   platform::LoadText(IDS_EXPORT_NEED_NOT_WAIT)};
    OnStatus(percent_, " ");
}

void EW_Orchestrator::OnStatus(int percent, const char* text) {
    percent_ = std::clamp(percent, 0, 100);
    status_text_ = text ? text : "";
    if (view_)
        view_->RefreshProgress();
}

void EW_Orchestrator::OnFinished(const std::optional<BGD_Failure>& failure) {
    started_ = false;
    if (cancelled_)
        ShowGivenUp(IDS_EXPORT_CANCELLED, *stuck_);
    else if (failure)
        Fail({EW_Text(IDS_EXPORT_FAILURE, failure->text), failure->is_damage});
    else
        Succeed();
}

void EW_Orchestrator::Succeed() {
    if (!traces_->earlier.empty()) {
        traces_->earlier.Drop(folder_);
        for (const auto& exporter : exporters_)
            exporter->RemoveEmptySubfolders(EW_WithBackslash(folder_));
    }
    info_lines_ = {platform::LoadText(IDS_EXPORT_DONE),
                   platform::DisplayPath(EW_WithBackslash(folder_)),
                   platform::LoadText(IDS_EXPORT_OPENED)};
    exporters_[kind_]->OpenResult();
    GetAlbumShell().GetPreferences().SetString(last_folder_key, folder_);
    overwrite_confirmed_ = false;
    ShowEnd(100);
}

void EW_Orchestrator::Fail(const BGD_Failure& failure) {
    const bool has_no_room_for_both =
        !failure.is_damage && !traces_->earlier.empty() && !HasRoomForAPicture(folder_);
    GiveUp(IDS_EXPORT_FAILED);
    if (!has_no_room_for_both)
        return EW_Warn(failure.text);
    if (!EW_Confirm(failure.text + "\n\n" + platform::LoadText(IDS_EXPORT_MAKE_ROOM)))
        return;
    RemovePreviousExports();
    try {
        StartExport();
    } catch (const platform::CException& exception) {
        exception.ReportError(platform::MB_ICONWARNING);
    }
}

void EW_Orchestrator::GiveUp(unsigned info_line) {
    ShowGivenUp(info_line, traces_->TakeBack());
}

void EW_Orchestrator::ShowGivenUp(unsigned info_line, const std::vector<std::string>& stuck) {
    info_lines_ = {platform::LoadText(info_line)};
    ShowEnd(0);
    if (!stuck.empty())
        EW_Warn(EW_Text(IDS_EXPORT_NOT_PUT_BACK, platform::DisplayPath(stuck.front())));
}

void EW_Orchestrator::ShowEnd(int percent) {
    OnStatus(percent, nullptr);
    percent_ = 0;
}
