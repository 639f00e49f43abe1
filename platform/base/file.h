// Files and folders, named in the program's form of a path (see path.h).
//
// A failure is a `std::error_code` whose value is the system's errno; compare it with `std::errc`
// (no_such_file_or_directory, permission_denied, too_many_files_open ...), and `message()` is its
// text. A failed write never counts as saved: check the result of `Write` and of `Close`.
#pragma once

#include <cstdint>
#include <cstdio>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <system_error>
#include <vector>

namespace platform {

// How a file is opened; values are joined with `|`.
enum class Open : unsigned {
    reading = 1,
    writing = 2,
    create = 4,     // Make the file when it does not exist.
    truncate = 8,   // Drop what it holds.
    fresh = 16,     // Fail when it exists already.
    appending = 32, // Every write goes to the end.
};
constexpr Open operator|(Open a, Open b) {
    return static_cast<Open>(static_cast<unsigned>(a) | static_cast<unsigned>(b));
}
constexpr bool operator&(Open a, Open b) {
    return (static_cast<unsigned>(a) & static_cast<unsigned>(b)) != 0;
}

// Tells whether two open files, or two paths, are the same file.
struct FileIdentity {
    uint64_t device = 0;
    uint64_t number = 0;
    bool operator==(const FileIdentity&) const = default;
};

struct FileInfo {
    uint64_t size = 0;
    double modified = 0; // Seconds since 1970.
    bool is_folder = false;
    bool read_only = false;
    bool hidden = false;
    FileIdentity identity;
};

// An open file without a buffer of its own. Reads and writes go on until all is done or an error
// or the end of the file stops them.
class File {
public:
    File() = default;
    File(std::string_view path, Open how, std::error_code& error);
    // Wraps a handle of the system, such as standard output; it is closed only when `owned`.
    File(int handle, bool owned) : handle_(handle), owned_(owned) {}
    File(File&& other) noexcept;
    File& operator=(File&& other) noexcept;
    ~File();

    explicit operator bool() const { return handle_ >= 0; }
    int handle() const { return handle_; }

    // The bytes read, fewer than asked only at the end of the file or on an error.
    size_t Read(void* buffer, size_t bytes, std::error_code& error);
    bool Write(const void* data, size_t bytes, std::error_code& error);
    // `origin` is SEEK_SET, SEEK_CUR or SEEK_END. The new position, or -1.
    int64_t Seek(int64_t offset, int origin, std::error_code& error);
    int64_t Tell() const;
    bool Resize(uint64_t size, std::error_code& error);
    // Waits until the system has written everything to the medium.
    bool Flush(std::error_code& error);
    bool Close(std::error_code& error);
    std::optional<FileInfo> Info() const;

private:
    int handle_ = -1;
    bool owned_ = true;
};

struct CloseStdio {
    void operator()(FILE* file) const { fclose(file); }
};
using StdioFile = std::unique_ptr<FILE, CloseStdio>;

// A file of the run-time library, for callers that want its buffers and modes.
StdioFile OpenStdio(std::string_view path, const char* mode, std::error_code& error);

// Whole files at once. `WriteFile` replaces the old contents in one step: whoever reads sees the
// old file or the new one, and after a failure the old one is still there.
std::optional<std::string> ReadFile(std::string_view path, std::error_code& error);
bool WriteFile(std::string_view path, std::string_view contents, std::error_code& error);

// Writes a file that takes an old one's place only when all of it is on the medium. Without
// `Commit` the old file stays as it was.
class FileReplacement {
public:
    FileReplacement(std::string_view path, std::error_code& error);
    FileReplacement(const FileReplacement&) = delete;
    FileReplacement& operator=(const FileReplacement&) = delete;
    ~FileReplacement();

    File& file() { return file_; }
    bool Finish(std::error_code& error); // Waits until the medium has it. `Commit` does that too.
    bool Commit(std::error_code& error);

private:
    std::string target_; // Both in the system's form.
    std::string temporary_;
    File file_;
};

std::optional<FileInfo> GetFileInfo(std::string_view path, std::error_code& error);
std::optional<FileInfo> GetFileInfo(std::string_view path);
bool PathFileExists(std::string_view path);
bool PathIsDirectory(std::string_view path);

bool DeleteFile(std::string_view path, std::error_code& error);
// Moves a file or folder; an existing file of the new name is replaced.
bool MoveFile(std::string_view from, std::string_view to, std::error_code& error);
bool CopyFile(std::string_view from, std::string_view to, bool fail_if_exists,
              std::error_code& error);
bool SetReadOnly(std::string_view path, bool read_only, std::error_code& error);

// Makes one folder; one that exists is the error `file_exists`.
bool CreateDirectory(std::string_view path, std::error_code& error);
// Makes a folder and those above it; one that exists is fine.
bool CreateDirectories(std::string_view path, std::error_code& error);
bool RemoveDirectory(std::string_view path, std::error_code& error);
// Waits until the medium has a folder's names as they are now.
bool FlushFolder(std::string_view path, std::error_code& error);
// Waits until the medium has all that was written on the folder's disk, which can take long.
bool FlushDisk(std::string_view path, std::error_code& error);

std::string GetCurrentDirectory();
bool SetCurrentDirectory(std::string_view path, std::error_code& error);

struct FolderEntry {
    std::string name;
    FileInfo info;
};

// The files and folders of a folder whose names fit `patterns` (see PathMatchSpec), in order of
// their names without regard to case. Names that the program cannot reach are left out.
std::vector<FolderEntry> ListFolder(std::string_view path, std::string_view patterns,
                                    std::error_code& error);
// For a person, who knows the order of his language (see NameOrderKey).
void SortForPerson(std::vector<FolderEntry>& entries);

// The bytes that this user may still write to the disk of a path.
std::optional<uint64_t> GetDiskFreeSpace(std::string_view path);

} // namespace platform
