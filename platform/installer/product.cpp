#include "platform/installer/product.h"

#include <algorithm>
#include <filesystem>
#include <set>
#include <sstream>

#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/profile.h"
#include "platform/base/temporary.h"
#include "platform/installer/tree.h"
#include "platform/shell/file_association.h"
#include "platform/shell/special_folder.h"

namespace platform::installer {
namespace {

constexpr const char* contents_file = "installed.txt";
constexpr int file_is_program = 0x4000; // In the File table's attributes.

// Of existing files. One may be there under several spellings, or through a link.
class FileSet {
public:
    void Add(const std::string& path) {
        if (const std::optional<FileInfo> info = GetFileInfo(path))
            files_.push_back(info->identity);
    }
    bool Has(const std::string& path) const {
        const std::optional<FileInfo> info = GetFileInfo(path);
        return info && std::ranges::count(files_, info->identity) != 0;
    }

private:
    std::vector<FileIdentity> files_;
};

std::string FullKey(const std::string& root, const std::string& key) {
    constexpr const char* roots[] = {"HKEY_CLASSES_ROOT\\", "HKEY_CURRENT_USER\\",
                                     "HKEY_LOCAL_MACHINE\\"};
    return roots[std::clamp(Number(root), 0, 2)] + key;
}

void RemoveKeyIfEmpty(std::string key) {
    RegistryFile& registry = UserRegistry();
    std::error_code ignored;
    for (; key.find('\\') != key.npos && registry.ValueNames(key).empty() &&
           registry.SubKeys(key).empty();
         key.resize(key.rfind('\\')))
        registry.RemoveTree(key, ignored);
}

void RemoveValue(const std::string& key, const std::string& name) {
    std::error_code ignored;
    UserRegistry().RemoveValue(key, name, ignored);
    RemoveKeyIfEmpty(key);
}

} // namespace

std::string Product::key() const {
    return "HKEY_LOCAL_MACHINE\\Software\\Installer\\Products\\" + session_.Get("ProductCode");
}

void Product::Find() {
    const std::string folder = ReadRegistryText(key(), "InstallLocation").value_or("");
    if (!FindInstallationIn(folder))
        return;
    std::string files;
    for (const std::string& name : old_[folder].files)
        files += name + "\n";
    session_.Set("Installed", folder);
    session_.Set("InstalledFiles", files);
    if (root().empty())
        session_.Set("INSTALLDIR", folder);
}

bool Product::FindInstallationIn(const std::string& folder,
                                 const std::vector<std::string>& expected) {
    if (folder.empty())
        return false;
    std::error_code error;
    const auto list = ReadFile(folder + contents_file, error);
    if (!list)
        return false;
    Contents contents;
    std::istringstream lines(*list);
    for (std::string line; std::getline(lines, line);) {
        const size_t blank = line.find(' ');
        const std::string kind = line.substr(0, blank);
        if (blank == line.npos || (kind != "file" && kind != "shortcut" && kind != "folder"))
            return false; // It is a person's list of something else.
        (kind == "file"     ? contents.files
         : kind == "folder" ? contents.folders
                            : contents.shortcuts)
            .push_back(line.substr(blank + 1));
    }
    const auto is_expected = [&](const std::string& name) {
        return std::ranges::count(expected, name) != 0;
    };
    if (!expected.empty() && std::ranges::none_of(contents.files, is_expected))
        return false;
    std::set<std::string> folders(contents.folders.begin(), contents.folders.end());
    for (const std::string& name : contents.files)
        if (const auto path = PathWithin(folder, name))
            folders.emplace(PathRemoveFileSpec(*path));
    for (const std::string& path : contents.shortcuts)
        folders.emplace(PathRemoveFileSpec(path));
    SettleLeftovers(folder, {folders.begin(), folders.end()}); // Of a setup that was killed.
    if (contents.files.empty())
        return false;
    old_[folder] = std::move(contents); // Another setup may have worked there since the last look.
    return true;
}

std::map<std::string, std::string> Product::ChosenComponents() const {
    const Database& tables = session_.database;
    std::set<std::string> chosen;
    for (const Row& feature : tables.Query("SELECT `Feature` FROM `Feature` WHERE `Level` > 0"))
        for (const Row& row : tables.Query(
                 "SELECT `Component_` FROM `FeatureComponents` WHERE `Feature_` = ?", feature))
            chosen.insert(row[0]);
    std::map<std::string, std::string> folders;
    for (const Row& row :
         tables.Query("SELECT `Component`, `Directory_`, `Condition` FROM `Component`"))
        if (chosen.contains(row[0]) && session_.Holds(row[2]))
            folders[row[0]] = session_.Get(row[1]);
    return folders;
}

std::vector<Product::PackedFile> Product::ListPackedFiles() const {
    const auto components = ChosenComponents();
    std::vector<PackedFile> files;
    for (const Row& row : session_.database.Query(
             "SELECT `File`, `Component_`, `FileName`, `FileSize`, `Attributes` FROM `File`")) {
        const auto component = components.find(row[1]);
        if (component == components.end())
            continue;
        const std::string whole = component->second + row[2];
        const std::string name = whole.starts_with(root()) ? whole.substr(root().size()) : "";
        if (!PathWithin(root(), name) || !IsPlainWord(row[0]) || name.find('\n') != name.npos)
            throw Failure("The package's file \"" + row[2] +
                          "\" would lie outside the installation.");
        files.push_back({row[0], name, static_cast<uint64_t>(Number(row[3])),
                         (Number(row[4]) & file_is_program) != 0});
    }
    return files;
}

std::string Product::ShortcutPath(const std::string& name, const std::string& folder) const {
    const auto path = PathWithin(session_.Get(folder), name + ".desktop");
    if (!path)
        throw Failure("The package's shortcut \"" + name + "\" would lie outside its folder.");
    return *path;
}

void Product::InstallFiles() {
    if (root().find('\n') != std::string::npos)
        throw Failure("Choose a folder without a line break in its name.");
    const std::vector<PackedFile> files = ListPackedFiles();
    for (const PackedFile& file : files)
        new_.files.push_back(file.name);
    for (const Row& row :
         session_.database.Query("SELECT `Shortcut`, `Directory_` FROM `Shortcut`"))
        new_.shortcuts.push_back(ShortcutPath(row[0], row[1]));
    FindInstallationIn(root(), new_.files);
    RefuseToReplaceOthers();

    // The folders and the list come first: should this setup be killed, the next one knows by them
    // what is the package's.
    for (const std::string& name : new_.files)
        changes_.MakeFolder(std::string(PathRemoveFileSpec(root() + name)));
    changes_.Rewrite(root() + contents_file, ListContents(true));
    Unpack(files);
    RemoveOldFiles();
}

void Product::RefuseToReplaceOthers() const {
    FileSet own;
    for (const auto& [folder, contents] : old_) {
        for (const std::string& name : contents.files)
            own.Add(folder + name);
        for (const std::string& path : contents.shortcuts)
            own.Add(path);
    }
    // Of an installation whose folder a person has deleted the menu entry is left.
    for (const std::string& path : new_.shortcuts)
        if (const auto program = ProfileFile(path).Read("Desktop Entry", "TryExec");
            program && program->starts_with('/') && !PathFileExists(ProgramPath(*program)))
            own.Add(path);
    std::vector<std::string> targets = new_.shortcuts;
    for (const std::string& name : new_.files)
        targets.push_back(root() + name);
    if (!old_.contains(root())) {
        targets.push_back(root() + contents_file);
        std::istringstream names(session_.Get("FilesOfActions"));
        for (std::string name; names >> name;)
            targets.push_back(root() + name);
    }
    for (const std::string& path : targets)
        if (!own.Has(path) &&
            std::filesystem::exists(std::filesystem::symlink_status(SystemPath(path))))
            throw Failure("There is already a file " + SystemPath(path) +
                          ", which setup would replace. Choose another folder, or move that file.");
}

void Product::Unpack(const std::vector<PackedFile>& files) {
    const Database& tables = session_.database;
    const std::string unpacked = changes_.MakeScratchFolder(root());
    for (const Row& medium : tables.Query("SELECT `Cabinet` FROM `Media`"))
        ExtractCabinet(tables.Stream(medium[0].substr(medium[0].starts_with('#'))), unpacked);
    for (const PackedFile& file : files) {
        const std::string source = PathAppend(unpacked, file.key);
        const std::optional<FileInfo> info = GetFileInfo(source);
        if (!info || info->size != file.size)
            throw Failure("Could not unpack \"" + file.name +
                          "\". The package is damaged, or the disk is full.");
        using std::filesystem::perms;
        if (file.is_program)
            std::filesystem::permissions(SystemPath(source),
                                         perms::owner_exec | perms::group_exec | perms::others_exec,
                                         std::filesystem::perm_options::add);
        changes_.MoveIn(source, root() + file.name);
    }
}

// Those that the package no longer has, or all when it goes somewhere else.
void Product::RemoveOldFiles() {
    FileSet installed;
    for (const std::string& name : new_.files)
        installed.Add(root() + name);
    for (const auto& [folder, contents] : old_)
        for (const std::string& name : contents.files)
            if (const auto path = PathWithin(folder, name); path && !installed.Has(*path))
                changes_.Remove(*path);
}

// A list goes after all that it names: by it the next setup finds what a killed one has left.
void Product::DeleteOldLists(bool also_here) const {
    FileSet kept;
    if (!also_here)
        kept.Add(root());
    std::error_code ignored;
    for (const auto& [folder, contents] : old_)
        if (!kept.Has(folder))
            DeleteFile(folder + contents_file, ignored);
}

// An installation that has moved leaves no empty folder, but for those that a person has made.
void Product::RemoveOldFolders() {
    for (auto& [installation, contents] : old_) {
        if (installation == root())
            continue;
        std::set<std::string, std::greater<>> folders; // Each before the one that it lies in.
        for (const std::string& folder : contents.folders)
            if ((folder + "\\").starts_with(installation) ||
                installation.starts_with(folder + "\\"))
                folders.insert(folder);
        for (const std::string& name : contents.files)
            for (std::string path = PathWithin(installation, name).value_or("");
                 path.size() >= installation.size();) {
                path = PathRemoveFileSpec(path);
                folders.insert(path);
            }
        std::error_code in_use;
        for (const std::string& folder : folders)
            if (RemoveDirectory(folder, in_use))
                std::erase(contents.folders, folder);
    }
}

void Product::WriteRegistryValues() {
    changes_.MakeFolder(GetSettingsPath());
    for (const Row& row :
         session_.database.Query("SELECT `Root`, `Key`, `Name`, `Value` FROM `Registry`"))
        changes_.SetValue(FullKey(row[0], row[1]), row[2], session_.Format(row[3]));
}

void Product::CreateShortcuts() {
    for (const Row& row :
         session_.database.Query("SELECT `Shortcut`, `Directory_`, `Name`, `Target`, "
                                 "`Description`, `Icon_` FROM `Shortcut`"))
        changes_.Write(ShortcutPath(row[0], row[1]),
                       MenuEntry({.name = row[2],
                                  .program = SystemPath(session_.Format(row[3])),
                                  .comment = session_.Format(row[4]),
                                  .icon = SystemPath(session_.Format(row[5]))}));
    for (const auto& [folder, contents] : old_)
        for (const std::string& path : contents.shortcuts)
            if (path.ends_with(".desktop") && std::ranges::count(new_.shortcuts, path) == 0)
                changes_.Remove(path);
}

std::string Product::ListContents(bool with_old_files) const {
    const auto& made = changes_.made_folders();
    std::set<std::string> files(new_.files.begin(), new_.files.end()),
        folders(made.begin(), made.end());
    for (const auto& [folder, contents] : old_) {
        folders.insert(contents.folders.begin(), contents.folders.end());
        if (with_old_files && folder == root())
            files.insert(contents.files.begin(), contents.files.end());
    }
    std::string list;
    const auto add = [&](const char* kind, const auto& paths) {
        for (const std::string& path : paths)
            list += kind + path + "\n";
    };
    add("file ", files);
    add("shortcut ", new_.shortcuts);
    add("folder ", folders);
    return list;
}

void Product::Register() {
    for (const char* folder : {"mime\\packages", "applications"})
        changes_.MakeFolder(PathAppend(GetDataFolder(), folder));
    changes_.Rewrite(root() + contents_file, ListContents(true));
    changes_.SetValue(key(), "InstallLocation", root());
    changes_.Keep(root());
    DeleteOldLists(false);
    RemoveOldFolders();
    // Neither need succeed: a list that names too much still serves, and the program tells the
    // desktop again at each start.
    std::error_code ignored;
    WriteFile(root() + contents_file, ListContents(false), ignored);
    NotifyAssociationsChanged(ignored);
}

void Product::Remove() {
    std::set<std::string, std::greater<>> folders; // Each before the one that it lies in.
    for (const auto& [folder, contents] : old_) {
        for (const std::string& name : contents.files)
            if (const auto path = PathWithin(folder, name))
                changes_.Remove(*path);
        for (const std::string& path : contents.shortcuts)
            if (path.ends_with(".desktop"))
                changes_.Remove(path);
        folders.insert(contents.folders.begin(), contents.folders.end());
    }
    if (!old_.empty())
        changes_.Keep(old_.begin()->first);
    for (const Row& row : session_.database.Query("SELECT `Root`, `Key`, `Name` FROM `Registry`"))
        RemoveValue(FullKey(row[0], row[1]), row[2]);
    DeleteOldLists(true);
    RemoveValue(key(), "InstallLocation");
    std::error_code ignored;
    NotifyAssociationsChanged(ignored);
    const std::string registry = PathAppend(GetSettingsPath(), "registry");
    if (const std::optional<FileInfo> info = GetFileInfo(registry); info && info->size == 0)
        DeleteFile(registry, ignored);
    RemoveDirectory(GetSettingsPath(), ignored);
    for (const std::string& folder : folders)
        RemoveDirectory(folder, ignored);
}

} // namespace platform::installer
