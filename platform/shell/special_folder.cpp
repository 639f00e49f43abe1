#include "platform/shell/special_folder.h"

#include <cstdlib>
#include <pwd.h>
#include <unistd.h>

#include "platform/base/file.h"
#include "platform/base/path.h"

namespace platform {
namespace {

std::string SystemHome() {
    const char* home = getenv("HOME");
    if (home && home[0] == '/')
        return home;
    const passwd* user = getpwuid(geteuid());
    return user && user->pw_dir ? user->pw_dir : "/";
}

std::string FolderNamedBy(const char* variable, std::string_view usual_name) {
    const char* folder = getenv(variable);
    return folder && folder[0] == '/' ? ProgramPath(folder)
                                      : PathAppend(GetHomeFolder(), usual_name);
}

std::string UserFolder(std::string_view name, const char* usual_name) {
    const std::string home = SystemHome();
    std::error_code error;
    const auto settings = ReadFile(PathAppend(GetSettingsFolder(), "user-dirs.dirs"), error);
    std::string folder = FindUserFolder(settings.value_or(""), name, home);
    if (folder.empty())
        folder = home + "/" + usual_name;
    return PathIsDirectory(ProgramPath(folder)) ? ProgramPath(folder) : ProgramPath(home);
}

} // namespace

std::string FindUserFolder(std::string_view settings, std::string_view name,
                           std::string_view home) {
    const std::string key = "XDG_" + std::string(name) + "_DIR=\"";
    while (!settings.empty()) {
        const size_t end = settings.find('\n');
        std::string_view line = settings.substr(0, end);
        settings.remove_prefix(end == std::string_view::npos ? settings.size() : end + 1);
        line.remove_prefix(std::min(line.find_first_not_of(" \t"), line.size()));
        if (!line.starts_with(key))
            continue;
        line = line.substr(key.size());
        std::string folder;
        for (size_t i = 0; i < line.size() && line[i] != '"'; i++) {
            if (line[i] == '\\' && i + 1 < line.size())
                i++;
            folder += line[i];
        }
        if (folder.starts_with("$HOME"))
            folder.replace(0, 5, home);
        while (folder.size() > 1 && folder.ends_with('/'))
            folder.pop_back();
        if (folder.starts_with('/'))
            return folder;
    }
    return {};
}

std::string SHGetSpecialFolderPath(SpecialFolder folder) {
    switch (folder) {
    case SpecialFolder::desktop:
        return UserFolder("DESKTOP", "Desktop");
    case SpecialFolder::documents:
        return UserFolder("DOCUMENTS", "Documents");
    case SpecialFolder::pictures:
        return UserFolder("PICTURES", "Pictures");
    case SpecialFolder::home:
        break;
    case SpecialFolder::program_files:
        return "C:\\usr\\bin";
    }
    return GetHomeFolder();
}

std::string GetHomeFolder() {
    return ProgramPath(SystemHome());
}

std::string GetDataFolder() {
    return FolderNamedBy("XDG_DATA_HOME", ".local\\share");
}

std::string GetSettingsFolder() {
    return FolderNamedBy("XDG_CONFIG_HOME", ".config");
}

} // namespace platform
