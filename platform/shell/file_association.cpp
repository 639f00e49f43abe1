#include "platform/shell/file_association.h"

#include <algorithm>
#include <string>

#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/process.h"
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
        if (!command || !command->starts_with('"'))
            continue;
        found.push_back({extension, ReadRegistryText(type, "").value_or(extension),
                         SystemPath(command->substr(1, command->find('"', 1) - 1))});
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

std::string DesktopEntry(const FileAssociation& file) {
    // Quoted twice: as an argument, and as a text of this file, which reads a backslash pair as
    // one.
    const std::string program = WithEscapes(WithEscapes(file.program, "\"`$\\", "\\\\"), "%", "%");
    const std::string name(file.program.substr(file.program.rfind('/') + 1));
    return "[Desktop Entry]\nType=Application\nNoDisplay=true\nName=" + PlainLine(name) +
           "\nExec=\"" + program + "\" %f\nMimeType=" + file.type() + ";\n";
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
    bool changed = false;
    for (const FileAssociation& file : ReadAssociations()) {
        const std::string name = "albumist-" + file.extension;
        for (const auto& [path, contents] :
             {std::pair(types + "\\packages\\" + name + ".xml", TypePackage(file)),
              std::pair(programs + "\\" + name + ".desktop", DesktopEntry(file))}) {
            changed |= Update(path, contents, error);
            if (error)
                return false;
        }
    }
    if (changed) {
        // The desktop reads its own digests of these folders. It does without the second one.
        std::error_code missing;
        Process::Start({"update-mime-database", SystemPath(types)}, error);
        Process::Start({"update-desktop-database", SystemPath(programs)}, missing);
    }
    return !error;
}

} // namespace platform
