#include "albumist/export/exporter.h"

#include <algorithm>
#include <filesystem>

#include "albumist/document/album_doc.h"
#include "albumist/document/album_pages.h"
#include "albumist/document/album_printing.h"
#include "albumist/export/texts.h"
#include "albumist/foundation/exception.h"
#include "albumist/foundation/files.h"
#include "albumist/gob/render/manager.h"
#include "albumist/language/export.h"
#include "platform/base/clock.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/dialogs/resource_module.h"
#include "platform/shell/execute.h"

namespace {

// Case does not count, because writing "main.html" would replace a "Main.html" too.
std::string WholeName(const EW_FilePattern& pattern) {
    return "(?i)^(?:" + pattern.name + ")\\z";
}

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

void EW_Exporter::Setup(const std::string& folder, int level) {
    folder_ = folder;
    level_ = level >= 0 && level < level_count ? level : 1;
    page_count_ = document_.printing().GetNumPrintablePages();
    stamp_ = StampOfNow();
}

bool EW_Exporter::Start() {
    constexpr const char* level_names[level_count] = {"low", "medium", "high"};
    *cancelled_ = false;
    client_.OnProgress({platform::LoadText(IDS_EXPORT_WRITING_TO), platform::DisplayPath(folder_),
                        EW_Text(IDS_EXPORT_LEVEL, level_names[level_])});
    return true;
}

void EW_Exporter::OpenResult() const {
    platform::ShellExecute(result_path_);
}

// ---- Files

// Links need the exact name, so a person's own "Photos" must not stand in for "photos".
bool EW_Exporter::CreateSubfolders() const {
    const std::filesystem::path folder = platform::SystemPath(folder_);
    return std::ranges::all_of(own_files_, [&](const EW_FilePattern& own) {
        std::error_code error;
        std::filesystem::create_directory(folder / own.subfolder, error);
        return !error;
    });
}

std::vector<std::string> EW_Exporter::FindPreviousExport(const std::string& folder) const {
    std::vector<std::string> paths;
    for (const EW_FilePattern& own : own_files_) {
        const std::string place = folder + own.subfolder;
        std::vector<std::string> names;
        try {
            UT_FindFiles(place, WholeName(own), names, false);
        } catch (const ICI_Exception&) {
            // A folder that is not there, or cannot be read, holds nothing to replace.
        }
        for (const std::string& name : names)
            paths.push_back(platform::PathAppend(place, name));
    }
    return paths;
}

bool EW_Exporter::HasPreviousExport(const std::string& folder) const {
    return !FindPreviousExport(folder).empty();
}

bool EW_Exporter::SetAsidePreviousExport(const std::string& folder,
                                         platform::SetAside& aside) const {
    std::error_code error;
    return std::ranges::all_of(FindPreviousExport(folder),
                               [&](const std::string& path) { return aside.Take(path, error); });
}

bool EW_Exporter::RemovePreviousExport(const std::string& folder) const {
    try {
        for (const EW_FilePattern& own : own_files_)
            UT_DeleteFiles(folder + own.subfolder, WholeName(own), false);
    } catch (const ICI_Exception&) {
        return false;
    }
    RemoveEmptySubfolders(folder);
    return true;
}

void EW_Exporter::RemoveEmptySubfolders(const std::string& folder) const {
    std::error_code not_empty;
    for (const EW_FilePattern& own : own_files_)
        if (!own.subfolder.empty())
            platform::RemoveDirectory(folder + own.subfolder, not_empty);
}

// ---- Renders

void EW_Exporter::RenderAlbum(double resolution, std::function<std::string(int)> file_of_page) {
    resolution_ = resolution;
    file_of_page_ = std::move(file_of_page);
    page_ = 0;
    RenderNextPage();
}

void EW_Exporter::RenderNextPage() {
    const ici::Root pages = document_.pages().GetPages();
    const ici::Value& page = pages->at(static_cast<size_t>(page_++));
    SubmitRender(
        document_.GetAlbumScriptForRender(resolution_, folder_ + file_of_page_(page_), page));
}

// A small page is done before the library reports anything, so each render counts from its start.
void EW_Exporter::SubmitRender(std::string job) {
    if (!job.empty())
        OnRenderProgress(0, page_);
    GOD_Manager::Current()->worker().Post(
        std::make_unique<EW_ExporterRenderRequest>(std::move(job), *this, cancelled_));
}

void EW_Exporter::OnJobProgress(int percent) {
    if (!*cancelled_)
        OnRenderProgress(percent, page_);
}

void EW_Exporter::OnJobDone(const Failure& failure) {
    if (failure || *cancelled_)
        return client_.OnFinished(failure);
    try {
        if (page_ < page_count_)
            RenderNextPage();
        else
            OnRenderDone();
    } catch (const platform::CException& exception) {
        client_.OnFinished(BGD_Failure{exception.Tell()});
    }
}

void EW_Exporter::Finish(std::vector<EW_SmallFile> files) {
    GOD_Manager::Current()->worker().Post(
        std::make_unique<EW_ExporterWriteRequest>(std::move(files), folder_, *this, cancelled_));
}

void EW_Exporter::OnWritten(const std::string& unwritten) {
    Failure failure;
    if (!unwritten.empty() && !*cancelled_)
        failure = {ExplainUnwritten(unwritten)};
    client_.OnFinished(failure);
}

std::string EW_Exporter::ExplainUnwritten(const std::string& path) const {
    return EW_Text(IDS_EXPORT_CANNOT_WRITE, platform::DisplayPath(path));
}
