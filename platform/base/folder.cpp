// The calls of file.h that work on names: information, copies, folders.
#include <algorithm>
#include <cerrno>
#include <dirent.h>
#include <fcntl.h>
#include <sys/stat.h>
#include <sys/statvfs.h>
#include <unistd.h>

#include "platform/base/file.h"
#include "platform/base/locale.h"
#include "platform/base/path.h"
#include "platform/base/patience.h"
#include "platform/base/system_error.h"
#include "platform/base/text.h"

namespace platform {
namespace {

FileInfo FromStat(const struct stat& info) {
    FileInfo result;
    result.size = S_ISREG(info.st_mode) ? static_cast<uint64_t>(info.st_size) : 0;
    result.modified = static_cast<double>(info.st_mtim.tv_sec) + info.st_mtim.tv_nsec * 1e-9;
    result.is_folder = S_ISDIR(info.st_mode);
    result.read_only = (info.st_mode & 0222) == 0;
    result.identity = {info.st_dev, info.st_ino};
    return result;
}

bool IsHidden(std::string_view name) {
    return name.size() > 1 && name[0] == '.' && name != "..";
}

bool WithFolder(std::string_view path, int (*work)(int handle), std::error_code& error) {
    const File folder(open(SystemPath(path).c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC), true);
    return SetError(error, folder && work(folder.handle()) == 0);
}

} // namespace

std::optional<FileInfo> File::Info() const {
    struct stat info;
    return fstat(handle_, &info) == 0 ? std::optional(FromStat(info)) : std::nullopt;
}

std::optional<FileInfo> GetFileInfo(std::string_view path, std::error_code& error) {
    struct Answer {
        std::optional<FileInfo> info;
        std::error_code error = std::make_error_code(std::errc::timed_out);
    };
    const auto look = [path = std::string(path)] {
        struct stat info;
        Answer answer;
        if (SetError(answer.error, stat(SystemPath(path).c_str(), &info) == 0)) {
            answer.info = FromStat(info);
            answer.info->hidden = IsHidden(PathStripPath(path));
        }
        return answer;
    };
    const Answer answer = AskDisk(path, look).value_or(Answer());
    error = answer.error;
    return answer.info;
}

std::optional<FileInfo> GetFileInfo(std::string_view path) {
    std::error_code error;
    return GetFileInfo(path, error);
}

bool PathFileExists(std::string_view path) {
    return GetFileInfo(path).has_value();
}

bool PathIsDirectory(std::string_view path) {
    std::optional<FileInfo> info = GetFileInfo(path);
    return info && info->is_folder;
}

bool DeleteFile(std::string_view path, std::error_code& error) {
    return SetError(error, unlink(SystemPath(path).c_str()) == 0);
}

bool CopyFile(std::string_view from, std::string_view to, bool fail_if_exists,
              std::error_code& error) {
    File source(from, Open::reading, error);
    if (!source)
        return false;
    if (fail_if_exists && PathFileExists(to)) {
        error = std::make_error_code(std::errc::file_exists);
        return false;
    }
    FileReplacement copy(to, error);
    std::vector<char> buffer(1 << 18);
    while (!error) {
        size_t count = source.Read(buffer.data(), buffer.size(), error);
        if (error || !copy.file().Write(buffer.data(), count, error))
            return false;
        if (count < buffer.size()) {
            // A copied photo keeps its date.
            struct stat info;
            if (fstat(source.handle(), &info) == 0) {
                const timespec times[] = {info.st_atim, info.st_mtim};
                futimens(copy.file().handle(), times);
            }
            return copy.Commit(error);
        }
    }
    return false;
}

bool MoveFile(std::string_view from, std::string_view to, std::error_code& error) {
    std::string source = SystemPath(from);
    std::string target = SystemPath(to);
    // A new spelling of the same name finds the old one, so it must be taken as it was written.
    if (source == target) {
        std::string folder = SystemPath(PathRemoveFileSpec(to));
        target = (folder.empty() ? "." : folder) + "/" + DisplayPath(PathStripPath(to));
    }
    if (SetError(error, rename(source.c_str(), target.c_str()) == 0))
        return true;
    // Another disk: copy, and take the old file away only when the copy is complete.
    return error == std::errc::cross_device_link && CopyFile(from, to, false, error) &&
           DeleteFile(from, error);
}

bool SetReadOnly(std::string_view path, bool read_only, std::error_code& error) {
    std::string system = SystemPath(path);
    struct stat info;
    if (!SetError(error, stat(system.c_str(), &info) == 0))
        return false;
    mode_t mode = info.st_mode & 07777;
    mode = read_only ? mode & ~0222u : mode | 0200u;
    return SetError(error, chmod(system.c_str(), mode) == 0);
}

bool CreateDirectory(std::string_view path, std::error_code& error) {
    return SetError(error, mkdir(SystemPath(path).c_str(), 0777) == 0);
}

bool CreateDirectories(std::string_view path, std::error_code& error) {
    if (PathIsDirectory(path)) {
        error.clear();
        return true;
    }
    std::string_view parent = PathRemoveFileSpec(path);
    if (!parent.empty() && parent.size() < path.size() && !CreateDirectories(parent, error))
        return false;
    // Another process may have made the folder in the meantime.
    return CreateDirectory(path, error) ||
           (error == std::errc::file_exists && PathIsDirectory(path) && (error.clear(), true));
}

bool RemoveDirectory(std::string_view path, std::error_code& error) {
    return SetError(error, rmdir(SystemPath(path).c_str()) == 0);
}

bool FlushFolder(std::string_view path, std::error_code& error) {
    return WithFolder(path, fsync, error);
}

bool FlushDisk(std::string_view path, std::error_code& error) {
    return WithFolder(path, syncfs, error);
}

std::string GetCurrentDirectory() {
    return GetFullPathName(".");
}

bool SetCurrentDirectory(std::string_view path, std::error_code& error) {
    const auto enter = [path = std::string(path)] {
        std::error_code failure;
        SetError(failure, chdir(SystemPath(path).c_str()) == 0);
        return failure;
    };
    error = AskDisk(path, enter).value_or(std::make_error_code(std::errc::timed_out));
    return !error;
}

namespace {

struct FoundName {
    std::string name;
    std::string system_name;
    bool is_file;
    std::optional<FileInfo> info = {};
    bool is_denied = false;
};

void AskAbout(FoundName& found, int folder, const std::string& path) {
    const std::string file = PathAppend(path, found.name);
    if (!found.is_file) {
        const auto answer = AskDisk(file, [file] { return GetFileInfo(file); });
        FileInfo silent; // Another drive is mounted there, or linked to.
        silent.is_folder = true;
        found.info = answer.value_or(silent);
        if (found.info)
            return;
    }
    struct stat info; // A link that leads nowhere counts as a file.
    if (fstatat(folder, found.system_name.c_str(), &info, 0) == 0 ||
        fstatat(folder, found.system_name.c_str(), &info, AT_SYMLINK_NOFOLLOW) == 0) {
        found.info = FromStat(info);
        found.info->hidden = IsHidden(found.name);
    } else {
        found.is_denied = errno == EACCES;
    }
}

} // namespace

static std::vector<FolderEntry> ReadFolder(const std::string& path, std::string_view patterns,
                                           std::error_code& error) {
    std::vector<FolderEntry> entries;
    std::unique_ptr<DIR, int (*)(DIR*)> dir(opendir(SystemPath(path).c_str()), closedir);
    if (!SetError(error, dir != nullptr))
        return entries;
    std::vector<FoundName> names;
    while (const dirent* entry = readdir(dir.get())) {
        NoteDiskAnswer();
        const std::string name = ProgramName(entry->d_name);
        if (name != "." && name != ".." && PathMatchSpec(name, patterns))
            names.push_back({name, entry->d_name, entry->d_type == DT_REG});
    }
    AskAboutEach(names.size(), [&](size_t i) { AskAbout(names[i], dirfd(dir.get()), path); });
    bool denied = false; // The names of a folder may be free to read and its files not.
    for (FoundName& found : names) {
        if (found.info)
            entries.push_back({std::move(found.name), *found.info});
        denied |= found.is_denied;
    }
    if (entries.empty() && denied)
        error = std::make_error_code(std::errc::permission_denied);
    std::sort(entries.begin(), entries.end(), [](const FolderEntry& a, const FolderEntry& b) {
        int order = CompareNoCase(a.name, b.name);
        return order != 0 ? order < 0 : a.name < b.name;
    });
    return entries;
}

void SortForPerson(std::vector<FolderEntry>& entries) {
    std::vector<std::pair<std::string, FolderEntry>> keyed;
    for (FolderEntry& entry : entries)
        keyed.emplace_back(NameOrderKey(entry.name), std::move(entry));
    std::ranges::stable_sort(keyed, {}, &std::pair<std::string, FolderEntry>::first);
    std::ranges::transform(keyed, entries.begin(),
                           [](auto& pair) { return std::move(pair.second); });
}

std::vector<FolderEntry> ListFolder(std::string_view path, std::string_view patterns,
                                    std::error_code& error) {
    // Whoever reads the folder for an impatient thread is impatient with what is in it.
    const DiskPatience patience(WaitsForDisksForEver() ? 0 : 1000);
    const auto read = [path = std::string(path), patterns = std::string(patterns), patience] {
        SetDiskPatience(patience);
        std::error_code failure;
        std::vector<FolderEntry> entries = ReadFolder(path, patterns, failure);
        SetDiskPatience(DiskPatience(0));
        return std::pair(std::move(entries), failure);
    };
    // Not the folder itself is asked: its files can be there when this takes for ever.
    auto answer = AskDisk(PathAppend(path, "*"), read);
    error = answer ? answer->second : std::make_error_code(std::errc::timed_out);
    return answer ? std::move(answer->first) : std::vector<FolderEntry>();
}

std::optional<uint64_t> GetDiskFreeSpace(std::string_view path) {
    struct statvfs info;
    if (statvfs(SystemPath(path).c_str(), &info) != 0)
        return std::nullopt;
    return uint64_t{info.f_bavail} * info.f_frsize;
}

} // namespace platform
