// What OK does in the file dialog. A name may be a file to hand out, but also a folder to go to, a
// pattern to filter by, a name that lacks its extension, or a shortcut to any of these.

#include "albumist/toolkit/files/file_dialog.h"
#include "albumist/toolkit/files/file_system_path.h"
#include "albumist/toolkit/files/path_facts.h"
#include "albumist/toolkit/files/typed_names.h"
#include "albumist/toolkit/plain/message_boxes.h"
#include "albumist/toolkit/plain/slow_disk.h"
#include "platform/base/path.h"
#include "platform/base/patience.h"
#include "platform/controls/calls.h"
#include "platform/shell/recent_documents.h"

using namespace platform;

namespace {

constexpr int most_shortcuts = 16; // In a row; more than that name each other.

int SayAboutPath(unsigned text, std::string_view path, uint32_t kind = MB_ICONEXCLAMATION) {
    return AfxMessageBox(UT_SubstituteParams(LoadText(text), DisplayPath(path)), kind);
}

bool RefusePath(unsigned text, std::string_view path) {
    SayAboutPath(text, path);
    return false;
}

// What one look at the disk tells about a name.
struct ParsedName {
    std::string path;
    std::optional<FD_FileSystemPath::Error> fault;
    std::optional<FD_PathFacts> facts;
};

ParsedName ParseName(const std::string& name, const std::string& folder) {
    ParsedName parsed = {name, {}, {}};
    try {
        parsed.path = FD_FileSystemPath(name, true, folder).MakeAbsolute().Normalize().ToString();
        parsed.facts = FD_ParsePath(parsed.path);
    } catch (const FD_FileSystemPath::Error& fault) {
        parsed.fault = fault;
    }
    return parsed;
}

// Where a name lies, for a person who waits for its disk.
std::string FolderOf(const std::string& name, const std::string& folder) {
    return std::string(PathRemoveFileSpec(GetFullPathName(PathCombine(folder, name))));
}

// The choice is good without the desktop's list, whose drive may take its time.
void AddToRecentDocuments(const std::string& path) {
    const auto add = [path] {
        std::error_code ignored;
        SHAddToRecentDocs(path, ignored);
    };
    StartDiskWork({}, add).wait_for(std::chrono::seconds(1));
}

} // namespace

void FD_FileDialog::OnOK() {
    SettleSelection(); // A double click is quicker than its timer.
    if (OnFileChosen())
        VQK_Dialog::OnOK();
}

bool FD_FileDialog::OnFileChosen() {
    results_.clear();
    std::optional<std::vector<std::string>> names = GatherNames();
    if (!names)
        return false;
    if (!LookAtListed(*names))
        return false;
    // Where no folder is shown, a name must say which one is meant.
    if (!params_.open && current_folder_.empty() &&
        (names->empty() || std::ranges::any_of(*names, PathIsRelative)))
        return RefusePath(IDS_CANNOT_SAVE_HERE, "");
    for (std::string& name : *names)
        if (!CheckName(name, names->size())) {
            SelectAllInField(Control(IDC_FILES_NAME));
            return false;
        }
    name_from_selection_ = true;
    results_ = std::move(*names);
    // Going to the file's folder may have changed the selection, which no longer matters.
    selection_unsettled_ = false;
    if (results_.size() == 1 && !HasFlag(FD_NOT_IN_RECENT))
        AddToRecentDocuments(results_.front());
    return !results_.empty();
}

// At all of them at once. False when the person does not want to wait for that.
bool FD_FileDialog::LookAtListed(const std::vector<std::string>& names) {
    listed_.clear();
    if (!name_from_selection_)
        return true;
    auto listed = DLG_AskDisk(current_folder_, [names] {
        std::map<std::string, FD_PathFacts> facts;
        for (const std::string& name : names)
            facts[name] = FD_ParseListedPath(name);
        return facts;
    });
    listed_ = std::move(listed).value_or(std::map<std::string, FD_PathFacts>());
    return listed.has_value();
}

