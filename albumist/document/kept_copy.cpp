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
#include "platform/base/path.h"
#include "platform/base/patience.h"
#include "platform/base/text.h"
#include "platform/classes/exception.h"
#include "platform/dialogs/resource_module.h"
#include "platform/shell/special_folder.h"

using namespace platform;

namespace {

// Saved at once: the program may not come to save its preferences.
void Remember(std::string_view path) {
    APP_Prefs& preferences = GetAlbumShell().GetPreferences();
    preferences.SetKeptCopy(path);
    try {
        preferences.Save();
    } catch (const CException&) {
        // The copy lies beside the albums all the same, and a program must be able to end.
    }
}

// A name in this folder that no file has.
std::string FindFreePath(std::string_view folder, const AB_AlbumDoc& document) {
    std::string name;
    document.GetTitleWithoutExtension(name);
    constexpr size_t longest = 200; // Of 255 bytes; the others are for what is added to it.
    name = UT_SubstituteParams(LoadString(IDS_KEPT_COPY).value_or("%1"), CutText(name, longest));
    const auto path_of = [&](const std::string& file_name) {
        return PathAppend(folder, ProgramName(file_name).append(AB_AlbumDoc::file_ending));
    };
    std::string path = path_of(name);
    for (int number = 2; PathFileExists(path); number++)
        path = path_of(name + " " + std::to_string(number));
    return path;
}

// False when another folder has to take it.
bool WriteCopy(const AB_AlbumDoc& document, const std::string& path) {
    const auto within_seconds = [&](const std::function<void()>& work) {
        constexpr std::chrono::seconds longest(10);
        return StartDiskWork(path, work).wait_for(longest) == std::future_status::ready;
    };
    try {
        const auto text = script::call<std::string>("ALB_get_file_text", document.album(), path);
        std::error_code reason;
        return WriteWholeOrNotAtAll(path, text, reason, within_seconds) == WriteResult::written;
    } catch (const ICI_Exception&) {
        return false;
    }
}

// Leaves the file if it is the album.
void DeleteCopy(const std::string& path, const std::string& album) {
    std::error_code already_gone;
    if (!std::filesystem::equivalent(SystemPath(path), SystemPath(album), already_gone))
        DeleteFile(path, already_gone);
}

} // namespace

void AB_KeptCopy::Write(const AB_AlbumDoc& document) {
    if (!path_.empty() && WriteCopy(document, path_))
        return;
    const std::string album_folder(PathRemoveFileSpec(document.path_name()));
    for (const std::string& folder : {album_folder, GetAlbumShell().GetPreferences().GetAlbumDir(),
                                      SHGetSpecialFolderPath(SpecialFolder::documents)}) {
        if (!PathIsDirectory(folder))
            continue;
        std::string path = FindFreePath(folder, document);
        if (WriteCopy(document, path)) {
            if (!path_.empty()) // An older one, whose folder takes no more.
                StartDiskWork(path_, [older = path_] { DeleteCopy(older, ""); });
            path_ = std::move(path);
            return Remember(path_);
        }
    }
}

void AB_KeptCopy::Remove(std::string_view album) {
    while (!path_.empty()) { // While its disk is waited for, the program may be told to end again.
        const std::string path = std::exchange(path_, {});
        WorkOnFile(path, IDS_REMOVING_COPY_TITLE, IDS_REMOVING_COPY_TEXT,
                   [path, album = std::string(album)] { DeleteCopy(path, album); });
        Remember("");
    }
}

std::string TakeKeptCopy() {
    const std::string path = GetAlbumShell().GetPreferences().GetKeptCopy();
    if (!path.empty())
        Remember("");
    return PathFileExists(path) ? path : "";
}
