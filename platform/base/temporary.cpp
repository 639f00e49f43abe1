#include "platform/base/temporary.h"

#include <algorithm>
#include <cstdlib>
#include <fcntl.h>
#include <pwd.h>
#include <sys/mman.h>
#include <sys/stat.h>
#include <unistd.h>

#include "platform/base/path.h"
#include "platform/base/patience.h"
#include "platform/base/per_name.h"
#include "platform/base/system_error.h"

namespace platform {
namespace {

std::string Variable(const char* name) {
    const char* value = getenv(name);
    return value && value[0] == '/' ? value : "";
}

// Makes sure that a folder exists, is no link, belongs to this user and is closed to all others.
// In a shared folder such as /tmp a stranger may have taken the name first.
bool MakePrivate(const std::string& folder) {
    if (mkdir(folder.c_str(), 0700) != 0 && errno != EEXIST)
        return false;
    struct stat info;
    if (lstat(folder.c_str(), &info) != 0 || !S_ISDIR(info.st_mode) || info.st_uid != geteuid())
        return false;
    return (info.st_mode & 0777) == 0700 || chmod(folder.c_str(), 0700) == 0;
}

std::string FindTemporaryFolder() {
    std::string base = Variable("TMPDIR");
    if (base.empty() || access(base.c_str(), W_OK | X_OK) != 0)
        base = "/tmp";
    std::string folder = base + "/albumist-" + std::to_string(geteuid());
    if (MakePrivate(folder))
        return folder;
    folder += "-XXXXXX";
    return mkdtemp(folder.data()) ? folder : "";
}

// The system's folder for the session is taken by its place, not by the environment: two processes
// must find the same one however they were started.
std::string FindRuntimeFolder() {
    std::string session = "/run/user/" + std::to_string(geteuid());
    std::string folder = session + "/albumist";
    struct stat info;
    if (stat(session.c_str(), &info) == 0 && info.st_uid == geteuid() && MakePrivate(folder))
        return folder;
    folder = "/tmp/albumist-" + std::to_string(geteuid());
    if (MakePrivate(folder) && MakePrivate(folder + "/run"))
        return folder + "/run";
    return FindTemporaryFolder();
}

std::string HomeFolder() {
    std::string home = Variable("HOME");
    const passwd* user = home.empty() ? getpwuid(geteuid()) : nullptr;
    return user && user->pw_dir ? user->pw_dir : home;
}

// A new file whose name has six X before its ending. Its folder may have been tidied away since the
// last one.
File MakeTemporaryFile(std::string& name, int length_of_ending) {
    const std::string pattern = name;
    int handle = mkostemps(name.data(), length_of_ending, O_CLOEXEC);
    if (handle < 0 && errno == ENOENT && MakePrivate(pattern.substr(0, pattern.rfind('/')))) {
        name = pattern;
        handle = mkostemps(name.data(), length_of_ending, O_CLOEXEC);
    }
    return File(handle, true);
}

std::string WithBackslash(const std::string& system_folder) {
    return system_folder.empty() ? "" : ProgramPath(system_folder) + "\\";
}

} // namespace

std::string GetTempPath() {
    static auto& folders = *new PerName<std::string>; // Destructors of statics may still ask.
    return folders.Get(Variable("TMPDIR"), [] { return WithBackslash(FindTemporaryFolder()); });
}

std::string GetTempFileName(std::string_view prefix, std::error_code& error) {
    std::string name = SystemPath(GetTempPath()) + std::string(prefix) + "XXXXXX.tmp";
    const File file = MakeTemporaryFile(name, 4);
    return SetError(error, static_cast<bool>(file)) ? ProgramPath(name) : "";
}

ProvisionalFile::~ProvisionalFile() {
    if (path.empty())
        return;
    const auto remove = [path = path] {
        std::error_code ignored; // Nothing can be done about it.
        DeleteFile(path, ignored);
    };
    StartDiskWork(path, remove).wait_for(std::chrono::seconds(1));
}

File CreateTemporaryFile(std::error_code& error) {
    std::string name = SystemPath(GetTempPath()) + "RIPXXXXXX";
    File file = MakeTemporaryFile(name, 0);
    if (SetError(error, static_cast<bool>(file)))
        unlink(name.c_str());
    return file;
}

File CreateFileInMemory(std::string& path, std::error_code& error) {
    File file(memfd_create("albumist", MFD_CLOEXEC), true);
    if (SetError(error, static_cast<bool>(file)))
        path = ProgramPath("/proc/self/fd/" + std::to_string(file.handle()));
    return file;
}

std::string GetRuntimePath() {
    if (const std::string chosen = Variable("ALBUMIST_RUNTIME_DIR"); !chosen.empty())
        return MakePrivate(chosen) ? WithBackslash(chosen) : "";
    static const std::string folder = WithBackslash(FindRuntimeFolder());
    return folder;
}

std::string OnThisDisplay(std::string_view name) {
    const char* wayland = getenv("WAYLAND_DISPLAY");
    const char* x = getenv("DISPLAY");
    std::string display = wayland && *wayland ? wayland : x ? x : "";
    if (!(wayland && *wayland)) // All screens of one X display are worked by one mouse.
        display.resize(std::min(display.find('.', display.rfind(':') + 1), display.size()));
    std::ranges::replace(display, '/', '_');
    return std::string(name) + (display.empty() ? "" : "-" + display);
}

std::string GetSettingsPath() {
    std::string base = Variable("XDG_CONFIG_HOME");
    return WithBackslash((base.empty() ? HomeFolder() + "/.config" : base) + "/albumist");
}

} // namespace platform
