#include "platform/shell/file_association.h"

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <set>
#include <sstream>
#include <string>

#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/process.h"
#include "platform/base/profile.h"
#include "platform/base/registry.h"
#include "platform/base/text.h"
#include "platform/shell/special_folder.h"

namespace platform {
namespace {

const std::string classes_root = "HKEY_CLASSES_ROOT\\";

struct FileAssociation {
    std::string extension; // Without its dot: only small letters and digits.
    std::string name;
    std::string program; // In the system's form.

    std::string type() const { return "application/x-albumist-" + extension; }
};

std::vector<FileAssociation> ReadAssociations() {
    std::vector<FileAssociation> found;
    for (const std::string& key : UserRegistry().SubKeys("HKEY_CLASSES_ROOT")) {
        const std::string extension = LowerCase(key).substr(1);
        const bool plain = std::all_of(extension.begin(), extension.end(), [](char c) {
            return (c >= 'a' && c <= 'z') || (c >= '0' && c <= '9');
        });
        if (key[0] != '.' || extension.empty() || !plain)
            continue;
        const std::string type =
            classes_root + ReadRegistryText(classes_root + key, "").value_or("?");
        const auto command = ReadRegistryText(type + "\\shell\\open\\command", "");
        // The program's own path may hold quotes.
        const size_t end = command ? command->rfind("\" \"%1\"") : std::string::npos;
        if (end == std::string::npos || end == 0 || !command->starts_with('"'))
            continue;
        found.push_back({extension, ReadRegistryText(type, "").value_or(extension),
                         SystemPath(command->substr(1, end - 1))});
    }
    return found;
}

std::string WithEscapes(std::string_view text, std::string_view escaped, std::string_view escape) {
    std::string result;
    for (const char c : text) {
        if (escaped.find(c) != std::string_view::npos)
            result += escape;
        result += c;
    }
    return result;
}

std::string PlainLine(std::string_view text) {
    std::string line(text);
    std::erase_if(line, [](char c) { return c == '<' || c == '>' || c == '&' || c == '\n'; });
    return line;
}

std::string TypePackage(const FileAssociation& file) {
    return "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n"
           "<mime-info xmlns=\"http://www.freedesktop.org/standards/shared-mime-info\">\n"
           "  <mime-type type=\"" +
           file.type() + "\">\n    <comment>" + PlainLine(file.name) +
           "</comment>\n    <glob pattern=\"*." + file.extension +
           "\"/>\n  </mime-type>\n</mime-info>\n";
}

// Quoted twice: as an argument, and as a text of its file, which reads a backslash pair as one.
std::string ExecLine(const std::string& program) {
    const std::string quoted = WithEscapes(WithEscapes(program, "\"`$\\", "\\"), "\\", "\\");
    // Where no desktop answers for it, xdg-open takes quotation marks for a part of the name.
    const bool plain = program.find_first_of(" \t\n\"'\\><~|&;$*?#()`") == program.npos;
    const std::string mark = plain ? "" : "\"";
    // Some desktops look for the program while its %% still stands for a %, so "env" has to start
    // it.
    const std::string starter = program.find('%') == program.npos ? "" : "env ";
    // The entry goes with the program, also when that is only deleted.
    return "TryExec=" + WithEscapes(program, "\\", "\\") + "\nExec=" + starter + mark +
           WithEscapes(quoted, "%", "%") + mark + " %F\nStartupNotify=true\n";
}

std::vector<std::string> SystemFolders(const char* variable, std::string_view usual) {
    const char* set = std::getenv(variable);
    std::istringstream list(set && *set ? set : std::string(usual));
    std::vector<std::string> folders;
    for (std::string folder; std::getline(list, folder, ':');)
        folders.push_back(ProgramPath(folder));
    return folders;
}
std::vector<std::string> SystemDataFolders() {
    return SystemFolders("XDG_DATA_DIRS", "/usr/local/share:/usr/share");
}

// Whether the program came with the system, which then knows its files already.
bool IsKnownToSystem(const FileAssociation& file) {
    const std::string program = LowerCase(PathStripPath(ProgramPath(file.program)));
    const auto has_entry = [&](const std::string& folder, bool with_type) {
        std::error_code error;
        const auto entry = ReadFile(folder + "\\applications\\" + program + ".desktop", error);
        return entry && (entry->find(file.type()) != std::string::npos) == with_type;
    };
    // A person's own entry hides the system's.
    return !has_entry(GetDataFolder(), false) &&
           std::ranges::any_of(SystemDataFolders(),
                               [&](const std::string& folder) { return has_entry(folder, true); });
}

// A program that was only deleted leaves its menu entry behind.
bool StartsProgram(const std::string& entry) {
    const std::string command = ProfileFile(entry).Read("Desktop Entry", "Exec").value_or("");
    const bool quoted = command.starts_with('"');
    const size_t end = command.find(quoted ? '"' : ' ', 1);
    const std::string program = ProgramPath(command.substr(quoted, end - quoted));
    const auto has_program = [&](const std::string& folder) {
        return PathFileExists(PathCombine(folder, program));
    };
    return !program.empty() &&
           std::ranges::any_of(SystemFolders("PATH", "/usr/bin:/bin"), has_program);
}

// Whether a list of that name gives the type a viewer that is installed.
bool SettlesViewer(const std::string& list, const std::string& type) {
    std::vector<std::string> programs = SystemDataFolders();
    programs.push_back(GetDataFolder());
    for (std::string& folder : programs)
        folder += "\\applications";
    std::vector<std::string> folders = SystemFolders("XDG_CONFIG_DIRS", "/etc/xdg");
    folders.push_back(GetSettingsFolder());
    folders.insert(folders.end(), programs.begin(), programs.end());
    return std::ranges::any_of(folders, [&](const std::string& folder) {
        ProfileFile file(PathAppend(folder, list));
        const std::string viewers = file.Read("Default Applications", type).value_or("");
        const std::string viewer = viewers.substr(0, viewers.find(';'));
        return !viewer.empty() && std::ranges::any_of(programs, [&](const std::string& place) {
            return StartsProgram(PathAppend(place, viewer));
        });
    });
}

// What this session, and each kind that a person can begin, calls its desktop, as "Unity;GNOME".
std::vector<std::string> DesktopsOfSessions() {
    const char* current = std::getenv("XDG_CURRENT_DESKTOP");
    std::vector<std::string> desktops = {current ? current : ""};
    for (const std::string& data : SystemDataFolders())
        for (const char* kind : {"\\xsessions", "\\wayland-sessions"}) {
            std::error_code none;
            for (const FolderEntry& entry : ListFolder(data + kind, "*.desktop", none)) {
                ProfileFile session(PathAppend(data + kind, entry.name));
                desktops.push_back(session.Read("Desktop Entry", "DesktopNames").value_or(""));
            }
        }
    return desktops;
}

// The photos that a program offers to open beside others: those whose viewer is settled in each
// session, by the common list or by its desktop's. A double click on others would open the newest
// program, which nobody asked for.
std::string PhotoTypes() {
    const std::vector<std::string> sessions = DesktopsOfSessions();
    std::string types;
    for (const std::string type : {"image/jpeg", "image/png", "image/tiff", "image/bmp"}) {
        const auto is_settled = [&](std::string desktops) {
            std::ranges::replace(desktops, ':', ';'); // As this session has it.
            std::istringstream names(LowerCase(desktops));
            for (std::string name; std::getline(names, name, ';');)
                if (SettlesViewer(name + "-mimeapps.list", type))
                    return true;
            return false;
        };
        if (SettlesViewer("mimeapps.list", type) ||
            (sessions.size() > 1 && std::ranges::all_of(sessions, is_settled)))
            types += type + ";";
    }
    return types;
}

// Lies beside the program, under its name in small letters.
std::string PictureOf(const FileAssociation& file) {
    const std::string program = ProgramPath(file.program);
    return PathAppend(PathRemoveFileSpec(program), LowerCase(PathStripPath(program)) + ".svg");
}

std::string DesktopEntry(const FileAssociation& file) {
    const std::string name(file.program.substr(file.program.rfind('/') + 1));
    return "[Desktop Entry]\nType=Application\nNoDisplay=true\nName=" + PlainLine(name) + "\n" +
           ExecLine(file.program) + "MimeType=" + file.type() + ";\n";
}

// True when there was such a file.
bool RemoveOthers(const std::string& folder, const std::string& pattern,
                  const std::set<std::string>& wanted) {
    std::error_code ignored;
    bool removed = false;
    for (const FolderEntry& entry : ListFolder(folder, pattern, ignored))
        if (const std::string path = PathAppend(folder, entry.name); !wanted.contains(path))
            removed |= DeleteFile(path, ignored);
    return removed;
}

// The desktop reads its own digests of the two folders. With nothing left to digest they go too.
void RenewDigests(const std::string& types, const std::string& programs, std::error_code& error) {
    std::error_code ignored;
    if (!ListFolder(PathAppend(types, "packages"), "*.xml", ignored).empty())
        Process::Start({"update-mime-database", SystemPath(types)}, error);
    else
        for (const FolderEntry& entry : ListFolder(types, "*.*", ignored))
            if (entry.name != "packages")
                std::filesystem::remove_all(SystemPath(PathAppend(types, entry.name)), ignored);
    const auto is_program = [](const FolderEntry& entry) { return entry.name != "mimeinfo.cache"; };
    if (std::ranges::any_of(ListFolder(programs, "*.*", ignored), is_program))
        Process::Start({"update-desktop-database", SystemPath(programs)}, ignored); // Optional.
    else
        DeleteFile(PathAppend(programs, "mimeinfo.cache"), ignored);
}

// True when the file was not like this before.
bool Update(const std::string& path, const std::string& contents, std::error_code& error) {
    if (ReadFile(path, error) == contents)
        return false;
    return CreateDirectories(PathRemoveFileSpec(path), error) && WriteFile(path, contents, error);
}

} // namespace

bool NotifyAssociationsChanged(std::error_code& error) {
    error.clear();
    const std::string types = PathAppend(GetDataFolder(), "mime");
    const std::string programs = PathAppend(GetDataFolder(), "applications");
    const std::string icons = PathAppend(GetDataFolder(), "icons\\hicolor\\scalable\\mimetypes");
    bool changed = false;
    std::set<std::string> wanted;
    for (const FileAssociation& file : ReadAssociations()) {
        if (IsKnownToSystem(file))
            continue;
        const std::string name = "albumist-" + file.extension;
        // The desktop finds a type's icon by the type's name.
        const std::string icon = icons + "\\application-x-" + name + ".svg";
        std::error_code no_picture;
        if (const auto picture = ReadFile(PictureOf(file), no_picture)) {
            wanted.insert(icon);
            changed |= Update(icon, *picture, error);
        }
        for (const auto& [path, contents] :
             {std::pair(types + "\\packages\\" + name + ".xml", TypePackage(file)),
              std::pair(programs + "\\" + name + ".desktop", DesktopEntry(file))}) {
            wanted.insert(path);
            changed |= Update(path, contents, error);
            if (error)
                return false;
        }
    }
    changed |= RemoveOthers(types + "\\packages", "albumist-*.xml", wanted);
    changed |= RemoveOthers(programs, "albumist-*.desktop", wanted);
    if (RemoveOthers(icons, "application-x-albumist-*.svg", wanted)) {
        changed = true;
        // The folders around them go as far as they are empty.
        std::error_code in_use;
        for (std::string_view folder = icons; folder != GetDataFolder() && !in_use;
             folder = PathRemoveFileSpec(folder))
            RemoveDirectory(folder, in_use);
    }
    if (changed)
        RenewDigests(types, programs, error);
    return !error;
}

std::string MenuEntry(const Application& application) {
    const std::string photos = PhotoTypes();
    return "[Desktop Entry]\nType=Application\nName=" + PlainLine(application.name) +
           "\nComment=" + PlainLine(application.comment) + "\n" + ExecLine(application.program) +
           "Icon=" + WithEscapes(application.icon, "\\", "\\") +
           "\nCategories=Graphics;Photography;\n" +
           (photos.empty() ? "" : "MimeType=" + photos + "\n");
}

} // namespace platform
