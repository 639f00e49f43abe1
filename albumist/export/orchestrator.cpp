#include "albumist/export/orchestrator.h"

#include <algorithm>
#include <fcntl.h>
#include <filesystem>
#include <set>

#include "albumist/document/album_doc.h"
#include "albumist/document/album_printing.h"
#include "albumist/document/album_shell.h"
#include "albumist/export/disk_work.h"
#include "albumist/export/earlier_export.h"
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

// Links need the exact name, so a person's own "Photos" must not stand in for "photos".
bool MakeSubfolders(const std::string& folder, const std::set<std::string>& subfolders,
                    EW_Traces& traces) {
    const std::filesystem::path place = platform::SystemPath(folder);
    return std::ranges::all_of(subfolders, [&](const std::string& subfolder) {
        std::error_code error;
        if (!subfolder.empty())
            traces.subfolders.push_back(folder + subfolder);
        std::filesystem::create_directory(place / subfolder, error);
        return !error;
    });
}

std::vector<EW_FilePattern> AllFiles(const auto& exporters) {
    std::vector<EW_FilePattern> files;
    for (const auto& exporter : exporters)
        files.insert(files.end(), exporter->own_files().begin(), exporter->own_files().end());
    return files;
}

struct PersonDoesNotWait {};

} // namespace

EW_Orchestrator::EW_Orchestrator(AB_AlbumDoc& document)
    : document_(document),
      exporters_(std::to_array({MakeExporter<EW_FrameExporter>(document, *this),
                                MakeExporter<EW_WebExporter>(document, *this),
                                MakeExporter<EW_ImageExporter>(document, *this)})),
      earlier_(std::make_shared<EW_EarlierExport>(AllFiles(exporters_))) {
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
    const std::string last_folder = folder_;
    const size_t parent_end = folder_.rfind('\\', folder_.size() - 2);
    if (parent_end != folder_.npos) {
        folder_ = folder_.substr(0, parent_end + 1) + name;
        MakeUniqueFolder(last_folder);
    }
}

// Whoever does not wait for the disk gets the plain name, which is looked at again before it is
// used.
void EW_Orchestrator::MakeUniqueFolder(const std::string& last_folder) {
    if (ValidateFolderName(folder_) != EW_FolderState::usable)
        return;
    const auto unique = std::make_shared<std::string>(folder_);
    const auto look = [unique, folder = folder_, last_folder, earlier = earlier_]() mutable {
        earlier->Find(EW_WithBackslash(last_folder)); // It may have been killed.
        while (earlier->IsIn(EW_WithBackslash(folder)) &&
               TryFolder(folder) == EW_FolderState::usable)
            folder = EW_NextFolderName(folder);
        if (TryFolder(folder) == EW_FolderState::usable)
            *unique = folder;
    };
    if (EW_AskDisk(last_folder, look))
        folder_ = *unique;
}

EW_Orchestrator::FolderFacts EW_Orchestrator::ValidateCurrentFolder() const {
    if (const EW_FolderState state = ValidateFolderName(folder_); state != EW_FolderState::usable)
        return {state};
    const auto facts = std::make_shared<FolderFacts>();
    const auto look = [facts, folder = EW_WithBackslash(folder_), earlier = earlier_] {
        facts->state = TryFolder(folder);
        if (facts->state != EW_FolderState::usable)
            return;
        const std::vector<std::string> files = earlier->Find(folder);
        facts->holds_export = !files.empty();
        if (facts->holds_export) // The shortest name is the likeliest to be the person's own.
            facts->example =
                platform::PathStripPath(*std::ranges::min_element(files, {}, &std::string::size));
    };
    return EW_AwaitDiskWork(folder_, look) ? *facts : FolderFacts();
}

std::string EW_Orchestrator::GetNearestExistingFolder() const {
    const auto nearest = std::make_shared<std::string>();
    const auto look = [nearest, folder = folder_] {
        *nearest = ::GetNearestExistingFolder(folder);
    };
    return EW_AskDisk(folder_, look) ? *nearest : "";
}

// ---- The job

bool EW_Orchestrator::StartExport() {
    cancelled_ = false;
    traces_ = std::make_shared<EW_Traces>();
    try {
        AwaitCancelledExport();
        return TryToStart();
    } catch (const PersonDoesNotWait&) {
        traces_->is_left = true;
        EW_StartDiskWork(folder_, [traces = traces_] { traces->TakeBack(); });
        ShowGivenUp(IDS_EXPORT_CANCELLED, {});
        return false;
    }
}

