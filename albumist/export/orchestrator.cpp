#include "albumist/export/orchestrator.h"

#include <algorithm>

#include "albumist/document/album_doc.h"
#include "albumist/document/album_shell.h"
#include "albumist/export/exporters.h"
#include "albumist/foundation/files.h"
#include "albumist/foundation/preferences.h"
#include "albumist/language/export.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/classes/application.h"

namespace {

constexpr char last_folder_key[] = "export_dir";

std::string WithBackslash(const std::string& path) {
    return path.ends_with('\\') ? path : path + '\\';
}

} // namespace

int EW_Warn(const std::string& text, uint32_t buttons) {
    return platform::AfxMessageBox(text, platform::MB_ICONWARNING | buttons);
}

EW_Orchestrator::EW_Orchestrator(AB_AlbumDoc& document)
    : document_(document), exporters_{EW_MakeFrameExporter(document, *this),
                                      EW_MakeWebExporter(document, *this),
                                      EW_MakeImageExporter(document, *this)} {
    std::string name;
    if (document.GetTitleWithoutExtension(name))
        name = platform::ProgramName(name) + "_export";
    if (!GetAlbumShell().GetPreferences().GetString(last_folder_key, folder)) {
        folder = WithBackslash(UT_GetPersonalFolder()) + EW_Text(IDS_EXPORT_CAPTION) + "\\" + name;
    } else if (const size_t end = folder.rfind('\\', folder.size() - 2); end != folder.npos) {
        folder = folder.substr(0, end + 1) + name;
        MakeUniqueFolder();
    }
}

void EW_Orchestrator::MakeUniqueFolder() {
    while (CheckExistingExport(folder)) {
        const size_t mark = folder.rfind('_');
        const long long number = mark == folder.npos ? 0 : std::atoi(folder.c_str() + mark + 1);
        folder = number ? folder.substr(0, mark + 1) + std::to_string(number + 1) : folder + "_1";
    }
}

EW_Orchestrator::FolderState EW_Orchestrator::ValidateFolder(const std::string& path) {
    if (path.empty())
        return unnamed;
    if (platform::PathIsRelative(path))
        return unwritable;
    if (path.find_first_of("\"#%&/") != path.npos)
        return bad_name;
    if (platform::PathFileExists(path) && !platform::PathIsDirectory(path))
        return is_file;
    std::string existing = path;
    while (!platform::PathFileExists(existing) && existing.find('\\') != existing.rfind('\\'))
        existing.erase(existing.rfind('\\'));
    if (!platform::PathFileExists(existing))
        existing.erase(existing.find('\\') + 1);
    const std::string trial = WithBackslash(existing) + "albumist_export_temp_test_dir";
    std::error_code error;
    if (!platform::CreateDirectories(trial, error))
        return unwritable;
    platform::RemoveDirectory(trial, error);
    return usable;
}

bool EW_Orchestrator::CheckExistingExport(const std::string& path) const {
    return std::ranges::any_of(exporters_, [&](const auto& exporter) {
        return exporter->HasPreviousExport(WithBackslash(path));
    });
}

bool EW_Orchestrator::StartExport() {
    cancelled_ = touched_folder_ = false;
    created_folder_ = !platform::PathFileExists(folder);
    std::error_code error;
    if (platform::CreateDirectories(folder, error)) {
        if (!document_.WaitForImports() || !document_.ConfirmMissingPhotos()) {
            CleanUp(IDS_EXPORT_CANCELLED);
            return false;
        }
        touched_folder_ = true;
        for (const auto& exporter : exporters_)
            if (exporter->HasPreviousExport(WithBackslash(folder)))
                exporter->RemovePreviousExport(WithBackslash(folder));
        exporters_[exporter_index]->Setup(WithBackslash(folder), level);
        started_ = exporters_[exporter_index]->Start();
    }
    if (!started_) {
        EW_Warn(EW_Text(IDS_EXPORT_CANNOT_START));
        CleanUp(IDS_EXPORT_FAILED);
    }
    return started_;
}

void EW_Orchestrator::Cancel() {
    cancelled_ = true;
    exporters_[exporter_index]->Cancel();
}

void EW_Orchestrator::OnStatus(int done, const char* text) {
    percent = std::clamp(done, 0, 100);
    status_text = text ? text : "";
    refresh();
}

void EW_Orchestrator::OnFinished(const std::optional<std::string>& error) {
    started_ = false;
    if (cancelled_) {
        CleanUp(IDS_EXPORT_CANCELLED);
    } else if (error) {
        CleanUp(IDS_EXPORT_FAILED);
        EW_Warn(EW_Text(IDS_EXPORT_FAILURE, *error));
    } else {
        percent = 100;
        overwrite_confirmed = false;
        info_lines = {EW_Text(IDS_EXPORT_DONE), platform::DisplayPath(WithBackslash(folder)),
                      EW_Text(IDS_EXPORT_OPENED)};
        exporters_[exporter_index]->OpenResult();
        GetAlbumShell().GetPreferences().SetString(last_folder_key, folder);
    }
    status_text.clear();
    refresh();
    percent = 0;
}

void EW_Orchestrator::CleanUp(unsigned info) {
    percent = 0;
    info_lines = {EW_Text(info)};
    if (touched_folder_)
        exporters_[exporter_index]->RemovePreviousExport(WithBackslash(folder));
    std::error_code error;
    if (created_folder_)
        platform::RemoveDirectory(folder, error);
}

bool EW_Orchestrator::ConfirmOverwrite() {
    if (overwrite_confirmed || !CheckExistingExport(folder))
        return true;
    overwrite_confirmed =
        EW_Warn(EW_Text(IDS_EXPORT_REPLACE), platform::MB_YESNO) == platform::IDYES;
    return overwrite_confirmed;
}