std::optional<std::vector<std::string>> FD_FileDialog::GatherNames() {
    if (name_from_selection_)
        return list_.GetSelectedPaths(true);
    const std::string text = GetDlgItemText(window(), IDC_FILES_NAME);
    const auto names =
        DLG_AskDisk(FolderOf(ProgramPath(text), current_folder_),
                    [text, folder = current_folder_] { return FD_TypedPaths(text, folder); });
    if (!names) // Nobody waits.
        return std::nullopt;
    if (*names && ((*names)->size() <= 1 || HasFlag(FD_SEVERAL_FILES)))
        return *names;
    SayAboutPath(IDS_BAD_FILE_NAME, text);
    return std::nullopt;
}

bool FD_FileDialog::CheckName(std::string& name, size_t count) {
    std::optional<std::string> path = name;
    for (int shortcuts = 0; path;) {
        const auto listed = listed_.find(*path);
        const auto parsed =
            listed != listed_.end()
                ? std::optional(ParsedName{*path, {}, listed->second})
                : DLG_AskDisk(FolderOf(*path, current_folder_), [path, folder = current_folder_] {
                      return ParseName(*path, folder);
                  });
        if (!parsed)
            return false;
        if (parsed->fault) {
            AfxMessageBox(parsed->fault->GetMessage(), MB_ICONEXCLAMATION);
            return false;
        }
        if (!parsed->facts)
            return RefusePath(IDS_NAME_TOO_LONG, name);
        const FD_PathFacts& facts = *parsed->facts;
        path = parsed->path;
        if (facts.is_silent)
            return RefusePath(IDS_DRIVE_IS_SILENT, *path);
        if (!FollowName(facts, count))
            return false;
        if (NeedsExtension(*path, facts)) {
            *path += params_.default_extension;
        } else if (facts.file_exists && facts.is_shortcut) {
            if (++shortcuts > most_shortcuts)
                return RefusePath(IDS_ENDLESS_SHORTCUT, name);
            path = FD_ResolveShortcut(*path);
        } else {
            name = *path;
            if (count == 1)
                ShowName(facts.name, false);
            return AcceptFile(name, facts);
        }
    }
    return false;
}

// Goes to the name's folder, and filters by it when it is a pattern. True when it is a file's name.
bool FD_FileDialog::FollowName(const FD_PathFacts& facts, size_t count) {
    const bool is_file = !facts.is_pattern && !facts.name.empty();
    if (facts.folder_exists && (!is_file || count == 1) && facts.folder != current_folder_)
        tree_.SelectPath(facts.folder, true);
    if (!facts.folder_exists && HasFlag(FD_FOLDER_MUST_EXIST | FD_FILE_MUST_EXIST))
        return RefusePath(IDS_NO_SUCH_FOLDER, facts.folder);
    if (is_file)
        return true;
    if (facts.is_pattern)
        FilterByTypedPattern(facts.name);
    ShowName(facts.matches_all ? "" : facts.name, true);
    return false;
}

bool FD_FileDialog::FitsChosenKind(const std::string& name) const {
    const std::string kind = GetChosenPattern();
    return PathMatchSpec(name, "*" + params_.default_extension) ||
           (!kind.empty() && kind != "*.*" && FD_MatchesFilter(name, kind));
}

bool FD_FileDialog::NeedsExtension(const std::string& path, const FD_PathFacts& facts) const {
    const std::string& extension = params_.default_extension;
    if (PathFindExtension(extension).size() < 2)
        return false;
    // What follows a dot may be the end of a date, and the file would be missing from its kind.
    if (!params_.open)
        return !(facts.file_exists && facts.is_shortcut) && !FitsChosenKind(facts.name);
    // A file without an extension is opened as it is, unless a typed name fits one that has it.
    return !facts.has_extension &&
           (!facts.file_exists || (!name_from_selection_ && PathFileExists(path + extension)));
}

bool FD_FileDialog::AcceptFile(const std::string& path, const FD_PathFacts& facts) const {
    if (!facts.file_exists)
        return !HasFlag(FD_FILE_MUST_EXIST) || RefusePath(IDS_NO_SUCH_FILE, path);
    if (!facts.is_ordinary_file)
        return RefusePath(IDS_NOT_A_FILE, facts.name);
    if (!params_.open && facts.is_read_only)
        return RefusePath(IDS_FILE_IS_READ_ONLY, facts.name);
    return !HasFlag(FD_ASK_TO_REPLACE) ||
           SayAboutPath(IDS_ASK_TO_REPLACE, path, MB_YESNO | MB_ICONQUESTION | MB_DEFBUTTON2) ==
               IDYES;
}