// One into the same folder, which may have been left behind there.
void EW_Orchestrator::AwaitCancelledExport() const {
    if (!GetAlbumShell().WaitFor(EW_StartDiskWork(folder_, [] {}),
                                 platform::LoadText(IDS_EXPORT_TITLE),
                                 platform::LoadText(IDS_EXPORT_AWAITS_DISK)))
        throw PersonDoesNotWait();
}

// Only what is asked of the disk is done there. The album, its scripts and messages are here.
void EW_Orchestrator::DoInFolder(std::function<void(const std::string& folder)> work) const {
    const std::string folder = EW_WithBackslash(folder_);
    if (!EW_AwaitDiskWork(folder, [work = std::move(work), folder] { work(folder); }))
        throw PersonDoesNotWait();
}

bool EW_Orchestrator::TryToStart() {
    if (!folder_.empty() && MakeFolder()) {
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

bool EW_Orchestrator::MakeFolder() {
    const auto is_made = std::make_shared<bool>();
    DoInFolder([is_made, path = folder_, traces = traces_](const std::string&) {
        *is_made = CreateFolderPath(path, traces->created_folders);
    });
    return *is_made;
}

bool EW_Orchestrator::StartExporter() {
    try {
        exporters_[kind_]->Setup(EW_WithBackslash(folder_), level_, traces_);
        return MakeRoomForExporter() && exporters_[kind_]->Start();
    } catch (const platform::CException&) {
        GiveUp(IDS_EXPORT_FAILED);
        throw;
    }
}

bool EW_Orchestrator::MakeRoomForExporter() {
    struct Outcome {
        bool is_free = false;
        bool has_subfolders = false;
    };
    const auto outcome = std::make_shared<Outcome>();
    std::set<std::string> subfolders;
    for (const EW_FilePattern& file : exporters_[kind_]->own_files())
        subfolders.insert(file.subfolder);
    DoInFolder([=, earlier = earlier_, traces = traces_](const std::string& folder) {
        outcome->is_free = earlier->SetAside(folder, *traces);
        outcome->has_subfolders = outcome->is_free && MakeSubfolders(folder, subfolders, *traces);
    });
    if (outcome->is_free && !outcome->has_subfolders)
        exporters_[kind_]->TellNoSubfolders();
    return outcome->has_subfolders;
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
    if (!traces_->earlier.empty())
        EW_AwaitDiskWork(folder_, [traces = traces_, earlier = earlier_, folder = folder_] {
            traces->earlier.Drop(folder);
            earlier->RemoveEmptySubfolders(EW_WithBackslash(folder));
        });
    info_lines_ = {platform::LoadText(IDS_EXPORT_DONE),
                   platform::DisplayPath(EW_WithBackslash(folder_)),
                   platform::LoadText(IDS_EXPORT_OPENED)};
    exporters_[kind_]->OpenResult();
    GetAlbumShell().GetPreferences().SetString(last_folder_key, folder_);
    overwrite_confirmed_ = false;
    ShowEnd(100);
}

void EW_Orchestrator::Fail(const BGD_Failure& failure) {
    const auto has_no_room_for_both = std::make_shared<bool>();
    const auto try_room = [has_no_room_for_both, traces = traces_, folder = folder_] {
        *has_no_room_for_both = !traces->earlier.empty() && !HasRoomForAPicture(folder);
    };
    if (!failure.is_damage)
        EW_StartDiskWork(folder_, try_room);
    const bool is_known = GiveUp(IDS_EXPORT_FAILED);
    if (!is_known || !*has_no_room_for_both)
        return EW_Warn(failure.text);
    if (!EW_Confirm(failure.text + "\n\n" + platform::LoadText(IDS_EXPORT_MAKE_ROOM)) ||
        !RemoveEarlierExport())
        return;
    try {
        StartExport();
    } catch (const platform::CException& exception) {
        exception.ReportError(platform::MB_ICONWARNING);
    }
}

bool EW_Orchestrator::RemoveEarlierExport() const {
    const std::string folder = EW_WithBackslash(folder_);
    return EW_AwaitDiskWork(folder, [folder, earlier = earlier_] { earlier->Remove(folder); });
}

// False when the person does not wait until the folder is as it was.
bool EW_Orchestrator::GiveUp(unsigned info_line) {
    const auto stuck = std::make_shared<std::vector<std::string>>();
    const bool is_done =
        EW_AwaitDiskWork(folder_, [stuck, traces = traces_] { *stuck = traces->TakeBack(); });
    ShowGivenUp(info_line, is_done ? *stuck : std::vector<std::string>());
    return is_done;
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
