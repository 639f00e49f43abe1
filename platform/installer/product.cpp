#include "platform/installer/product.h"

#include <algorithm>
#include <filesystem>
#include <set>
#include <sstream>

#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/temporary.h"
#include "platform/installer/tree.h"
#include "platform/shell/file_association.h"
#include "platform/shell/special_folder.h"

namespace platform::installer {
namespace {

constexpr const char* contents_file = "installed.txt";
constexpr int file_is_program = 0x4000; // In the File table's attributes.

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
    old_root_ = ReadRegistryText(key(), "InstallLocation").value_or("");
    std::error_code error;
    const auto list = old_root_.empty() ? std::nullopt : ReadFile(old_root_ + contents_file, error);
    if (!list)
        return;
    std::istringstream lines(*list);
    std::string files;
    for (std::string kind, path; std::getline(lines, kind, ' ') && std::getline(lines, path);) {
        (kind == "file"     ? old_.files
         : kind == "folder" ? old_.folders
                            : old_.shortcuts)
            .push_back(path);
        files += kind == "file" ? path + "\n" : "";
    }
    session_.Set("Installed", old_root_);
    session_.Set("InstalledFiles", files);
    if (root().empty())
        session_.Set("INSTALLDIR", old_root_);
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

void Product::InstallFiles() {
    const Database& tables = session_.database;
    const std::string unpacked = changes_.MakeScratchFolder(root());
    for (const Row& medium : tables.Query("SELECT `Cabinet` FROM `Media`"))
        ExtractCabinet(tables.Stream(medium[0].substr(medium[0].starts_with('#'))), unpacked);

    const auto components = ChosenComponents();
    for (const Row& row : tables.Query(
             "SELECT `File`, `Component_`, `FileName`, `FileSize`, `Attributes` FROM `File`")) {
        const auto component = components.find(row[1]);
        if (component == components.end())
            continue;
        const std::string whole = component->second + row[2];
        const std::string name = whole.starts_with(root()) ? whole.substr(root().size()) : "";
        const std::optional<std::string> target = PathWithin(root(), name);
        if (!target || !IsPlainWord(row[0]) || name.find('\n') != name.npos)
            throw Failure("The package's file \"" + row[2] +
                          "\" would lie outside the installation.");
        const std::string source = PathAppend(unpacked, row[0]);
        const std::optional<FileInfo> info = GetFileInfo(source);
        if (!info || info->size != static_cast<uint64_t>(Number(row[3])))
            throw Failure("Could not unpack \"" + row[2] +
                          "\". The package is damaged, or the disk is full.");
        using std::filesystem::perms;
        if (Number(row[4]) & file_is_program)
            std::filesystem::permissions(SystemPath(source),
                                         perms::owner_exec | perms::group_exec | perms::others_exec,
                                         std::filesystem::perm_options::add);
        changes_.MoveIn(source, *target);
        new_.files.push_back(name);
    }
    RemoveOldFiles();
}

// Those that the package no longer has, or all when it goes somewhere else.
void Product::RemoveOldFiles() {
    const std::set<std::string> replaced(new_.files.begin(), new_.files.end());
    for (const std::string& name : old_.files)
        if (const auto path = PathWithin(old_root_, name);
            path && !(old_root_ == root() && replaced.contains(name)))
            changes_.Remove(*path);
    if (!old_root_.empty() && old_root_ != root())
        changes_.Remove(old_root_ + contents_file);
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
                                 "`Description`, `Icon_` FROM `Shortcut`")) {
        const auto path = PathWithin(session_.Get(row[1]), row[0] + ".desktop");
        if (!path)
            throw Failure("The package's shortcut \"" + row[0] +
                          "\" would lie outside its folder.");
        changes_.Write(*path, MenuEntry({.name = row[2],
                                         .program = SystemPath(session_.Format(row[3])),
                                         .comment = session_.Format(row[4]),
                                         .icon = SystemPath(session_.Format(row[5]))}));
        new_.shortcuts.push_back(*path);
    }
    for (const std::string& path : old_.shortcuts)
        if (path.ends_with(".desktop") && std::ranges::count(new_.shortcuts, path) == 0)
            changes_.Remove(path);
}

void Product::Register() {
    for (const char* folder : {"mime\\packages", "applications"})
        changes_.MakeFolder(PathAppend(GetDataFolder(), folder));
    std::set<std::string> folders(old_.folders.begin(), old_.folders.end());
    folders.insert(changes_.made_folders().begin(), changes_.made_folders().end());
    std::string list;
    const auto add = [&](const char* kind, const auto& paths) {
        for (const std::string& path : paths)
            list += kind + path + "\n";
    };
    add("file ", new_.files);
    add("shortcut ", new_.shortcuts);
    add("folder ", folders);
    changes_.Write(root() + contents_file, list);
    changes_.SetValue(key(), "InstallLocation", root());
    changes_.Keep();
    // The program tells the desktop again at each start, so this need not succeed.
    std::error_code ignored;
    NotifyAssociationsChanged(ignored);
}

void Product::Remove() {
    for (const std::string& name : old_.files)
        if (const auto path = PathWithin(old_root_, name))
            changes_.Remove(*path);
    for (const std::string& path : old_.shortcuts)
        if (path.ends_with(".desktop"))
            changes_.Remove(path);
    changes_.Remove(old_root_ + contents_file);
    changes_.Keep();
    for (const Row& row : session_.database.Query("SELECT `Root`, `Key`, `Name` FROM `Registry`"))
        RemoveValue(FullKey(row[0], row[1]), row[2]);
    RemoveValue(key(), "InstallLocation");
    std::error_code ignored;
    NotifyAssociationsChanged(ignored);
    const std::string registry = PathAppend(GetSettingsPath(), "registry");
    if (const std::optional<FileInfo> info = GetFileInfo(registry); info && info->size == 0)
        DeleteFile(registry, ignored);
    RemoveDirectory(GetSettingsPath(), ignored);
    std::ranges::sort(old_.folders, std::greater());
    for (const std::string& folder : old_.folders)
        RemoveDirectory(folder, ignored);
}

} // namespace platform::installer
