#include "albumist/document/document_natives.h"

#include <atomic>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <type_traits>
#include <utility>
#include <vector>

#include "albumist/document/album_doc.h"
#include "albumist/document/album_printing.h"
#include "albumist/document/album_shell.h"
#include "albumist/document/safe_write.h"
#include "albumist/foundation/files.h"
#include "albumist/foundation/script_native.h"
#include "albumist/foundation/text.h"
#include "albumist/gob/render/image_info.h"
#include "albumist/language/document.h"
#include "albumist/language/printing.h"
#include "albumist/language/system.h"
#include "albumist/settings/orchestrator.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/patience.h"
#include "platform/classes/application.h"
#include "platform/dialogs/resource_module.h"

namespace {

// ---- The document

void UpdateViewsOfChange(script::Memory handle) {
    AB_AlbumDoc& document = AB_AlbumDoc::FromHandle(handle);
    document.SetModifiedFlag();
    document.RefreshViews();
}

// For what looks different although the album is the same.
void RefreshViewsOnly(script::Memory handle) {
    AB_AlbumDoc::FromHandle(handle).RefreshViews();
}

bool HasViews(script::Memory handle) {
    return !AB_AlbumDoc::FromHandle(handle).views().empty();
}

void MarkAsModified(script::Memory handle) {
    AB_AlbumDoc::FromHandle(handle).SetModifiedFlag();
}

void MarkAsUnmodified(script::Memory handle) {
    AB_AlbumDoc::FromHandle(handle).SetModifiedFlag(false);
}

bool IsModified(script::Memory handle) {
    return AB_AlbumDoc::FromHandle(handle).IsModified();
}

// Views stay where the person has scrolled them.
void AutoScrollToPage(ici::Call&) {}

void ResetDocumentAfterUndo(script::Memory handle, ici::Value album, bool complete) {
    AB_AlbumDoc::FromHandle(handle).ResetAfterUndo(album, complete);
}

// An array of objects of the album.
void ShowOneOfThem(script::Memory handle, script::Array objects) {
    std::vector<ici::Value> shown;
    for (size_t i = 0; i < objects.size(); i++)
        shown.push_back(objects.at(i));
    AB_AlbumDoc::FromHandle(handle).ShowOneOf(shown);
}

void ReportInfoProgress(script::Memory handle, int total, int done) {
    AB_AlbumDoc::FromHandle(handle).ReportImportProgress(total, done);
}

// ---- Its settings

ASG_Orchestrator& SettingsOf(const script::Memory& handle) {
    ASG_Orchestrator* settings = AB_AlbumDoc::FromHandle(handle).settings();
    if (!settings)
        ThrowAppError("the document has no album");
    return *settings;
}

void RestoreAlbumSettings(script::Memory handle) {
    SettingsOf(handle).ReloadFromAlbum(false);
}

template <void (ASG_Orchestrator::*set_cover)(bool)>
void RemoveCover(script::Memory handle) {
    ASG_Orchestrator& settings = SettingsOf(handle);
    (settings.*set_cover)(false);
    settings.CommitSettings();
}

bool ArePagesRotatedInPrint(script::Memory handle) {
    const RC_Ptr<PRT_RenderMap> map = AB_AlbumDoc::FromHandle(handle).printing().GetRenderMap();
    return map && map->IsRotatedInPrint();
}

// ---- The person

// (text [, style [, help topic]])
int ShowScriptMessage(ici::Call& call) {
    std::string_view text;
    int style = platform::MB_OK;
    if (call.count() < 3) {
        if (call.count() < 2)
            call.take("s", text);
        else
            call.take("si", text, style);
        return platform::AfxMessageBox(text, static_cast<uint32_t>(style));
    }
    int topic = 0;
    call.take("sii", text, style, topic);
    constexpr uint32_t icons = 0xF0;
    return platform::MessageBox(0, text, platform::LoadText(IDS_APPLICATION_TITLE),
                                (static_cast<uint32_t>(style) & ~icons) | platform::MB_HELP |
                                    platform::MB_TASKMODAL | platform::MB_ICONEXCLAMATION,
                                [topic] { GetAlbumShell().ShowHelpTopic(topic); });
}

enum class Search { found, not_found, abandoned };

int TellOfPhoto(unsigned text, std::string_view photo, uint32_t buttons) {
    return platform::AfxMessageBox(
        UT_SubstituteParams(platform::LoadText(text), platform::DisplayPath(photo)),
        buttons | platform::MB_ICONEXCLAMATION);
}

// (path, &found_path)
Search BrowseMissingImage(ici::Call& call) {
    std::string_view path;
    call.take("s-", path);
    GetAlbumShell().CloseSplash();
    const std::string_view name = UT_PathFileName(path);
    if (name.empty() || name == path) {
        TellOfPhoto(IDS_PHOTO_NOT_FOUND, path, platform::MB_OK);
        return Search::not_found;
    }
    const int answer = TellOfPhoto(IDS_LOOK_FOR_PHOTO, name, platform::MB_YESNOCANCEL);
    if (answer == platform::IDCANCEL)
        return Search::abandoned;
    std::string chosen(path);
    if (answer != platform::IDYES || !GetAlbumShell().ChooseMissingPhoto(chosen))
        return Search::not_found;
    call.store(1, script::ToValue(chosen));
    return Search::found;
}

// ---- Files

ScriptFileWatch* file_watch = nullptr;

template <class Fact>
void TellWatch(Fact ScriptFileWatch::*what, const std::type_identity_t<Fact>& fact) {
    if (file_watch)
        file_watch->*what = fact;
}

size_t HashOf(std::string_view contents) {
    return std::hash<std::string_view>()(contents);
}

// NULL when the person did not want to wait for it.
ici::Value ReadFileForScript(std::string_view path) {
    const auto contents = std::make_shared<std::optional<std::string>>();
    const auto read = [contents, path = std::string(path)] {
        std::error_code error;
        *contents = platform::ReadFile(path, error);
    };
    if (!WorkOnFile(path, IDS_OPENING_TITLE, IDS_OPENING_TEXT, read))
        return {};
    if (!*contents)
        ThrowAppError("the file cannot be read");
    TellWatch(&ScriptFileWatch::read_hash, HashOf(**contents));
    return script::ToValue(**contents);
}

// Waits for what is asked about photos, whose disks may be slow or away. False when the person does
// not want to.
bool WaitForPhotos(const std::function<void()>& question) {
    const bool is_answered =
        WorkOnFile({}, IDS_FINDING_PHOTOS_TITLE, IDS_FINDING_PHOTOS_TEXT, question);
    if (!is_answered)
        TellWatch(&ScriptFileWatch::gave_photos_up, true);
    return is_answered;
}

// By path: the time of the last change, "missing" or "silent". Whoever does not want to wait takes
// those for silent that are not known yet.
ici::Value GetFileTimes(script::Array paths) {
    const std::vector<std::string> files = IID_PathsFromScript(paths);
    const platform::FileSurvey survey(files);
    WaitForPhotos([survey] { survey.Wait(IID_file_patience); });
    constexpr platform::DiskPatience no_longer{1};
    return IID_FileTimesForScript(files, survey.Wait(no_longer));
}

// By path: [width, height, width in mm, height in mm, time, size, exif], as IID_retrieve_image_info
// tells them. What cannot be read is not in it. NULL when the person did not want to wait.
ici::Value GetImageInfos(script::Array paths) {
    struct Files {
        std::vector<std::string> paths;
        std::vector<std::optional<IID_ImageInfo>> infos;
    };
    const auto files = std::make_shared<Files>();
    files->paths = IID_PathsFromScript(paths);
    files->infos.resize(paths.size());
    const auto read = [files] {
        platform::AskAboutEach(files->paths.size(), [&](size_t i) {
            std::string ignored;
            files->infos[i] = IID_ReadImageInfo(files->paths[i], ignored);
        });
    };
    if (!WaitForPhotos(read))
        return {};
    const ici::Value infos = Scripting().make_struct();
    for (size_t i = 0; i < files->paths.size(); i++)
        if (const auto& info = files->infos[i])
            ICI_Assign(
                infos, script::ToValue(files->paths[i]),
                Scripting().make_array({info->width, info->height, info->width_mm, info->height_mm,
                                        script::ToValue(info->time), script::ToValue(info->size),
                                        IID_ExifForScript(info->exif)}));
    return infos;
}

// 0 when the file cannot be opened, and NULL when the person did not want to wait for it.
ici::Value ReplaceFileForScript(std::string_view path, std::string_view contents, bool is_album) {
    const unsigned text = is_album ? IDS_SAVING_TEXT : IDS_SAVING_NO_ALBUM_TEXT;
    const auto under_dialog = [&](const std::function<void()>& work) {
        return WorkOnFile(path, IDS_SAVING_TITLE, text, work);
    };
    std::error_code error;
    const WriteResult result = WriteWholeOrNotAtAll(path, contents, error, under_dialog);
    TellWatch(&ScriptFileWatch::write_error, error);
    if (error == std::errc::operation_canceled)
        return {};
    if (result == WriteResult::failed)
        throw platform::CException(platform::DescribeWriteReason(error));
    TellWatch(&ScriptFileWatch::replaced_hash, HashOf(contents));
    return script::ToValue(result == WriteResult::written);
}

// For the printer: a file that nobody misses when it fails. With `goes_on` the text goes to its
// end.
void WriteFileForScript(std::string_view path, std::string_view text, bool goes_on) {
    const auto failure = std::make_shared<std::error_code>();
    const auto is_left = std::make_shared<std::atomic<bool>>(false);
    const auto write = [=, path = std::string(path), text = std::string(text)] {
        using platform::Open;
        const Open begin = goes_on ? Open::appending : Open::truncate;
        platform::File file(path, Open::writing | Open::create | begin, *failure);
        if (file && file.Write(text.data(), text.size(), *failure))
            file.Close(*failure);
        if (*is_left)
            platform::DeleteFile(path, *failure);
    };
    const bool is_done = WorkOnFile(path, IDS_PREPARING_PRINT_TITLE, IDS_WRITING_PAGES_TEXT, write);
    *is_left = !is_done;
    if (is_done && !*failure)
        return;
    const std::error_code error =
        is_done ? *failure : std::make_error_code(std::errc::operation_canceled);
    TellWatch(&ScriptFileWatch::write_error, error);
    throw platform::CException(platform::DescribeWriteReason(error));
}

constexpr ici::Native document_natives[] = {
    script::Native<UpdateViewsOfChange>("AD_update_all_views"),
    script::Native<RefreshViewsOnly>("AD_refresh_views"),
    script::Native<HasViews>("AD_has_views"),
    script::Native<MarkAsModified>("AD_mark_album_as_modified"),
    script::Native<MarkAsUnmodified>("AD_mark_album_as_unmodified"),
    script::Native<IsModified>("AD_is_album_modified"),
    script::Native<AutoScrollToPage>("AD_auto_scroll_to_page"),
    script::Native<ResetDocumentAfterUndo>("AD_reset_after_undo"),
    script::Native<ShowOneOfThem>("AD_show_one_of"),
    script::Native<ReportInfoProgress>("AD_report_import_info_progress"),
    script::Native<RestoreAlbumSettings>("AD_restore_album_settings"),
    script::Native<RemoveCover<&ASG_Orchestrator::SetFrontCover>>("AD_remove_front_cover"),
    script::Native<RemoveCover<&ASG_Orchestrator::SetBackCover>>("AD_remove_back_cover"),
    script::Native<ArePagesRotatedInPrint>("AD_pages_rotated_in_print"),
    script::Native<ShowScriptMessage>("AD_message_box"),
    script::Native<BrowseMissingImage>("AD_browse_missing_image"),
    script::Native<GetFileTimes>("AD_get_file_times"),
    script::Native<GetImageInfos>("AD_get_image_infos"),
    script::Native<ReadFileForScript>("AD_read_file"),
    script::Native<ReplaceFileForScript>("AD_replace_file"),
    script::Native<WriteFileForScript>("AD_write_file"),
};

} // namespace

void RegisterDocumentNatives() {
    RegisterNatives(document_natives);
}

ScriptFileWatch::ScriptFileWatch() : newest_(file_watch, this) {}

bool WorkOnFile(std::string_view path, unsigned title, unsigned text,
                const std::function<void()>& work) {
    const std::string name = platform::DisplayPath(platform::PathStripPath(path));
    return GetAlbumShell().WaitFor(platform::StartDiskWork(std::string(path), work),
                                   platform::LoadText(title),
                                   UT_SubstituteParams(platform::LoadText(text), name));
}
