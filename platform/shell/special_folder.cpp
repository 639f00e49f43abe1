#include "platform/shell/special_folder.h"

#include <chrono>
#include <cstdlib>
#include <map>
#include <mutex>
#include <optional>
#include <pwd.h>
#include <unistd.h>

#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/patience.h"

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

struct UserFolders {
    std::string desktop;
    std::string documents;
    std::string pictures;
    bool are_sure = false; // The disk has answered all that was asked for them.
};

UserFolders ReadUserFolders(const std::string& home, const std::string& settings) {
    std::error_code error;
    const auto lines = ReadFile(settings, error);
    bool are_sure = lines || error == std::errc::no_such_file_or_directory;
    const auto find = [&](std::string_view name, const char* usual_name) {
        NoteDiskAnswer();
        std::string folder = FindUserFolder(lines.value_or(""), name, home);
        if (folder.empty())
            folder = home + "/" + usual_name;
        if (PathIsDirectory(ProgramPath(folder)))
            return ProgramPath(folder);
        are_sure &= PathIsDirectory(ProgramPath(home));
        return ProgramPath(home);
    };
    UserFolders folders = {find("DESKTOP", "Desktop"), find("DOCUMENTS", "Documents"),
                           find("PICTURES", "Pictures")};
    folders.are_sure = are_sure;
    return folders;
}

// A file dialog asks for them dozens of times, perhaps on a slow drive.
class KnownFolders {
public:
    using Place = std::pair<std::string, std::string>; // The home folder, and its settings.

    static KnownFolders& Get() {
        static KnownFolders& all = *new KnownFolders; // Threads may outlive static objects.
        return all;
    }
    std::optional<UserFolders> Find(const Place& place) {
        constexpr std::chrono::seconds validity{5};
        const std::lock_guard lock(mutex_);
        const auto found = known_.find(place);
        return found != known_.end() && Clock::now() - found->second.since < validity
                   ? std::optional(found->second.folders)
                   : std::nullopt;
    }
    void Note(const Place& place, const UserFolders& folders) {
        const std::lock_guard lock(mutex_);
        known_[place] = {folders, Clock::now()};
    }
    void Forget() {
        const std::lock_guard lock(mutex_);
        known_.clear();
    }

private:
    using Clock = std::chrono::steady_clock;
    struct Entry {
        UserFolders folders;
        Clock::time_point since;
    };
    std::mutex mutex_;
    std::map<Place, Entry> known_;
};

UserFolders GetUserFolders() {
    const KnownFolders::Place place = {SystemHome(),
                                       PathAppend(GetSettingsFolder(), "user-dirs.dirs")};
    if (const auto known = KnownFolders::Get().Find(place))
        return *known;
    const std::string home = ProgramPath(place.first);
    const UserFolders folders = AskDisk(place.second, [place] {
                                    return ReadUserFolders(place.first, place.second);
                                }).value_or(UserFolders{home, home, home});
    if (folders.are_sure)
        KnownFolders::Get().Note(place, folders);
    return folders;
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
        return GetUserFolders().desktop;
    case SpecialFolder::documents:
        return GetUserFolders().documents;
    case SpecialFolder::pictures:
        return GetUserFolders().pictures;
    case SpecialFolder::home:
        break;
    case SpecialFolder::program_files:
        return "C:\\usr\\bin";
    }
    return GetHomeFolder();
}

void ForgetSpecialFolders() {
    KnownFolders::Get().Forget();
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
