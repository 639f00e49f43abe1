// Saving the album, and choosing its file.
#include "albumist/document/album_doc.h"

#include "albumist/document/album_printing.h"
#include "albumist/document/album_shell.h"
#include "albumist/document/document_natives.h"
#include "albumist/foundation/preferences.h"
#include "albumist/foundation/script_call.h"
#include "albumist/foundation/text.h"
#include "albumist/language/application.h"
#include "albumist/language/document.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/classes/application.h"
#include "platform/classes/wait_cursor.h"
#include "platform/dialogs/resource_module.h"

namespace {

// The next choice of an album begins there.
void RememberAlbumFolder(std::string_view path) {
    GetAlbumShell().GetPreferences().SetAlbumDir(platform::PathRemoveFileSpec(path));
}

void TellNotSaved(std::string_view path, std::error_code reason) {
    if (reason == std::errc::operation_canceled)
        return; // By the person.
    std::string text =
        UT_SubstituteParams(platform::LoadText(IDS_CANNOT_SAVE_ALBUM), platform::DisplayPath(path));
    if (reason)
        text += "\n\n" + platform::DescribeWriteReason(reason);
    text += "\n\n" + platform::LoadText(IDS_SAVE_ELSEWHERE);
    platform::AfxMessageBox(text, platform::MB_ICONERROR);
}

// A file that cannot be written is no reason to doubt the album, so that does not throw.
bool WriteAlbumFile(const ici::Value& album, std::string_view path, const ScriptFileWatch& files) {
    try {
        if (script::call<bool>("ALB_save", album, path))
            return true;
    } catch (const ICI_Exception&) {
        if (!files.write_error)
            throw;
    }
    TellNotSaved(path, files.write_error);
    return false;
}

// On one line, without what no name can have, and without what the file dialog refuses or takes for
// a pattern. One that begins with a dot would be hidden.
std::string NameForFile(std::string_view words) {
    constexpr size_t longest = 100;
    constexpr std::string_view left_out = "\"?*<>|";
    std::string name;
    for (const char each : words) {
        if (left_out.find(each) != left_out.npos)
            continue;
        const bool is_blank = static_cast<unsigned char>(each) <= ' ';
        if (is_blank ? !name.empty() && name.back() != ' ' : each != '.' || !name.empty())
            name += is_blank ? ' ' : each == '/' ? '-' : each;
    }
    name = platform::CutText(name, longest);
    while (name.ends_with(' '))
        name.pop_back();
    return platform::ProgramName(name);
}

} // namespace

bool AB_AlbumDoc::IsOwnFile(std::string_view path) const {
    return path == platform::GetFullPathName(path_name());
}

// Two people may work on an album, or one on two computers that keep a folder alike. Nothing when
// nobody waited for the disk.
std::optional<bool> AB_AlbumDoc::ReadWhetherFileHasNews(unsigned title, unsigned text) const {
    if (known_contents_ == 0)
        return false;
    const auto contents = std::make_shared<std::optional<std::string>>();
    const auto read = [contents, path = path_name()] {
        std::error_code gone;
        *contents = platform::ReadFile(path, gone);
    };
    if (!WorkOnFile(path_name(), title, text, read))
        return std::nullopt;
    return *contents && std::hash<std::string>()(**contents) != known_contents_;
}

bool AB_AlbumDoc::IsOutdatedCopyOf(std::string_view path) const {
    return IsOwnFile(path) && ReadWhetherFileHasNews(IDS_OPENING_TITLE, IDS_OPENING_TEXT) == true;
}

bool AB_AlbumDoc::ConfirmReplacingNews(const std::string& path) const {
    if (!IsOwnFile(path))
        return true;
    const std::optional<bool> has_news = ReadWhetherFileHasNews(IDS_SAVING_TITLE, IDS_SAVING_TEXT);
    return has_news &&
           (!*has_news || platform::AfxMessageBox(
                              UT_SubstituteParams(platform::LoadText(IDS_REPLACE_CHANGED_ALBUM),
                                                  platform::DisplayPath(path)),
                              platform::MB_YESNO | platform::MB_ICONWARNING |
                                  platform::MB_DEFBUTTON2) == platform::IDYES);
}

bool AB_AlbumDoc::CanSave() {
    return !album_->is_null() && script::call<bool>("ALB_can_save", album_);
}

bool AB_AlbumDoc::OnSaveDocument(std::string_view path) {
    const platform::CWaitCursor wait;
    if (!CanSave())
        return false;
    const bool is_complete = WaitForImports();
    ScriptFileWatch files;
    const bool saved = is_complete && WriteAlbumFile(album_, path, files);
    if (files.write_error == std::errc::operation_canceled && IsOwnFile(path))
        known_contents_ = 0; // A slow disk may still come to write it.
    if (saved) {
        saved_contents_ = files.replaced_hash;
        SetModifiedFlag(false);
        kept_copy_.Remove(path);
        SetStepNotice({});
    }
    UpdateAllViews(nullptr);
    return saved;
}

std::string AB_AlbumDoc::ProposeFileName(bool replace) const {
    if (!path_name().empty() || !replace)
        return path_name();
    std::string name = NameForFile(script::call<std::string>("ALB_get_cover_words", album_));
    if (name.empty())
        name = title();
    return name.append(file_ending);
}

bool AB_AlbumDoc::DoSave(std::string_view path, bool replace) {
    std::string chosen(path);
    const bool asks = chosen.empty();
    if (asks) {
        chosen = ProposeFileName(replace);
        if (!BrowseAlbumFile(chosen, false))
            return false;
    }
    // The album finds photos that have moved along with it by this path.
    chosen = platform::GetFullPathName(chosen);
    if ((!asks && !ConfirmReplacingNews(chosen)) || !OnSaveDocument(chosen))
        return false;
    if (asks)
        RememberAlbumFolder(chosen);
    if (replace) {
        SetPathName(chosen);
        known_contents_ = saved_contents_;
    }
    return true;
}

bool AB_AlbumDoc::PrepareForEnd() {
    constexpr int all_pages = -1;
    if (IsModified() && CanSave()) {
        kept_copy_.Write(*this);
        // Behind a dialog photos wait for their places. To give them these may take too long.
        if (script::call<bool>("ALB_process_received_image_info", album_, false, all_pages))
            kept_copy_.Write(*this);
    }
    return !IsModified() && !printing().IsPrinting();
}

bool AB_AlbumDoc::BrowseAlbumFile(std::string& path, bool open) {
    if (!GetAlbumShell().ChooseAlbumFile(path, open,
                                         GetAlbumShell().GetPreferences().GetAlbumDir()))
        return false;
    if (open)
        RememberAlbumFolder(path);
    return true;
}
