#include "albumist/document/kept_copy.h"

#include <chrono>
#include <filesystem>

#include "albumist/document/album_doc.h"
#include "albumist/document/album_shell.h"
#include "albumist/document/document_natives.h"
#include "albumist/document/safe_write.h"
#include "albumist/foundation/preferences.h"
#include "albumist/foundation/script_call.h"
#include "albumist/foundation/text.h"
#include "albumist/language/document.h"
#include "platform/base/file.h"
#include "platform/base/lock.h"
#include "platform/base/path.h"
#include "platform/base/patience.h"
#include "platform/base/temporary.h"
#include "platform/base/text.h"
#include "platform/dialogs/resource_module.h"
#include "platform/shell/special_folder.h"

using namespace platform;

namespace {

// False when the disk does not answer in time.
bool DoWithinSeconds(const std::string& path, const std::function<void()>& work) {
    constexpr std::chrono::seconds longest(10);
    return StartDiskWork(path, work).wait_for(longest) == std::future_status::ready;
}

// An empty file in this folder under a name that none had, or null. It is made at once, since when
// a session ends the programs of all its displays look for such a name in the same moment. `note`
// hears of each name before: whoever ends a program may kill it at any moment.
std::shared_ptr<ProvisionalFile> TakeFreeName(const std::string& folder,
                                              const AB_AlbumDoc& document,
                                              const std::function<void(const std::string&)>& note) {
    std::string title;
    document.GetTitleWithoutExtension(title);
    constexpr size_t longest = 200; // Of 255 bytes; the others are for what is added to it.
    const std::string name =
        UT_SubstituteParams(LoadString(IDS_KEPT_COPY).value_or("%1"), CutText(title, longest));
    const auto file = std::make_shared<ProvisionalFile>();
    const auto is_taken = std::make_shared<bool>(true);
    for (int number = 1; *is_taken; number++) {
        const std::string numbered = number == 1 ? name : name + " " + std::to_string(number);
        const std::string path =
            PathAppend(folder, ProgramName(numbered).append(AB_AlbumDoc::file_ending));
        if (PathFileExists(path))
            continue;
        note(path);
        const auto take = [=] {
            std::error_code error;
            if (File(path, Open::writing | Open::create | Open::fresh, error))
                file->path = path;
            *is_taken = error == std::errc::file_exists;
        };
        if (!DoWithinSeconds(path, take))
            return nullptr;
    }
    return file->path.empty() ? nullptr : file;
}

// Answers the hash of what the file holds now, or nothing when another folder has to take it.
std::optional<size_t> WriteTo(const std::string& path, const AB_AlbumDoc& document) {
    const auto worker = [&](const std::function<void()>& work) {
        return DoWithinSeconds(path, work);
    };
    try {
        const auto text = script::call<std::string>("ALB_get_file_text", document.album(), path);
        std::error_code reason;
        if (WriteWholeOrNotAtAll(path, text, reason, worker) == WriteResult::written)
            return std::hash<std::string>()(text);
    } catch (const ICI_Exception&) {
        // An album that cannot be written anywhere.
    }
    return std::nullopt;
}

} // namespace

bool AB_KeptCopy::File::IsAsWritten() const {
    std::error_code gone;
    const std::optional<std::string> now = ReadFile(path, gone);
    return now && std::hash<std::string>()(*now) == contents;
}

// Leaves the file if it is the album, or if somebody has worked on it.
void AB_KeptCopy::Delete(const File& file, const std::string& album) {
    std::error_code already_gone;
    if (file.IsAsWritten() &&
        !std::filesystem::equivalent(SystemPath(file.path), SystemPath(album), already_gone))
        DeleteFile(file.path, already_gone);
}

// False when there is no copy, or another place has to take it.
bool AB_KeptCopy::WriteAgain(const AB_AlbumDoc& document) {
    const auto is_own = std::make_shared<bool>(false);
    const auto look = [is_own, file = file_] { *is_own = file.IsAsWritten(); };
    if (file_.path.empty() || !DoWithinSeconds(file_.path, look) || !*is_own)
        return false;
    const std::optional<size_t> contents = WriteTo(file_.path, document);
    file_.contents = contents.value_or(file_.contents);
    return contents.has_value();
}

void AB_KeptCopy::Write(const AB_AlbumDoc& document) {
    if (WriteAgain(document))
        return;
    const APP_Prefs& preferences = GetAlbumShell().GetPreferences();
    const auto name = std::make_shared<OwnEnding>();
    const auto note = [&](const std::string& path) {
        preferences.NoteKeptCopy(name->text(), path);
    };
    const std::string album_folder(PathRemoveFileSpec(document.path_name()));
    for (const std::string& folder : {album_folder, preferences.GetAlbumDir(),
                                      SHGetSpecialFolderPath(SpecialFolder::documents)}) {
        const auto place = PathIsDirectory(folder) ? TakeFreeName(folder, document, note) : nullptr;
        const auto contents = place ? WriteTo(place->path, document) : std::nullopt;
        if (!contents)
            continue;
        const File older = std::exchange(file_, {place->Keep(), *contents, name});
        if (!older.path.empty()) {
            const auto remove = [older] { Delete(older, ""); }; // Unless it was worked on.
            StartDiskWork(older.path, remove).wait_for(std::chrono::seconds(1));
            preferences.ForgetKeptCopy(older.note->text());
        }
        return;
    }
    preferences.ForgetKeptCopy(name->text());
}

void AB_KeptCopy::Remove(std::string_view album) {
    while (!file_.path.empty()) { // While its disk is waited for, the program may be told to end.
        const File file = std::exchange(file_, {});
        WorkOnFile(file.path, IDS_REMOVING_COPY_TITLE, IDS_REMOVING_COPY_TEXT,
                   [file, album = std::string(album)] { Delete(file, album); });
        GetAlbumShell().GetPreferences().ForgetKeptCopy(file.note->text());
    }
}

void OfferKeptCopies(const IsCopyWanted& is_wanted, const OpenCopy& open) {
    const APP_Prefs& preferences = GetAlbumShell().GetPreferences();
    for (const auto& [note, path] : preferences.GetKeptCopies()) {
        // Its program still runs, or another start asks about it or has just done so.
        const NamedMutex owner(note);
        if (!owner || owner.existed() || !preferences.GetKeptCopies().contains(note))
            continue;
        const std::string folder(PathRemoveFileSpec(path));
        const auto answers = FileSurvey({path, folder}).Wait(GetDiskPatience());
        const bool is_there = answers[0].info.has_value();
        const bool is_away = answers[0].is_silent || !answers[1].info; // The disk.
        if (!is_there && is_away)
            continue;
        const bool is_empty = is_there && answers[0].info->size == 0; // Its program was killed.
        std::error_code ignored;
        if (is_empty)
            DeleteFile(path, ignored);
        const std::optional<bool> answer = is_there && !is_empty ? is_wanted(path) : false;
        if (!answer || (*answer && !open(path)))
            return;
        preferences.ForgetKeptCopy(note);
        if (*answer)
            return;
    }
}
